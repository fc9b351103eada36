/*
 * Runs the actions on the open order against a test café with printers and checks bill, cart,
 * stock and kitchen papers together. Most tests send a first order, put more in the cart and then
 * act, because what happens to the unsent cart is where the actions differ: holding, switching and
 * voiding a table send it, while voiding all items drops it. Refused actions must leave the open
 * bill and the cart untouched.
 */
import { CAKE_STOCK, order, payPart, tender } from '@tests/support/cafe';
import { openPrintingCafe } from '@tests/support/printingCafe';
import { expect, onTestFinished, test } from 'vitest';
import { transItemsOf } from '@/core/database';
import { ENABLE_QUICK_SERVICE_MODE } from '@/core/store';
import { webhookEventsOf } from '@/integrations/rules/webhookEvents';
import { startKitchenDispatch } from '@/printing/operations/kitchenDispatch';
import { i18n } from '@/resources/texts';
import { onAnnouncements } from '@/sales/operations/announcements';
import { updateTransactionStatus } from '@/sales/operations/billReversal';
import { addToCart, submitCart } from '@/sales/operations/cart';
import { openQuickBill } from '@/sales/operations/openBill';
import { withTotals } from '@/sales/rules/billTotals';
import { SalesError } from '@/sales/rules/salesError';
import { wordRefusal } from '@/sales/rules/wordRefusal';
import { holdOrder, prepareCheckout, switchOrder, voidAllItems, voidTable } from './orderActions';

async function openCafe() {
  const { terminal, printers } = await openPrintingCafe();
  // Starting the dispatch returns its stop, which ends it along with the test.
  onTestFinished(startKitchenDispatch(terminal));
  const state = () => terminal.store.getState();
  const linesOf = (billId: string) =>
    transItemsOf(terminal.db, billId)
      .all()
      .map(({ itemId, status }) => `${itemId} ${status}`);
  return { terminal, printers, state, linesOf };
}

test('an empty quick order is neither held nor checked out; a switch sends its cart to it', async () => {
  const { terminal, state, linesOf } = await openCafe();
  const heldId = order(terminal, 1, { itemId: 'rice', qty: 1 });
  expect(holdOrder(terminal)).toBe(true);
  terminal.store.dispatch(ENABLE_QUICK_SERVICE_MODE({ isEnabled_quickServiceMode: true }));
  const { billId } = openQuickBill(terminal);
  // The quick order has no lines and the cart is empty, so both give false and the order stays
  // open.
  expect([holdOrder(terminal), prepareCheckout(terminal)]).toEqual([false, false]);
  expect(state().openTrans.transactionId).toBe(billId);

  addToCart(terminal, { itemId: 'tea', qty: 1 });
  // The tea belongs to the quick order, so it must land there and not on the bill that is switched
  // to.
  switchOrder(terminal, heldId);
  expect([linesOf(billId), linesOf(heldId)]).toEqual([['tea Unpaid'], ['rice Unpaid']]);
  expect(state().openTrans.transactionId).toBe(heldId);
});

test('a refused submit leaves bill and cart as they were', async () => {
  const { terminal, state } = await openCafe();
  const otherId = order(terminal, 2, { itemId: 'tea', qty: 1 });
  const billId = order(terminal, 1, { itemId: 'rice', qty: 1 });
  addToCart(terminal, { itemId: 'tea', qty: 1 });
  // The bill is voided while it is still open on the till with tea in its cart, which makes each
  // action below refuse.
  updateTransactionStatus(terminal, billId, 'Voided');
  // The actions share one terminal, which works only because each refusal changes nothing. For
  // voidAllItems this means that the lines must be refused before the cart is emptied.
  for (const action of [holdOrder, prepareCheckout, voidTable, voidAllItems, () => switchOrder(terminal, otherId)]) {
    expect(() => action(terminal)).toThrow(SalesError);
    expect([state().openTrans.transactionId, state().cartList.cartItems.length]).toEqual([billId, 1]);
  }
});

test('a dish that has left the menu while it lay in the cart is named, so that staff can take it out', async () => {
  const { terminal } = await openCafe();
  order(terminal, 1, { itemId: 'cake', qty: 1 });
  for (const itemId of ['tea', 'rice']) addToCart(terminal, { itemId, qty: 1 });
  terminal.db.write((tx) => tx.delete('ItemV2', 'rice'));
  // holdOrder throws at once. The async wrapper turns that into a rejection, so that catch can
  // word it.
  const refusal = await (async () => holdOrder(terminal))().catch((error) => wordRefusal(error, i18n.t));
  expect(refusal).toBe('Item not found! (Fried Rice)');
});

test('the checkout starts without earlier payments, unless it is asked to keep them', async () => {
  const { terminal, state } = await openCafe();
  order(terminal, 1, { itemId: 'rice', qty: 1 });
  tender(terminal);
  prepareCheckout(terminal, { keepsPayments: true });
  expect(state().paymentPaidAmount.records).toHaveLength(1);
  // Without the option the payment kept by the call above is cleared.
  prepareCheckout(terminal);
  expect(state().paymentPaidAmount.records).toEqual([]);
});

