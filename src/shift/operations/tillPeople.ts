/*
 * Turns operator records into the people a till works with. One path checks a typed PIN and
 * answers with a person or the key of a message; the other works out who is known without a PIN.
 * Both look at a single outlet and cut an operator down to id and name.
 */
import type { OperatorV2 } from '@/core/database';
import type { Terminal } from '@/core/terminal';
import type { TextKey } from '@/resources/texts';
import { findOperatorByPin, operatorsWithAccess } from '@/session/operations/operatorByPin';
import { REFUSAL_NOTICES } from '@/session/rules/loginRefusals';
import type { TillPerson } from '@/till/rules/tillContext';
import type { TillStaff } from '../rules/tillStaff';

type TillPinCheck = { ok: true; person: TillPerson } | { ok: false; message: TextKey };

export function checkTillPin(
  { db, store }: Pick<Terminal, 'db' | 'store'>,
  pin: string,
  { managerOnly = false } = {},
): TillPinCheck {
  const found = findOperatorByPin(db.query('OperatorV2').all(), pin, store.getState().generalSetting.selectedOutlet_id);
  if (!found.ok) return { ok: false, message: REFUSAL_NOTICES[found.reason].title };
  const { id, operatorName, isAttendanceOnly, isManager } = found.operator;
  // Tested before the manager rule, so an attendance-only operator gets this notice even where a
  // manager is wanted.
  if (isAttendanceOnly) return { ok: false, message: REFUSAL_NOTICES.attendanceOnly.title };
  if (managerOnly && !isManager) return { ok: false, message: 'till.notManager' };
  return { ok: true, person: { id, name: operatorName } };
}

interface AtTill {
  operators: readonly OperatorV2[];
  outletId: string;
  /** Whoever is logged in with a PIN. */
  operatorInUse: OperatorV2 | undefined;
  cashier: TillPerson;
}

/** The generic cashier steps in for whomever a PIN pad would wait for in vain. */
export function tillStaffOf({ operators, outletId, operatorInUse, cashier }: AtTill): TillStaff {
  // With one ordinary operator and nobody logged in, signedIn stays undefined, so a PIN is asked
  // for, yet the cashier still stands in as manager.
  const staff = operatorsWithAccess(operators, outletId);
  const signedIn = operatorInUse && { id: operatorInUse.id, name: operatorInUse.operatorName };
  return {
    signedIn: signedIn ?? (staff.length === 0 ? cashier : undefined),
    standingManager: staff.some(({ isManager }) => isManager) ? undefined : cashier,
  };
}
