import { order, setUpCafe } from '@tests/support/cafe';
import { addOperator } from '@tests/support/operators';
import { refuseNextWrite } from '@tests/support/refusedWrites';
import { sampleOutlet, samplePos } from '@tests/support/sampleRecords';
import { createTestTerminal, signIn, startTestStandins, type TestTerminal } from '@tests/support/terminal';
import { expect, test } from 'vitest';
import { LOGOUT_USER, SET_OUTLET } from '@/core/store';
import type { Terminal } from '@/core/terminal';
import { addToCart } from '@/sales/operations/cart';
import { openQuickBill } from '@/sales/operations/openBill';
import { readActiveOperator } from './activeOperator';
import { logoutUser, submitOperatorLogin } from './operatorLogin';
import { chooseMissing, chooseOutlet } from './workplace';

/**
 * Signs the account in and then ends only the operator's session, so outlet and POS stay chosen.
 * The flag goes to the company's own outlet and decides whether submitOperatorLogin asks for a PIN
 * there.
 */
async function atThePinPad(isEnableOperator: boolean) {
  const world = await startTestStandins();
  const company = world.addCompany();
  const terminal = await createTestTerminal({ world });
  await signIn(terminal, company);
  terminal.store.dispatch(LOGOUT_USER());
  terminal.db.write((tx) => {
    tx.create('OutletV2', sampleOutlet({ id: company.outletId, outlet_intId: 2, isEnableOperator }));
    tx.create('OutletV2', sampleOutlet({ id: 'kiosk', outlet_intId: 1, name: 'Kiosk' }));
  });
  return { world, company, terminal, state: terminal.store.getState };
}

test('an operator gets in by PIN; staff who only clock in do not', async () => {
  const { world, company, terminal, state } = await atThePinPad(true);
  const ben = addOperator(terminal.db, { operatorName: 'Ben', operatorNo: 7, pin: '2222' });
  addOperator(terminal.db, { pin: '4444', isAttendanceOnly: true });

  expect(submitOperatorLogin(terminal, '')).toEqual({ ok: false, reason: 'noPin' });
  expect(submitOperatorLogin(terminal, '4444')).toEqual({ ok: false, reason: 'attendanceOnly' });
  // Both refusals return before LOGIN_USER is dispatched, so the session is still nobody's.
  expect(state().userAuth.userToken).toBe('');

  expect(submitOperatorLogin(terminal, '2222').ok).toBe(true);
  expect(state().userAuth).toEqual({ userName: 'Ben', userToken: '7', operatorId: ben.id });
  // The login does not wait for its log entry, hence the polling. The list has to match in length
  // too, so the two refused attempts may not have logged a success.
  await expect
    .poll(() => world.rows(company, 'activity_logs'))
    .toMatchObject([{ event_action: 'operator_login_success', operator_id: ben.id, outlet_id: company.outletId }]);
});

// Both operators have number 7, so the userToken '7' fits either. Only the operatorId in the
// session tells them apart, and a fallback to name or number would hand Ben the rights of Aisha,
// who is a manager.
test('an operator keeps their own rights when renamed, and once deleted gets none of a colleague with their number', async () => {
  const { terminal } = await atThePinPad(true);
  const { db } = terminal;
  addOperator(db, { operatorName: 'Aisha', operatorNo: 7, pin: '1111', isManager: true });
  const ben = addOperator(db, { operatorName: 'Ben', operatorNo: 7, pin: '2222', isManager: false });
  submitOperatorLogin(terminal, '2222');

  db.write((tx) => tx.update('OperatorV2', ben.id, { operatorName: 'Benjamin' }));
  expect(readActiveOperator(terminal).effectiveOperator).toMatchObject({ id: ben.id, isManager: false });
  db.write((tx) => tx.delete('OperatorV2', ben.id));
  expect(readActiveOperator(terminal).effectiveOperator).toBeUndefined();
});

