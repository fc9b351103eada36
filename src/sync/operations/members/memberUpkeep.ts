import { SupabaseRequestError } from '@/core/backend';
import type { Terminal } from '@/core/terminal';
import { toMembershipRow } from '../../rules/memberRows';
import { rowsOf } from '../foundations/fetchPaged';
import { chunksOf } from '../foundations/idChunks';
import { withFailureLine } from '../foundations/syncFailures';
import { broadcastDataUpdate } from '../realtime/realtimeNotices';
import { MEMBERS, openMemberTables, pointsExpiryOf, withOwner } from './memberTables';
import { pushUnsyncedMembersSupa } from './memberUpload';

/**
 * Leaves every member of this terminal in the back end. Changes go up as always, and the others only where their row is
 * missing: a copy that is merely old must not undo what other terminals have booked.
 */
export function pushMembershipSupa(terminal: Terminal): Promise<void> {
  return withFailureLine(['Error pushing membership:', 'error'], async () => {
    const { scope, runner } = await openMemberTables(terminal);
    const unchanged = terminal.db.query('Membership').where('isSynced == true');
    for (const ids of chunksOf(unchanged.keys())) {
      await runner.run(async () => {
        const expiry = pointsExpiryOf(terminal);
        const rows = unchanged
          .where('id IN $0', ids)
          .all()
          .map((member) => {
            const stamp = (member.memberUpdatedAt ?? member.memberRegisteredAt).getTime();
            return withOwner(scope, toMembershipRow(member, stamp, expiry));
          });
        if (rows.length === 0) return;
        rowsOf(MEMBERS, await scope.from(MEMBERS).upsert(rows, { ignoreDuplicates: true }).select('id'));
      });
    }
    scope.generation.assertCurrent();
    await pushUnsyncedMembersSupa(terminal);
  });
}

/** Deletes the member's row and then the local member, whose unsent change would bring it back. The journal stays. */
export function deleteMemberSupa(terminal: Terminal, id: string): Promise<void> {
  return withFailureLine(['Error deleting member from Supabase:', 'error'], async () => {
    const { scope, runner } = await openMemberTables(terminal);
    await runner.run(async () => {
      rowsOf(MEMBERS, await scope.from(MEMBERS).delete().eq('id', id).select('id'));
      // A row that the account may not delete is no error to the back end.
      const left = rowsOf(MEMBERS, await scope.selectOwned(MEMBERS, 'id').eq('id', id));
      if (left.length > 0) throw new SupabaseRequestError(MEMBERS, `Member ${id} was not deleted`);
      scope.generation.assertCurrent();
      if (terminal.db.get('Membership', id)) terminal.db.write((tx) => tx.delete('Membership', id));
      broadcastDataUpdate(terminal, { schema: scope.schema, dbTable: [MEMBERS], id });
    });
  });
}
