import type { TransactionV2 } from '@/core/database';
import { isRecord } from '@/core/json';
import { hasNamedPayment, hasVoucherDiscount } from '@/sales/rules/billStatus';
import { knownVersionOf } from '@/sales/rules/knownVersion';
import { paymentNotesIn, withPaymentNotes } from './paymentNotes';

// Two terminals have changed one bill, neither knowing of the other. What comes of it follows from three versions: the
// one that both knew, this terminal's, and the back end's.

export interface Versions<Type> {
  known: Type;
  mine: Type;
  theirs: Type;
}

/** Whose closing of a bill holds. "both" when neither terminal has closed it. */
export type Holder = 'mine' | 'theirs' | 'both';

/** How a bill has ended, which holds or falls as a whole. */
const OUTCOME = [
  ...['status', 'endDatetime', 'transferredToTransId', 'posId', 'paymentUserName', 'currency', 'refundRemarks'],
  ...['subtotal', 'grandTotal', 'roundOff', 'taxDtls', 'billDiscFeat', 'billDiscParam', 'billDiscAmount'],
  ...['voucherDiscBeforeTax', 'voucherDiscAfterTax', 'voucherDetails'],
  ...['payments', 'quarnSubFuncId', 'totalPayAmt', 'changeAmt'],
] as (keyof TransactionV2)[];
/** What a gateway reports reaches this terminal or the back end first. */
export const OF_GATEWAY = [
  ...['paymentGatewayTransId', 'paymentGatewayType', 'paymentGatewayOrderId', 'paymentGatewayTransStatus'],
  ...['paymentGatewayPaymentMethod', 'paymentGatewayRawResponse'],
] as (keyof TransactionV2)[];
/** Neither tells what became of the bill. */
const OWN = ['synced', 'known', 'offered'];

/** Stored, sent and read back, an object may have its members in another order. */
const canonical = (value: unknown) =>
  JSON.stringify(value ?? '', (_, member) =>
    isRecord(member) ? Object.fromEntries(Object.entries(member).toSorted(([a], [b]) => (a < b ? -1 : 1))) : member,
  );

/** Whether two values say the same; no value, null and "" do. */
export const isSame = (one: unknown, other: unknown) => one === other || canonical(one) === canonical(other);

export const pick = <Type extends object>(record: Type, names: readonly (keyof Type)[]) =>
  Object.fromEntries(names.map((name) => [name, record[name]])) as Partial<Type>;

/** What `later` changed of `earlier`. */
export function changesBetween<Type extends object>(earlier: Type, later: Type): Partial<Type> {
  const changed = Object.entries(later).filter(([name, value]) => !isSame(value, earlier[name as keyof Type]));
  return Object.fromEntries(changed.filter(([name]) => !OWN.includes(name))) as Partial<Type>;
}

const wasPaid = (bill: TransactionV2) => bill.status !== 'Unpaid' && hasNamedPayment(bill);

/**
 * What speaks for a version in a contest: money that was taken and kept counts most, then a gateway's word that it has
 * money and parts that are paid, then a closing that knew of neither.
 */
export function standingOf(bill: TransactionV2): number {
  if (bill.status === 'Unpaid') return 0;
  if (bill.status === 'Split') return 2;
  if (bill.status !== 'Paid') return 1;
  if (hasNamedPayment(bill)) return 3;
  return hasVoucherDiscount(bill) ? 1 : 2;
}

/**
 * Whose closing of the bill holds: the one that nobody disputes, else the one with the better standing, else the one
 * that the back end had first.
 */
export function holderOf({ known, mine, theirs }: Versions<TransactionV2>): Holder {
  const hasMoved = (bill: TransactionV2) => bill.status !== known.status || standingOf(bill) !== standingOf(known);
  if (!hasMoved(theirs)) return hasMoved(mine) ? 'mine' : 'both';
  if (!hasMoved(mine)) return 'theirs';
  return !wasPaid(known) && standingOf(mine) > standingOf(theirs) ? 'mine' : 'theirs';
}

/** Both terminals took money for the bill. */
export function isSecondPayment({ known, mine, theirs }: Versions<TransactionV2>): boolean {
  return !wasPaid(known) && wasPaid(mine) && wasPaid(theirs) && !mine.grabOutletId;
}

