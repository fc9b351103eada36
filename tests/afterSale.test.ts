import { DEMO_STAFF, demoId, type Standins } from '@standins/index';
import { CASH, pay } from '@tests/support/cafe';
import { refuseNextWriteOf } from '@tests/support/refusedWrites';
import { runTerminal } from '@tests/support/runningTerminal';
import { button, choose, eventually, noDialog, openTab, sees, tap } from '@tests/support/steps/anyScreen';
import { checkOut, chooseOption, grandTotal, line, orderedLines } from '@tests/support/steps/cart';
import { dueFigure } from '@tests/support/steps/checkout';
import { proceedWith } from '@tests/support/steps/gateway';
import { atPart, cancelSplit, chooseUnits, offeredLines, payChosenWith, startSplit } from '@tests/support/steps/split';
import { GRID_POS, heldTables, openTable } from '@tests/support/steps/tables';
import { openTillWith } from '@tests/support/steps/till';
import {
  beginRefund,
  billDetail,
  correctPaymentTo,
  filterByDay,
  listedBills,
  listedDays,
  openBill,
  refundDialog,
  searchBills,
} from '@tests/support/steps/transactions';
import { startTestStandins, type TestTerminal } from '@tests/support/terminal';
import dayjs from 'dayjs';
import { expect, test } from 'vitest';
import { addToCart, submitCart } from '@/sales/operations/cart';
import { leaveBill, openTrans } from '@/sales/operations/openBill';

const TOAST = 'Avocado Toast';
const GRANOLA = 'Granola Bowl';

/**
 * Reads the rows anew at each call, so it can be polled.
 */
const billsOf = (world: Standins, status: string) => world.rows(world.demo, 'transactions', { status });

/** Table 5 gets three toasts and two granolas, and stays open. */
function orderBreakfast(terminal: TestTerminal): void {
  const table = { tableId: demoId('table', '5'), tableName: '5', quarnTableId: 5, headCount: 3 };
  const { billId } = openTrans(terminal, table);
  addToCart(terminal, { itemId: demoId('item', TOAST), qty: 3 });
  addToCart(terminal, { itemId: demoId('item', GRANOLA), qty: 2 });
  submitCart(terminal, billId);
}

test('three guests pay their own, through a kill and on two terminals', async () => {
  const first = await runTerminal({ prepare: orderBreakfast });
  const { world } = first;
  await openTable(first.page, '5');
  await checkOut(first.page);
  await startSplit(first.page);
  await atPart(first.page, 1);
  // There are only three toasts, so the fourth choice adds nothing: the part comes to 3 × 2540 =
  // 7620.
  await chooseUnits(first.page, TOAST, TOAST, TOAST, TOAST);
  await payChosenWith(first.page, 'Cash');
  await atPart(first.page, 2);
  // One part is paid and the second is begun, so the restart has to find the split again from what
  // was stored.
  await first.killShell();

  const { page } = await first.restart();
  await openTable(page, '5');
  // What is left are the two granolas, 2 × 19.60.
  await eventually(() => grandTotal(page)).toMatch(/39\.20$/);
  await sees(page, 'Partly paid. The total is what is left.');
  await checkOut(page);
  await atPart(page, 2);
  // The paid toasts are no longer on offer, so nobody can pay them twice.
  expect(await offeredLines(page)).toEqual([`2x ${GRANOLA}`]);
  // The main bill is still unpaid at the backend but already names its one paid part, which the
  // second terminal needs below.
  await eventually(() => billsOf(world, 'Unpaid')[0]?.paidSplitTransIds).toHaveLength(1);

  // An operator who may not split is led there too: the whole amount is on offer nowhere.
  const bar = await runTerminal({ world, posId: GRID_POS, pin: DEMO_STAFF.trainee.pin });
  await openTable(bar.page, '5');
  // A bill that is partly paid can no longer be printed for the whole amount.
  expect(await button(bar.page, 'Pre-Settlement Bill').isDisabled()).toBe(true);
  await checkOut(bar.page);
  await atPart(bar.page, 2);
  await eventually(() => offeredLines(bar.page)).toEqual([`2x ${GRANOLA}`]);
  await chooseUnits(bar.page, GRANOLA);
  await payChosenWith(bar.page, 'Credit Card');
  expect(await button(bar.page, 'Cancel').count()).toBe(0);
  await tap(bar.page, 'Hold/Back');
  // One granola is still due, so the table stays held on this terminal as well.
  await eventually(() => heldTables(bar.page)).toEqual(['5']);

  // Nothing was tapped here: the payment on the other terminal has moved this one on to the third
  // part.
  await atPart(page, 3);
  await eventually(() => offeredLines(page)).toEqual([`1x ${GRANOLA}`]);
  await chooseUnits(page, GRANOLA);
  await payChosenWith(page, 'Cash');
  // The last part is paid on the first terminal, and the table becomes free on the second too.
  await eventually(() => heldTables(bar.page)).toEqual([]);
  // The parts are three toasts and one granola twice, 7620 + 1960 + 1960, which is the 11,540 of
  // the main bill.
  await eventually(() => billsOf(world, 'Paid').map((bill) => bill.grand_total_amount)).toEqual([7620, 1960, 1960]);
  // The main bill goes up after its last part.
  await eventually(() => billsOf(world, 'Split').map((bill) => bill.grand_total_amount)).toEqual([11_540]);
  expect(billsOf(world, 'Split')[0]?.paidSplitTransIds).toHaveLength(3);

  await openTab(page, 'Transactions');
  await openBill(page, '#A1-0000001');
  expect(await button(billDetail(page), 'Receipt').isDisabled()).toBe(true);
  // Each part is a bill with a number of its own, and the two sides lead to one another.
  await tap(billDetail(page), '#A1-0000002');
  await sees(billDetail(page), 'Order #A1-0000002', 'Main Receipt No.', '#A1-0000001');
  await openTab(bar.page, 'Transactions');
  await sees(bar.page, /^No permission/);
}, 240_000);

