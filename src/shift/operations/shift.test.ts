/*
 * Follows whole shifts through the sales, payment and till operations on a test terminal whose
 * clock the tests set by hand. The usual path opens a shift, sells and moves cash, counts, and
 * closes with the figures that the count showed; the report built from the stored entries is then
 * compared as text. Other tests cover sales that arrive late or with a different clock, a closed
 * till, unpaid bills, reading entries ahead, and who may act at the till. Amounts are whole
 * numbers in sen, so 20000 is RM200.00.
 */
import { CARD, CASH, checkOpenBill, enterPayment, order, pay, setUpCafe, table } from '@tests/support/cafe';
import { addOperator } from '@tests/support/operators';
import { createTestTerminal } from '@tests/support/terminal';
import { closeShift, countShift, inTotal, moveCash, openSessionOf, openShift } from '@tests/support/till';
import { expect, it, onTestFinished, vi } from 'vitest';
import { checkBeforeGateway, completeOrder } from '@/checkout/operations/completeOrder';
import { flushIdleWork } from '@/core/idle';
import { SET_POSID } from '@/core/store';
import type { Terminal } from '@/core/terminal';
import { i18n } from '@/resources/texts';
import { updateTransactionPayment } from '@/sales/operations/billCorrections';
import { updateTransactionStatus } from '@/sales/operations/billReversal';
import { completeTransaction } from '@/sales/operations/completion';
import { leaveBill, openTrans } from '@/sales/operations/openBill';
import { startPriceSummaryUpdater } from '@/sales/operations/priceSummaryUpdater';
import { readEntryRows, sessionEntriesOf, startEntryReadAhead } from '@/till/operations/entryRows';
import { readTillContext, requireOpenTill } from '@/till/operations/openSession';
import { closeTill, openTill } from '@/till/operations/tillActions';
import { createTillFormat } from '@/till/rules/tillFormat';
import { buildTillReportSections } from '@/till/rules/tillReport';
import { tillEntryAsRow } from '@/till/rules/tillRows';
import { toTillSessionView } from '@/till/rules/tillSessions';
import { declareMethodsOf } from '@/till/rules/tillSummary';
import { countUnpaidBills } from './preparation';
import { checkTillPin, tillStaffOf } from './tillPeople';

/**
 * The settings are one JSON text, so a second call replaces them whole. Tests use that to change
 * the tolerance in the middle of a shift.
 */
function setTolerance(terminal: Terminal, tolerance: number) {
  const { outletId, companySchema } = readTillContext(terminal);
  const settings = JSON.stringify({ enabled: true, tolerance });
  terminal.db.write((tx) =>
    tx.upsert('TillSettingsV2', { outletId, companySchema, settings, fetchedAt: terminal.now() }),
  );
}

/**
 * The terminal asks for `clock.now` each time, so a test moves time by assigning to it. The month
 * counts from 0: this is 5 March, 8:07.
 */
async function openCafe() {
  const clock = { now: new Date(2026, 2, 5, 8, 7) };
  const terminal = await createTestTerminal({ now: () => clock.now });
  setUpCafe(terminal);
  setTolerance(terminal, 50);
  return { terminal, clock };
}

/** Rice for `total`, paid with these amounts. */
function sell(terminal: Terminal, total: number, ...payments: [typeof CASH, number][]): string {
  // One portion of rice costs 1000, so the quantity sets the total: 4350 is 4.35 portions.
  const billId = order(terminal, 1, { itemId: 'rice', qty: total / 1000 });
  for (const [method, amount] of payments) enterPayment(terminal, method, amount);
  completeTransaction(terminal, checkOpenBill(terminal));
  leaveBill(terminal);
  return billId;
}

/**
 * Turns the report into one text per row, with empty cells left out, so that tests can compare it
 * line by line. `blind` asks for the report of a cashier who must not see the expected cash.
 */
function reportOf({ db }: Terminal, sessionId: string, blind = false): string[] {
  const view = toTillSessionView(db.get('TillSessionV2', sessionId)!, 0);
  const entries = sessionEntriesOf(db, sessionId).all().map(tillEntryAsRow);
  const sections = buildTillReportSections(view, entries, createTillFormat(i18n.t, 'MYR'), {
    live: view.status === 'open',
    blind,
  });
  return sections.flatMap(({ title, rows }) => [
    `# ${title}`,
    ...rows.map(({ label, qty, value }) => [label, qty, value].filter(Boolean).join(' | ')),
  ]);
}

