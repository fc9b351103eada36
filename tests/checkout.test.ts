/*
 * Pays bills at the checkout of running terminals and compares the figure due, the tiles, the
 * receipts and the backend's rows. `checkOutBreakfast` brings up a bill of 45.00, from which the
 * other figures follow. Amounts are typed and stored in hundredths, so `2000` is 20.00, while the
 * screen shows them with a point. Tests with two terminals give both the same `world`, and what
 * one does to a bill has to reach the open checkout of the other.
 */
import { demoId, type Standins } from '@standins/index';
import { openTestTill } from '@tests/support/cafe';
import { refuseNextWriteOf } from '@tests/support/refusedWrites';
import { runTerminal } from '@tests/support/runningTerminal';
import { doubleTap, eventually, field, noDialog, openTab, sees, tap } from '@tests/support/steps/anyScreen';
import { actOnLine, cart, checkOut, line, reopenOrder } from '@tests/support/steps/cart';
import {
  checkOutBreakfast,
  completeOrder,
  dueFigure,
  enterPromoCode,
  paymentPanel,
  paymentTile,
  tapTile,
  typeAmount,
} from '@tests/support/steps/checkout';
import { QUICK_SERVICE, tapItem } from '@tests/support/steps/menu';
import { startTestStandins } from '@tests/support/terminal';
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';

const PORTRAIT = { width: 800, height: 1100 };

const paidBills = (world: Standins) => world.rows(world.demo, 'transactions', { status: 'Paid' });
/**
 * Papers that carry the mark of an opened cash drawer, listed per printer.
 */
const pulses = (world: Standins, printer: string) =>
  world.papers(printer).filter((paper) => paper.includes('[drawer]'));
/**
 * Only receipts of paid bills carry `PAID`; this keeps other papers from the same printer out of
 * the count.
 */
const receipts = (world: Standins) => world.papers('Receipt').filter((paper) => paper.includes('PAID'));

test('a guest pays cash and card through a failing write, and the next one by card with a promo code', async () => {
  const world = await startTestStandins();
  await world.addPrinter('Second till', ['Receipt Printer']);
  const program = await runTerminal({
    world,
    prepare: (terminal) => openTestTill(terminal),
    state: {
      generalSetting: QUICK_SERVICE,
      savedPrinterSlice: { printers: world.savedPrinters('Receipt', 'Second till') },
    },
  });
  const { page } = program;
  await checkOutBreakfast(page);
  await eventually(() => dueFigure(page)).toBe('Outstanding 45.00');
  // This method stays disabled on the tile for this bill.
  expect(await paymentTile(page, 'Singapore Debit').isDisabled()).toBe(true);

  await paymentTile(page, 'Cash').click({ button: 'right' });
  await sees(page, 'Full Amount');
  await page.keyboard.type('2000\n', { delay: 120 });
  // 45.00 less 20.00 in cash.
  await eventually(() => dueFigure(page)).toBe('Outstanding 25.00');
  await tapTile(page, 'Revenue Monster');
  await sees(page, 'Proceed to pay');
  await tapTile(page, 'Credit Card');
  // The method tapped before already covers the remaining 25.00, so the card is turned away.
  await sees(page, 'Amount already fully paid', 'Proceed to pay');
  // A second tap on the first method takes it off again, which makes room for the card to pay the
  // 25.00.
  await tapTile(page, 'Revenue Monster', 'Credit Card');

  await refuseNextWriteOf(page, 'Credit Card');
  await tap(page, 'Complete Order');
  await sees(page, 'Order recording failed! Please try again!');
  // The drawer must stay shut as long as the payment isn't recorded.
  expect(pulses(world, 'Receipt')).toEqual([]);
  // Only one write was refused, so the second try goes through with the payments still entered.
  await tap(page, 'Back', 'Complete Order');
  await sees(page, 'No change', /^Out of MYR\s45\.00$/, 'Need an e-Invoice?');
  await tap(page, 'Print Receipt', 'Back');
  await eventually(() => receipts(world)).toEqual([expect.stringMatching(/Cash.*20\.00.*Credit Card.*25\.00/is)]);

  await checkOutBreakfast(page);
  await tapTile(page, 'Cash');
  await enterPromoCode(page, 'opening');
  await sees(page, 'Promo code not usable at this time or expired.');
  await field(page, 'Promo Code').fill('eighth');
  await sees(page, 'An Eighth Off — Discount: 12.5%');
  await tap(page, 'Apply');
  // The Cash tile was tapped before the code, yet the whole discounted total is outstanding
  // afterwards, so the debit card can pay it.
  await eventually(() => dueFigure(page)).toBe('Outstanding 39.40');
  await tapTile(page, 'Debit Card');
  await tap(page, 'Complete Order', 'Print Receipt', 'Back');
  await eventually(() => receipts(world)).toHaveLength(2);
  expect(receipts(world)[1]).toContain('-4.85');
  // The rate of 12.5 % must not be rounded on paper.
  expect(receipts(world)[1]).not.toContain('13 %');
  // Two bills were paid but only the first took cash, so each printer opened its drawer once.
  expect([pulses(world, 'Receipt').length, pulses(world, 'Second till').length]).toEqual([1, 1]);

  // Ends the program and starts it again; both paid bills must reach the backend all the same. The
  // totals are sorted as text, which works because both have four digits.
  await program.killShell();
  await program.restart();
  await eventually(() =>
    paidBills(world)
      .map((bill) => bill.grand_total_amount)
      .sort(),
  ).toEqual([3940, 4500]);
});

