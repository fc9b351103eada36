/*
 * Settles one doubtful change to a member's balance. The doubt is struck off first, and a missing
 * change is then applied to the record which that update returned, all inside one write.
 */
import type { Terminal } from '@/core/terminal';
import { type Balance, doubtsOf } from '../rules/balance';
import { readStoredItems, withQtyChanged } from '../rules/storedItems';
import { changeMember } from './memberRecords';

/** Staff have compared the balance with the journal, which has the entry: a missing change is made up for without one. */
export function settleDoubt(
  terminal: Pick<Terminal, 'db' | 'now'>,
  memberId: string,
  doubt: Balance,
  isMissing: boolean,
): void {
  terminal.db.write((tx) => {
    const member = tx.get('Membership', memberId);
    if (!member) return;
    const doubts = doubtsOf(member).map((one) => JSON.stringify(one));
    // Doubts are matched by their JSON text. One that is already gone stops here, so its change
    // isn't applied again.
    const place = doubts.indexOf(JSON.stringify(doubt));
    if (place < 0) return;
    // The entries are JSON texts already, so joining them within brackets gives a valid array.
    const inDoubt = doubts.length > 1 ? `[${doubts.toSpliced(place, 1)}]` : null;
    const settled = tx.update('Membership', memberId, { inDoubt });
    if (!isMissing) return;
    const storedItems = doubt.items.reduce(
      (items, change) => withQtyChanged(items, change, terminal.now()),
      readStoredItems(settled.storedItems),
    );
    changeMember(terminal, settled, {
      memberCredit: settled.memberCredit + doubt.credit,
      memberPoints: settled.memberPoints + doubt.points,
      storedItems: storedItems.map((item) => ({ ...item })),
    });
  });
}
