import type { EffectiveOperator, TransactionV2 } from '@/core/database';

export type AfterSaleRefusal =
  'noRight' | 'otherOutlet' | 'otherTill' | 'tillLocked' | 'notPaid' | 'notCorrectable' | 'partMissing';

/** Who is acting, and at which till. */
export interface Counter {
  readonly operator: Pick<EffectiveOperator, 'ableRefunds' | 'isManager' | 'ableReprintReceipt'> | undefined;
  readonly outletId: string;
  readonly posId: string;
  readonly hasTill: boolean;
  readonly isTillLocked: boolean;
}

type Bill = Pick<TransactionV2, 'status' | 'payments' | 'outletId' | 'posId'>;

/** They were taken off a member's balance, which a new name would not give back. */
const MEMBER_PAYMENTS = ['credit', 'point', 'points'];

/** Rights are an outlet's own: where no PINs are asked for, everybody has them all. */
export function isOfAnotherOutlet(record: { readonly outletId: string | null }, { outletId }: Counter): boolean {
  return !!record.outletId && record.outletId !== outletId;
}

/** It moves no money in the till, and the bill may be from another day. */
export function obstacleToOnlineRefund(bill: Pick<Bill, 'outletId'>, counter: Counter): AfterSaleRefusal | undefined {
  if (!counter.operator?.ableRefunds) return 'noRight';
  return isOfAnotherOutlet(bill, counter) ? 'otherOutlet' : undefined;
}

function obstacleTo(bill: Bill, hasRight: boolean | undefined, counter: Counter): AfterSaleRefusal | undefined {
  if (!hasRight) return 'noRight';
  if (bill.status !== 'Paid') return 'notPaid';
  if (isOfAnotherOutlet(bill, counter)) return 'otherOutlet';
  return counter.isTillLocked ? 'tillLocked' : undefined;
}

export function obstacleToRefund(bill: Bill, counter: Counter): AfterSaleRefusal | undefined {
  return obstacleTo(bill, counter.operator?.ableRefunds, counter);
}

/** For the return of a second payment, whatever has become of the bill. */
export function obstacleToReturn(bill: Bill, counter: Counter): AfterSaleRefusal | undefined {
  return obstacleToRefund({ ...bill, status: 'Paid' }, counter);
}

/** A refund takes money from this drawer. A correction only mends the books of the till that took the payment. */
export function obstacleToCorrection(bill: Bill, counter: Counter): AfterSaleRefusal | undefined {
  const name = bill.payments.length === 1 && bill.payments[0]?.payMethodName.toLowerCase();
  const isCorrectable = name && !MEMBER_PAYMENTS.includes(name);
  const obstacle = obstacleTo(bill, counter.operator?.isManager, counter);
  if (obstacle || !isCorrectable) return obstacle ?? 'notCorrectable';
  return counter.hasTill && bill.posId && bill.posId !== counter.posId ? 'otherTill' : undefined;
}

/** Anybody may pay the rest of a split. Voiding the parts that are paid is for those who may make them. */
export function mayVoidParts(operator: Pick<EffectiveOperator, 'ableSplitBill'> | undefined): boolean {
  return operator?.ableSplitBill === true;
}

/** A split bill has no payment of its own: its parts have the receipts. */
export function canReprint(bill: Bill, { operator }: Counter): boolean {
  return operator?.ableReprintReceipt === true && bill.status !== 'Split';
}
