/*
 * Holds the day's chapters, each a stretch of work done through the screens of the running
 * terminals. They act on the shared `Restaurant` and leave things for later ones: the pairing with
 * the kitchen, a member's balance, the bar's pulled cable, bills to refund. So they have to run in
 * the order of the day. Small helpers at the top cover printing, gateway payments, seating and
 * finding a bill.
 */
import { demoId, type Values } from '@standins/index';
import { startSyncEnded } from '@tests/support/runningTerminal';
import { button, eventually, noDialog, openTab, sees, tap } from '@tests/support/steps/anyScreen';
import { actOnLine, checkOut, chooseOption, hold, line, orderedLines } from '@tests/support/steps/cart';
import { checkOutBreakfast, dueFigure, tapTile, typeAmount } from '@tests/support/steps/checkout';
import { proceedWith } from '@tests/support/steps/gateway';
import {
  chooseStations,
  enterPairCode,
  openKitchenSettings,
  readPairCode,
  ticketCard,
} from '@tests/support/steps/kitchen';
import { keyTopUp, logMemberIn, memberOnSale, openProfile } from '@tests/support/steps/members';
import { tapItem } from '@tests/support/steps/menu';
import { atPart, chooseUnits, startSplit } from '@tests/support/steps/split';
import { openTable } from '@tests/support/steps/tables';
import { openTillWith } from '@tests/support/steps/till';
import { beginRefund, billDetail, openBill, refundDialog } from '@tests/support/steps/transactions';
import type { Page } from 'playwright-core';
import { FLOAT, GRANOLA, MEMBER, type Restaurant, SHAKSHUKA, TOAST, TOP_UP } from './restaurant';

/**
 * The dialog must be left, or it would cover the screen for the next step. `last` picks the latest
 * one if another is open beneath.
 */
async function leavePrinting(page: Page): Promise<void> {
  await sees(page, 'Printing Completed!');
  await tap(page.getByRole('dialog').last(), 'Back');
}

async function printReceipt(page: Page): Promise<void> {
  await tap(page, 'Print Receipt');
  await leavePrinting(page);
}

async function reprint(page: Page): Promise<void> {
  await tap(billDetail(page), 'Receipt');
  await leavePrinting(page);
}

async function complete(page: Page, label = 'Complete Order'): Promise<void> {
  await tap(page, label);
  await printReceipt(page);
}

async function payAtGateway({ world, counter: { page } }: Restaurant, method: string): Promise<void> {
  await proceedWith(page, method);
  // The payment must be open at the gateway before it can be ended as paid.
  await eventually(() => world.gatewayPayments().at(-1)?.state).toBe('open');
  world.endGatewayPayment('paid');
  await printReceipt(page);
}

/**
 * Ends with the order held, so a chapter that goes on with the table has to open it again.
 */
async function seat(page: Page, table: string, ...dishes: string[]): Promise<void> {
  await openTable(page, table, 2);
  await tapItem(page, ...dishes);
  await hold(page);
}

/**
 * Finds the receipt number in the back end's rows. `where` must fit exactly one paid bill; the
 * wait also covers a bill that was sold offline and arrives late.
 */
async function showBill({ world, counter }: Restaurant, where: Values<'transactions'>): Promise<void> {
  const bills = () => world.rows(world.demo, 'transactions', { status: 'Paid', ...where });
  await eventually(bills).toHaveLength(1);
  const receiptNo = String(bills()[0]?.invoice_number);
  await openBill(counter.page, receiptNo);
  await sees(billDetail(counter.page), `Order ${receiptNo}`);
  // While two details are on screen a Playwright locator would be ambiguous, so this waits until
  // one is left.
  await eventually(() => billDetail(counter.page).count()).toBe(1);
}

export async function openUp({ counter, bar, kitchen, kitchenIp }: Restaurant): Promise<void> {
  await openKitchenSettings(kitchen.page);
  await tap(kitchen.page, 'Use as kitchen screen', 'Switch');
  await sees(kitchen.page, 'No orders right now', 'Cloud on');
  // The kitchen screen has to be set up first, since both tills pair with the code it shows.
  const code = await readPairCode(kitchen.page);
  // 20,000 / 5000 = 4, which is four times 50.00 for a float of 200.00.
  await Promise.all([counter, bar].map(({ page }) => openTillWith(page, FLOAT / 5000)));
  for (const { page } of [counter, bar]) {
    await openKitchenSettings(page);
    await enterPairCode(page, kitchenIp, code);
    await chooseStations(page, 'Kitchen');
    await openTab(page, 'Order');
  }
  await sees(kitchen.page, 'POS connected · 2');
}

export async function voidMergeAndSplit({ counter: { page } }: Restaurant): Promise<void> {
  await seat(page, '3', TOAST, GRANOLA, SHAKSHUKA);
  await openTable(page, '3');
  // The line has already gone to the kitchen, so the order is held again to send the void after
  // it.
  await actOnLine(line(page, GRANOLA), 'Void');
  await hold(page);
  await seat(page, '4', TOAST);
  await openTable(page, '4');
  await chooseOption(page, 'Merge Table');
  await tap(page.getByRole('dialog'), '3');
  // Table 4 becoming free shows that the merge is done. Table 3 now has its own toast, the
  // shakshuka and the toast from table 4.
  await button(page, 'Table 4, Available').waitFor();

  await openTable(page, '3');
  await checkOut(page);
  await startSplit(page);
  await chooseUnits(page, SHAKSHUKA);
  await tapTile(page, 'Cash');
  await complete(page, 'Complete split bill');
  await atPart(page, 2);
  const toasts = page
    .getByRole('list', { name: 'Select items for payment' })
    .getByRole('button', { name: `x ${TOAST}` });
  // The merged toasts stand as two lines with the same label, so the first and the last are
  // tapped. Together they make the 50.80 on the credit card.
  for (const toast of [toasts.first(), toasts.last()]) await toast.click();
  await tapTile(page, 'Credit Card');
  await complete(page, 'Complete split bill');
  await button(page, 'Table 3, Available').waitFor();
}

