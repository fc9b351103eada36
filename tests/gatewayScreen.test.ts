/*
 * Plays guests, staff and payment gateways against a running terminal, and compares the bills that
 * reach the server with what the gateways took and gave back. Each test opens its own counter and
 * world, starts a payment on screen, then decides its fate through the world: paid, refused,
 * expired or left hanging. Amounts are typed and stored in cents, so 1940 is MYR 19.40. Much of
 * this arrives by polling, hence the waits before the next step.
 */
import { demoId, type Standins } from '@standins/index';
import { refuseNextWriteOf } from '@tests/support/refusedWrites';
import { runTerminal } from '@tests/support/runningTerminal';
import { eventually, openTab, sees, tap } from '@tests/support/steps/anyScreen';
import { checkOut, reopenOrder } from '@tests/support/steps/cart';
import {
  checkOutBreakfast,
  completeOrder,
  dueFigure,
  payWith,
  tapTile,
  typeAmount,
} from '@tests/support/steps/checkout';
import { cancelPayment, paymentCode, payOnHostedPage, proceedWith } from '@tests/support/steps/gateway';
import { QUICK_SERVICE, tapItem } from '@tests/support/steps/menu';
import { atPart, cancelSplit, chooseUnits, startSplit } from '@tests/support/steps/split';
import { beginRefund, billDetail, openBill, refundDialog } from '@tests/support/steps/transactions';
import { startTestStandins } from '@tests/support/terminal';
import { expect, test } from 'vitest';

/** Codes are asked about every ten seconds. */
const SEVERAL_POLLS = { timeout: 240_000 };
const FIUU = 'Fiuu DuitNow QR';
const GATEWAY_METHODS = ['Revenue Monster', FIUU, 'YeahPay Card Payment'];

async function openCounter() {
  const world = await startTestStandins();
  // Both printers are set up because the tests read receipts as well as kitchen dockets.
  const savedPrinterSlice = { printers: world.savedPrinters('Receipt', 'Kitchen') };
  const generalSetting = { ...QUICK_SERVICE, isEnabled_printKp_QrOrdering: true };
  return runTerminal({ world, state: { generalSetting, savedPrinterSlice } });
}

/**
 * Reads the server's rows, not the terminal's database, so a bill appears here only after it has
 * been sent.
 */
const bills = (world: Standins, status: string) => world.rows(world.demo, 'transactions', { status });
/**
 * One row per gateway payment: its state, the cents asked for and the cents given back.
 */
const ledger = (world: Standins) =>
  world.gatewayPayments().map(({ state, amount, refunded }) => [state, amount, refunded]);
/**
 * Looks at the newest payment. The world can settle a payment only once the gateway has been
 * asked, so tests wait here first.
 */
const isAsked = (world: Standins) => eventually(() => world.gatewayPayments().at(-1)?.state).toBe('open');