test('a guest pays and goes, and the rest of the table is lowered and voided', async () => {
  const world = await startTestStandins();
  const { page } = await runTerminal({
    world,
    posId: GRID_POS,
    state: { savedPrinterSlice: { printers: world.savedPrinters('Kitchen') } },
    prepare: orderBreakfast,
  });
  // Opens the toast's line, makes the given taps and saves. It waits for the dialog to go, so that
  // the next step does not meet the old one.
  const lowerToast = async (...taps: string[]) => {
    await tap(line(page, TOAST), new RegExp(`^${TOAST}`));
    await tap(page.getByRole('dialog'), ...taps, 'Edit Item');
    await noDialog(page);
  };
  await openTable(page, '5');
  await checkOut(page);
  await startSplit(page);
  // The guest takes one toast and one granola, 2540 + 1960 = 4500.
  await chooseUnits(page, TOAST, GRANOLA);
  await payChosenWith(page, 'Cash');
  await atPart(page, 2);
  // Leaves the split with one part paid, so the table stays open with the rest.
  await tap(page, 'Hold/Back');

  await openTab(page, 'Transactions');
  await openBill(page, '#\\S+');
  // Begun only for its warning and then cancelled, so the paid part stands for the steps below.
  await beginRefund(page, 'Wrong order');
  await sees(refundDialog(page), 'Table 5 is still open: after the refund, these dishes are due there again.');
  await tap(refundDialog(page), 'Cancel');
  await openTab(page, 'Order');

  await openTable(page, '5');
  // Three less would leave no toast, though one is paid already, so the change is refused as a
  // whole.
  await lowerToast('One less', 'One less', 'One less');
  await sees(page, /^Part of this is paid already/);
  expect(await orderedLines(page)).toEqual([`3 × ${TOAST}`, `2 × ${GRANOLA}`]);
  // Two toasts remain, which still covers the paid one.
  await lowerToast('One less');
  await eventually(() => orderedLines(page)).toEqual([`2 × ${TOAST}`, `2 × ${GRANOLA}`]);
  await chooseOption(page, 'Void Table');
  await tap(page.getByRole('dialog'), 'Confirm');
  await eventually(() => heldTables(page)).toEqual([]);

  // Picks from each paper the word VOIDED and the dish lines, a quantity followed by three spaces.
  const dishes = () => world.papers('Kitchen').map((paper) => paper.match(/VOIDED|\d {3}.*/g));
  // The first paper is the toast taken off the order. The second is the voided table, with only
  // the unpaid toast and granola: the paid ones are not called back from the kitchen.
  await eventually(dishes).toEqual([
    ['VOIDED', `1   ${TOAST}`],
    ['VOIDED', `1   ${TOAST}`, `1   ${GRANOLA}`],
  ]);
  // One toast and one granola were left, so the voided rest happens to equal the guest's paid
  // part, 4500.
  await eventually(() => billsOf(world, 'Voided')).toMatchObject([{ grand_total_amount: 4500 }]);
  expect(billsOf(world, 'Paid')).toMatchObject([{ grand_total_amount: 4500 }]);
});

