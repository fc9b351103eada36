/*
 * Follows members' money and points through sales, top-ups, refunds and shared use. The first test
 * takes one new guest from registration to an empty account, and after each step compares credit
 * and points in the cloud with exact figures. The second lets two terminals change the same member
 * while the cloud refuses requests and one of them is killed, then cancels a half-paid split bill.
 * Amounts in the records are in cents, so 11_000 is MYR 110.00. Each test starts its own world,
 * but inside a test the figures depend on the steps before.
 */
import type { Standins } from '@standins/index';
import { openTestTill } from '@tests/support/cafe';
import { runTerminal } from '@tests/support/runningTerminal';
import { sampleMember } from '@tests/support/sampleRecords';
import { button, eventually, field, noDialog, openTab, sees, tap } from '@tests/support/steps/anyScreen';
import { checkOut, chooseOption } from '@tests/support/steps/cart';
import { completeOrder, dueFigure, paymentTile, tapTile } from '@tests/support/steps/checkout';
import {
  enterMemberPhone,
  followReceiptLink,
  handleStoredItem,
  keyTopUp,
  logMemberIn,
  memberOnSale,
  openCheckoutTab,
  openMemberList,
  openProfile,
  redeemPoints,
} from '@tests/support/steps/members';
import { keyIn, QUICK_SERVICE, tapItem } from '@tests/support/steps/menu';
import { atPart, cancelSplit, chooseUnits, startSplit } from '@tests/support/steps/split';
import { beginRefund, billDetail, refundDialog, salesList } from '@tests/support/steps/transactions';
import { startTestStandins } from '@tests/support/terminal';
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { newRecordId } from '@/core/database';

const WHOLE_STORY = { timeout: 300_000 };
const state = { generalSetting: QUICK_SERVICE };

/** A guest whom two terminals registered during an outage. */
const TWO_ACCOUNTS = [
  { name: 'Siti', phone: '+60129998877' },
  { name: 'Siti Aminah', phone: '+60012-9998877', memberCredit: 2000 },
];

/** 45.00 with service charge and tax. */
const orderBreakfast = (page: Page) => tapItem(page, 'Avocado Toast', 'Granola Bowl');

const memberRow = (world: Standins, name: string) => world.rows(world.demo, 'membership', { name })[0];
/**
 * Returns a function, so that eventually can read the row afresh at each try. The pair is credit
 * first, then points, and both are undefined while the member does not exist.
 */
const fundsOf = (world: Standins, name: string) => () => {
  const row = memberRow(world, name);
  return [row?.memberCredit, row?.memberPoints];
};

test('a guest registers, tops up, pays with points and credit, and is refunded once', WHOLE_STORY, async () => {
  const world = await startTestStandins();
  // Switched on before the terminal starts. The cash top-up below has to leave an entry in the
  // till.
  world.update(world.demo, 'till_settings', { outlet_id: world.demo.outletId }, { enabled: true });
  const { page } = await runTerminal({
    world,
    state,
    prepare(terminal) {
      openTestTill(terminal);
      terminal.db.write((tx) => {
        for (const account of TWO_ACCOUNTS) tx.create('Membership', sampleMember({ ...account, id: newRecordId() }));
      });
    },
  });
  const funds = fundsOf(world, 'Mei Ling');
  await openMemberList(page);
  await tap(page, /^Login Member/);
  await enterMemberPhone(page, '012-999 8877');
  // The number was typed in a third spelling and still finds the stored accounts. The dialog lets
  // staff choose, and 20.00 is the 2000 cents of the second one.
  await tap(page.getByRole('dialog'), /^Siti Aminah.*20\.00/);
  await sees(page, 'Member logged in', /^Login Member: Siti Aminah/);
  await tap(page, /^Logout Member/);
  await tap(page, /^Register New Member/);
  await field(page, 'Phone *').fill('012-555 0101');
  await page.locator('button[type=submit]').click();
  // Both messages come from one submit: the name was left empty, and the number belongs to a
  // member who is already there.
  await sees(page, 'Name is required', 'Phone number already exists');
  await field(page, 'Name *').fill('Mei Ling');
  await field(page, 'Phone *').fill('012-345 6789');
  await field(page, 'Date of Birth (optional)').fill('1990-05-01');
  await page.keyboard.press('Enter');
  await eventually(() => memberRow(world, 'Mei Ling')).toMatchObject({ phone: '+60012-3456789' });
  // The birthday is stored at noon, so a shift of a few hours either way does not move it to
  // another date.
  expect(memberRow(world, 'Mei Ling')?.dob).toMatch(/^1990-05-01T12/);

  await openProfile(page, 'Mei Ling');
  // The keypad counts in cents: 10000 is MYR 100.00.
  await keyTopUp(page, 'Cash', '10000');
  await sees(page, 'Are you sure you want to credit MYR 100.00 to this member?');
  await button(page.getByRole('dialog').last(), 'Confirm').dblclick();
  await sees(page, 'Credit Added: MYR 110.00 (incl. MYR 10.00 bonus)');
  // 100.00 paid and 10.00 bonus make 11_000, with 100 points on top. A double click that counted
  // twice would have given 22_000.
  await eventually(funds).toEqual([11_000, 100]);
  // The till holds the cash that was handed over, so the bonus is not part of it.
  await eventually(() => world.rows(world.demo, 'till_entries')).toMatchObject([{ cash_amount: 10_000 }]);

  await openTab(page, 'Order');
  await orderBreakfast(page);
  await chooseOption(page, 'Membership Login');
  await enterMemberPhone(page, '0123456789');
  await eventually(() => memberOnSale(page)).toBe('Mei Ling 110.00 100 pts');
  await checkOut(page);
  await openCheckoutTab(page, 'Membership');
  await redeemPoints(page, 100);
  // 100 points are worth 5.00 here, which takes the bill from 45.00 to 40.00.
  await eventually(() => dueFigure(page)).toBe('Outstanding 40.00');
  // Leaving takes the points off the bill, and from nobody.
  await tap(page.getByRole('heading', { level: 1 }), 'Checkout');
  await checkOut(page);
  await eventually(() => dueFigure(page)).toBe('Outstanding 45.00');
  await openCheckoutTab(page, 'Membership');
  await tapTile(page, 'Credit');
  await redeemPoints(page, 100);
  await completeOrder(page);
  // Credit falls by the 40.00 left after the points, from 11_000 to 7000. The 100 points are spent
  // and the payment earns 40 new ones.
  await eventually(funds).toEqual([7000, 40]);

  await openTab(page, 'Transactions');
  await salesList(page).getByRole('button').first().click();
  await sees(billDetail(page), 'Mei Ling', 'Credits Used');
  await followReceiptLink(page);
  await sees(billDetail(page), 'Purchase');
  await tap(billDetail(page), 'Refund');
  await tap(page.getByRole('dialog'), 'Confirm');
  // The 4000 cents and the 100 spent points come back, and the 40 earned points are taken away
  // again.
  await eventually(funds).toEqual([11_000, 100]);
  await noDialog(page);
  await followReceiptLink(page);
  // The same sale is now refunded from its bill as well. The bill has to become Refunded, while
  // the member, who already has everything back, gets nothing more.
  await beginRefund(page, 'Wrong order');
  await tap(refundDialog(page), 'Confirm');
  await eventually(() => world.rows(world.demo, 'transactions', { status: 'Refunded' })).toHaveLength(1);
  await openProfile(page, 'Mei Ling');
  await sees(page, /110\.00$/, '100 pts');
  expect(funds()).toEqual([11_000, 100]);
  await tap(page, /^CR-/);
  await tap(page.getByRole('article', { name: /CR-/ }), 'Refund');
  // The guest gets back the 100.00 paid in. The bonus and the points go with it, which brings both
  // figures to zero.
  await sees(page.getByRole('dialog'), 'Give back: Cash MYR 100.00');
  await tap(page.getByRole('dialog'), 'Confirm');
  await eventually(funds).toEqual([0, 0]);

  await openTab(page, 'Settings');
  await tap(page, /^Membership Points/, /^Add Bonus Tier/);
  await keyIn(page, '50');
  await keyIn(page, '3');
  await sees(page, 'Tier added: top up RM50, get RM3 bonus', 'Top up RM50 → get RM3 bonus');
});