test('a voided table keeps its cart and totals, returns its stock, and the kitchen is told', async () => {
  const { terminal, printers, state, linesOf } = await openCafe();
  const billId = order(terminal, 1, { itemId: 'cake', qty: 2 });
  addToCart(terminal, { itemId: 'rice', qty: 1 });
  voidTable(terminal);
  // The total counts the cart as well: two cakes at 1200 and one rice at 1000 make 3400.
  expect(terminal.db.get('TransactionV2', billId)).toMatchObject({ status: 'Voided', grandTotal: 3400 });
  expect(linesOf(billId)).toEqual(['cake Voided', 'rice Voided']);
  expect(terminal.db.get('ItemStockV2', 'cake-stock')?.stock_qty).toBe(CAKE_STOCK);
  expect(state().openTrans.transactionId).toBe('');
  // Printing goes on after voidTable has returned, hence the poll. The rice is sent before the
  // void, so its order comes out first and the docket second.
  await expect
    .poll(() => printers.papers('Kitchen'))
    .toEqual([expect.stringContaining('Fried Rice'), expect.stringMatching(/Voided Table.*Fried Rice/is)]);
});

// The totals cover the two unpaid cakes and the rice: 2400 + 1000 = 3400. Ten percent off the
// cakes takes 240, which gives 3160. The amount of 300 is spread over three cakes, so two of them
// carry 200, which gives 3200.
test.each([
  ['nothing', {}, 3400],
  ['a percentage', { itemDiscFeat: 2, itemDiscParam: 10 }, 3160],
  ['an amount', { itemDiscFeat: 1, itemDiscParam: 300 }, 3200],
])(
  'a guest has paid for one of three cakes with %s off, and the rest of the table is voided',
  async (_, off, total) => {
    const { terminal, printers, linesOf } = await openCafe();
    const { db } = terminal;
    db.write((tx) => tx.update('ItemV2', 'cake', { kpList: [1] }));
    const billId = order(terminal, 1, { itemId: 'cake', qty: 3, ...off }, { itemId: 'beer', qty: 1 });
    const [cakes, beer] = transItemsOf(db, billId).all();
    const part = payPart(terminal, [{ ...cakes!, qty: 1 }, beer!]);
    addToCart(terminal, { itemId: 'rice', qty: 1 });
    const reported: string[] = [];
    onAnnouncements(terminal, (heard) => reported.push(...webhookEventsOf(heard).map(({ trigger }) => trigger)));
    submitCart(terminal, billId);
    // Forgets what the submit announced, so that only the void's events are left to compare.
    reported.length = 0;
    voidTable(terminal);

    const bill = db.get('TransactionV2', billId)!;
    expect(bill).toMatchObject({ status: 'Voided', grandTotal: total });
    // The very same object comes back when the totals already fit the lines, so the stored totals
    // need no correction.
    expect(withTotals(bill, transItemsOf(db, billId).all())).toBe(bill);
    // The paid cake and the beer keep their status. The two unpaid cakes were split off into a
    // voided line of their own, which comes last.
    expect(linesOf(billId)).toEqual(['cake Unpaid', 'beer Unpaid', 'rice Voided', 'cake Voided']);
    expect(reported).toEqual(['Transaction updated']);
    const papers = () => printers.papers('Kitchen').filter((paper) => /Voided/i.test(paper));
    // The docket names the two voided cakes and must not mention the beer, which is paid.
    await expect.poll(papers).toEqual([expect.stringMatching(/Voided Table(?!.*Beer).*2 +Cake/is)]);
    const stock = () => db.get('ItemStockV2', 'cake-stock')?.stock_qty;
    // Two of three cakes return to stock; the paid one stays sold until its part is refunded
    // below.
    expect(stock()).toBe(CAKE_STOCK - 1);
    updateTransactionStatus(terminal, part.id, 'Refunded');
    expect([stock(), db.get('TransactionV2', billId)?.status]).toEqual([CAKE_STOCK, 'Voided']);
  },
);

test('voiding all items drops the cart unsent and keeps the bill open', async () => {
  const { terminal, state, linesOf } = await openCafe();
  const billId = order(terminal, 1, { itemId: 'cake', qty: 1 });
  addToCart(terminal, { itemId: 'beer', qty: 1 });
  voidAllItems(terminal);
  // The beer shows up nowhere, as the cart was never turned into lines of the bill.
  expect(linesOf(billId)).toEqual(['cake Voided']);
  expect([state().openTrans.transactionId, state().cartList.cartItems]).toEqual([billId, []]);
  expect(terminal.db.get('TransactionV2', billId)?.status).toBe('Unpaid');
});