test('a bill grows and is paid on another terminal while its checkout is open, and a voucher counts once', async () => {
  const options = { state: { generalSetting: QUICK_SERVICE }, prepare: openTestTill };
  const { page, world } = await runTerminal(options);
  const bar = (await runTerminal({ ...options, world, posId: 'POS2' })).page;
  await checkOutBreakfast(page);
  await tapTile(page, 'Credit Card');
  await sees(page, 'Complete Order');

  await reopenOrder(bar, /A1-/);
  await tapItem(bar, 'Shakshuka');
  await checkOut(bar);
  // The first terminal's card keeps its 45.00 while the bill grows to 69.25, so 24.25 is still
  // open.
  await eventually(() => dueFigure(page)).toBe('Outstanding 24.25');

  await tapTile(bar, 'Credit Card', 'Lucky Draw');
  await completeOrder(bar);
  await sees(page, 'The bill is closed already.', 'Status: Paid');
  await tap(paymentPanel(page), 'Back');
  const [bill, ...others] = paidBills(world);
  // The voucher's 10.00 is on the bill, the payments equal the grand total, and no second bill was
  // paid by the checkout left open on the other terminal.
  expect([bill?.voucher_disc_after_tax, bill?.totalPayAmt, others]).toEqual([1000, bill?.grand_total_amount, []]);

  await checkOutBreakfast(page);
  // The voucher was good for one use, which the first bill has taken.
  await eventually(() => paymentTile(page, 'Lucky Draw').textContent()).toContain('No Uses Remaining');
  await typeAmount(page, 'Cash', '1000');
  await tapTile(page, 'Happy Hour');
  // The discount brings 45.00 down to 39.40, and 10.00 in cash is already entered.
  await eventually(() => dueFigure(page)).toBe('Outstanding 29.40');
  // A new amount replaces the earlier 10.00 instead of adding to it: 50.00 less 39.40 gives 10.60
  // change.
  await typeAmount(page, 'Cash', '5000');
  await tap(page, 'Complete Order');
  await sees(page, /^MYR\s10\.60 change$/);
  await tap(page, 'No Receipt');
  await noDialog(page);
  await eventually(() => world.rows(world.demo, 'voucher_redemption', { campaignType: 'discount' })).toHaveLength(2);

  await openTab(page, 'Settings');
  await tap(page, /^Campaign/);
  await sees(page, 'Campaigns (8)', /^Min spend MYR\s50\.00 required$/);
  const cards = () => page.getByRole('article').allTextContents();
  await page.getByPlaceholder('Search by name or type...').fill('LUCKY');
  await eventually(cards).toEqual([expect.stringMatching(/No uses remaining.*0 uses left \(global\)/)]);
  await page.getByPlaceholder('Search by name or type...').fill('happy');
  await eventually(cards).toEqual([expect.stringMatching(/Eligible.*12\.5% · Open to all/)]);
  await page.getByPlaceholder('Search by name or type...').fill('cashback');
  await eventually(cards).toEqual([expect.stringContaining('No member logged in')]);
});

