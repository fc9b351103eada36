import { unsentOf } from '@/core/database';
import { DAY_MS } from '@/core/durations';
import type { Terminal } from '@/core/terminal';
import { cashbackIdsOf } from '@/members/rules/balance';
import { wasPaidBack } from '@/sales/rules/billStatus';
import { reverseRedemptionsForTransaction } from '@/vouchers/operations/redemptions';
import { type Row, textOf } from '../../rules/columns';
import { mapRedemptionFromServer } from '../../rules/voucherRows';
import type { CompanyScope } from '../foundations/companyScope';
import { fetchPaged, rowsOf } from '../foundations/fetchPaged';
import { openTable } from '../foundations/tableTurns';
import { storeRows } from '../masterData/tablePull';
import { REDEMPTIONS, tryPushRedemptions } from './redemptionUpload';

const KEPT_CURRENT_MS = 180 * DAY_MS;
const NEWEST = 1000;

function selectCurrent({ now }: Terminal, scope: CompanyScope) {
  const since = new Date(now().getTime() - KEPT_CURRENT_MS).toISOString();
  return scope.selectOwned(REDEMPTIONS, '*').or(`redeemedAt.gte.${since},cashbackStatus.eq.pending`);
}

/** Nothing is deleted, and a change that waits for upload stays. */
function mergeServerRedemptions(terminal: Terminal, scope: CompanyScope, rows: readonly Row[]): void {
  scope.generation.assertCurrent();
  // What an entry on its way spends or returns is not in the row yet.
  const unsentUses = new Set(unsentOf(terminal.db, 'MembershipTransaction').all().flatMap(cashbackIdsOf));
  terminal.db.write((tx) => {
    const newBillIds: string[] = [];
    const toRecord = (row: Row) => {
      const pulled = mapRedemptionFromServer(row);
      const stored = tx.get('VoucherRedemption', pulled.id);
      if (!stored) newBillIds.push(textOf(pulled.transactionId));
      return stored?.isSynced === false || (stored && unsentUses.has(pulled.id)) ? null : pulled;
    };
    storeRows(tx, { table: REDEMPTIONS, type: 'VoucherRedemption', keyOf: (row) => row.id, toRecord }, rows);

    // A bill can be refunded here before its redemption has come from the terminal that took the payment. The void of an
    // open one gives nothing back: it will lose against that payment.
    for (const bill of tx.query('TransactionV2').where('id IN $0', newBillIds).all()) {
      if (bill.synced && wasPaidBack(bill)) reverseRedemptionsForTransaction(terminal, bill.id, null);
    }
  });
}

/** Half a year of redemptions and all cashback still to spend; then sends what waits. Only the pull can fail. */
export async function syncVoucherRedemptionsSupa(terminal: Terminal): Promise<void> {
  const { scope, runner } = await openTable(terminal, REDEMPTIONS);
  await fetchPaged({
    table: REDEMPTIONS,
    buildPageQuery: () => selectCurrent(terminal, scope),
    cursorField: 'id',
    inTurn: runner.run,
    onPage: (rows) => mergeServerRedemptions(terminal, scope, rows),
  });
  await tryPushRedemptions(terminal);
}

/** The same in one request, for an opened checkout and for another terminal's notice. */
export async function pullNewestRedemptions(terminal: Terminal): Promise<void> {
  const { scope, runner } = await openTable(terminal, REDEMPTIONS);
  await runner.runFull(async () => {
    const newest = selectCurrent(terminal, scope).order('redeemedAt', { ascending: false }).limit(NEWEST);
    mergeServerRedemptions(terminal, scope, rowsOf(REDEMPTIONS, await newest));
  });
  await tryPushRedemptions(terminal);
}

/** Old cashback that was spent elsewhere comes with no other pull. */
export async function syncRedemptionById(terminal: Terminal, id: string): Promise<void> {
  const { scope, runner } = await openTable(terminal, REDEMPTIONS);
  await runner.run(async () => {
    const rows = rowsOf(REDEMPTIONS, await scope.selectOwned(REDEMPTIONS, '*').eq('id', id));
    mergeServerRedemptions(terminal, scope, rows);
  });
}
