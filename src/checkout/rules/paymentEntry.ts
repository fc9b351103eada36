import { sumBy } from '@/core/numbers';
import type { PaidAmountRecord } from '@/core/store';
import { METHOD_KIND, type PaymentMethod } from '@/payments/rules/paymentMethods';
import { amountDue, type MemberDeductions } from '@/sales/rules/payments';

/** How many of the outlet's payment methods can share one bill. */
const MAX_PAYMENT_METHODS = 4;

export interface EntrySnapshot extends MemberDeductions {
  readonly grandTotal: number;
  /** Of the outlet's methods. A member's credit is none of them: any such payment takes its place. */
  readonly records: readonly PaidAmountRecord[];
  readonly methods: readonly PaymentMethod[];
  /** Money that a gateway has taken already. It is among the records, and stays there. */
  readonly charged?: PaidAmountRecord;
}

export type EntryAction =
  | { type: 'tap' | 'longPress'; method: PaymentMethod }
  /** Without an amount: exactly what is due. */
  | { type: 'typed'; method: PaymentMethod; amount?: number };

export type EntryNotice = 'maxPaymentMethods' | 'amountAlreadyMet' | 'alreadyCharged';

interface EntryStep {
  /** The payments from now on. */
  records: readonly PaidAmountRecord[];
  /** The kind of the method that was tapped, also when it was refused. */
  funcId?: number;
  notice?: EntryNotice;
}

const KEYPAD_KINDS: readonly number[] = [METHOD_KIND.cash, METHOD_KIND.card, METHOD_KIND.voucher];

/** A long press on such a method asks for the amount first. */
export const takesTypedAmount = ({ quarnFuncId }: PaymentMethod) => KEYPAD_KINDS.includes(quarnFuncId);

/** A gift voucher pays what is printed on it, however little is due. */
const isPaper = ({ quarnFuncId, coverPrice }: PaymentMethod) => quarnFuncId === METHOD_KIND.voucher || coverPrice > 0;

export function methodOf({ methods }: Pick<EntrySnapshot, 'methods'>, record: PaidAmountRecord) {
  return methods.find(({ quarnSubFuncId }) => quarnSubFuncId === record.quarnSubFuncId);
}

/** A voucher, or cash that was typed in. */
function isHandedOver(snapshot: EntrySnapshot, record: PaidAmountRecord): boolean {
  const method = methodOf(snapshot, record);
  return record.isInHand || (method !== undefined && isPaper(method));
}

const isCashIn = (snapshot: EntrySnapshot, record: PaidAmountRecord) =>
  methodOf(snapshot, record)?.quarnFuncId === METHOD_KIND.cash;

export function gatewayRecordOf(snapshot: Pick<EntrySnapshot, 'records' | 'methods'>): PaidAmountRecord | undefined {
  return snapshot.records.find((record) => methodOf(snapshot, record)?.quarnFuncId === METHOD_KIND.gateway);
}

export const dueOf = (snapshot: EntrySnapshot) => amountDue(snapshot.grandTotal, snapshot);

const outstandingOf = (snapshot: EntrySnapshot, records = snapshot.records) =>
  dueOf(snapshot) - sumBy(records, ({ paidAmountInputted }) => paidAmountInputted);

/** What is left when all payments are cleared. */
export const chargedOnly = ({ charged }: EntrySnapshot) => (charged ? [charged] : []);

const without = (records: readonly PaidAmountRecord[], one: PaidAmountRecord | undefined) =>
  records.filter((record) => record !== one);

/** Nothing is left of a payment that has no more to pay. */
const withAmount = (records: readonly PaidAmountRecord[], one: PaidAmountRecord, paidAmountInputted: number) =>
  records.flatMap((record) => (record !== one ? record : paidAmountInputted > 0 ? { ...one, paidAmountInputted } : []));

const refuse = ({ records }: EntrySnapshot, notice: EntryNotice): EntryStep => ({ records, notice });

function add(
  snapshot: EntrySnapshot,
  kept: readonly PaidAmountRecord[],
  { quarnSubFuncId, hasChange }: PaymentMethod,
  paidAmountInputted: number,
  isInHand = false,
): EntryStep {
  if (kept.length >= MAX_PAYMENT_METHODS) return refuse(snapshot, 'maxPaymentMethods');
  return { records: [...kept, { paidAmountInputted, quarnSubFuncId, hasChange, isInHand }] };
}

/** A new method takes what is still outstanding, or its cover price. */
function addTapped(snapshot: EntrySnapshot, method: PaymentMethod): EntryStep {
  // A bill has fields for one gateway payment.
  const replaced = method.quarnFuncId === METHOD_KIND.gateway ? gatewayRecordOf(snapshot) : undefined;
  if (replaced && snapshot.charged) return refuse(snapshot, 'alreadyCharged');
  const kept = without(snapshot.records, replaced);
  const outstanding = outstandingOf(snapshot, kept);
  if (outstanding <= 0 && kept.length < MAX_PAYMENT_METHODS) return refuse(snapshot, 'amountAlreadyMet');
  const step = add(snapshot, kept, method, method.coverPrice || outstanding);
  return givingWay(snapshot, step, openGatewayAmong(snapshot, step.records));
}

