/*
 * Pulls voucher campaigns from the back end into the local database, either all of them or one by
 * id. Both ways take their turn through the table's runner and use the same mapping, which decides
 * whether a row may replace the stored campaign. After each read they check that the scope is
 * still current before they write.
 */
import type { Write } from '@/core/database';
import type { Terminal } from '@/core/terminal';
import { isUuid, sortedBy } from '../../rules/columns';
import type { RowMapping } from '../../rules/rowMapping';
import { mapVoucherFromServer } from '../../rules/voucherRows';
import { COUNTED } from '../foundations/companyScope';
import { readAllRows, rowsOf } from '../foundations/fetchPaged';
import { noteLeftOut } from '../foundations/leftOutRows';
import { logFailure } from '../foundations/syncFailures';
import { openTable } from '../foundations/tableTurns';
import { replaceRecords, storeRows } from '../masterData/tablePull';
import { pullNewestRedemptions } from './redemptionPull';

const TABLE = 'vouchers';

/** A stored campaign keeps the times that it came with, and is not replaced by a row older than those. */
const campaignRows = (tx: Write, now: Date): RowMapping<'Voucher'> => ({
  table: TABLE,
  type: 'Voucher',
  keyOf: (row) => row.id,
  toRecord(row) {
    const pulled = mapVoucherFromServer(row, now);
    const stored = tx.get('Voucher', pulled.id);
    if (!stored) return pulled;
    const { createdAt, updatedAt } = stored;
    // With a stored time of 10:00, a row of 9:59 gives null, while one of 10:00 or without a time
    // is taken. Since the stored times are kept, the next row is again compared with 10:00.
    const isOlder = pulled.updatedAt !== null && pulled.updatedAt < (updatedAt ?? createdAt);
    return isOlder ? null : { ...pulled, createdAt, updatedAt };
  },
});

/** Unlike the catalogue's tables, this one may well be empty: a complete read without rows deletes all campaigns. */
export async function syncVouchersSupa(terminal: Terminal): Promise<void> {
  const { scope, runner } = await openTable(terminal, TABLE);
  await runner.runFull(async () => {
    const buildPageQuery = () => scope.selectOwned(TABLE, '*', COUNTED);
    // The pages are read along the id, so the order by creation can only be made once all rows are
    // there.
    const rows = sortedBy('createdAt', await readAllRows({ table: TABLE, buildPageQuery, cursorField: 'id' }));
    // The scope may have changed during the read. This must throw before the write, or rows of the
    // former one would replace the present campaigns.
    scope.generation.assertCurrent();
    const { leftOut } = terminal.db.write((tx) => replaceRecords(tx, campaignRows(tx, terminal.now()), rows));
    noteLeftOut(terminal, TABLE, leftOut);
  });
}

export async function syncVoucherSupaById(terminal: Terminal, id: string): Promise<void> {
  if (!isUuid(id)) return console.warn('[Voucher] skipping bad UUID from realtime:', id);
  const { scope, runner } = await openTable(terminal, TABLE);
  await runner.run(async () => {
    const rows = rowsOf(TABLE, await scope.selectOwned(TABLE, '*').eq('id', id));
    scope.generation.assertCurrent();
    terminal.db.write((tx) =>
      rows.length > 0 ? storeRows(tx, campaignRows(tx, terminal.now()), rows) : tx.delete('Voucher', id),
    );
  });
}

/** The campaigns and their newest uses, for a screen that shows them. Never fails. */
export async function fetchFromSupabase(terminal: Terminal): Promise<void> {
  if (!terminal.store.getState().outletAuth.outletToken || !terminal.backend.isAppOnline()) return;
  try {
    // If the campaigns fail, the redemptions are not tried.
    await syncVouchersSupa(terminal);
    await pullNewestRedemptions(terminal);
  } catch (error) {
    logFailure('fetchFromSupabase error:', error);
  }
}
