import { type DatabaseReader, type TransactionV2, type TransItemV2, transItemsOf } from '@/core/database';
import { announce } from '@/sales/operations/announcements';
import { createBillFrom } from '@/sales/operations/billCreation';
import { updateLine } from '@/sales/operations/orderLines';
import { partLinesOf } from '@/sales/operations/paidParts';
import {
  hasArrived,
  linesLeftBehind,
  linesWithUnitsLeft,
  STRANDING_STATUSES,
  strandsUnsentLines,
  successorIdOf,
} from '../../rules/strandedLines';
import { rowsOf } from '../foundations/fetchPaged';
import { chunksOf } from '../foundations/idChunks';
import { takeBackendBills } from './billPull';
import { recentWindowStart } from './billTraffic';
import { tellingOfLateDishes } from './lateDishes';
import { billsAwaitingLineSearch } from './lineSearches';
import { mendOpenBills, withdrawSpentCopies } from './mendOpenBills';
import { tellOfDoubleSales } from './paidTwice';
import { readRemoteLines } from './sendBillLines';
import type { Upload } from './upload';

// One terminal can close a bill without knowing of lines that another has added. Nobody would be asked to pay those,
// so whoever finds them moves them to a new bill on that table. The kitchen has them and their stock is taken already.

/**
 * The first successor that is open or yet to be made: the bill that this one was merged into, else one that takes over
 * its table. Another terminal may have made that, and closed it since.
 */
async function findSuccessorId(upload: Upload, billId: string, passed: readonly string[] = []): Promise<string> {
  const { db } = upload.terminal;
  const closed = db.get('TransactionV2', billId);
  const targetId = closed?.status === 'Transferred' ? closed.transferredToTransId : null;
  const id = targetId && !passed.includes(targetId) ? targetId : successorIdOf(billId);
  await takeBackendBills(upload.terminal, upload.scope, [id]);
  const isClosed = (db.get('TransactionV2', id)?.status ?? 'Unpaid') !== 'Unpaid';
  return isClosed ? findSuccessorId(upload, id, [...passed, billId]) : id;
}

/** Gives the bills that took lines. `strandedOn` is asked again after the wait, during which selling goes on. */
async function moveLines(
  upload: Upload,
  billIds: Iterable<string>,
  strandedOn: (bill: TransactionV2) => TransItemV2[],
): Promise<string[]> {
  const { terminal } = upload;
  const stranded = (billId: string) => {
    const closed = terminal.db.get('TransactionV2', billId);
    const lines = closed ? strandedOn(closed) : [];
    return closed && lines.length > 0 ? { closed, lines } : undefined;
  };
  const successorIds: string[] = [];
  for (const billId of billIds) {
    if (!stranded(billId)) continue;
    const id = await findSuccessorId(upload, billId);
    const found = stranded(billId);
    if (!found) continue;
    terminal.db.write((tx) =>
      tellingOfLateDishes(terminal, tx, [id], () => {
        const bill = tx.get('TransactionV2', id) ?? createBillFrom(terminal, found.closed, id);
        for (const before of found.lines) {
          const line = updateLine(tx, before.id, { transactionId: id });
          announce(terminal, { type: 'lineChanged', origin: 'pos', bill, before, line });
        }
      }),
    );
    successorIds.push(id);
  }
  return successorIds;
}

/** Moves lines to pay that the back end lacks, so that whoever closed their bill cannot have known them. */
export function moveUnsentLines(upload: Upload, billIds: readonly string[], unknownIds: ReadonlySet<string>) {
  const { db } = upload.terminal;
  return moveLines(upload, billIds, (bill) =>
    strandsUnsentLines(bill)
      ? linesWithUnitsLeft(bill, transItemsOf(db, bill.id).all(), partLinesOf(db, bill)).filter(({ id }) =>
          unknownIds.has(id),
        )
      : [],
  );
}

/** The outlet's recent lines that stand unpaid on closed bills in the back end. */
async function readUnpaidOnClosedBills({ terminal, scope }: Upload) {
  const query = scope
    .selectOwned('transaction_items', 'id, transaction_id, transactions!inner(outlet_id, status)')
    .eq('status', 'Unpaid')
    .gte('created_at', recentWindowStart(terminal.now()).toISOString())
    .eq('transactions.outlet_id', scope.outletId)
    .in('transactions.status', STRANDING_STATUSES);
  return rowsOf('transaction_items', await query);
}