test('the cashier needs no PIN, but an outlet that is known to use none', async () => {
  const { company, terminal, state } = await atThePinPad(false);
  const select = (id: string) =>
    terminal.store.dispatch(SET_OUTLET({ selectedOutlet_id: id, selectedOutlet_name: '' }));

  // No record exists under this id, so nothing says that the outlet works without PINs, and the
  // cashier is refused too.
  select('not stored');
  expect(submitOperatorLogin(terminal, '')).toEqual({ ok: false, reason: 'noTerminal' });

  select(company.outletId);
  expect(submitOperatorLogin(terminal, '').ok).toBe(true);
  expect(state().userAuth).toEqual({ userName: 'Cashier OP', userToken: '0', operatorId: '' });
});

test('an outlet that was never here is chosen only online, for its first sync; the way back needs neither', async () => {
  const { world, company, terminal, state } = await atThePinPad(true);
  const chosen = () => [state().generalSetting.selectedOutlet_id, state().outletAuth.newLogin];

  chooseOutlet(terminal, company.outletId);
  world.setNetwork('down');
  await terminal.backend.checkNetwork();
  chooseOutlet(terminal, 'kiosk');
  expect(chosen()).toEqual([company.outletId, false]);

  world.setNetwork('up');
  await terminal.backend.checkNetwork();
  // This entry marks the company's outlet as synced once. The kiosk has none, which is why
  // choosing it asks for a first sync, while the way back works offline and asks for none.
  terminal.db.write((tx) => tx.create('SyncedOutlet', { outletId: company.outletId }));
  chooseOutlet(terminal, 'kiosk');
  expect(chosen()).toEqual(['kiosk', true]);

  world.setNetwork('down');
  await terminal.backend.checkNetwork();
  chooseOutlet(terminal, company.outletId);
  expect(chosen()).toEqual([company.outletId, false]);
});

test('only a choice that is not in its list gives way to the first entry', async () => {
  const { company, terminal, state } = await atThePinPad(true);
  // Z9 is created first, yet B2 is expected below: the first entry is not simply the one written
  // first.
  terminal.db.write((tx) => ['Z9', 'B2'].map((POSID) => tx.create('PosDetailsV2', samplePos({ POSID }))));

  chooseMissing(terminal);
  expect(state().generalSetting).toMatchObject({ selectedOutlet_id: company.outletId, isSelected_POSID: 'B2' });

  terminal.db.write((tx) => tx.delete('OutletV2', company.outletId));
  chooseMissing(terminal);
  expect(state().generalSetting).toMatchObject({ selectedOutlet_id: 'kiosk', selectedOutlet_name: 'Kiosk' });
});

function draftWithCart(terminal: Terminal) {
  openQuickBill(terminal);
  addToCart(terminal, { itemId: 'rice', qty: 1 });
}

/**
 * The draft must be written before the refusal is set up, so that the write that fails is its
 * deletion during logout. logoutUser catches that error and still logs out, which leaves one bill
 * stored.
 */
function draftOnFullDisk(terminal: TestTerminal) {
  openQuickBill(terminal);
  refuseNextWrite(terminal);
}

// Here isOut is both the expected return value and whether the token is gone, and bills is how
// many remain stored. An empty draft is deleted on the way out, so it ends with 0; a filled cart
// skips that deletion, and the bill still open blocks the logout.
test.each<[string, (terminal: TestTerminal) => unknown, { isOut: boolean; bills: number }]>([
  ['no bill', () => {}, { isOut: true, bills: 0 }],
  ['an empty draft', openQuickBill, { isOut: true, bills: 0 }],
  ['an empty draft that the disk cannot delete', draftOnFullDisk, { isOut: true, bills: 1 }],
  ['a draft with something in the cart', draftWithCart, { isOut: false, bills: 1 }],
  ["a table's bill", (terminal) => order(terminal, 1, { itemId: 'rice', qty: 1 }), { isOut: false, bills: 1 }],
])('logging out with %s open', async (_what, open, { isOut, bills }) => {
  const terminal = await createTestTerminal();
  setUpCafe(terminal);
  open(terminal);

  expect(logoutUser(terminal)).toBe(isOut);

  expect(terminal.store.getState().userAuth.userToken === '').toBe(isOut);
  expect(terminal.db.query('TransactionV2').count()).toBe(bills);
});