/**
 * Reads the number at the end of the tile's text; a tile without an amount gives undefined.
 */
const entered = (till: Page, method: string) =>
  eventually(async () => (await paymentTile(till, method).innerText()).match(/[\d.]+$/)?.[0]);

test('what the cashier has in hand stays on the bill, while a waiter and a guest change its dishes', async () => {
  const options = { state: { generalSetting: QUICK_SERVICE }, prepare: openTestTill };
  const { page, world } = await runTerminal(options);
  const bar = (await runTerminal({ ...options, world, posId: 'POS2', window: PORTRAIT })).page;
  function orderByPhone() {
    // Needs an unpaid bill in the backend and adds a dish to the first one found.
    const [bill] = world.rows(world.demo, 'transactions', { status: 'Unpaid' });
    const lines = [{ itemId: demoId('item', 'Nasi Lemak') }];
    world.placeQrOrder(world.demo, { transactionId: bill!.transaction_id, lines });
  }
  await checkOutBreakfast(page);
  // Typed as 450.00, but a card can't take more than is due, so 45.00 is entered.
  await typeAmount(page, 'Credit Card', '45000');
  await entered(page, 'Credit Card').toBe('45.00');

  await reopenOrder(bar, /A1-/);
  await checkOut(bar);
  await tapTile(bar, 'Cash');
  await bar.locator('[aria-description=Back]').click();
  await tap(cart(bar), 'Order');
  await actOnLine(line(bar, 'Granola Bowl'), 'Void');
  await sees(page, /^The total has changed from MYR\s45\.00 to MYR\s25\.40\.$/);
  // The card was entered for the old total: 45.00 less 25.40 is 19.60 too much. The same surplus
  // counts as change on the other terminal, where cash was entered.
  await eventually(() => dueFigure(page)).toBe('Overpaid 19.60');
  await checkOut(bar);
  await sees(bar, /^The total has changed from MYR\s45\.00 to MYR\s25\.40\.$/);
  await eventually(() => dueFigure(bar)).toBe('Change 19.60');

  orderByPhone();
  await eventually(() => dueFigure(page)).toBe('Overpaid 4.65');
  orderByPhone();
  // Two phone orders raise the total from 25.40 to 40.35 and then 55.35, so the card's 45.00 goes
  // from 4.65 too much to 10.35 too little. It is never adjusted by itself, as these changes come
  // from elsewhere.
  await eventually(() => dueFigure(page)).toBe('Outstanding 10.35');
  await entered(page, 'Credit Card').toBe('45.00');
  await typeAmount(page, 'Cash', '1000');
  await typeAmount(page, 'Cash', '2000');
  // The 20.00 replaces the 10.00: 45.00 and 20.00 against 55.35 leave 9.65.
  await eventually(() => dueFigure(page)).toBe('Change 9.65');
  await completeOrder(page);
  await eventually(() => paidBills(world)).toMatchObject([
    { grand_total_amount: 5535, totalPayAmt: 6500, changeAmt: 965 },
  ]);

  await checkOutBreakfast(page);
  await typeAmount(page, 'RM10 Gift Voucher', '5000');
  // A gift voucher may exceed the bill, but the surplus is not paid out, so the change stays 0.
  await eventually(() => dueFigure(page)).toBe('Overpaid 5.00');
  await completeOrder(page);
  await eventually(() => paidBills(world)).toContainEqual(
    expect.objectContaining({ grand_total_amount: 4500, totalPayAmt: 5000, changeAmt: 0 }),
  );
});

