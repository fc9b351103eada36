import type { Terminal } from '@/core/terminal';
import { gainOf, isReversed } from '../rules/balance';
import { changeMember, entriesOfBill } from './memberRecords';

type Refunder = Pick<Terminal, 'db' | 'now'>;

/** Gives back what an entry took and takes back what it gave, once. Cashback that was spent stays spent. */
export function reverseMembershipTransaction(terminal: Refunder, entryId: string): void {
  terminal.db.write((tx) => {
    const entry = tx.get('MembershipTransaction', entryId);
    if (!entry || isReversed(entry)) return;
    const member = tx.get('Membership', entry.memberId);
    const { credit, points } = gainOf(entry);
    if (member && (credit !== 0 || points !== 0)) {
      changeMember(terminal, member, {
        memberCredit: member.memberCredit - credit,
        ...(points !== 0 && { memberPoints: member.memberPoints - points, isPointsActive: true }),
      });
    }
    tx.update('MembershipTransaction', entryId, {
      status: 'Refunded',
      rewardStatus: 'refund',
      rewardReversedAt: terminal.now(),
      reversedRewardAmount: entry.finalRewardAmount ?? 0,
      isSynced: false,
    });
  });
}

/** It belongs in the write that refunds or voids the bill. One that two terminals were paid for has two entries. */
export function reverseEntriesOfBill(terminal: Refunder, billId: string): void {
  for (const id of entriesOfBill(terminal.db, billId).keys()) reverseMembershipTransaction(terminal, id);
}