export async function qrOrderWithVoucher(restaurant: Restaurant): Promise<void> {
  const { world, counter } = restaurant;
  const { page } = counter;
  const lines = [TOAST, GRANOLA].map((name) => ({ itemId: demoId('item', name) }));
  // The order comes in through the back end, not from a till. Its ticket must reach the kitchen
  // before anyone at the counter touches the table.
  world.placeQrOrder(world.demo, { tableId: demoId('table', '5'), lines });
  await ticketCard(restaurant.kitchen.page, '5').waitFor();
  await button(page, 'Table 5, Hold').click();
  await eventually(() => orderedLines(page)).toHaveLength(2);
  await checkOut(page);
  await tapTile(page, 'Happy Hour');
  // The voucher has to be taken off before the gateway is asked, as it charges what is
  // outstanding. These 39.40 return in the day's takings and on the invoice.
  await eventually(() => dueFigure(page)).toBe('Outstanding 39.40');
  await payAtGateway(restaurant, 'Fiuu');
}

/** Tops up at the counter, and spends at the bar. */
export async function memberVisit({ world, counter, bar }: Restaurant): Promise<void> {
  await openProfile(counter.page, MEMBER.name);
  await keyTopUp(counter.page, 'Cash', String(TOP_UP.paid));
  await sees(counter.page, /^Are you sure you want to credit/);
  await tap(counter.page.getByRole('dialog').last(), 'Confirm');
  // 150.00 + 100.00 paid + 10.00 bonus. The wait is on the back end because the bar, another
  // terminal, has to see the new balance.
  await eventually(() => world.rows(world.demo, 'membership', { name: MEMBER.name })[0]?.memberCredit).toBe(26_000);
  await openTab(counter.page, 'Order');

  await checkOutBreakfast(bar.page);
  await logMemberIn(bar.page, MEMBER.phone);
  await eventually(() => memberOnSale(bar.page)).toContain('260.00');
  await tapTile(bar.page, 'Credit');
  await complete(bar.page);
}

/**
 * Leaves the cable out: `counterIsKilled` plugs it in again.
 */
export async function barSellsOffline({ bar: { page }, barCable }: Restaurant): Promise<void> {
  barCable.pull();
  await checkOutBreakfast(page);
  // 50.00 for a bill of 45.00. The change of 5.00 is the mark by which `refundsAndInvoice` finds
  // this bill.
  await typeAmount(page, 'Cash', '5000');
  await complete(page);
  await tapItem(page, SHAKSHUKA);
  await checkOut(page);
  // The typed 10.00 covers part of the 24.25, and the card tile takes the remaining 14.25.
  await typeAmount(page, 'Cash', '1000');
  await tapTile(page, 'Debit Card');
  await complete(page);
}

/** The bar is offline still, so the GrabFood order is the counter's, which asks for orders as it starts. */
export async function counterIsKilled(restaurant: Restaurant): Promise<void> {
  const { world, counter } = restaurant;
  await seat(counter.page, '6', GRANOLA, SHAKSHUKA);
  await ticketCard(restaurant.kitchen.page, '6').waitFor();
  await openTable(counter.page, '6');
  await checkOut(counter.page);
  await tapTile(counter.page, 'Cash');
  // Cash is chosen but the order is not completed, so after the restart table 6 must still be
  // there to be paid.
  await counter.killShell();
  // Old traffic is dropped and the order placed while the counter is down, so what is seen next
  // belongs to the new start.
  world.forgetTraffic();
  world.placeGrabOrder({ items: [{ plu: '301', quantity: 2, price: 1490 }] });
  // Stored in the shared object, because the old page is gone and later steps must use the new
  // one.
  restaurant.counter = await counter.restart();
  await eventually(world.grabOrderReports).toEqual([[101]]);
  await startSyncEnded(world, restaurant.counter.page);
  // From here the bar's offline sales can reach the back end, where the refunds look for them.
  restaurant.barCable.plugIn();

  const { page } = restaurant.counter;
  await openTable(page, '6');
  await checkOut(page);
  await payAtGateway(restaurant, 'YeahPay');
}

/** The counter pays back one of its gateway bills, and a cash bill that the bar sold offline. */
export async function refundsAndInvoice(restaurant: Restaurant): Promise<void> {
  const { page } = restaurant.counter;
  await openTab(page, 'Transactions');
  // The bar's bill is picked by its change. Both must still be paid when looked up, which
  // `showBill` requires.
  for (const bill of [{ table_number: '6' }, { changeAmt: 500 }]) {
    await showBill(restaurant, bill);
    await beginRefund(page, 'Wrong order');
    await tap(refundDialog(page), 'Confirm');
    await sees(billDetail(page), 'Status: Refunded');
    await noDialog(page);
    // The new paper says REFUNDED, and `readReceipts` counts it as negative. It comes from the
    // counter's printer, so the counter's drawer is the one that pays.
    await reprint(page);
  }

  await showBill(restaurant, { table_number: 'GrabFood' });
  // Takings are read from paper, so this bill counts through its print: 2 x 14.90 = 29.80.
  await reprint(page);

  await showBill(restaurant, { table_number: '5' });
  await tap(billDetail(page), 'Invoice');
  // Download becoming available is the sign to wait for before leaving; `readInvoice` later looks
  // for the drawn file in the counter's folder.
  await eventually(() => button(page.getByRole('dialog'), 'Download').isEnabled()).toBe(true);
  await page.keyboard.press('Escape');
  await noDialog(page);
}
