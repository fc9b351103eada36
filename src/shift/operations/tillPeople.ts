import type { Terminal } from '@/core/terminal';
import type { TextKey } from '@/resources/texts';
import { findOperatorByPin } from '@/session/operations/operatorByPin';
import { REFUSAL_NOTICES } from '@/session/rules/loginRefusals';
import type { TillPerson } from '@/till/rules/tillContext';

type TillPinCheck = { ok: true; person: TillPerson } | { ok: false; message: TextKey };

export function checkTillPin(
  { db, store }: Pick<Terminal, 'db' | 'store'>,
  pin: string,
  { managerOnly = false } = {},
): TillPinCheck {
  const found = findOperatorByPin(db.query('OperatorV2').all(), pin, store.getState().generalSetting.selectedOutlet_id);
  if (!found.ok) return { ok: false, message: REFUSAL_NOTICES[found.reason].title };
  const { id, operatorName, isAttendanceOnly, isManager } = found.operator;
  if (isAttendanceOnly) return { ok: false, message: REFUSAL_NOTICES.attendanceOnly.title };
  if (managerOnly && !isManager) return { ok: false, message: 'till.notManager' };
  return { ok: true, person: { id, name: operatorName } };
}
