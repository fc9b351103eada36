import type { PaymentMethodV2, TransactionV2, TransItemV2 } from '@/core/database';
import { sumBy } from '@/core/numbers';
import { METHOD_KIND } from '@/payments/rules/paymentMethods';
import { wholeNumber } from './storedValues';
import {
  CASH_MOVEMENT_TYPES,
  CASH_MOVEMENTS,
  type CashMovementType,
  type PaymentCheckMode,
  type TillSettings,
} from './tillSettings';

export type TillEntryType = 'sale' | 'refund' | 'void' | 'payment_change' | 'member_top_up' | CashMovementType;

export interface TillPaymentLine {
  method: string;
  amount: number;
  check: PaymentCheckMode;
}

export interface TillBillBreakdown {
  total: number;
  subtotal: number;
  discount: number;
  tax: number;
  rounding: number;
}

export interface PaymentMethodRef {
  id: string;
  name: string;
  kind: number;
}

export interface CheckModeResolver {
  (methodName: string): PaymentCheckMode;
  /** The outlet's name for cash, out of which change is given. */
  readonly cash: string;
}
type PaymentChecks = TillSettings['payment_checks'];

const nameKey = (name: string) => name.trim().toLowerCase();

/** Cash goes by many names: "Tunai", "现金". */
const isCash = ({ name, kind }: PaymentMethodRef) => kind === METHOD_KIND.cash || nameKey(name) === 'cash';

function checkModeFor(method: PaymentMethodRef, checks: PaymentChecks): PaymentCheckMode {
  return checks[method.id] ?? (isCash(method) ? 'count' : 'declare');
}

/** The methods on offer whose totals are entered at close. */
export function offeredDeclareMethods(
  methods: readonly Pick<PaymentMethodV2, 'id' | 'titleName' | 'quarnFuncId' | 'isActive'>[],
  checks: PaymentChecks,
): string[] {
  return methods
    .filter(
      ({ id, titleName, quarnFuncId, isActive }) =>
        isActive !== false && checkModeFor({ id, name: titleName, kind: quarnFuncId }, checks) === 'declare',
    )
    .map(({ titleName }) => titleName);
}

/** Bills keep only the name of a method. The first method of a name decides; an unknown name is not checked. */
export function makeCheckModeResolver(methods: readonly PaymentMethodRef[], checks: PaymentChecks): CheckModeResolver {
  const checkModeOf = (methodName: string) => {
    const key = nameKey(methodName);
    const method = key && methods.find(({ name }) => nameKey(name) === key);
    return method ? checkModeFor(method, checks) : 'none';
  };
  return Object.assign(checkModeOf, { cash: methods.find(isCash)?.name.trim() ?? 'Cash' });
}

export function totalOfLines(lines: readonly Pick<TillPaymentLine, 'amount'>[]): number {
  return sumBy(lines, ({ amount }) => amount);
}

export function countedTotal(lines: readonly TillPaymentLine[]): number {
  return totalOfLines(lines.filter(({ check }) => check === 'count'));
}

function negated(lines: readonly TillPaymentLine[]): TillPaymentLine[] {
  return lines.map((line) => ({ ...line, amount: 0 - line.amount }));
}

/** One line a method, in order of first appearance, without those that come to nothing. */
function sumByMethod(lines: readonly TillPaymentLine[]): TillPaymentLine[] {
  const byMethod = new Map<string, TillPaymentLine>();
  for (const line of lines) {
    const earlier = byMethod.get(line.method);
    byMethod.set(line.method, { ...(earlier ?? line), amount: (earlier?.amount ?? 0) + line.amount });
  }
  return [...byMethod.values()].filter(({ method, amount }) => method !== '' && amount !== 0);
}

/** What the payments did to the till: change comes out of its cash, also when the guest paid none. */
export function buildTillPaymentLines(
  payments: readonly Pick<TillPaymentLine, 'method' | 'amount'>[],
  change: number,
  checkModeOf: CheckModeResolver,
): TillPaymentLine[] {
  const cash = payments.find(({ method }) => checkModeOf(method) === 'count')?.method ?? checkModeOf.cash;
  return sumByMethod(
    [...payments, { method: cash, amount: 0 - Math.max(0, wholeNumber(change)) }].map(({ method, amount }) => ({
      method: method.trim(),
      amount: wholeNumber(amount),
      check: checkModeOf(method),
    })),
  );
}

/** What a guest gets back of them: change that he had for a voucher, say, is taken off the voucher. */
export function linesToReturn(lines: readonly TillPaymentLine[]): TillPaymentLine[] {
  const paid = lines.filter(({ amount }) => amount > 0);
  if (paid.length === 0) return [...lines];
  let change = totalOfLines(paid) - totalOfLines(lines);
  return paid.flatMap((line) => {
    const kept = Math.min(line.amount, change);
    change -= kept;
    return kept < line.amount ? { ...line, amount: line.amount - kept } : [];
  });
}

export function paymentDifference(before: readonly TillPaymentLine[], after: readonly TillPaymentLine[]) {
  return sumByMethod([...negated(before), ...after]);
}

export function billBreakdownFor(
  bill: Pick<TransactionV2, 'grandTotal' | 'subtotal' | 'billDiscAmount' | 'taxDtls' | 'roundOff'>,
  lines: readonly Pick<TransItemV2, 'status' | 'itemDiscAmount'>[],
): TillBillBreakdown {
  const sold = lines.filter(({ status }) => status !== 'Voided' && status !== 'Transferred');
  return {
    total: bill.grandTotal,
    subtotal: bill.subtotal,
    discount: bill.billDiscAmount + sumBy(sold, (line) => line.itemDiscAmount),
    tax: totalOfLines(bill.taxDtls),
    rounding: bill.roundOff,
  };
}

/** The lines as money coming in: those of a refund or void are stored positive. */
export function signedLines(entryType: string, lines: readonly TillPaymentLine[]): readonly TillPaymentLine[] {
  if (entryType === 'refund' || entryType === 'void') return negated(lines);
  return entryType === 'sale' || entryType === 'member_top_up' || entryType === 'payment_change' ? lines : [];
}

/** What an entry does to the cash in the drawer. `amount` is that of a cash movement. */
export function tillCashEffect(entryType: TillEntryType, lines: readonly TillPaymentLine[], amount = 0): number {
  const movement = CASH_MOVEMENT_TYPES.find((type) => type === entryType);
  if (!movement) return countedTotal(signedLines(entryType, lines));
  return CASH_MOVEMENTS[movement].direction * Math.abs(wholeNumber(amount));
}