it('takes a shift from its float to a report that adds up', async () => {
  const { terminal } = await openCafe();
  const { id } = openShift(terminal, 20000);
  // The guest gives 5000 for 4350, so 650 goes back and only 4350 counts as cash taken.
  const refunded = sell(terminal, 4350, [CASH, 5000]);
  // Of the 6000 in cash, 5000 is needed beside the card. With the first bill, cash sales come to
  // 9350.
  sell(terminal, 8000, [CARD, 3000], [CASH, 6000]);
  // Moves 2500 from card to cash after the sale, which the report lists as a correction and not as
  // a cash sale.
  updateTransactionPayment(terminal, sell(terminal, 2500, [CARD, 2500]), CASH);
  updateTransactionStatus(terminal, refunded, 'Refunded');
  moveCash(terminal, 'cash_in', 1000);
  moveCash(terminal, 'cash_out', 1500, 'Ice');
  moveCash(terminal, 'cash_drop', 10000);

  const blind = reportOf(terminal, id, true);
  expect(blind.filter((line) => line.startsWith('#'))).toEqual(['# Details', '# Cash', '# Sales', '# Cash movements']);
  // The 95 is 200 + 10 − 15 − 100, the float and the movements alone. Nothing here tells what the
  // sales should have brought in.
  expect(blind.join('\n').match(/RM[\d.,]+/g)).toEqual(
    ['200', '10', '15', '100', '95', '10', '15', '100'].map((ringgit) => `RM${ringgit}.00`),
  );

  // Three of 5000, nineteen of 100 and one of 50 make 16950.
  const cash = { mode: 'count', count: { 50: 1, 100: 19, 500: 0, 5000: 3 }, total: 0 } as const;
  const count = () => countShift(terminal, cash, { declaredTotals: { Card: 3000 }, cashLeft: 10000 });
  // Expected are 20000 + 9350 + 2500 + 1000 − 1500 − 10000 − 4350 = 17000. The count is 50 short,
  // which a tolerance of 50 still calls balanced.
  expect(count().shown).toMatchObject({ expectedCash: 17000, status: 'balanced', anyVariance: false });
  // One less, and the same count becomes a variance. `count()` is called again below, so that the
  // figures handed over are those under the new tolerance.
  setTolerance(terminal, 49);
  expect(closeTill(terminal, { ...count(), varianceNote: ' Wrong change ', approvedBy: { name: 'Mei' } }).ok).toBe(
    true,
  );

  // The two views of cash must agree: 118.50 taken is 93.50 in sales plus the correction of 25.00,
  // and less the refund of 43.50 that leaves 75.00. Of the 169.50 counted, 100.00 stays and 69.50
  // goes to the bank.
  expect(reportOf(terminal, id).join('\n')).toMatchInlineSnapshot(`
    "# Details
    Outlet | Main Street
    Till | Counter
    Session | A1-260305-0807
    Opened | 5 Mar 2026, 8:07 AM · Aisha
    Closed | 5 Mar 2026, 8:07 AM · Aisha
    # Cash
    Opening float | RM200.00
    + Cash sales | RM93.50
    ± Payment corrections | RM25.00
    + Cash in | RM10.00
    − Cash out | RM15.00
    − Cash drop | RM100.00
    − Refunds and voids | RM43.50
    Expected cash | RM170.00
    Counted cash | RM169.50
    Variance | Short RM0.50
    Reason | Wrong change
    Approved by | Mei
    Left in till | RM100.00
    To bank | RM69.50
    # Closing count (RM169.50)
    RM50.00 | 3 | RM150.00
    RM1.00 | 19 | RM19.00
    RM0.50 | 1 | RM0.50
    # Payment methods
    Cash | RM75.00
    Taken | RM118.50
    Given back | -RM43.50
    Card | RM30.00
    Taken | RM55.00
    Given back | -RM25.00
    Entered | RM30.00
    Variance | Balanced
    # Sales
    Bills | 3
    Sales | RM148.50
    Discounts | RM0.00
    Tax | RM0.00
    Rounding | RM0.00
    Receipts | #A1-0000001 – #A1-0000003
    # Refunds and voids
    8:07 AM #A1-0000001 Aida | Refund | RM43.50
    # Cash movements
    8:07 AM Cash in · Ben | RM10.00
    8:07 AM Cash out · Ice · Ben | RM15.00
    8:07 AM Cash drop · Ben | RM100.00
    # By staff
    Aida | 3 | RM148.50"
  `);
  // What the last shift left in the till is what the next one is expected to find.
  expect(openShift(terminal, 10000).openingExpected).toBe(10000);
});

