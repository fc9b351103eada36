/*
 * Sells credit to a member. The member and the open till are checked before anything changes;
 * bonus and points are then worked out from the amount paid, and one journal entry serves the till
 * record as well.
 */
import { getMoneyPrecision } from '@/core/money';
import { SalesError } from '@/sales/rules/salesError';
import { requireOpenTill } from '@/till/operations/openSession';
import { recordTillTopUp } from '@/till/operations/tillEntries';
import { bonusFor } from '../rules/credit';
import { pointsAfterTopUp, pointsOnCredit } from '../rules/points';
import { changeMember, type MemberKeeper, writeEntry } from './memberRecords';

interface TopUp {
  memberId: string;
  /** In minor units. */
  paid: number;
  methodName: string;
}

/** Credit, points, journal and till in one write. Gives what was credited, and how much of that is bonus. */
export function topUpMemberCredit(terminal: MemberKeeper, { memberId, paid, methodName }: TopUp) {
  const { db, store, now } = terminal;
  const settings = store.getState().membership;
  const member = db.get('Membership', memberId);
  if (!member) throw new SalesError('memberNotFound');
  requireOpenTill(terminal);

  // At precision 2, paying 10000 with a tier of threshold 100 and bonus 10 gives 1000, so 11000 is
  // credited. Points count on the 10000 alone.
  const bonus = bonusFor(paid, settings.creditBonusTiers, getMoneyPrecision());
  const credited = paid + bonus;
  const points = pointsOnCredit(paid, settings);
  db.write(() => {
    // `pointsAfterTopUp` marks points as active, so it must not run when none were earned, or
    // lapsed points would revive.
    changeMember(terminal, member, {
      memberCredit: member.memberCredit + credited,
      ...(points > 0 && pointsAfterTopUp(member, points, settings, now())),
    });
    // A refund derives the bonus as `creditEarned` less `grandTotal`, so the two must stay apart.
    const entry = writeEntry(terminal, {
      memberId,
      receiptNo: `CR-${now().getTime()}`,
      grandTotal: paid,
      payments: [{ payMethodName: methodName, payAmt: paid }],
      creditEarned: credited,
      pointsEarned: points,
    });
    recordTillTopUp(terminal, entry);
  });
  return { credited, bonus };
}
