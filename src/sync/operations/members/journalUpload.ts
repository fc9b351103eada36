/*
 * Uploads the unsent journal entries of one member, or those without a member, and settles refunds
 * that two terminals made of one entry. Each request adds the rows that the back end lacks, then
 * claims the refunds among them, then settles cashback. A refund that lost its claim is kept in
 * `overtaken` until the accepted entries are written locally, where the member's waiting balance
 * change is corrected in the same transaction that marks the entries as sent.
 */
import type { MembershipTransaction, Write } from '@/core/database';
import type { Terminal } from '@/core/terminal';
import { gainOf, isReversed, minus, type Seen, seenOf } from '@/members/rules/balance';
import { textOf } from '../../rules/columns';
import { toMembershipTransactionRow } from '../../rules/memberRows';
import { type RowWriter, sendPastRefusals } from '../bills/guardedWrites';
import type { CompanyScope } from '../foundations/companyScope';
import { rowsOf } from '../foundations/fetchPaged';
import { chunksOf } from '../foundations/idChunks';
import { reportSyncFailure } from '../foundations/syncFailures';
import { relayNotice } from '../realtime/realtimeNotices';
import { settleCashback } from './cashbackUpload';
import { JOURNAL, unsentEntries, withOwner } from './memberTables';

function emitMembershipTransactionNotice(terminal: Terminal, scope: CompanyScope, entry: MembershipTransaction) {
  const outletIds = entry.outletId ?? scope.outletId;
  const data = { membershipTransactionIds: [entry.id], memberId: entry.memberId };
  if (outletIds) relayNotice(terminal, { event: 'update_membership_transaction', outletIds, data });
}

/** Of two terminals that refund one entry, the first in the back end gives the money back. Says whether this is it. */
async function claimRefund(scope: CompanyScope, entry: MembershipTransaction): Promise<boolean> {
  const update = scope.from(JOURNAL).update(toMembershipTransactionRow(entry)).eq('id', entry.id);
  // The null case is named because a comparison with null matches no row in SQL.
  if (rowsOf(JOURNAL, await update.or('status.neq.Refunded,status.is.null').select('id')).length > 0) return true;
  // No row was changed, so the entry is refunded already: by another terminal, or by this one,
  // whose row was just inserted as refunded or whose earlier answer was lost. The time of the
  // refund tells which.
  const [row] = rowsOf(JOURNAL, await scope.selectOwned(JOURNAL, 'rewardReversedAt').eq('id', entry.id));
  return Date.parse(textOf(row?.rewardReversedAt)) === entry.rewardReversedAt?.getTime();
}

/** The refund then counts as seen in the back end, and is no longer among the changes to send. */
function withdrawRefund(tx: Write, entry: MembershipTransaction): void {
  const member = tx.get('Membership', entry.memberId);
  if (!member || member.isSynced) return;
  const seen = seenOf(member);
  // With a base of 100 and an entry that gained 30, the refund leaves a balance of 70 and a change
  // of -30 to send. Lowering the base to 70 as well makes that change 0, so the 30 is not taken
  // twice.
  const base = { ...seen.base, ...minus(seen.base, gainOf(entry)) };
  tx.update('Membership', member.id, { seen: JSON.stringify({ ...seen, base } satisfies Seen) });
}

/** Never overwrites an entry, other than to refund it. One that the back end refuses stays unsent. */
export async function sendEntries(terminal: Terminal, scope: CompanyScope, memberId: string | null): Promise<void> {
  const unsent = unsentEntries(terminal)
    .all()
    .filter((entry) => entry.memberId === memberId);
  const overtaken = new Set<string>();

  const writer: RowWriter = {
    scope,
    target: { table: JOURNAL, keyColumn: 'id' },
    onAccepted(ids) {
      scope.generation.assertCurrent();
      terminal.db.write((tx) => {
        for (const entry of unsent.filter(({ id }) => ids.includes(id))) {
          if (overtaken.has(entry.id)) withdrawRefund(tx, entry);
          // An entry that was changed during the request is another object by now, and stays
          // unsent so that the change goes up next time.
          if (tx.get('MembershipTransaction', entry.id) === entry)
            tx.update('MembershipTransaction', entry.id, { isSynced: true });
          tx.afterCommit(() => emitMembershipTransactionNotice(terminal, scope, entry));
        }
      });
    },
    onRefused: (_id, error) => reportSyncFailure('push', 'members', error),
  };

  for (const ids of chunksOf(unsent.map(({ id }) => id))) {
    const chunk = unsent
      .filter(({ id }) => ids.includes(id))
      .map((entry) => ({ entry, row: withOwner(scope, toMembershipTransactionRow(entry)) }));
    await sendPastRefusals(writer, chunk, async (some) => {
      const rows = some.map(({ row }) => row);
      const added = rowsOf(
        JOURNAL,
        await scope.from(JOURNAL).upsert(rows, { onConflict: 'id', ignoreDuplicates: true }).select('id'),
      );
      // Only rows that were new come back. An entry that an earlier attempt had already stored is
      // therefore not taken for an added one.
      const addedIds = new Set(added.map(({ id }) => id));
      for (const { entry } of some) {
        if (isReversed(entry) && !(await claimRefund(scope, entry))) overtaken.add(entry.id);
      }
      await settleCashback(
        terminal,
        scope,
        some.map(({ entry }) => entry),
        ({ id }) => addedIds.has(id),
      );
      return some.map(({ entry }) => entry.id);
    });
  }
}
