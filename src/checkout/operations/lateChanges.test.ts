/*
 * Plays random sales at terminal `a` while the bills are changed there or at terminal `b` between
 * payment and completion, then compares the money on every side. `push` and `pull` carry the
 * changes between the terminals through the back end. The sums of the completed outcomes are held
 * against the till, the sales report and the back end's rows. A shorter test covers when staff are
 * told of a new total.
 */
import { setImmediate } from 'node:timers/promises';
import { CARD, CASH, enterPayment, openTestTill, order, TAXED } from '@tests/support/cafe';
import { type SeededRandom, seededRandom } from '@tests/support/seededRandom';
import { type CafeTerminal, openTwoTerminals, pull, push } from '@tests/support/twoTerminals';
import { expect, it, onTestFinished } from 'vitest';
import { sumBy } from '@/core/numbers';
import { SALES_REPORT } from '@/reports/operations/reports';
import { presetDateRange } from '@/reports/rules/periods';
import { finish } from '@/reports/rules/steps';
import { unpaidLinesOf } from '@/sales/operations/bills';
import { leaveBill } from '@/sales/operations/openBill';
import { deleteTransItem, updateTransItem } from '@/sales/operations/orderLines';
import { startPriceSummaryUpdater } from '@/sales/operations/priceSummaryUpdater';
import { DISCOUNT } from '@/sales/rules/linePricing';
import { tillEntryAsRow } from '@/till/rules/tillRows';
import { summariseTillEntries } from '@/till/rules/tillSummary';
import { completeOrder } from './completeOrder';
import { clearPayments, removeBillDiscount, setBillDiscount, startPaymentsFollowing } from './payments';

// Between the entered payment and "Complete Order", anyone may change the bill. LATE_SEEDS=50 plays more of it.

const SEEDS = Array.from({ length: Number(process.env.LATE_SEEDS ?? 2) }, (_, index) => index + 1);
const BILLS = 15;
const DISHES = ['rice', 'tea', 'beer'] as const;

/**
 * The result is `unknown` because the runner ignores it, so functions that return different things
 * fit in one list.
 */
type Change = (terminal: CafeTerminal, billId: string, random: SeededRandom) => unknown;

/**
 * Needs at least one unpaid line to pick from; the loop below breaks off once a bill has none.
 */
function someLine({ db }: CafeTerminal, billId: string, random: SeededRandom) {
  return random.pick(unpaidLinesOf(db, billId).all());
}

/** What staff can do at any terminal. */
const LINE_CHANGES: Change[] = [
  (terminal, billId, random) => deleteTransItem(terminal, someLine(terminal, billId, random)),
  (terminal, billId, random) => {
    const line = someLine(terminal, billId, random);
    // The new quantity is drawn up to the present one, so this change never raises it.
    updateTransItem(terminal, { ...line, qty: random.between(1, line.qty) });
  },
  (terminal, billId, random) => {
    const line = someLine(terminal, billId, random);
    // The range takes in both ends of a discount: 0 leaves the price alone and 100 makes the dish
    // free.
    const discount = { itemDiscFeat: DISCOUNT.percentage, itemDiscParam: random.between(0, 100) };
    updateTransItem(terminal, { ...line, ...discount }, random.between(1, line.qty));
  },
  (terminal, billId, random) => {
    // The table's name holds its number, so ordering at that number reaches the bill being paid,
    // from either terminal.
    const tableNumber = Number(terminal.db.get('TransactionV2', billId)?.tableName);
    order(terminal, tableNumber, { itemId: random.pick(DISHES), qty: 1, salesCategoryId: TAXED });
  },
];

/**
 * Discounts on the whole bill are played at the paying terminal alone, so `b` draws from the
 * shorter list.
 */
const CHANGES_AT_CHECKOUT: Change[] = [
  ...LINE_CHANGES,
  (terminal, _billId, random) =>
    setBillDiscount(terminal, { billDiscFeat: DISCOUNT.percentage, billDiscParam: random.between(1, 50) }),
  removeBillDiscount,
];

function pay(terminal: CafeTerminal, random: SeededRandom): void {
  // In four of ten cases the amount is random and may be too little or too much; otherwise the
  // entry covers what is left.
  const amount = random.chance(0.4) ? random.between(0, 9000) : undefined;
  enterPayment(terminal, random.pick([CARD, CASH]), amount);
}

