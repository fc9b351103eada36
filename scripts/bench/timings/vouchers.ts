/*
 * Times a tap on a voucher at the checkout, up to the changed grand total and the state of all
 * tiles. The set-up creates 300 campaigns with 100,000 redemptions between them, submits a small
 * bill and starts a voucher session on it. Each round begins with the vouchers cleared, adds one
 * and asks the session about every voucher, as a screen of tiles would.
 */
import { createVoucherSession } from '@/checkout/operations/voucherSession';
import { newRecordId } from '@/core/database';
import type { Terminal } from '@/core/terminal';
import { addToCart, submitCart } from '@/sales/operations/cart';
import { openTrans } from '@/sales/operations/openBill';
import type { Timing } from '../timing';

const CAMPAIGNS = 300;
const REDEMPTIONS = 100_000;

let session: ReturnType<typeof createVoucherSession>;

function openCheckout(terminal: Terminal): void {
  const { db, now } = terminal;
  db.write((tx) => {
    // Each campaign allows as many uses as there are redemptions in all, so none of them runs out.
    const campaign = { title: 'Offer', discountAmount: 100, uses: REDEMPTIONS, createdAt: now() };
    const ids = Array.from({ length: CAMPAIGNS }, () => tx.create('Voucher', { ...campaign, id: newRecordId() }).id);
    for (let use = 0; use < REDEMPTIONS; use++) {
      // Deals the redemptions out in turn: the first 100 campaigns get 334 each, the other 200 get
      // 333.
      const voucherId = ids[use % CAMPAIGNS] ?? '';
      tx.create('VoucherRedemption', { id: newRecordId(), voucherId, redeemedAt: now(), isSynced: true });
    }
  });
  const { billId } = openTrans(terminal, { tableId: newRecordId(), tableName: '1', quarnTableId: 1, headCount: 2 });
  addToCart(terminal, { itemId: 'rice', qty: 3 });
  submitCart(terminal, billId);
  // Comes after the submit, so the session starts with a bill that already has its three portions.
  session = createVoucherSession(terminal);
  session.start({ onChange() {}, onRefusal() {} });
}

export const TIMINGS: Timing[] = [
  {
    name: 'vouchers: a tap to the new total and the state of 300 tiles',
    limitMs: 50,
    setUp: openCheckout,
    prepare: () => session.actions.clearVouchers(),
    async run({ store }, round) {
      const before = store.getState().priceSummary.grandTotal;
      // Each round takes another voucher, by its place in the list.
      session.actions.addVoucher(session.view().vouchers[round]?.id ?? '');
      const { vouchers, refusalFor, getRemainingUses } = session.view();
      // The answers are thrown away; asking for them is the work a redraw of the tiles needs.
      for (const voucher of vouchers) {
        refusalFor(voucher);
        getRemainingUses(voucher);
      }
      // The price summary follows after the running block.
      await Promise.resolve();
      // Guards the figure: a voucher that was refused or not found would leave the total alone and
      // look fast.
      if (store.getState().priceSummary.grandTotal === before) throw new Error('The total did not change');
    },
  },
];
