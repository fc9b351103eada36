import dayjs from 'dayjs';
import { runChunksWhenIdle } from '@/core/idle';
import type { Terminal } from '@/core/terminal';
import { entriesOfBill } from '@/members/operations/memberRecords';
import { reverseEntriesOfBill } from '@/members/operations/reversal';
import { mayHaveComeSecond } from '@/sales/operations/billBookings';
import { wasPaidBack } from '@/sales/rules/billStatus';
import type { Row } from '../../rules/columns';
import { isUuid, textOf } from '../../rules/columns';
import { fromMembershipTransactionRow } from '../../rules/memberRows';
import type { BillPullOptions } from '../bills/billPull';
import { ROWS_A_SLOT, recentWindowStart } from '../bills/billTraffic';
import type { CompanyScope } from '../foundations/companyScope';
import { fetchPaged, rowsOf } from '../foundations/fetchPaged';
import { chunksOf } from '../foundations/idChunks';
import { readSyncCursor, saveSyncCursor } from '../foundations/syncCursors';
import { storeRows } from '../masterData/tablePull';
import { pullUnknownMembers } from './memberPull';
import { isRecent, JOURNAL, openMemberTables } from './memberTables';

const YEARS_KEPT = 3;
function selectOfOutlet(scope: CompanyScope) {
  const all = scope.selectOwned(JOURNAL, '*');
  return scope.outletId ? all.eq('outletId', scope.outletId) : all;
}

/** Nothing is deleted, and a change that waits for upload stays. */
function storeEntries(terminal: Terminal, scope: CompanyScope, rows: readonly Row[]): void {
  scope.generation.assertCurrent();
  terminal.db.write((tx) => {
    const newBillIds: string[] = [];
    const toRecord = (row: Row) => {
      const pulled = fromMembershipTransactionRow(row, terminal.now());
      const stored = tx.get('MembershipTransaction', pulled.id);
      if (!stored && pulled.transactionId) newBillIds.push(pulled.transactionId);
      return stored?.isSynced === false ? null : pulled;
    };
    storeRows(tx, { table: JOURNAL, type: 'MembershipTransaction', keyOf: (row) => row.id, toRecord }, rows);

    // A bill can be refunded here before its entry has come from the terminal that took the payment.
    const undone = tx.query('TransactionV2').where("id IN $0 AND status IN {'Refunded', 'Voided'}", newBillIds);
    for (const bill of undone.all()) {
      if (wasPaidBack(bill) && isRecent(terminal, bill.endDatetime) && !mayHaveComeSecond(terminal, bill))
        reverseEntriesOfBill(terminal, bill.id);
    }
  });
}

/** Before their entries: one that is refunded without its member gives nothing back. */
function pullMembersOf(terminal: Terminal, scope: CompanyScope, rows: readonly Row[]): Promise<void> {
  const recent = rows.filter(({ startDatetime }) => isRecent(terminal, textOf(startDatetime)));
  return pullUnknownMembers(terminal, scope, recent.map(({ memberId }) => memberId).filter(isUuid));
}

async function windowStart(terminal: Terminal, scope: CompanyScope, { fullReconcile }: BillPullOptions, reach: Date) {
  const localCount = terminal.db.query('MembershipTransaction').slice(0, 1).count();
  const cursor = fullReconcile ? null : await readSyncCursor(terminal, scope, 'memberTransactions', localCount);
  if (!cursor) return dayjs(terminal.now()).subtract(YEARS_KEPT, 'year').toISOString();
  return dayjs(cursor).isBefore(reach) ? cursor : reach.toISOString();
}

/** The outlet's entries since the last pull, and in any case since `reach`. */
async function pullEntries(terminal: Terminal, options: BillPullOptions, reach: Date): Promise<void> {
  const { scope, runner } = await openMemberTables(terminal);
  const since = await windowStart(terminal, scope, options, reach);
  const store = (rows: readonly Row[]) => storeEntries(terminal, scope, rows);
  const { maxWatermark } = await fetchPaged({
    table: JOURNAL,
    buildPageQuery: () => selectOfOutlet(scope).gte('startDatetime', since),
    cursorField: 'id',
    watermarkField: 'startDatetime',
    inTurn: runner.run,
    async onPage(rows) {
      await pullMembersOf(terminal, scope, rows);
      if (options.fullReconcile) await runChunksWhenIdle(rows, store, { chunkSize: ROWS_A_SLOT });
      else store(rows);
    },
  });
  scope.generation.assertCurrent();
  await saveSyncCursor(terminal, scope, 'memberTransactions', maxWatermark);
}

/** Entries go by the time they were made, so the last days are read again for those uploaded or refunded since. */
export function syncMembershipTransactionsSupa(terminal: Terminal, options: BillPullOptions = {}): Promise<void> {
  return pullEntries(terminal, options, recentWindowStart(terminal.now()).toDate());
}

async function pullEntriesBy(terminal: Terminal, column: 'id' | 'transactionId', ids: readonly string[]) {
  const { scope, runner } = await openMemberTables(terminal);
  for (const chunk of chunksOf(ids)) {
    await runner.run(async () => {
      const rows = rowsOf(JOURNAL, await selectOfOutlet(scope).in(column, chunk));
      await pullMembersOf(terminal, scope, rows);
      storeEntries(terminal, scope, rows);
    });
  }
}

/** For a notice. A refunded entry, or one made offline, lies behind the cursor: only its id finds it. */
export async function pullNoticedEntries(terminal: Terminal, ids: readonly string[]): Promise<void> {
  await pullEntries(terminal, {}, terminal.now());
  await pullEntriesBy(terminal, 'id', ids.filter(isUuid));
}

/** A bill that was refunded without an entry may have one whose notice was missed, and its member is waiting. */
export async function pullEntriesOfRefunds(terminal: Terminal, billIds: readonly string[]): Promise<void> {
  const ids = billIds.filter((id) => {
    const bill = terminal.db.get('TransactionV2', id);
    return bill && wasPaidBack(bill) && !entriesOfBill(terminal.db, id).exists();
  });
  if (ids.length > 0) await pullEntriesBy(terminal, 'transactionId', ids);
}
