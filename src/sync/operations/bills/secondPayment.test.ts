/*
 * Has two terminals take payment for the same bill and checks what remains of the effects on
 * credit, points, cashback, vouchers and gateway charges. The setup orders on A, syncs, and opens
 * the bill on B with the same member logged in on both. The tests then complete the bill on each
 * terminal and push or pull single kinds of records by hand, to choose what arrives first.
 * Settling runs full syncs in turns, beginning with A, after which the remote rows, the bill's
 * remark and the banners are compared with what one payment should have done.
 */
import type { Values } from '@standins/index';
import { CARD, CASH, order, pay, table, tender } from '@tests/support/cafe';
import { charge, openGatewayCafe, reaches, runGateways } from '@tests/support/gateways';
import { type CafeTerminal, PATIENT, pull, push } from '@tests/support/twoTerminals';
import { openCheckoutVouchers, openVoucherCafe } from '@tests/support/vouchers';
import { beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest';
import { selectCashback, selectCredit } from '@/checkout/operations/memberChoices';
import { formatMoney } from '@/core/money';
import { type Notice, onNotice } from '@/core/notices';
import { CLEAR_LOGGED_IN_MEMBER, SET_LOGGED_IN_MEMBER } from '@/core/store';
import { readReceipt } from '@/printing/operations/documents';
import { updateTransactionStatus } from '@/sales/operations/billReversal';
import { checkCompletion } from '@/sales/operations/checkout';
import { completeTransaction } from '@/sales/operations/completion';
import { openTrans } from '@/sales/operations/openBill';
import { currentPriceSummary } from '@/sales/operations/priceSummaryUpdater';
import { closeRecords, openRecords } from '@/session/operations/keptRecords';
import { syncMembershipTransactionsSupa } from '../members/journalPull';
import { syncMembershipSupa } from '../members/memberPull';
import { hasUnsentMembers, pushUnsyncedMembersSupa } from '../members/memberUpload';
import { startMemberUploads } from '../members/startMemberUploads';
import { hasUnsentData, pushUnsyncedDataSupabase } from '../runs/fullPush';
import { syncMemberVouchersSupa } from '../vouchers/memberVouchers';
import { syncVoucherRedemptionsSupa } from '../vouchers/redemptionPull';
import { pushUnsyncedRedemptionsSupa } from '../vouchers/redemptionUpload';
import { startVoucherUploads } from '../vouchers/startVoucherUploads';

// Both terminals take payment for one bill, and B's comes second. What did it do to members, vouchers and gateways?

const RICE = { itemId: 'rice', qty: 1 };
/**
 * Amounts are in hundredths: 200 off the rice of 1000 leaves 800 to pay.
 */
const TWO_OFF = { title: 'Two off', discountAmount: 200 };

// The returned function is run by the test runner after each test and puts the real console back.
beforeEach(() => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  return () => vi.restoreAllMocks();
});