it('stores no other result than the one that was shown', async () => {
  const { terminal, clock } = await openCafe();
  openShift(terminal, 20000);
  // Counted before the next sale exists, so its figures are out of date by the time they are used.
  const counted = countShift(terminal, inTotal(20000));
  // From a terminal whose clock runs ahead.
  const [now, ahead] = [clock.now, new Date(2026, 2, 5, 8, 30)];
  clock.now = ahead;
  sell(terminal, 1000, [CASH, 1000]);
  clock.now = now;

  expect(closeTill(terminal, counted)).toEqual({ ok: false, reason: 'resultChanged' });
  // The closing takes the time of the latest entry, 8:30, although the clock is back at 8:07; a
  // session thus does not end before its own sales.
  expect(closeShift(terminal, 21000)).toMatchObject({ session: { variance: 0, closedAt: ahead } });
  openShift(terminal, 20000);
  // The old count belongs to the first session. It must not close the one opened since, although
  // that has the same float.
  expect(closeTill(terminal, counted)).toEqual({ ok: false, reason: 'alreadyClosed' });
  expect(openSessionOf(terminal)).toBeDefined();
});

it('names in the report what was taken before the shift, and came too late for the last one', async () => {
  const { terminal, clock } = await openCafe();
  const { id } = openShift(terminal, 20000);
  // The shift opened on the 5th at 8:07, and this sale bears the evening before, though it is
  // entered while the shift is open.
  clock.now = new Date(2026, 2, 4, 22, 0);
  sell(terminal, 4000, [CARD, 1000], [CASH, 3000]);
  clock.now = new Date(2026, 2, 5, 9, 0);
  sell(terminal, 1000, [CASH, 1000]);
  // Expected are 20000 + 3000 + 1000, so a count of 21000 is short by exactly the cash of the
  // earlier sale. The report puts the two side by side.
  closeShift(terminal, 21000);
  expect(reportOf(terminal, id)).toEqual(
    expect.arrayContaining(['Variance | Short RM30.00', 'From the last shift | Cash RM30.00, Card RM10.00']),
  );
});

it('asks for the total of a method that was switched off during the shift', async () => {
  const { terminal } = await openCafe();
  openShift(terminal, 0);
  sell(terminal, 2500, [CARD, 2500]);
  // Switched off after it took money, so it is no longer offered for new payments.
  terminal.db.write((tx) => tx.update('PaymentMethodV2', CARD.quarnSubFuncId, { isActive: false }));
  const { shown } = countShift(terminal, inTotal(0), { declaredTotals: { Card: 2500 } });
  // Even with no method on offer, the summary alone brings Card back. Its declared 2500 matches
  // the takings, so there is no variance.
  expect([declareMethodsOf([], shown.summary), shown.anyVariance]).toEqual([['Card'], false]);
});

it('takes no money while the till is closed, and opens it once', async () => {
  const { terminal } = await openCafe();
  const billId = order(terminal, 1, { itemId: 'rice', qty: 1 });
  enterPayment(terminal, CASH);
  onTestFinished(startPriceSummaryUpdater(terminal));
  // The bill is in front and its vouchers pass, which leaves the closed till as the only ground
  // for a refusal.
  const visit = { billId, isInFront: () => true, checkVouchers: async () => true };
  expect(await completeOrder(terminal, visit)).toEqual({ type: 'refused', reason: 'tillClosed' });
  expect(await checkBeforeGateway(terminal, visit)).toEqual({ type: 'refused', reason: 'tillClosed' });
  expect(moveCash(terminal, 'cash_in', 100)).toEqual({ ok: false, reason: 'notOpen' });
  // The other operations return a reason, whereas this one throws, so its callers need no check of
  // their own.
  expect(() => requireOpenTill(terminal)).toThrow('not open');

  // Compared by identity: the second call gives back the session that is already open, and its 200
  // opens nothing new.
  expect(openShift(terminal, 100)).toBe(openShift(terminal, 200));
  expect(await completeOrder(terminal, visit)).toMatchObject({ type: 'completed' });
  terminal.store.dispatch(SET_POSID({ isSelected_POSID: '', isSelected_POSTitle: '' }));
  // The session opened above does not help here: without a selected POS there is no till to open.
  expect(openTill(terminal, { person: { name: 'Ben' }, cash: inTotal(0) })).toEqual({ ok: false, reason: 'noPos' });
});