/** Nobody has paid it yet. So it takes what the others leave: more would only be handed back in cash, or to nobody. */
const openGatewayAmong = (snapshot: EntrySnapshot, records: readonly PaidAmountRecord[]) =>
  snapshot.charged ? undefined : gatewayRecordOf({ ...snapshot, records });

/** `one` pays no more than the others leave. */
function givingWay(snapshot: EntrySnapshot, step: EntryStep, one: PaidAmountRecord | undefined): EntryStep {
  const rest = outstandingOf(snapshot, without(step.records, one));
  if (step.notice || !one || rest >= one.paidAmountInputted) return step;
  return { records: withAmount(step.records, one, rest) };
}

/**
 * `others` that covered the bill exactly give way to it: the guest has thought of another way to pay. Cash gives way too
 * when he pays more by card than before. What he has handed over stays, and gives change.
 */
function addInsisted(
  snapshot: EntrySnapshot,
  others: readonly PaidAmountRecord[],
  method: PaymentMethod,
  amount: number | undefined,
): EntryStep {
  const last = others.at(-1);
  const hasCovered = last?.paidAmountInputted === snapshot.grandTotal ? [last] : [];
  const replaced = outstandingOf(snapshot, others) === 0 ? others : hasCovered;
  const kept = others.filter(
    (record) => !replaced.includes(record) || record === snapshot.charged || isHandedOver(snapshot, record),
  );
  // Nobody would give the guest the difference. A paper's worth is what he hands over.
  const isLimited = !method.hasChange && !isPaper(method);
  const before = snapshot.records.find((record) => !others.includes(record));
  const gateway = openGatewayAmong(snapshot, kept);
  const cash = before && isLimited ? kept.findLast((record) => isCashIn(snapshot, record)) : undefined;
  const rest = outstandingOf(snapshot, without(kept, gateway ?? cash));
  const taken = Math.min(amount ?? rest, isLimited ? rest : Infinity);
  const isInVain = taken < (amount ?? 0) && taken === before?.paidAmountInputted;
  if (rest <= 0 || isInVain) return refuse(snapshot, 'amountAlreadyMet');
  const isInHand = amount !== undefined && method.quarnFuncId === METHOD_KIND.cash;
  const step = add(snapshot, kept, method, taken, isInHand);
  const tookTheRest = outstandingOf(snapshot) === 0 && !cash?.isInHand ? cash : undefined;
  return givingWay(snapshot, step, gateway ?? tookTheRest);
}

function recordsAfter(snapshot: EntrySnapshot, action: EntryAction): EntryStep {
  const { method } = action;
  const own = snapshot.records.find(({ quarnSubFuncId }) => quarnSubFuncId === method.quarnSubFuncId);
  if (own && own === snapshot.charged) return refuse(snapshot, 'alreadyCharged');
  const others = without(snapshot.records, own);
  if (action.type === 'typed') return addInsisted(snapshot, others, method, action.amount);
  if (own) return { records: others };
  if (action.type === 'tap') return addTapped(snapshot, method);

  const outstanding = outstandingOf(snapshot);
  if (outstanding < 0) return refuse(snapshot, 'amountAlreadyMet');
  return addInsisted(snapshot, others, method, method.coverPrice || outstanding || undefined);
}

/** What a press on a method's tile, or an amount typed for it, does. A tap on a chosen method takes it off. */
export function enterPayment(snapshot: EntrySnapshot, action: EntryAction): EntryStep {
  const { method } = action;
  if (action.type !== 'tap' && method.quarnFuncId !== METHOD_KIND.gateway) return recordsAfter(snapshot, action);
  return { ...recordsAfter(snapshot, { type: 'tap', method }), funcId: method.quarnFuncId };
}

/**
 * The payments once what is due has changed from `dueBefore`. What the guest may have handed over stays as it is. Only a
 * gateway's payment moves along and, where staff have changed the bill here themselves, a single one of exactly that.
 */
export function paymentsFollowing(
  snapshot: EntrySnapshot,
  dueBefore: number,
  isOwnChange: boolean,
): readonly PaidAmountRecord[] {
  const { records, charged } = snapshot;
  if (charged || dueOf(snapshot) === dueBefore) return records;
  const only = isOwnChange && records.length === 1 ? records[0] : undefined;
  const method = only && methodOf(snapshot, only);
  const isExact = method && !isPaper(method) && !only.isInHand && only.paidAmountInputted === dueBefore;
  const moving = gatewayRecordOf(snapshot) ?? (isExact ? only : undefined);
  return moving ? withAmount(records, moving, outstandingOf(snapshot, without(records, moving))) : records;
}

export const awaitsGateway = (snapshot: Pick<EntrySnapshot, 'records' | 'methods'>, isCharged: boolean) =>
  !isCharged && gatewayRecordOf(snapshot) !== undefined;

/** What the checkout's button does. The tile tapped last decides only while money is due. */
export function mainActionOf(state: { awaitsGateway: boolean; isPaid: boolean; funcId: number }) {
  if (state.awaitsGateway) return 'proceedToPay';
  return !state.isPaid && state.funcId === METHOD_KIND.gateway ? 'proceedToPay' : 'complete';
}