/** A rice of 10.00 on table 1, and a member with 15.00 of credit who earns a point for each 1.00. */
async function setUp(campaigns: Values<'vouchers'>[] = []) {
  const cafe = await openVoucherCafe(campaigns);
  const { world, company, a, b, memberId, remoteBills } = cafe;
  const banners: Notice[] = [];
  onTestFinished(onNotice((notice) => banners.push(notice)));
  // Has to come before the first settling, with which both terminals fetch this balance.
  world.update(company, 'membership', { id: memberId }, { memberCredit: 1500, memberPoints: 0 });

  // Takes turns because news needs several trips. What B pushes in the second turn reaches A in
  // the third, and A's answer to it goes up in the fourth round at the latest through a further
  // turn. A goes first, so unless a test has pushed before, A's payment is the first one.
  async function settle() {
    for (const terminal of [a, b, a, b, a]) {
      await pushUnsyncedDataSupabase(terminal);
      for (const sync of [pull, syncMembershipSupa, syncMemberVouchersSupa, syncVoucherRedemptionsSupa])
        await sync(terminal);
      await syncMembershipTransactionsSupa(terminal, { fullReconcile: true });
    }
    // Guards the tests themselves: with something still unsent, the balances read afterwards would
    // not be final.
    expect([hasUnsentData(a), hasUnsentData(b)]).toEqual([false, false]);
  }
  // B can open the bill only after it has been pushed and pulled, hence the settling in between.
  const billId = order(a, 1, RICE);
  await settle();
  openTrans(b, table(1));
  for (const { store } of [a, b]) store.dispatch(SET_LOGGED_IN_MEMBER(memberId));

  return {
    ...cafe,
    billId,
    settle,
    // One string with the titles from both terminals, a line for each, so a test can also check
    // where a title ends.
    told: () => banners.map(({ title }) => title).join('\n'),
    remark: () => remoteBills()[0]?.transaction_remarks,
    // Reads the back end's row and not a terminal's copy, which may be behind.
    balance() {
      const { memberCredit, memberPoints } = world.rows(company, 'membership')[0]!;
      return { credit: memberCredit, points: memberPoints };
    },
    // Completes the bill without tendering money, as the credit covers it: 1000 of the 1500.
    payFromCredit(terminal: CafeTerminal) {
      selectCredit(terminal, true);
      completeTransaction(terminal, checkCompletion(terminal, billId, currentPriceSummary(terminal)));
    },
  };
}

/** Offline, so that each test says when things go up. */
async function payWith(terminal: CafeTerminal, choose: (vouchers: ReturnType<typeof openCheckoutVouchers>) => void) {
  await terminal.setNetwork('down');
  const vouchers = openCheckoutVouchers(terminal);
  // Vouchers must be chosen before the bill is tendered, so that their discount is in the total.
  choose(vouchers);
  completeTransaction(terminal, tender(terminal));
  vouchers.close();
  await terminal.setNetwork('up');
}