it('counts neither empty quick-service drafts nor test bills as unpaid', async () => {
  const { terminal } = await openCafe();
  order(terminal, 1, { itemId: 'rice', qty: 1 });
  pay(terminal);
  order(terminal, 2, { itemId: 'rice', qty: 1 });
  const test = order(terminal, 3, { itemId: 'rice', qty: 1 });
  // Opened without a dish, so it has no lines. Marked as an automatic table below, it looks like
  // the empty bill that quick service keeps.
  const draft = openTrans(terminal, table(4)).billId;
  terminal.db.write((tx) => {
    tx.update('TransactionV2', test, { isTest: true });
    tx.update('TransactionV2', draft, { isAutoTable: true });
  });
  // Only table 2 is left: table 1 is paid, table 3 is a test bill and table 4 an empty draft.
  expect(countUnpaidBills(terminal)).toBe(1);
});

it('has a long shift’s entries read before its figures are asked for, and misses none that came since', async () => {
  const { terminal, clock } = await openCafe();
  const { id } = openShift(terminal, 0);
  const payIn = (count: number) =>
    terminal.db.write(() => Array.from({ length: count }, () => moveCash(terminal, 'cash_in', 100)));
  payIn(250);
  onTestFinished(startEntryReadAhead(terminal));
  // Does the reading ahead now instead of waiting for the program to be idle, so the first 250
  // entries are covered.
  flushIdleWork();
  payIn(2);
  // Lets promise callbacks that are already waiting run first, so that work they put off is there
  // for the next flush.
  await Promise.resolve();
  flushIdleWork();
  // As from a terminal whose clock is behind.
  clock.now = new Date(2026, 2, 5, 8, 0);
  moveCash(terminal, 'cash_out', 700);

  const get = vi.spyOn(terminal.db, 'get');
  // The 250 early entries and the 2 later ones follow the one that is dated before them.
  expect(readEntryRows(terminal, id).map(({ cash_amount }) => cash_amount)).toEqual([-700, ...Array(252).fill(100)]);
  // For 253 entries, one single-record read is all that is left to do when the figures are asked
  // for.
  expect(get).toHaveBeenCalledOnce();
});

it('turns away PINs that may not work the till', async () => {
  const { terminal } = await openCafe();
  // Ben may work the till but not approve, while Ravi is a manager whose PIN serves attendance
  // only.
  addOperator(terminal.db, { id: 'ben', operatorName: 'Ben', pin: '2222', isManager: false });
  addOperator(terminal.db, { id: 'ravi', pin: '4444', isManager: true, isAttendanceOnly: true });
  expect(checkTillPin(terminal, '2222')).toEqual({ ok: true, person: { id: 'ben', name: 'Ben' } });
  // Each PIN gets its own message: a known operator without the rights, one limited to attendance,
  // and a PIN that nobody has.
  expect(['2222', '4444', '9'].map((pin) => checkTillPin(terminal, pin, { managerOnly: true }))).toEqual(
    ['till.notManager', 'attendance.attendanceOnlyLogin', 'userAuth.invalidPinCode'].map((message) => ({
      ok: false,
      message,
    })),
  );
});

it('lets the cashier step in where no PIN would be accepted', async () => {
  const { db } = await createTestTerminal();
  const cashier = { name: 'Cashier OP' };
  const staff = () => {
    const operators = db.query('OperatorV2').all();
    return tillStaffOf({ operators, outletId: 'main', operatorInUse: undefined, cashier });
  };
  // From the least to the most PINs needed: the cashier acts and approves alone, then staff must
  // sign in while the cashier still approves, and at last both take a PIN.
  const [alone, asksStaff, asksAll] = [
    { signedIn: cashier, standingManager: cashier },
    { standingManager: cashier },
    {},
  ];
  expect(staff()).toEqual(alone);
  addOperator(db, { id: 'ravi', pin: '1', isManager: true, isAttendanceOnly: true });
  addOperator(db, { id: 'mei', pin: '2', isManager: true, outletAssigned: ['annex'] });
  addOperator(db, { id: 'lim', pin: '', isManager: true });
  // Two managers share a PIN, so it points to nobody in particular. Like attendance only, another
  // outlet or no PIN at all, that does not count as one that would be accepted.
  for (const id of ['tom', 'tim']) addOperator(db, { id, pin: '3', isManager: true });
  expect(staff()).toEqual(alone);
  // The first usable PIN, but not a manager's: staff now have to identify themselves, and the
  // cashier still stands in for approval.
  addOperator(db, { id: 'ben', pin: '4', isManager: false });
  expect(staff()).toEqual(asksStaff);
  // A manager of this very outlet with a PIN of her own ends the cashier's last role.
  addOperator(db, { id: 'aisha', pin: '5', isManager: true, outletAssigned: ['main'] });
  expect(staff()).toEqual(asksAll);
});
