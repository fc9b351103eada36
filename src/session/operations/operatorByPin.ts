import { hashPin, type OperatorV2, pinSaltOf } from '@/core/database';
import type { PinRefusal } from '../rules/loginRefusals';

type PinLookup = { ok: true; operator: OperatorV2 } | { ok: false; reason: PinRefusal };

function findOperatorByHash(operators: readonly OperatorV2[], hash: string, outletId: string): PinLookup {
  if (!hash) return { ok: false, reason: 'noPin' };
  const [operator, another] = operators.filter((candidate) => candidate.pin === hash);
  if (!operator) return { ok: false, reason: 'notFound' };
  if (another) return { ok: false, reason: 'sharedPin' };
  const isAssigned = operator.outletAssigned.length === 0 || operator.outletAssigned.includes(outletId);
  return isAssigned ? { ok: true, operator } : { ok: false, reason: 'wrongOutlet' };
}

/** Whose PIN this is. Callers add their own refusals, such as for staff who only clock in and out. */
export function findOperatorByPin(operators: readonly OperatorV2[], pin: string, outletId: string): PinLookup {
  return findOperatorByHash(operators, hashPin(pin, pinSaltOf(operators)), outletId);
}

/** Those whose PIN is accepted at this outlet, for more than the time clock. */
export function operatorsWithAccess(operators: readonly OperatorV2[], outletId: string): OperatorV2[] {
  return operators.filter((one) => !one.isAttendanceOnly && findOperatorByHash(operators, one.pin, outletId).ok);
}