test(
  'two terminals share a member and a bottle through a broken network, a kill and a cancelled split',
  WHOLE_STORY,
  async () => {
    const counter = await runTerminal({ state });
    const { world } = counter;
    // Shares the world of the first terminal under another POS id, so both see the same member.
    const bar = await runTerminal({ world, posId: 'POS2', state });
    const funds = fundsOf(world, 'Nurul Huda');
    await openProfile(bar.page, 'Nurul Huda');
    await orderBreakfast(counter.page);
    await checkOut(counter.page);
    await logMemberIn(counter.page, '012-555 0101');

    // From here the cloud refuses the REST calls, and both the top-up and the sale have to be
    // completed without it.
    world.addFault({ path: '/rest/v1/', kind: 'status', status: 400 });
    await keyTopUp(bar.page, 'Cash', '5000');
    await sees(bar.page, 'Credit Added');
    await tapTile(counter.page, 'Cashback', 'Credit');
    await tap(counter.page, 'Complete Order');
    await sees(counter.page, 'Order Completed');
    // Killed before the faults are cleared, so the counter's sale has to survive on its own disk
    // until the restart.
    await counter.killShell();
    world.clearFaults();
    await handleStoredItem(bar.page, 'Deposit', 'Shiraz');
    const { page } = await counter.restart();
    // The figures come out right when both the bar's top-up and the counter's sale have been added
    // up. Had one terminal overwritten the other's result, one of the two would be lost.
    await eventually(funds).toEqual([16_500, 515]);
    await sees(bar.page, /165\.00$/);

    await openProfile(page, 'Nurul Huda');
    await sees(page, /165\.00$/, '1 stored');
    await handleStoredItem(page, 'Redeem', 'Shiraz');
    // The profile is still open on the bar's terminal and must drop the bottle by itself once the
    // counter has handed it out.
    await bar.page.getByText('1 stored').waitFor({ state: 'detached' });

    await openTab(page, 'Order');
    await orderBreakfast(page);
    await checkOut(page);
    await startSplit(page);
    await chooseUnits(page, 'Granola Bowl');
    await logMemberIn(page, '0125550101');
    await tapTile(page, 'Credit');
    // Cashback was offered for the whole bill earlier, but it is not for a part of a split one.
    expect(await paymentTile(page, 'Cashback').count()).toBe(0);
    await tap(page, 'Complete split bill', 'No Receipt');
    await atPart(page, 2);
    // Waits until the first part's payment shows in the cloud. Without this the last check could
    // pass on figures that had not changed yet.
    await eventually(() => funds()[0]).toBeLessThan(16_500);
    await cancelSplit(page);
    await eventually(funds).toEqual([16_500, 515]);
  },
);
