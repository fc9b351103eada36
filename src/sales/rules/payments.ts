import { minorUnits } from '@/core/money';
import { sumBy } from '@/core/numbers';
import type { PaidAmountRecord } from '@/core/store';
import { MEMBER_CREDIT_PAYMENT_METHOD_ID } from '@/payments/rules/paymentMethods';

export interface MemberDeductions {
  readonly pointsDiscountCents?: number;
  readonly cashbackDiscountCents?: number;
}

export interface PaymentTerms extends MemberDeductions {
  readonly paidAmountRecords: readonly PaidAmountRecord[];
  readonly creditSelected?: boolean;
}

/** What is left for cash, card, gateway or member credit to pay. */
export function amountDue(grandTotal: number, deductions: MemberDeductions): number {
  const { pointsDiscountCents = 0, cashbackDiscountCents = 0 } = deductions;
  return Math.max(0, grandTotal - minorUnits(pointsDiscountCents) - minorUnits(cashbackDiscountCents));
}

/** What each of a member's balances pays of the total, and what is left. */
export function splitDue(grandTotal: number, deductions: MemberDeductions) {
  const due = amountDue(grandTotal, deductions);
  const dueAfterPoints = amountDue(grandTotal, { pointsDiscountCents: deductions.pointsDiscountCents });
  return { due, paidByPoints: amountDue(grandTotal, {}) - dueAfterPoints, paidByCashback: dueAfterPoints - due };
}

/**
 * The entered payments that count. A record of the member's balance does so only while credit is selected, and for no
 * more than is due: cashback has lowered the amount due already, and a left-over record is paid by nobody.
 */
function countedPayments({ paidAmountRecords, creditSelected }: PaymentTerms, due: number): PaidAmountRecord[] {
  return paidAmountRecords.flatMap((record) => {
    if (record.quarnSubFuncId !== MEMBER_CREDIT_PAYMENT_METHOD_ID) return record;
    return creditSelected ? { ...record, paidAmountInputted: Math.min(record.paidAmountInputted, due) } : [];
  });
}

const totalOf = (records: readonly PaidAmountRecord[]) =>
  sumBy(records, (record) => minorUnits(record.paidAmountInputted));

export interface Settlement {
  records: PaidAmountRecord[];
  paid: number;
  /** Negative while money is still due. */
  change: number;
  isPaid: boolean;
  paidByPoints: number;
  paidByCashback: number;
}

export function settle(grandTotal: number, terms: PaymentTerms): Settlement {
  const { due, paidByPoints, paidByCashback } = splitDue(grandTotal, terms);
  const records = countedPayments(terms, due);
  const paid = totalOf(records);
  return {
    records,
    paid,
    change: Math.min(paid - due, totalOf(records.filter((record) => record.hasChange))),
    isPaid: paid >= due,
    paidByPoints,
    paidByCashback,
  };
}
