/*
 * Asks SQLite how it would carry out the app's queries and checks that each plan shows the
 * expected way in. A query is built through the query layer and yields a `Selection`, whose
 * signature holds the statement and its values. That statement is explained on the connection of
 * its own table and the plan text is searched for a fragment. The queries themselves are not run,
 * so their results play no part.
 */
import { openTestDatabase } from '@tests/support/database';
import { expect, it } from 'vitest';
import type { Selection } from '../query/selection';

/**
 * The signature is the JSON text of a pair, the SQL and its bound values, so the plan is that of
 * the very statement the query layer makes.
 */
function planOf({ signature, table }: Selection): string {
  const [sql, values] = JSON.parse(signature);
  // SQLite gives one row for each step, with the readable text in the last column. A subquery or
  // an OR adds steps, hence the join.
  return table.connection
    .run(`EXPLAIN QUERY PLAN ${sql}`, values)
    .map((step) => step.at(-1))
    .join('\n');
}

it('serve the queries that run over years of records', async () => {
  const db = await openTestDatabase();
  const [bills, lines, items] = [db.query('TransactionV2'), db.query('TransItemV2'), db.query('ItemV2')];
  // Many cases refine this one query, which relies on `where` giving a new query and leaving this
  // one as it is.
  const outletBills = bills.where('outletId == $0', 'o');
  // The fixed status supplies the `rewardStatus=?` term in the fragments below. Without it a seek
  // on `voucherId` could not go on to `isSynced`, the column after it in the index.
  const uses = db.query('VoucherRedemption').where("rewardStatus == 'success'");
  const now = new Date();
  // A fragment is either part of an index name as `indexName` writes it, such as the tail of
  // "TillEntryV2(createdAt) where uploaded == false", or the terms of a seek. SQLite writes `>=`
  // as `>?`, `<=` as `<?` and IN as `=?`. A fragment without its closing bracket leaves room for
  // further columns or terms.
  const cases: [query: { selection: Selection }, step: string][] = [
    [
      outletBills.where('status IN $0', ['Paid']).sort('endDatetime', 'desc').slice(0, 50),
      '(outletId, endDatetime, status',
    ],
    [
      outletBills.where("status != 'Unpaid'").sort('startDatetime', 'desc').slice(0, 50),
      '(outletId, startDatetime, status',
    ],
    [outletBills.where("status == 'Paid' AND endDatetime >= $0", now), '(outletId=? AND endDatetime>?)'],
    [outletBills.where('status == $0', 'Unpaid').sort('startDatetime'), "where status == 'Unpaid'"],
    [bills.where("status == 'Unpaid'"), "where status == 'Unpaid'"],
    [bills.where('tableId == $0', 't'), '(tableId=?)'],
    [bills.where('synced == $0 AND isTest != true', false), 'where synced == false'],
    [outletBills.where('synced == false').sort('endDatetime'), 'where synced == false'],
    [bills.where('isTest == true'), 'where isTest == true'],
    [outletBills.where('isTest == true').sort('startDatetime', 'desc').slice(0, 1), 'where isTest == true'],
    [outletBills.where('isTest != true').sort('startDatetime', 'desc').slice(0, 1), '(outletId, startDatetime'],
    [outletBills.where("isAutoTable == true AND id != $0 AND status == 'Unpaid'", ''), "where status == 'Unpaid'"],
    [bills.where('gatewayAttempt != nil'), 'where gatewayAttempt != nil'],
    [outletBills.where('awaitsLineSearch == true'), 'where awaitsLineSearch == true'],
    [
      outletBills.where('receiptNo >= $0 AND receiptNo < $1', 'a', 'b').sort('receiptNo', 'desc').slice(0, 1),
      '(receiptNo>?',
    ],
    [bills.where('ANY paidSplitTransIds == $0', 'b'), 'PRIMARY KEY (value=?)'],
    [lines.where("transactionId == $0 AND status == 'Paid'", 'b').sort('endDatetime'), '(transactionId=?)'],
    [lines.where("transactionId IN $0 AND status == 'Unpaid'", ['b']), '(transactionId=?)'],
    [
      lines.where("status == 'Paid' AND endDatetime >= $0 AND transaction.outletId == $1", now, 'o'),
      '(status=? AND endDatetime>?)',
    ],
    [lines.where('synced == false AND isTest != true'), 'where synced == false'],
    [lines.where('isTest == true'), 'where isTest == true'],
    [lines.where('splitFromId IN $0', ['l']), '(splitFromId=?)'],
    [
      lines.where("isUnchecked == true AND status == 'Unpaid' AND transaction.status == 'Unpaid'"),
      'where isUnchecked == true',
    ],
    [items.where('categoryNo == $0', 1), 'COVERING INDEX ItemV2(categoryNo) (categoryNo=?)'],
    [
      items.where(
        'titleName CONTAINS[c] $0 AND (assignedOutletId.@count == 0 OR ANY assignedOutletId == $1)',
        'a',
        'o',
      ),
      'COVERING INDEX ItemV2(titleName',
    ],
    [items.where('pluNo == $0 OR ANY barcodes == $0', '1'), 'PRIMARY KEY (value=?)'],
    [db.query('ItemStockV2').where('item_id == $0 AND outlet_id == $1', 'i', 'o'), '(item_id=? AND outlet_id=?)'],
    [db.query('KdsOutboxV2').where('ackedAt == nil AND nextAttemptAt <= $0', now), '(nextAttemptAt<?)'],
    [db.query('MembershipTransaction').where('memberId == $0', 'm').sort('startDatetime', 'desc'), '(memberId=?)'],
    [uses.where('voucherId == $0', 'v'), '(voucherId=? AND rewardStatus=?)'],
    [uses.where('voucherId == $0 AND isSynced == false', 'v'), '(voucherId=? AND rewardStatus=? AND isSynced=?)'],
    [uses.where('voucherId == $0 AND memberId == $1', 'v', 'm'), '(memberId=? AND voucherId=? AND rewardStatus=?)'],
    [uses.where('memberVoucherId == $0 AND isSynced == false', 'c'), '(memberVoucherId=? AND rewardStatus=?'],
    [uses.where('transactionId == $0', 'b'), '(transactionId=?)'],
    [db.query('TillEntryV2').where('sessionId == $0', 's'), '(sessionId=?)'],
    [db.query('TillEntryV2').where('uploaded == false'), 'where uploaded == false'],
  ];
  // Soft expectations let the remaining cases run after a failure, and the signature as message
  // tells which query failed.
  for (const [{ selection }, step] of cases) expect.soft(planOf(selection), selection.signature).toContain(step);
});