describe('a member', () => {
  it.each([
    ['before', true],
    ['after', false],
  ])('gets the credit back and the points once when the balance goes up %s the bill', async (_, isEarly) => {
    const { a, b, billId, payFromCredit, settle, balance, told, remark } = await setUp();
    completeTransaction(a, tender(a));
    payFromCredit(b);
    // Here B's charge is already in the balance when its payment turns out to be the second, so it
    // has to be reversed. In the other case the bill goes up while the charge is still waiting on
    // B.
    if (isEarly) {
      for (const terminal of [a, b]) await pushUnsyncedMembersSupa(terminal);
      await syncMembershipTransactionsSupa(b);
    }
    await settle();
    // The rice earns 10 points. Counting both payments would give 20, and keeping B's charge would
    // leave 500 of credit.
    expect(balance()).toEqual({ credit: 1500, points: 10 });
    expect(remark()).toBe(`Second payment on POS2: Credit ${formatMoney(1000)} (given back)`);
    expect(told()).toContain('were put back');
    // Credit is put back by the program, so staff must not be told to hand over that amount as
    // well.
    expect(told()).not.toContain('Give back');

    // The refund is for the first payment, which was not from credit. It takes the 10 points away
    // and must not add the 1000 a second time.
    updateTransactionStatus(b, billId, 'Refunded');
    await settle();
    expect(balance()).toEqual({ credit: 1500, points: 0 });
  });

  it.each(['before', 'after'])(
    "stays charged for the first payment when the second is refunded unsent, %s the first's entry is pulled",
    async (when) => {
      const { a, b, billId, payFromCredit, settle, balance, remoteBills } = await setUp();
      payFromCredit(a);
      completeTransaction(b, tender(b));
      await pushUnsyncedDataSupabase(a);
      if (when === 'after') await syncMembershipTransactionsSupa(b);
      // B has not sent its payment yet and refunds it. That ends B's own sale and must leave A's
      // alone, whose entry is here already or arrives with the next pull.
      updateTransactionStatus(b, billId, 'Refunded');
      await syncMembershipTransactionsSupa(b);
      await settle();
      // One charge remains: 1500 less 1000 is 500, with 10 points for the sale.
      expect([remoteBills()[0]?.status, balance()]).toEqual(['Paid', { credit: 500, points: 10 }]);
    },
  );

  it('gets everything back when the payment that was refunded unsent is the first after all', async () => {
    const { a, b, billId, payFromCredit, balance } = await setUp();
    payFromCredit(a);
    completeTransaction(b, tender(b));
    // A sends the member's movement but not its bill. So B's bill, refunded by then, is the first
    // to arrive, and A's charge has no sale left to stand for.
    await pushUnsyncedMembersSupa(a);
    await syncMembershipTransactionsSupa(b);
    updateTransactionStatus(b, billId, 'Refunded');
    await pushUnsyncedDataSupabase(b);
    expect(balance()).toEqual({ credit: 1500, points: 0 });
  });

  it.each([true, false])('is on the receipt as the first payment had them (with a member: %s)', async (hasMember) => {
    const { a, b, billId, payFromCredit, settle } = await setUp();
    // A's payment goes up first and decides what the receipt shows, so this sale has no member
    // although B's had one.
    if (!hasMember) a.store.dispatch(CLEAR_LOGGED_IN_MEMBER());
    payFromCredit(b);
    completeTransaction(a, tender(a));
    await settle();
    const creditShown = () => readReceipt(b, billId, 'Reprint')?.membership?.movement.creditSpent;
    // With a member, the receipt shows that the first payment spent no credit, and not the 1000
    // that B took. Without one it has no such figure.
    expect(creditShown()).toBe(hasMember ? 0 : undefined);
    updateTransactionStatus(b, billId, 'Refunded');
    // Refunding the bill on B must not bring the figures of B's own payment back.
    expect(creditShown()).toBe(hasMember ? 0 : undefined);
  });

  it('pays once from credit that would not cover both payments', async () => {
    const { a, b, payFromCredit, settle, balance } = await setUp();
    // Each terminal checks its own copy of the balance, so both accept 1000 of the same 1500.
    for (const terminal of [a, b]) payFromCredit(terminal);
    for (const terminal of [a, b]) {
      onTestFinished(startMemberUploads(terminal));
      // Waiting inside the loop sends A's movement before B's upload starts, at which point 500 is
      // left for a charge of 1000.
      await expect.poll(() => hasUnsentMembers(terminal), PATIENT).toBe(false);
    }
    await settle();
    expect(balance()).toEqual({ credit: 500, points: 10 });
  });

  it('gets the credit back although the terminal was emptied by a logout in between', async () => {
    const { a, b, company, payFromCredit, balance } = await setUp();
    completeTransaction(a, tender(a));
    payFromCredit(b);
    await pushUnsyncedMembersSupa(b);
    await pushUnsyncedDataSupabase(a);
    // By now B's charge has gone up and A's bill has arrived, but B has not heard that its payment
    // is the second. It must still find that out after its records were closed and opened again.
    closeRecords(b.db, company.userId);
    openRecords(b.db, company.userId, '');
    await pushUnsyncedDataSupabase(b);
    expect(balance()).toEqual({ credit: 1500, points: 10 });
  });

  it('is owed the cashback, which staff are told apart from the cash', async () => {
    const { a, b, world, company, memberId, voucherId, settle, told, remark } = await setUp([TWO_OFF]);
    const reward = { voucherId, memberId, campaignType: 'cashback', cashbackStatus: 'pending', cashbackAmount: 300 };
    world.seed(company, 'voucher_redemption', [{ ...reward, redeemedAt: new Date().toISOString() }]);
    await settle();
    completeTransaction(a, tender(a));
    selectCashback(b, true);
    // Cashback pays 300 of the 1000, so 700 is due in cash. The guest hands over 1000, and the
    // remark must name the 700 that was kept.
    completeTransaction(b, tender(b, CASH, 1000));
    await settle();
    expect(remark()).toBe(`Second payment on POS2: Cash ${formatMoney(700)}; Cashback ${formatMoney(300)}`);
    // The line break shows that the request for cash ends there, without the cashback in its
    // amount.
    expect(told()).toContain(`Give back Cash ${formatMoney(700)}\n`);
    expect(told()).toContain(`${formatMoney(300)} of cashback`);
  });
});

