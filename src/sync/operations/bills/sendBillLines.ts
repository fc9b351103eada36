import type { TransItemV2 } from '@/core/database';
import { isSame } from '../../rules/billMerge';
import { toTransItemRow } from '../../rules/billRows';
import type { Row } from '../../rules/columns';
import { backendVersionOfLine, hasLineMoved, LINE_COLUMNS, offeredLine } from '../../rules/versions';
import { afterLinesArrived } from './arrivals';
import { closeRows, insertRows, updateRows } from './guardedWrites';
import { afterSending, type RemoteRows, readRemote, type Upload, withdrawOffers, writerOf } from './upload';

const TRANSACTION_ITEMS = { table: 'transaction_items', keyColumn: 'id' };
const SEEN_COLUMNS = Object.values(LINE_COLUMNS);

export function readRemoteLines(upload: Upload, ids: readonly string[]): Promise<RemoteRows> {
  return readRemote(upload, TRANSACTION_ITEMS, ids, '*');
}

export const movedLines = ({ terminal }: Upload, lines: readonly TransItemV2[], remote: RemoteRows) =>
  lines.filter((line) => hasLineMoved(line, remote.get(line.id), terminal.now()));

function rowOf({ terminal, scope }: Upload, line: TransItemV2) {
  const outletId = terminal.db.get('TransactionV2', line.transactionId)?.outletId || scope.outletId;
  return toTransItemRow(line, scope.ownerId, outletId);
}

function lineWriter(upload: Upload, lines: readonly TransItemV2[]) {
  const { terminal } = upload;
  return writerOf(upload, TRANSACTION_ITEMS, lines, (taken) => {
    terminal.db.write((tx) => {
      for (const sent of taken) {
        const now = tx.get('TransItemV2', sent.id);
        if (now)
          tx.update(
            'TransItemV2',
            sent.id,
            afterSending(sent, now, (line) => rowOf(upload, line)),
          );
      }
      afterLinesArrived(terminal, tx, taken);
    });
  });
}

/** An edit sends only what was changed here, and needs what it has seen. Lines that close go whole, since they go together. */
function changeOf(upload: Upload, line: TransItemV2, there: Row): { row: Row; seen: Row } {
  // Guests' own orders are found by the platform that made them.
  const { source_platform, ...row } = rowOf(upload, line);
  const { status, quantity, transaction_id } = there;
  if (line.status !== 'Unpaid') return { row, seen: { status, quantity, transaction_id } };
  const theirs = backendVersionOfLine(line, there, upload.terminal.now());
  const before: Row = theirs ? rowOf(upload, theirs) : {};
  const changed = Object.entries(row).filter(([name, value]) => !theirs || !isSame(value, before[name]));
  return {
    row: { ...Object.fromEntries(changed), id: line.id, status: line.status },
    seen: Object.fromEntries(SEEN_COLUMNS.map((column) => [column, there[column]])),
  };
}

/** Sends one chunk of lines. Those of a payment, a void or a merge go together; an edit goes by itself. */
export async function sendBillLines(upload: Upload, lines: readonly TransItemV2[], remote: RemoteRows): Promise<void> {
  if (lines.length === 0) return;
  upload.terminal.db.write((tx) => {
    for (const line of lines) tx.update('TransItemV2', line.id, { offered: offeredLine(line) });
  });
  const writer = lineWriter(upload, lines);
  const known = lines.flatMap((line) => {
    const there = remote.get(line.id);
    return there ? changeOf(upload, line, there) : [];
  });
  // Units leave a line before they stand on another, or they could be paid twice in between.
  await updateRows(
    writer,
    known.filter(({ row }) => row.status === 'Unpaid'),
  );
  await insertRows(
    writer,
    lines.filter(({ id }) => !remote.has(id)).map((line) => rowOf(upload, line)),
  );
  await closeRows(
    writer,
    known.filter(({ row }) => row.status !== 'Unpaid'),
  );
  withdrawOffers(
    upload,
    'TransItemV2',
    lines.map(({ id }) => id),
  );
}
