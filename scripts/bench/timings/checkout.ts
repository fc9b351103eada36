/*
 * Times the end of a sale on a bill of 40 lines: completing it through the operation alone, then
 * choosing a payment method and a voucher on screen. The last two share state, as the voucher
 * timing opens no bill or tab itself and works on the payment screen that the one before it left
 * open. Their order therefore matters.
 */
import { TAXED } from '@tests/support/cafe';
import { completeOrder } from '@/checkout/operations/completeOrder';
import { changePaidAmount } from '@/checkout/operations/payments';
import { newRecordId } from '@/core/database';
import { SET_MEMBERSHIP_ENABLED } from '@/core/store';
import type { Terminal } from '@/core/terminal';
import { knownPaymentMethods } from '@/payments/operations/paymentMethods';
import { addToCart, submitCart } from '@/sales/operations/cart';
import { openTrans } from '@/sales/operations/openBill';
import { find, openTab, painted, type Timing, tap } from '../timing';

const LINES = 40;
const CAMPAIGNS = 300;

/**
 * A new table id makes each call start a bill on a table of its own.
 */
function openLongBill(terminal: Terminal): void {
  const { billId } = openTrans(terminal, { tableId: newRecordId(), tableName: '1', quarnTableId: 1, headCount: 2 });
  for (let guest = 0; guest < LINES; guest++)
    addToCart(terminal, { itemId: 'rice', qty: 1, noteRemarks: `Guest ${guest}`, salesCategoryId: TAXED });
  submitCart(terminal, billId);
}

const figure = () => find('[aria-label=Payment] output')?.textContent;

export const TIMINGS: Timing[] = [
  {
    name: 'checkout: a bill of 40 lines completed and on disk',
    limitMs: 50,
    setUp: () => openTab('Settings'),
    // Each round completes a bill, so the next needs a new one, paid with the first known method.
    prepare(terminal) {
      openLongBill(terminal);
      const [method] = knownPaymentMethods(terminal.db);
      if (method) changePaidAmount(terminal, { type: 'tap', method });
    },
    async run(terminal) {
      const billId = terminal.store.getState().openTrans.transactionId;
      const { type } = await completeOrder(terminal, {
        billId,
        // Answering yes at once keeps these two questions out of the measured time.
        isInFront: () => true,
        checkVouchers: async () => true,
      });
      // A bill turned away would otherwise count as a very quick completion.
      if (type !== 'completed') throw new Error(`The bill was not completed: ${type}`);
    },
  },
  {
    name: 'checkout: tap on a method to the painted change',
    limitMs: 50,
    async setUp(terminal) {
      openLongBill(terminal);
      await openTab('Order');
      tap(await painted(() => find('button', 'Checkout')));
      await painted(() => find('[aria-label=Payment] button', 'Card'));
    },
    async run() {
      const before = figure();
      tap(find('[aria-label=Payment] button', 'Card'));
      // Each tap has to change the figure. If it stayed the same, painted would throw after 60
      // seconds.
      await painted(() => figure() !== before);
    },
  },
  {
    name: 'checkout: tap on one of 300 vouchers to the painted total',
    limitMs: 50,
    async setUp({ db, store, now }) {
      const campaign = { title: 'Offer', discountAmount: 100, isAllowStacking: true, createdAt: now() };
      // All vouchers go into one write rather than 300.
      db.write((tx) => {
        for (let made = 0; made < CAMPAIGNS; made++) tx.create('Voucher', { ...campaign, id: newRecordId() });
      });
      store.dispatch(SET_MEMBERSHIP_ENABLED(true));
      await painted(() => find('[aria-label=Vouchers] button'));
    },
    async run() {
      const total = () => find('[aria-label=Payment] [aria-expanded]', 'Grand Total')?.textContent;
      const before = total();
      tap(find('[aria-label=Vouchers] button'));
      await painted(() => total() !== before);
    },
  },
];