test(
  'each gateway takes what cash leaves, through a cut of the network, and gives it back',
  SEVERAL_POLLS,
  async () => {
    const { page, world } = await openCounter();
    for (const method of GATEWAY_METHODS) {
      await checkOutBreakfast(page);
      await tapTile(page, 'Happy Hour');
      await eventually(() => dueFigure(page)).toBe('Outstanding 39.40');
      await typeAmount(page, 'Cash', '2000');
      await proceedWith(page, method);
      // The voucher brings the bill to 39.40; 20.00 in cash leaves 19.40 for the gateway.
      await sees(page.getByRole('region', { name: method }), /^MYR\s19\.40$/);
      await isAsked(world);
      if (method === FIUU) await paymentCode(page).waitFor();

      // The guest pays while the terminal is offline, so the result has to be learned after the
      // network returns.
      world.setNetwork('down');
      await sees(page, /^No Internet\. If the guest pays|^The card terminal's answer was lost/);
      world.endGatewayPayment('paid');
      world.setNetwork('up');
      // The card terminal's answer was lost with the network, so here staff must say that the
      // guest paid.
      if (method.startsWith('YeahPay')) await tap(page, 'Paid');
      await sees(page, /^Out of MYR\s39\.40$/);
      await tap(page, 'No Receipt');
    }
    await eventually(() => bills(world, 'Paid')).toHaveLength(3);
    await eventually(() => world.rows(world.demo, 'voucher_redemption', { campaignType: 'discount' })).toHaveLength(3);
    // The cash part of each bill opens the drawer, once per bill.
    expect(world.papers('Receipt').filter((paper) => paper.includes('[drawer]'))).toHaveLength(3);
    expect(ledger(world)).toEqual(Array(3).fill(['paid', 1940, 0]));

    await openTab(page, 'Transactions');
    for (const receiptNo of ['#A1-0000001', '#A1-0000002', '#A1-0000003']) {
      await openBill(page, receiptNo);
      await beginRefund(page, 'Wrong order');
      await tap(refundDialog(page), 'Confirm');
    }
    // Only the gateway's 19.40 goes back through the gateway, not the full 39.40.
    await eventually(() => ledger(world)).toEqual(Array(3).fill(['paid', 1940, 1940]));
  },
);

test('nobody pays twice after a refusal, a cancel, a grown bill or a kill', SEVERAL_POLLS, async () => {
  const program = await openCounter();
  const { page, world } = program;
  await checkOutBreakfast(page);
  await proceedWith(page, 'YeahPay');
  await isAsked(world);
  world.endGatewayPayment('refused');
  await sees(page, 'Payment failed:', 'Payment refused');
  await tap(page, 'Back');
  // A refused payment leaves the whole amount due, so the guest can try another way.
  await eventually(() => dueFigure(page)).toBe('Outstanding 45.00');

  await proceedWith(page, 'Revenue Monster');
  await cancelPayment(page);
  await payWith(page, 'Cash');
  // The cancelled payment succeeds after cash has closed the bill. Keeping both would charge the
  // guest twice, so the online one is returned.
  world.endGatewayPayment('paid');
  await sees(page, 'An online payment came too late and was refunded');

  await checkOutBreakfast(page);
  await proceedWith(page, 'Revenue Monster');
  await cancelPayment(page);
  await eventually(() => dueFigure(page)).toBe('Outstanding 45.00');
  // The same late payment, but with the bill still open: now it pays the bill instead of being
  // refunded.
  world.endGatewayPayment('paid');
  await sees(page, 'An online payment came in and paid the bill', 'The bill is closed already.');
  await tap(page, 'Back');

  await checkOutBreakfast(page);
  await typeAmount(page, 'Cash', '2000');
  await proceedWith(page, 'Revenue Monster');
  // Waits until the server holds the pending bill, since the order placed next names that bill by
  // its id.
  await eventually(() => bills(world, 'Unpaid').at(-1)?.paymentGateway_transStatus).toBe('pending');
  const transactionId = bills(world, 'Unpaid').at(-1)!.transaction_id!;
  world.placeQrOrder(world.demo, { transactionId, lines: [{ itemId: demoId('item', 'Granola Bowl') }] });
  // The fourth docket shows that the terminal has taken in the added dish, so the guest now pays
  // 25.00 against a total that has grown.
  await eventually(() => world.papers('Kitchen').filter((docket) => /Granola Bowl/i.test(docket))).toHaveLength(4);
  await payOnHostedPage(page);
  await sees(page, /^MYR\s25\.00 was paid online, but the total has changed/);
  await tapTile(page, 'Revenue Monster');
  await sees(page, 'The guest has paid this amount at the gateway already.');
  await tap(page, 'Checkout');
  await checkOut(page);
  // The bill is now 64.60; less 20.00 in cash and 25.00 online, 19.60 is left for the credit card.
  await eventually(() => dueFigure(page)).toBe('Outstanding 19.60');
  await tapTile(page, 'Credit Card');
  await completeOrder(page);

  await checkOutBreakfast(page);
  await proceedWith(page, FIUU);
  // The worker's write, and the checkout's own try after it.
  await refuseNextWriteOf(page, FIUU);
  await refuseNextWriteOf(page, FIUU);
  world.endGatewayPayment('paid');
  await sees(page, 'Order recording failed! Please try again!');
  // The guest is charged but the bill could not be recorded. After the restart the terminal must
  // find the payment and close the bill without asking again.
  await program.killShell();
  await program.restart();

  await eventually(() => bills(world, 'Paid').map((bill) => bill.totalPayAmt)).toEqual([4500, 4500, 6460, 4500]);
  // Five payments for four bills: the refused one took nothing, the late one went back in full,
  // and the other three each stand once.
  expect(ledger(world)).toEqual([
    ['refused', 4500, 0],
    ['paid', 4500, 4500],
    ['paid', 4500, 0],
    ['paid', 2500, 0],
    ['paid', 4500, 0],
  ]);
});

test('three guests split a bill over two gateways, and a cancel pays both back', SEVERAL_POLLS, async () => {
  const { page, world } = await openCounter();
  await tapItem(page, 'Avocado Toast', 'Granola Bowl', 'Shakshuka');
  await checkOut(page);
  await startSplit(page);

  await chooseUnits(page, 'Avocado Toast');
  await proceedWith(page, 'Revenue Monster');
  await payOnHostedPage(page);
  await tap(page, 'No Receipt');

  await atPart(page, 2);
  await chooseUnits(page, 'Granola Bowl');
  await proceedWith(page, FIUU);
  // Cancelling and choosing the same gateway again must not charge twice; the ledger below shows a
  // single 19.60 for this part.
  await cancelPayment(page);
  await proceedWith(page, FIUU);
  // Two refusals again, so that the payment succeeds at the gateway while its recording fails on
  // the terminal.
  await refuseNextWriteOf(page, FIUU);
  await refuseNextWriteOf(page, FIUU);
  world.endGatewayPayment('paid');
  await sees(page, 'Order recording failed! Please try again!');
  // Opened anew, the bill leads to its split, which completes the part that was charged.
  await tap(page, 'Back');
  await tap(page, /^Hold/);
  await reopenOrder(page, /A1-0000001/);
  await checkOut(page);
  await tap(page, 'No Receipt');

  await atPart(page, 3);
  // The second part was completed by the checkout above without a new payment: 25.40 and 19.60,
  // one row each.
  expect(ledger(world)).toEqual([
    ['paid', 2540, 0],
    ['paid', 1960, 0],
  ]);
  await cancelSplit(page);
  // The third guest has not paid, so the cancel has just these two amounts to return, each to its
  // own gateway.
  await eventually(() => world.gatewayPayments().map(({ refunded }) => refunded)).toEqual([2540, 1960]);
});

test('a hung card terminal keeps nobody waiting, and what it took after all goes back from the bill', async () => {
  const { page, world } = await openCounter();
  await checkOutBreakfast(page);
  await proceedWith(page, 'YeahPay');
  await isAsked(world);
  // The payment stays open in the world until near the end of this test, which plays the card
  // terminal that does not answer.
  await cancelPayment(page);
  await sees(page, /^The guest may have paid online already/);
  await tapTile(page, FIUU);
  await tap(page, 'Proceed to pay');
  await tap(page.getByRole('dialog'), 'Confirm');
  await sees(page, 'The card terminal has not answered yet');
  // Staff's answer frees the bill for another method, though the card terminal may still take the
  // money.
  await tap(page, 'Not paid');
  await payWith(page, 'Cash');

  await openTab(page, 'Transactions');
  await openBill(page, '#A1-0000001');
  await sees(page, /^Taken as not paid/);
  await tap(
    billDetail(page)
      .getByRole('status')
      .filter({ hasText: /^Taken as not paid/ }),
    'Refund',
  );
  // A refund cannot succeed while the payment is still undecided.
  await sees(page, 'The online refund failed');
  world.endGatewayPayment('paid');
  // Once the payment turns out to be paid, the full 45.00 goes back with no further tap. The
  // single row also shows that the other gateway chosen in between was never charged.
  await eventually(() => ledger(world)).toEqual([['paid', 4500, 4500]]);
});

test("staff's word closes a bill after a question, and is checked on", SEVERAL_POLLS, async () => {
  const { page, world } = await openCounter();
  await checkOutBreakfast(page);
  await typeAmount(page, 'Cash', '2000');
  await proceedWith(page, FIUU);
  // The button may take a while to become available, hence the longer limit of a minute.
  await page.getByRole('button', { name: 'Complete Order' }).click({ timeout: 60_000 });
  await sees(page, 'No payment has been confirmed yet');
  await tap(page.getByRole('dialog'), 'Confirm');
  await tap(page, 'No Receipt');
  // The bill is closed on staff's word already, yet the gateway is still asked, and its answer
  // contradicts them.
  world.endGatewayPayment('expired');
  await sees(page, 'Completed by hand, but no online payment has come');

  await openTab(page, 'Transactions');
  await openBill(page, '#A1-0000001');
  await sees(billDetail(page), 'Completed by hand, but no online payment has come');
  await beginRefund(page, 'Wrong order');
  // Of the 45.00 only the 20.00 in cash was received, so only that is offered back.
  await sees(refundDialog(page), /Give back: Cash MYR\s20\.00$/);
});

test('who paid at a till that has stopped since is asked for nothing at another', SEVERAL_POLLS, async () => {
  const first = await openCounter();
  const { world } = first;
  await checkOutBreakfast(first.page);
  await proceedWith(first.page, 'Revenue Monster');
  // The pending mark must reach the server before the first till dies, as the second till learns
  // of the payment from there.
  await eventually(() => bills(world, 'Unpaid').at(-1)?.paymentGateway_transStatus).toBe('pending');
  await first.killShell();

  // A second till in the same world, with its own id, takes over the bill.
  const { page } = await runTerminal({ world, posId: 'POS2', state: { generalSetting: QUICK_SERVICE } });
  await reopenOrder(page, /A1-0000001/);
  await checkOut(page);
  await eventually(() => dueFigure(page)).toBe('Outstanding 45.00');
  world.endGatewayPayment('paid');
  await sees(page, /^MYR\s45\.00 was paid online already/);
  await completeOrder(page);

  await first.restart();
  // The first till comes back to a bill already closed elsewhere: there must still be one paid
  // bill of 45.00, and the payment must be neither repeated nor refunded.
  await eventually(() => bills(world, 'Paid')).toMatchObject([{ totalPayAmt: 4500, transaction_remarks: null }]);
  expect(ledger(world)).toEqual([['paid', 4500, 0]]);
});