/** Both terminals gave the bill's money back. */
export function isSecondReversal({ known, mine, theirs }: Versions<TransactionV2>): boolean {
  return known.status === 'Paid' && [mine, theirs].every(({ status }) => status === 'Refunded' || status === 'Voided');
}

/** Both terminals corrected the payment. */
export function isSecondCorrection({ known, mine, theirs }: Versions<TransactionV2>): boolean {
  const differ = (one: TransactionV2, other: TransactionV2) => !isSame(one.quarnSubFuncId, other.quarnSubFuncId);
  return wasPaid(known) && differ(mine, known) && differ(theirs, known);
}

function mergedParts({ known, mine, theirs }: Versions<TransactionV2>): string[] {
  const [before, here, there] = [known, mine, theirs].map((bill) => new Set(bill.paidSplitTransIds));
  const isListed = (id: string) => (before?.has(id) ? here?.has(id) && there?.has(id) : true);
  return [...new Set([...theirs.paidSplitTransIds, ...mine.paidSplitTransIds])].filter(isListed);
}

const without = (changes: Partial<TransactionV2>, names: readonly string[]) =>
  Object.fromEntries(Object.entries(changes).filter(([name]) => !names.includes(name)));

/** Of a paid bill each property is a matter of its own. An open one has ended here or there, as a whole. */
function standingChanges(versions: Versions<TransactionV2>): Partial<TransactionV2> {
  const { known, mine, theirs } = versions;
  const own = changesBetween(known, mine);
  if (wasPaid(known)) return without(own, Object.keys(changesBetween(known, theirs)));
  if (holderOf(versions) === 'theirs') return without(own, OUTCOME);
  return holderOf(versions) === 'mine' ? { ...own, ...pick(mine, OUTCOME) } : own;
}

/**
 * None is ever blanked, and a terminal that still waits does not overwrite how the same payment has ended. The reply
 * alone can be taken back: it tells other terminals of a charge that waits.
 */
export function gatewayFields(mine: TransactionV2, theirs: TransactionV2): Partial<TransactionV2> {
  const known = knownVersionOf(mine);
  const hasChanged = (name: keyof TransactionV2) => !isSame(mine[name], known?.[name]);
  const isOpen = mine.status === 'Unpaid';
  const isWaiting = ['pending', 'Cancelled'].includes(mine.paymentGatewayTransStatus ?? '');
  const hasEnded = ['success', 'failed'].includes((theirs.paymentGatewayTransStatus ?? '').toLowerCase());
  const isOther = mine.paymentGatewayOrderId !== theirs.paymentGatewayOrderId;
  // Another terminal has a newer page there, whose result comes by that order id.
  const isReplaced = isOpen && isOther && !!theirs.paymentGatewayOrderId && !hasChanged('paymentGatewayOrderId');
  // Without a payment of its own, or news of how it ended, this terminal only repeats what it once pulled.
  const isHearsay = !mine.gatewayAttempt && (isWaiting || isOpen) && !hasChanged('paymentGatewayTransStatus');
  const isBehind = isWaiting && hasEnded && !isOther;
  const own = isReplaced || isHearsay || isBehind ? [] : OF_GATEWAY.filter((name) => mine[name]);
  const reply = !isReplaced && hasChanged('paymentGatewayRawResponse') && pick(mine, ['paymentGatewayRawResponse']);
  return { ...pick(theirs, OF_GATEWAY), ...pick(mine, own), ...reply };
}

/** This terminal's changes on top of what the back end holds. */
export function mergeBills(versions: Versions<TransactionV2>): TransactionV2 {
  const { known, mine, theirs } = versions;
  const hasOwnRemark = mine.transactionRemark !== known.transactionRemark;
  const remark = hasOwnRemark ? mine.transactionRemark : theirs.transactionRemark;
  // The payment that holds keeps its own references: this terminal's are of money that goes back.
  const isPaidThere = wasPaid(theirs) && holderOf(versions) === 'theirs';
  return {
    ...theirs,
    ...standingChanges(versions),
    ...gatewayFields(isPaidThere ? theirs : mine, theirs),
    paidSplitTransIds: mergedParts(versions),
    transactionRemark: withPaymentNotes(remark, paymentNotesIn(theirs.transactionRemark)),
  };
}
