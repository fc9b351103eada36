import { runChunksWhenIdle } from '@/core/idle';
import type { Terminal } from '@/core/terminal';
import type { Row } from '../../rules/columns';
import { isUuid } from '../../rules/columns';
import { fromMembershipRow, withPointsLapsed } from '../../rules/memberRows';
import { ROWS_A_SLOT, recentWindowStart } from '../bills/billTraffic';
import { askInTime } from '../foundations/askInTime';
import { COUNTED, type CompanyScope } from '../foundations/companyScope';
import { fetchPaged, rowsOf } from '../foundations/fetchPaged';
import { chunksOf } from '../foundations/idChunks';
import { storeRows } from '../masterData/tablePull';
import { syncRedemptionById } from '../vouchers/redemptionPull';
import { MEMBERS, openMemberTables, pointsExpiryOf } from './memberTables';
import { pushMember } from './memberUpload';

/** A member with a change that waits for upload stays as they are: the upload reads their row. */
function storeMembers(terminal: Terminal, scope: CompanyScope, rows: readonly Row[], goneIds: readonly string[] = []) {
  scope.generation.assertCurrent();
  const expiry = pointsExpiryOf(terminal);
  terminal.db.write((tx) => {
    const toRecord = (row: Row) => {
      const stored = tx.get('Membership', String(row.id));
      if (stored?.isSynced === false) return null;
      return withPointsLapsed(fromMembershipRow(row, stored?.memberRegisteredAt ?? expiry.now), expiry);
    };
    storeRows(tx, { table: MEMBERS, type: 'Membership', keyOf: (row) => row.id, toRecord }, rows);
    for (const id of goneIds) if (tx.get('Membership', id)?.isSynced) tx.delete('Membership', id);
  });
}

/** All of the company's members. A read without rows deletes nobody. */
export async function syncMembershipSupa(terminal: Terminal): Promise<void> {
  const { scope, runner } = await openMemberTables(terminal);
  // Taken first: somebody who registers during the read may be on a page that is past.
  const unmet = new Set(terminal.db.query('Membership').where('isSynced == true').keys());
  const { rowCount } = await fetchPaged({
    table: MEMBERS,
    buildPageQuery: () => scope.selectOwned(MEMBERS, '*', COUNTED),
    cursorField: 'id',
    inTurn: runner.run,
    onPage(rows) {
      for (const { id } of rows) unmet.delete(String(id));
      return runChunksWhenIdle(rows, (slice) => storeMembers(terminal, scope, slice), { chunkSize: ROWS_A_SLOT });
    },
  });
  if (rowCount > 0) storeMembers(terminal, scope, [], [...unmet]);
}

export async function syncMembershipSupaById(terminal: Terminal, id: string): Promise<void> {
  if (!isUuid(id)) return console.warn('[Membership] skipping bad UUID from realtime:', id);
  const { scope, runner } = await openMemberTables(terminal);
  await runner.run(async () => {
    scope.generation.assertCurrent();
    if (terminal.db.get('Membership', id)?.isSynced === false) return pushMember(terminal, scope, id);
    const rows = rowsOf(MEMBERS, await scope.selectOwned(MEMBERS, '*').eq('id', id));
    storeMembers(terminal, scope, rows, rows.length === 0 ? [id] : []);
  });
}

/** After missed notices. A member who is not found here would be registered a second time. */
export async function syncNewMembers(terminal: Terminal): Promise<void> {
  if (!terminal.store.getState().membership.isMembershipEnabled) return;
  const { scope, runner } = await openMemberTables(terminal);
  const since = recentWindowStart(terminal.now()).toISOString();
  await fetchPaged({
    table: MEMBERS,
    buildPageQuery: () => scope.selectOwned(MEMBERS, '*').gte('memberRegisteredAt', since),
    cursorField: 'id',
    inTurn: runner.run,
    onPage: (rows) => storeMembers(terminal, scope, rows),
  });
}

/** In the members' turn. Those of these whose registration this terminal has missed. */
export async function pullUnknownMembers(terminal: Terminal, scope: CompanyScope, ids: readonly string[]) {
  for (const chunk of chunksOf(ids.filter((id) => !terminal.db.get('Membership', id))))
    storeMembers(terminal, scope, rowsOf(MEMBERS, await scope.selectOwned(MEMBERS, '*').in('id', chunk)));
}

/** Before a balance is shown or spent. Never fails, and waits only as long as a guest at the till can. */
export async function readMemberAgain(terminal: Terminal, memberId: string, cashbackId?: string): Promise<void> {
  await Promise.all([
    askInTime(terminal, () => syncMembershipSupaById(terminal, memberId)),
    cashbackId && askInTime(terminal, () => syncRedemptionById(terminal, cashbackId)),
  ]);
}
