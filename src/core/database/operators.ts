import { pbkdf2 } from '@noble/hashes/pbkdf2.js';
import { sha256 } from '@noble/hashes/sha2.js';
import { bytesToHex, randomBytes } from '@noble/hashes/utils.js';
import type { OperatorV2, OutletV2 } from './records/outlet';

/** A stored operator, or the built-in one, which has no `id`. */
export type EffectiveOperator = Omit<OperatorV2, '_id' | 'id'> & { readonly id?: string };

/** Every screen acts as this operator in an outlet that does not use operators. */
export const DEFAULT_OPERATOR: EffectiveOperator = Object.freeze({
  operatorNo: 0,
  operatorName: '',
  pin: '',
  isManager: true,
  ableTransferTable: true,
  ableRefunds: true,
  ableAllVoid: true,
  ableReprintReceipt: true,
  ableViewTrans: true,
  ableSplitBill: true,
  ableDiscAmt: true,
  ableDiscPercent: true,
  outletAssigned: [],
  isAttendanceOnly: false,
});

/** The operator's number in the session of the generic cashier. */
export const CASHIER_TOKEN = '0';

interface OperatorSession {
  userName: string | null;
  /** The operator's number. */
  userToken: string | number | null;
  operatorId?: string;
}

export interface ActiveOperator {
  selectedOutlet: OutletV2 | undefined;
  isOperatorEnabledForOutlet: boolean;
  operatorInUse: OperatorV2 | undefined;
  /**
   * None when the outlet uses operators and nobody is logged in: every right then counts as false. The cashier who came
   * in before it did so keeps every right until the next login.
   */
  effectiveOperator: EffectiveOperator | undefined;
}

/** Numbers are not unique, and a cashier must not act as a manager: the id decides, and without one the name. */
function loggedInOperator(operators: readonly OperatorV2[], session: OperatorSession): OperatorV2 | undefined {
  if (session.operatorId) return operators.find(({ id }) => id === session.operatorId);
  const operatorNo = Number.parseInt(String(session.userToken), 10);
  const numbered = operators.filter((operator) => operator.operatorNo === operatorNo);
  return numbered.length > 1 ? numbered.find(({ operatorName }) => operatorName === session.userName) : numbered[0];
}

export function resolveActiveOperator(facts: {
  outlets: readonly OutletV2[];
  operators: readonly OperatorV2[];
  selectedOutletId: string | null;
  session: OperatorSession;
}): ActiveOperator {
  const selectedOutlet = facts.outlets.find(({ id }) => id === facts.selectedOutletId);
  const isOperatorEnabledForOutlet = selectedOutlet?.isEnableOperator ?? false;
  const operatorInUse = loggedInOperator(facts.operators, facts.session);
  const isCashier = !operatorInUse && facts.session.userToken === CASHIER_TOKEN;
  const effectiveOperator = isOperatorEnabledForOutlet && !isCashier ? operatorInUse : DEFAULT_OPERATOR;
  return { selectedOutlet, isOperatorEnabledForOutlet, operatorInUse, effectiveOperator };
}

/** As many as still feel instant at the keypad. A change makes every stored PIN unusable until the next pull. */
const PIN_ROUNDS = 4096;
const STORED_PIN = /^([0-9a-f]{32}):[0-9a-f]{64}$/;

/**
 * The terminal's one salt: that of the stored PINs, or a new one when there is none. With one salt an entered PIN is
 * hashed once, a PIN that two operators share still shows, and an unchanged PIN is not written again.
 */
export function pinSaltOf(operators: readonly Pick<OperatorV2, 'pin'>[]): string {
  return operators.map(({ pin }) => STORED_PIN.exec(pin)?.[1]).find(Boolean) ?? bytesToHex(randomBytes(16));
}

/** The form in which `pin` is stored and compared: salt and hash. No PIN stays no PIN. */
export function hashPin(pin: string, salt: string): string {
  const digits = pin.trim();
  return digits && `${salt}:${bytesToHex(pbkdf2(sha256, digits, salt, { c: PIN_ROUNDS }))}`;
}