describe('vouchers', () => {
  it.each<[string, (b: CafeTerminal, billId: string, a: CafeTerminal) => unknown]>([
    ['had not gone up', () => {}],
    ['had gone up', (b) => pushUnsyncedRedemptionsSupa(b)],
    ['was refunded offline', (b, billId) => updateTransactionStatus(b, billId, 'Refunded')],
    [
      "was refunded unsent, with the first's use pulled",
      async (b, billId, a) => {
        // B knows of A's use before it refunds, and must reverse its own without touching that
        // one.
        await pushUnsyncedDataSupabase(a);
        await syncVoucherRedemptionsSupa(b);
        updateTransactionStatus(b, billId, 'Refunded');
        await pushUnsyncedRedemptionsSupa(b);
      },
    ],
  ])('count for the first payment alone when the second %s', async (_, meanwhile) => {
    const { a, b, billId, voucherId, settle, remoteUses } = await setUp([TWO_OFF]);
    for (const terminal of [a, b]) await payWith(terminal, (vouchers) => vouchers.addVoucher(voucherId));
    // Read before anything syncs, so these are the uses of A's payment and no others.
    const firstUseIds = a.db.query('VoucherRedemption').keys();
    await meanwhile(b, billId, a);
    await settle();
    // The second use is kept as a row and loses its success status; it is not deleted.
    expect(remoteUses()).toHaveLength(2);
    expect(remoteUses().flatMap(({ id, rewardStatus }) => (rewardStatus === 'success' ? id : []))).toEqual(firstUseIds);
  });

  it('of the first payment stay used when a second without any is refunded unsent', async () => {
    const { a, b, billId, voucherId, settle, remoteUses } = await setUp([TWO_OFF]);
    await payWith(a, (vouchers) => vouchers.addVoucher(voucherId));
    await pushUnsyncedDataSupabase(a);
    pay(b);
    // The upload that runs in the background is started too, so that it sees the refund as it
    // would on a working terminal.
    onTestFinished(startVoucherUploads(b));
    updateTransactionStatus(b, billId, 'Refunded');
    await settle();
    expect(remoteUses()).toMatchObject([{ rewardStatus: 'success' }]);
  });

  it('stay used when a void loses against the payment, also where their use arrives first', async () => {
    const { a, b, billId, voucherId, settle, remoteUses, remoteBills } = await setUp([TWO_OFF]);
    await payWith(a, (vouchers) => vouchers.addVoucher(voucherId));
    updateTransactionStatus(b, billId, 'Voided');
    await pushUnsyncedDataSupabase(b);
    // The use goes up without its bill. B pulls it while its own copy of the bill is still Voided,
    // and must not take that as a reason to give the voucher back.
    await pushUnsyncedRedemptionsSupa(a);
    await syncVoucherRedemptionsSupa(b);
    await settle();
    expect([remoteBills(), remoteUses()]).toMatchObject([[{ status: 'Paid' }], [{ rewardStatus: 'success' }]]);
  });

  it('go back when their use is pulled between an offline refund and its upload', async () => {
    const { a, b, billId, voucherId, settle, remoteUses } = await setUp([TWO_OFF]);
    await payWith(a, (vouchers) => vouchers.addVoucher(voucherId));
    await pushUnsyncedDataSupabase(a);
    await pull(b);
    updateTransactionStatus(b, billId, 'Refunded');
    // The use reaches B after the refund, so it was not there to be reversed at that moment. The
    // reversal has to follow later.
    await syncVoucherRedemptionsSupa(b);
    await settle();
    expect(remoteUses()).toMatchObject([{ rewardStatus: 'reversed' }]);
  });

  it.each(['before', 'after'])('that settled the whole bill %s a payment in cash go back', async (when) => {
    const { a, b, voucherId, settle, remoteUses, remoteBills } = await setUp([{ title: 'Free', discountAmount: 1000 }]);
    // A settles first in both cases, so the voucher's payment arrives once before the cash and
    // once after it. The cash must win either way.
    const [withVoucher, withCash] = when === 'before' ? [a, b] : [b, a];
    await withVoucher.setNetwork('down');
    const vouchers = openCheckoutVouchers(withVoucher);
    vouchers.addVoucher(voucherId);
    const { transactionId } = withVoucher.store.getState().openTrans;
    // The voucher takes 1000 off 1000, which leaves nothing to tender, so the bill is completed
    // directly.
    completeTransaction(withVoucher, checkCompletion(withVoucher, transactionId, currentPriceSummary(withVoucher)));
    vouchers.close();
    await withVoucher.setNetwork('up');
    pay(withCash);
    await settle();
    expect([remoteBills(), remoteUses()]).toMatchObject([[{ totalPayAmt: 1000 }], [{ rewardStatus: 'reversed' }]]);
  });

  it.each([
    ['comes back when only the second payment used it', 1, false, 1, false],
    ['stays used when both payments used its one use', 1, true, 0, false],
    ['is named to staff when both payments took one of its uses', 3, true, 1, true],
  ])("a member's copy %s", async (_, uses, isUsedByBoth, usesLeft, isNamed) => {
    const setting = await setUp([{ ...TWO_OFF, audience: 'assigned' }]);
    const { a, b, world, company, voucherId, memberId, settle, told, remoteUses } = setting;
    const [copy] = world.seed(company, 'member_vouchers', [
      { voucher_id: voucherId, member_id: memberId, uses_total: uses, uses_left: uses },
    ]);
    // Both terminals must have pulled the copy before it can be added at their checkouts.
    await settle();
    // When the first payment is not to use the copy, this adds nothing and A pays the full price.
    await payWith(a, (vouchers) => isUsedByBoth && vouchers.addCopy(copy!.id));
    await payWith(b, (vouchers) => vouchers.addCopy(copy!.id));
    // B's use arrives ahead of A's payment, so the use that counts first at the back end is the
    // one of the second payment.
    await pushUnsyncedRedemptionsSupa(b);
    await settle();
    // Of one use taken by B alone, 1 is back. Of one use taken by both, 0 are left, as the first
    // payment keeps it. Of three taken by both, 3 - 2 leaves 1, and staff are told about the copy.
    expect(world.rows(company, 'member_vouchers')).toMatchObject([{ uses_left: usesLeft }]);
    expect(remoteUses().filter(({ rewardStatus }) => rewardStatus === 'success')).toHaveLength(isUsedByBoth ? 1 : 0);
    expect(told().includes('"Two off" again')).toBe(isNamed);
  });
});