/** Every split bill has unpaid lines, so only those are asked for that this terminal has just written to. */
async function readUnpaidOnSplitBills({ terminal, scope }: Upload, billIds: readonly string[]) {
  const rows = [];
  for (const chunk of chunksOf(billIds)) {
    const query = scope
      .selectOwned('transaction_items', 'id, transaction_id, transactions!inner(status)')
      .eq('status', 'Unpaid')
      .gte('created_at', recentWindowStart(terminal.now()).toISOString())
      .in('transaction_id', chunk)
      .eq('transactions.status', 'Split');
    rows.push(...rowsOf('transaction_items', await query));
  }
  return rows;
}

const partIdsOf = (db: DatabaseReader, billId: string) => db.get('TransactionV2', billId)?.paidSplitTransIds ?? [];

function hasAllParts(db: DatabaseReader, billId: string): boolean {
  return partIdsOf(db, billId).every((id) => hasArrived(db.get('TransactionV2', id), transItemsOf(db, id).all()));
}

function missedLines(db: DatabaseReader, bill: TransactionV2): TransItemV2[] {
  if (!hasAllParts(db, bill.id)) return [];
  const lines = transItemsOf(db, bill.id).all();
  const partLines = partLinesOf(db, bill);
  const unheld = linesWithUnitsLeft(bill, lines, partLines);
  // A split that lists no part does not tell what it has paid.
  if (bill.status === 'Split') return bill.paidSplitTransIds.length > 0 ? unheld : [];
  return linesLeftBehind(bill, lines).filter((line) => unheld.includes(line));
}

/** A line that a closing has missed may have moved, here or elsewhere, while another terminal took a part for it. */
async function takeMovedLines(upload: Upload, searched: readonly string[]): Promise<void> {
  const { terminal, scope } = upload;
  const { db } = terminal;
  const closedBills = () =>
    searched.flatMap((id) => db.get('TransactionV2', id) ?? []).filter(({ status }) => status !== 'Unpaid');
  const passedOn = closedBills().filter(({ id, transferredToTransId }) =>
    db.get('TransactionV2', transferredToTransId || successorIdOf(id)),
  );
  await takeBackendBills(
    terminal,
    scope,
    passedOn.map(({ id }) => id),
  );
  const lineIds = closedBills().flatMap((bill) =>
    partLinesOf(db, bill).flatMap(({ splitFromId }) => splitFromId ?? []),
  );
  const places = new Set(
    [...(await readRemoteLines(upload, lineIds)).values()].map((row) => String(row.transaction_id)),
  );
  await takeBackendBills(
    terminal,
    scope,
    [...places].filter((id) => !searched.includes(id)),
  );
}

/** Moves the lines that stand unpaid on closed bills in the back end, and are in no part. Gives the bills to send. */
export async function moveLinesLeftBehind(upload: Upload): Promise<string[]> {
  const { terminal, scope } = upload;
  const { db } = terminal;
  // The caller's turn keeps other uploads out, so the search sees all that these bills are waiting for.
  const searched = billsAwaitingLineSearch(db, scope.outletId).keys();
  const rows = (await Promise.all([readUnpaidOnClosedBills(upload), readUnpaidOnSplitBills(upload, searched)])).flat();
  const lineIds = rows.map(({ id }) => String(id));
  const billIds = [...new Set(rows.map((row) => String(row.transaction_id)))];
  // What another terminal has voided meanwhile may have been the last that the parts had left to pay.
  const split = searched.filter((id) => partIdsOf(db, id).length > 0);
  await takeBackendBills(terminal, scope, new Set([...billIds, ...split]));
  await takeMovedLines(upload, searched);
  const withdrawn = withdrawSpentCopies(terminal, lineIds);
  const successorIds = await moveLines(upload, billIds, (bill) =>
    missedLines(db, bill).filter(({ id }) => lineIds.includes(id)),
  );
  scope.generation.assertCurrent();
  const mended = mendOpenBills(terminal);
  // A part that has not come for days never will, and older lines are not searched for.
  const since = recentWindowStart(terminal.now()).toDate();
  const isRecent = (id: string) => (db.get('TransactionV2', id)?.endDatetime ?? since) > since;
  const waiting = searched.filter((id) => !hasAllParts(db, id) && isRecent(id));
  db.write((tx) => {
    for (const id of searched)
      if (tx.get('TransactionV2', id)) tx.update('TransactionV2', id, { awaitsLineSearch: waiting.includes(id) });
  });
  const complete = searched.filter((id) => !waiting.includes(id));
  return [...withdrawn, ...successorIds, ...mended, ...tellOfDoubleSales(terminal, [...billIds, ...complete])];
}