test('on an upright screen a split is cancelled, and the whole bill is due again', async () => {
  const upright = { width: 1080, height: 1920 };
  const { page, world } = await runTerminal({ window: upright, screen: upright, prepare: orderBreakfast });
  await openTable(page, '5');
  await tap(page, /Grand Total/);
  await checkOut(page);
  await startSplit(page);
  // `entries` counts from 0 and the parts from 1.
  for (const [part, name] of [TOAST, GRANOLA].entries()) {
    await atPart(page, part + 1);
    // A part without any dish cannot be paid.
    expect(await button(page, 'Next').isDisabled()).toBe(true);
    await chooseUnits(page, name);
    await tap(page, 'Next');
    await payChosenWith(page, 'Cash');
  }
  await atPart(page, 3);
  await cancelSplit(page);
  // The whole bill is due again, 3 × 25.40 + 2 × 19.60 = 115.40, although 45.00 had been paid.
  await eventually(() => dueFigure(page)).toBe('Outstanding 115.40');
  // Both paid parts are voided, so they no longer count towards the new split, which begins at
  // part 1.
  await eventually(() => billsOf(world, 'Voided')).toHaveLength(2);
  await startSplit(page);
  await atPart(page, 1);
});

test('the till is closed elsewhere during a split, which goes on once it is open again', async () => {
  const world = await startTestStandins();
  const { demo } = world;
  // Switched on before the terminal starts, so that it knows of the till from the beginning.
  world.update(demo, 'till_settings', { outlet_id: demo.outletId }, { enabled: true });
  const { page } = await runTerminal({ world, prepare: orderBreakfast });
  await openTillWith(page, 2);
  await openTab(page, 'Order');
  // Gives entries such as "sale 7620", with the cash part of the payment only.
  const tillCash = () => world.rows(demo, 'till_entries').map((entry) => `${entry.entry_type} ${entry.cash_amount}`);
  await openTable(page, '5');
  await checkOut(page);
  await startSplit(page);
  await chooseUnits(page, TOAST, TOAST, TOAST);
  await payChosenWith(page, 'Cash');
  await eventually(tillCash).toEqual(['sale 7620']);

  world.update(demo, 'till_sessions', {}, { status: 'closed', closed_at: new Date().toISOString() });
  // The row above was changed behind the terminal's back; this notice makes it look at the till
  // sessions again.
  world.announce([demo.outletId], 'update_data', { dbTable: ['till_sessions'], outlet_ids: [demo.outletId] });
  await sees(page, 'Open the till first.');
  // Does not get through while the till is closed: the split is found again below, at its second
  // part.
  await cancelSplit(page);
  await sees(page, 'Front Counter is closed');
  await openTillWith(page, 2);
  await openTab(page, 'Order');
  await openTable(page, '5');
  await checkOut(page);
  // The first part has stayed paid, so the split goes on where it stopped.
  await atPart(page, 2);

  await chooseUnits(page, GRANOLA);
  await proceedWith(page, 'Fiuu');
  // The payment at the gateway stays open until the test ends it, as the guest would on their
  // phone.
  world.endGatewayPayment('paid');
  await tap(page, 'No Receipt');
  await atPart(page, 3);
  await chooseUnits(page, GRANOLA);
  await payChosenWith(page, 'Cash');
  // The gateway payment is entered in the till too, but with 0, since no cash went into the
  // drawer.
  await eventually(tillCash).toEqual(['sale 7620', 'sale 0', 'sale 1960']);
  await eventually(() => billsOf(world, 'Split')).toHaveLength(1);
});