it("a gateway's charge is named with its reference, and nothing is refunded there unasked", async () => {
  const { a, b, world, notices, remoteBills } = await openGatewayCafe();
  const billId = order(a, 1, RICE);
  await push(a);
  await pull(b);
  // B opens the bill while it is unpaid and does not pull again before charging, so it does not
  // know of A's card payment.
  openTrans(b, table(1));
  pay(a, CARD);
  await push(a);
  runGateways(b);
  const attempt = charge(b, 'Fiuu');
  await reaches(attempt, 'waiting');
  // The guest's money has moved at the gateway before B's push shows that the bill was already
  // paid.
  world.endGatewayPayment('paid');
  await reaches(attempt, 'completed');
  await push(b);

  const { transId } = attempt.current().references;
  // The reference stands in the remark as well as in the banner, so the charge can still be found
  // when the banner is gone.
  expect(remoteBills()[0]?.transaction_remarks).toContain(`${formatMoney(1000)}; Fiuu reference ${transId}`);
  expect(notices).toMatchObject([{ title: expect.stringContaining(`Refund reference ${transId} at Fiuu`) }]);

  updateTransactionStatus(b, billId, 'Refunded');
  // After the refund on B, the bill must hold no link to B's charge, since the sale on it is A's.
  // The gateway still has the charge as paid with nothing refunded, which leaves that step to
  // staff.
  expect(b.db.get('TransactionV2', billId)?.gatewayAttempt).toBeNull();
  expect(world.gatewayPayments()).toMatchObject([{ state: 'paid', refunded: 0 }]);
});