it.each(SEEDS)(
  'counts the same money on every side, whatever changes after a payment (seed %i)',
  async (seed) => {
    // All draws come from this one source, so a failing seed can be played again with the same
    // choices.
    const random = seededRandom(seed);
    const { a, b, remoteBills } = await openTwoTerminals();
    openTestTill(a);
    onTestFinished(startPriceSummaryUpdater(a));
    // `due` sums what the bills cost, `taken` what was kept after change. They differ when a guest
    // paid more than the bill came to and got no change for it.
    const sold = { due: 0, taken: 0 };

    for (let number = 1; number <= BILLS; number++) {
      const dishes = DISHES.map((itemId) => ({ itemId, qty: random.between(1, 3), salesCategoryId: TAXED }));
      const billId = order(a, number, ...dishes);
      // Started anew for each bill and stopped before the bill is left.
      const stopFollowing = startPaymentsFollowing(a, () => {});
      pay(a, random);
      if (random.chance(0.3)) pay(a, random);

      for (let changes = random.between(1, 3); changes > 0; changes--) {
        if (random.chance(0.5)) random.pick(CHANGES_AT_CHECKOUT)(a, billId, random);
        else {
          // `b` has to know the bill as it stands before it can change it, and `a` learns of the
          // change by the pull further down.
          await push(a);
          await pull(b);
          random.pick(LINE_CHANGES)(b, billId, random);
          await push(b);
          const inHand = a.store.getState().paymentPaidAmount.records;
          await pull(a);
          // A change from elsewhere must not rewrite the payments by the pull itself: the guest
          // may have handed that money over already.
          expect(a.store.getState().paymentPaidAmount.records).toEqual(inHand);
        }
        // Without this, the next change would find no line to pick.
        if (!unpaidLinesOf(a.db, billId).exists()) break;
      }

      const visit = { billId, isInFront: () => true, checkVouchers: async () => true };
      const shown = () => a.store.getState().priceSummary;
      // The summary follows changes with a delay; read at once, `isPaid` could still describe the
      // bill before the last change.
      await setImmediate();
      // A short bill is paid afresh by card for the whole total, so that a bill with dishes left
      // has no reason to be refused.
      if (!shown().isPaid) {
        clearPayments(a);
        enterPayment(a, CARD);
        await setImmediate();
      }
      const outcome = await completeOrder(a, visit);
      if (outcome.type === 'completed') {
        sold.due += outcome.bill.grandTotal;
        // The one accepted reason for not completing is a bill whose dishes are all gone.
        sold.taken += outcome.bill.totalPayAmt - outcome.bill.changeAmt;
      } else expect(unpaidLinesOf(a.db, billId).exists()).toBe(false);
      stopFollowing();
      leaveBill(a);
    }
    await push(a);

    const paid = a.db.query('TransactionV2').where("status == 'Paid'").all();
    // Guards against a run that proves little: at least 8 of the 15 bills must have been paid.
    expect(paid.length).toBeGreaterThan(BILLS / 2);
    for (const bill of paid)
      expect(sumBy(bill.payments, ({ payAmt }) => payAmt) - bill.changeAmt).toBeGreaterThanOrEqual(bill.grandTotal);
    const entries = a.db.query('TillEntryV2').all().map(tillEntryAsRow);
    // With an opening float of 0, the expected amounts consist of the sales' money alone.
    const { methods } = summariseTillEntries(entries, { openingFloat: 0 });
    const { selectedOutlet_id: outletId } = a.store.getState().generalSetting;
    const scope = { outletId, range: presetDateRange('Today'), countsTestBills: false };
    const remote = remoteBills().filter(({ status }) => status === 'Paid');
    // Till, report and back end must match the money kept, while the back end's bill totals must
    // match what was due.
    expect({
      till: sumBy(methods, ({ expected }) => expected),
      report: finish(SALES_REPORT.read(a, scope)).totalCollected,
      backEnd: sumBy(remote, (bill) => (bill.totalPayAmt ?? 0) - (bill.changeAmt ?? 0)),
      totals: sumBy(remote, (bill) => bill.grand_total_amount ?? 0),
    }).toEqual({ till: sold.taken, report: sold.taken, backEnd: sold.taken, totals: sold.due });
  },
  60_000,
);

it('tells of dishes that come from elsewhere before a payment is entered too, and of nothing that staff change here', async () => {
  const { a, b } = await openTwoTerminals();
  onTestFinished(startPriceSummaryUpdater(a));
  order(a, 1, { itemId: 'rice', qty: 1 });
  await push(a);
  // `b` needs the bill first, so that its order adds to it.
  await pull(b);
  const told: number[][] = [];
  onTestFinished(startPaymentsFollowing(a, (...totals) => told.push(totals)));
  await setImmediate();
  setBillDiscount(a, { billDiscFeat: DISCOUNT.amount, billDiscParam: 100 });
  // Gives the discount a turn of its own. Set and removed within one turn, the two could cancel
  // out before anyone looked, and the test would prove nothing.
  await setImmediate();
  removeBillDiscount(a);
  await setImmediate();

  order(b, 1, { itemId: 'rice', qty: 1 });
  await push(b);
  await pull(a);
  await setImmediate();
  // One message with the old and the new total, though no payment was entered. The discount of 100
  // and its removal left none.
  expect(told).toEqual([[1000, 2000]]);
});