test('a card follows what staff change at the checkout themselves, without a word', async () => {
  const { page, world } = await runTerminal({ state: { generalSetting: QUICK_SERVICE }, prepare: openTestTill });
  await checkOutBreakfast(page);
  await enterPromoCode(page, 'eighth');
  await tap(page, 'Apply');
  await eventually(() => dueFigure(page)).toBe('Outstanding 39.40');
  // A second tap on a chosen tile would take the payment off; a quick double tap must count as one
  // and leave the card entered.
  await doubleTap(paymentTile(page, 'Credit Card'), () => sees(page, 'Complete Order'));
  await entered(page, 'Credit Card').toBe('39.40');
  await tap(paymentPanel(page), 'Remove');
  // Removing the promo code raises the total again and the card follows it from 39.40 to 45.00.
  await entered(page, 'Credit Card').toBe('45.00');

  await enterPromoCode(page, 'eighth');
  await tap(page, 'Apply');
  await actOnLine(line(page, 'Avocado Toast'), 'Discount');
  await tap(page.getByRole('dialog'), '50% Off');
  // A discount on a line and one on the bill don't stand together here: giving the first removes
  // the second.
  await sees(page, 'The bill discount has been removed.');
  await tapTile(page, 'Credit Card');
  // The toast makes up 25.40 of the bill, as the test above shows. Half of that is 12.70, and
  // 45.00 less 12.70 is 32.30.
  await entered(page, 'Credit Card').toBe('32.30');
  await actOnLine(line(page, 'Avocado Toast'), 'Remove Discount');
  await entered(page, 'Credit Card').toBe('45.00');
  // The notice is for changes made elsewhere; here they were made at this very checkout.
  expect(await page.getByText(/^The total has changed/).count()).toBe(0);
  await completeOrder(page);
  await eventually(() => paidBills(world)).toMatchObject([
    { grand_total_amount: 4500, totalPayAmt: 4500, changeAmt: 0 },
  ]);
});

test('killed in the middle of a completion, a bill is paid in full or not at all', async () => {
  const program = await runTerminal({ state: { generalSetting: QUICK_SERVICE }, prepare: openTestTill });
  const { world } = program;
  const wholeBills = () =>
    world.rows(world.demo, 'transactions').flatMap((bill) => {
      const lines = world.rows(world.demo, 'transaction_items', { transaction_id: bill.transaction_id });
      const uses = world.rows(world.demo, 'voucher_redemption', { transactionId: bill.transaction_id });
      // Packs a bill into one text: status, amount paid, number of vouchers used, then the status
      // of each line.
      const parts = [bill.status, bill.totalPayAmt ?? 0, uses.length, ...lines.map((line) => line.status)].join();
      // Bills without lines are left out, so an order that was only begun doesn't upset the count.
      return lines.length > 0 ? parts : [];
    });

  // Kills at once, after 60 ms and after 250 ms, to hit different stages of the completion.
  const delays = [0, 60, 250];
  for (const delay of delays) {
    // Read anew in each round, because the page of the round before was killed.
    const { page } = program;
    await checkOutBreakfast(page);
    await tapTile(page, 'Happy Hour', 'Credit Card');
    await tap(page, 'Complete Order');
    await page.waitForTimeout(delay);
    await program.killPage();
  }
  // Either everything was recorded, with 39.40 paid, one use of the discount and both lines paid,
  // or nothing was. A mixture such as `Paid,3940,0,Paid,Unpaid` matches neither form.
  const whole = expect.stringMatching(/^(Paid,3940,1,Paid,Paid|Unpaid,0,0,Unpaid,Unpaid)$/);
  await eventually(wholeBills).toEqual(delays.map(() => whole));
});