test('a past bill is found, corrected, printed, and refunded once', async () => {
  const world = await startTestStandins();
  // Far enough back to be listed under another day than today's bill.
  const lastMonth = dayjs().subtract(40, 'day');
  const { page } = await runTerminal({
    world,
    state: { savedPrinterSlice: { printers: world.savedPrinters('Receipt') } },
    prepare(terminal) {
      const cash = terminal.db.query('PaymentMethodV2').where("titleName == 'Cash'").first();
      for (const time of [lastMonth, dayjs()]) {
        orderBreakfast(terminal);
        // The replaced clock dates the payment. The 12,000 covers the 11,540 that is due.
        pay({ ...terminal, now: () => time.toDate() }, { ...CASH, quarnSubFuncId: cash!.quarnSubFuncId }, 12_000);
        // Has to come before the next round, which opens a new bill on the same table.
        leaveBill(terminal);
      }
    },
  });
  await openTab(page, 'Transactions');
  // The newest comes first, so the bill of today stands above that of last month.
  await eventually(() => listedBills(page)).toEqual(['#A1-0000002', '#A1-0000001']);
  await filterByDay(page, lastMonth.format('YYYY-MM-DD'));
  await eventually(() => listedDays(page)).toEqual([lastMonth.format('dddd, DD MMMM YYYY')]);
  await choose(page.getByRole('combobox', { name: 'Transactions' }), 'Member Transactions');
  await page.getByRole('combobox', { name: 'Transactions' }).click();
  // Without `exact`, the name would also match "Member Transactions", which contains it.
  await page.getByRole('option', { name: 'Transactions', exact: true }).click();
  // Both days are back, so the day filter has not outlived the change to another list and back.
  await eventually(() => listedDays(page)).toHaveLength(2);
  // Found in small letters and without the "#".
  await searchBills(page, 'a1-0000001');
  await eventually(() => listedBills(page)).toEqual(['#A1-0000001']);

  await openBill(page, '#A1-0000001');
  for (const tile of ['Invoice', 'e-Invoice']) {
    await tap(billDetail(page), tile);
    // The invoice is shown as an embedded document and the e-invoice as a drawn image, so each
    // tile has its own sign of being ready.
    await page
      .getByRole('dialog')
      .locator(tile === 'Invoice' ? 'embed' : 'svg[role=img]')
      .first()
      .waitFor();
    await page.keyboard.press('Escape');
    await noDialog(page);
  }
  // Done before the refund, so that the receipt at the end can show the corrected payment.
  await correctPaymentTo(page, 'Credit Card');
  await sees(page, 'Changed payment to Credit Card');
  await noDialog(page);

  await beginRefund(page, 'Wrong order');
  // Makes the first attempt fail while it is being stored, to show that no half of a refund
  // remains.
  await refuseNextWriteOf(page, 'Refunded');
  await tap(refundDialog(page), 'Confirm');
  await sees(page, 'Nothing was changed.');
  expect(await page.getByText('Refunded').count()).toBe(0);
  // The second click must not refund again; the single row at the backend below confirms it.
  await button(refundDialog(page), 'Confirm').dblclick();
  await noDialog(page);
  await sees(billDetail(page), 'Status: Refunded', 'Refund reason: Wrong order');
  await eventually(() => listedBills(page)).toEqual(['#A1-0000001 Refunded']);
  // The bill was paid last month, but its refund now lists it under today.
  expect(await listedDays(page)).toEqual([expect.stringMatching(/^Today/)]);
  expect(await button(billDetail(page), 'Refund').isDisabled()).toBe(true);
  await eventually(() => billsOf(world, 'Refunded')).toHaveLength(1);

  await tap(billDetail(page), 'Receipt');
  // The one paper tells of the refund and, further down, of the corrected payment instead of the
  // cash first taken.
  await eventually(() => world.papers('Receipt')).toEqual([expect.stringMatching(/REFUNDED[\s\S]*CREDIT CARD/)]);
});
