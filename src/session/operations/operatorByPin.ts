import { hashPin, type OperatorV2, pinSaltOf } from '@/core/database';
import type { PinRefusal } from '../rules/loginRefusals';

type PinLookup = { ok: true; operator: OperatorV2 } | { ok: false; reason: PinRefusal };

/** Whose PIN this is. Callers add their own refusals, such as for staff who only clock in and out. */
export function findOperatorByPin(operators: readonly OperatorV2[], pin: string, outletId: string): PinLookup {
  const hash = hashPin(pin, pinSaltOf(operators));
  if (!hash) return { ok: false, reason: 'noPin' };
  const [operator, another] = operators.filter((candidate) => candidate.pin === hash);
  if (!operator) return { ok: false, reason: 'notFound' };
  if (another) return { ok: false, reason: 'sharedPin' };
  const isAssigned = operator.outletAssigned.length === 0 || operator.outletAssigned.includes(outletId);
  return isAssigned ? { ok: true, operator } : { ok: false, reason: 'wrongOutlet' };
}
