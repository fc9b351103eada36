import type { DatabaseReader, MembershipTransaction } from '@/core/database';
import { proportion } from '@/core/money';
import { requireOpenTill } from '@/till/operations/openSession';
import { recordTillTopUpRefund } from '@/till/operations/tillEntries';
import { isReversed } from '../rules/balance';
import { type MemberKeeper, writeEntry } from './memberRecords';
import { reverseMembershipTransaction, takeBack } from './reversal';

const bonusOf = ({ creditEarned, grandTotal }: MembershipTransaction) => Math.max(0, (creditEarned ?? 0) - grandTotal);

/** The refund of a part, if there was one: it bears the number of its top-up. */
export const partRefundOf = (db: DatabaseReader, { memberId, receiptNo }: MembershipTransaction) =>
  db.query('MembershipTransaction').where('receiptNo == $0 AND memberId == $1 AND grandTotal < 0', receiptNo, memberId);

const isRefunded = (db: DatabaseReader, topUp: MembershipTransaction) =>
  isReversed(topUp) || partRefundOf(db, topUp).exists();

/** What staff hand over for a top-up. Credit that was spent is gone, and for its bonus nobody has paid. */
export function refundableOf({ db }: Pick<MemberKeeper, 'db'>, topUpId: string): number {
  const topUp = db.get('MembershipTransaction', topUpId);
  if (!topUp || isRefunded(db, topUp)) return 0;
  const member = db.get('Membership', topUp.memberId);
  return member ? Math.max(0, Math.min(topUp.grandTotal, member.memberCredit - bonusOf(topUp))) : topUp.grandTotal;
}

/**
 * Books that `amount` was handed over. Where it is not all, the top-up stands, since what was spent of it stays sold,
 * and the rest is an entry of its own.
 */
export function refundTopUp(terminal: MemberKeeper, topUpId: string, amount: number): void {
  const { db } = terminal;
  const topUp = db.get('MembershipTransaction', topUpId);
  if (!topUp || isRefunded(db, topUp)) return;
  const member = db.get('Membership', topUp.memberId);
  if (!member || amount === topUp.grandTotal) {
    reverseMembershipTransaction(terminal, topUpId);
    return;
  }

  requireOpenTill(terminal);
  const creditSpent = amount + bonusOf(topUp);
  const pointsSpent = proportion(topUp.pointsEarned ?? 0, amount, topUp.grandTotal);
  const paymentsOf = (payAmt: number) => topUp.payments.map((payment) => ({ ...payment, payAmt }));
  db.write(() => {
    takeBack(terminal, member, { credit: creditSpent, points: pointsSpent });
    const refund = writeEntry(terminal, {
      memberId: member.id,
      receiptNo: topUp.receiptNo,
      grandTotal: -amount,
      payments: paymentsOf(-amount),
      creditSpent,
      pointsSpent,
    });
    recordTillTopUpRefund(terminal, { ...refund, payments: paymentsOf(amount) });
  });
}
