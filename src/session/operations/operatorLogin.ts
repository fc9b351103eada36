import { CASHIER_TOKEN } from '@/core/database';
import { CLEAR_OPEN_TRANSACTION, LOGIN_USER, LOGOUT_USER } from '@/core/store';
import type { Terminal } from '@/core/terminal';
import { i18n } from '@/resources/texts';
import { resetEmptyQuickDraft } from '@/sales/operations/openBill';
import type { LoginRefusal } from '../rules/loginRefusals';
import { logLogin } from './loginLog';
import { findOperatorByPin } from './operatorByPin';

type LoginResult = { ok: true } | { ok: false; reason: LoginRefusal };

function loginUser(terminal: Terminal, pinCode: string, outletId: string): LoginResult {
  const found = findOperatorByPin(terminal.db.query('OperatorV2').all(), pinCode, outletId);
  if (!found.ok) return found;
  const { id, operatorName, operatorNo, isAttendanceOnly } = found.operator;
  if (isAttendanceOnly) return { ok: false, reason: 'attendanceOnly' };
  // A session without a name counts as nobody's.
  const userName = operatorName || String(operatorNo);
  terminal.store.dispatch(LOGIN_USER({ userName, userToken: String(operatorNo), operatorId: id }));
  void logLogin(terminal, 'operator', { outletId, operatorId: id, metadata: { operatorName, operatorNo, outletId } });
  return { ok: true };
}

/** Logs the owner of the PIN in at the selected outlet, or the generic cashier where that has no operators. */
export function submitOperatorLogin(terminal: Terminal, pinCode: string): LoginResult {
  const { selectedOutlet_id, isSelected_POSID } = terminal.store.getState().generalSetting;
  // Only the outlet's record can say that no PIN is needed.
  const outlet = terminal.db.get('OutletV2', selectedOutlet_id);
  if (!outlet || !isSelected_POSID) return { ok: false, reason: 'noTerminal' };
  if (outlet.isEnableOperator) return loginUser(terminal, pinCode, outlet.id);
  terminal.store.dispatch(LOGIN_USER({ userName: i18n.t('printingText.cashierOp'), userToken: CASHIER_TOKEN }));
  return { ok: true };
}

/** Ends the operator's session; false while a bill is open. The empty draft of quick service does not count as one. */
export function logoutUser(terminal: Pick<Terminal, 'db' | 'store' | 'now'>): boolean {
  const { store } = terminal;
  try {
    if (store.getState().cartList.cartItems.length === 0) resetEmptyQuickDraft(terminal);
  } catch (error) {
    // The draft has been left by then, and a full disk must not keep anybody logged in.
    console.error('The empty draft could not be deleted:', error);
  }
  if (store.getState().openTrans.transactionId) return false;
  store.dispatch(CLEAR_OPEN_TRANSACTION());
  store.dispatch(LOGOUT_USER());
  return true;
}
