import type { EffectiveOperator, TransactionV2 } from '@/core/database';

export type AfterSaleRefusal = 'noRight' | 'tillLocked' | 'notPaid' | 'notCorrectable' | 'partMissing';

/** Who is acting, and at which till. */
export interface Counter {
  readonly operator: Pick<EffectiveOperator, 'ableRefunds' | 'isManager' | 'ableReprintReceipt'> | undefined;
  readonly isTillLocked: boolean;
}

type Bill = Pick<TransactionV2, 'status' | 'payments'>;

/** They were taken off a member's balance, which a new name would not give back. */
const MEMBER_PAYMENTS = ['credit', 'point', 'points'];

function obstacleTo(bill: Bill, hasRight: boolean | undefined, isTillLocked: boolean): AfterSaleRefusal | undefined {
  if (!hasRight) return 'noRight';
  if (bill.status !== 'Paid') return 'notPaid';
  return isTillLocked ? 'tillLocked' : undefined;
}

export function obstacleToRefund(bill: Bill, { operator, isTillLocked }: Counter): AfterSaleRefusal | undefined {
  return obstacleTo(bill, operator?.ableRefunds, isTillLocked);
}

export function obstacleToCorrection(bill: Bill, { operator, isTillLocked }: Counter): AfterSaleRefusal | undefined {
  const name = bill.payments.length === 1 && bill.payments[0]?.payMethodName.toLowerCase();
  const isCorrectable = name && !MEMBER_PAYMENTS.includes(name);
  return obstacleTo(bill, operator?.isManager, isTillLocked) ?? (isCorrectable ? undefined : 'notCorrectable');
}

/** Anybody may pay the rest of a split. Voiding the parts that are paid is for those who may make them. */
export function mayVoidParts(operator: Pick<EffectiveOperator, 'ableSplitBill'> | undefined): boolean {
  return operator?.ableSplitBill === true;
}

/** A split bill has no payment of its own: its parts have the receipts. */
export function canReprint(bill: Bill, { operator }: Counter): boolean {
  return operator?.ableReprintReceipt === true && bill.status !== 'Split';
}
