import type { TransactionV2, TransItemV2 } from '@/core/database';
import { mergedCopyIdOf } from '@/sales/rules/derivedIds';
import { changesBetween } from '../../rules/billMerge';
import { backendVersionOfLine, hasLineMoved } from '../../rules/versions';
import { chunksOf } from '../foundations/idChunks';
import { takeBackendBills } from './billPull';
import { mendOpenBills } from './mendOpenBills';
import { yieldClaimedUnits } from './mergeLines';
import { movedLines, readRemoteLines, sendBillLines } from './sendBillLines';
import { insertBills, movedBills, readRemoteBills, updateBills } from './sendBills';
import { moveUnsentLines } from './strandedLines';
import { dueBills, dueLines, type RemoteRows, type Upload } from './upload';

interface Remote {
  bills: RemoteRows;
  lines: RemoteRows;
}

/** A second round is needed when a write was overtaken or lines were moved; a third hardly ever. */
const MAX_ROUNDS = 4;

/** Brings bills up to date. What is sent then goes on the very rows that it was merged with. */
async function take({ terminal, scope }: Upload, remote: Remote, billIds: Iterable<string>): Promise<void> {
  const { bills, lines } = await takeBackendBills(terminal, scope, billIds);
  for (const row of bills) remote.bills.set(String(row.transaction_id), row);
  for (const row of lines) remote.lines.set(String(row.id), row);
}

/** Takes the bills with the copies that merges have made of these lines, and of the copies in turn. */
async function takeMergedCopies(upload: Upload, remote: Remote, lineIds: readonly string[]): Promise<void> {
  const copies = await readRemoteLines(upload, lineIds.map(mergedCopyIdOf));
  if (copies.size === 0) return;
  await take(upload, remote, new Set([...copies.values()].map((row) => String(row.transaction_id))));
  await takeMergedCopies(upload, remote, [...copies.keys()]);
}

/** Takes over what happened to these bills behind this terminal's back. Says whether there was anything. */
async function catchUp(upload: Upload, billIds: readonly string[], remote: Remote): Promise<boolean> {
  const lines = movedLines(upload, dueLines(upload, billIds), remote.lines);
  const placeOf = ({ id }: TransItemV2) => String(remote.lines.get(id)?.transaction_id);
  // Also those with nothing to send: what was voided here may be paid there, and they can change here at any moment.
  const bills = billIds.flatMap((id) => upload.terminal.db.get('TransactionV2', id) ?? []);
  const movedIds = new Set([
    ...movedBills(upload, bills, remote.bills).map(({ id }) => id),
    ...lines.flatMap((line) => [line.transactionId, placeOf(line)]),
  ]);
  if (movedIds.size === 0) return false;
  // The copies that a merge has made come first: they have taken dishes off the bill.
  const known = upload.terminal.db.query('TransItemV2').where('transactionId IN $0', [...movedIds]);
  await takeMergedCopies(upload, remote, known.keys());
  await take(upload, remote, movedIds);
  return true;
}

/**
 * New bills, then lines, then the bills that the back end has. So a bill closes there only after its lines, and a line
 * that is still unpaid on a closed bill was missed.
 */
async function sendRound(upload: Upload, billIds: readonly string[]): Promise<string[]> {
  const { terminal } = upload;
  const lineIds = dueLines(upload, billIds).map(({ id }) => id);
  const remote = { bills: await readRemoteBills(upload, billIds), lines: await readRemoteLines(upload, lineIds) };
  const changed = (await catchUp(upload, billIds, remote)) ? mendOpenBills(terminal) : [];
  const unknownIds = lineIds.filter((id) => !remote.lines.has(id));
  terminal.db.write((tx) => {
    for (const line of dueLines(upload, billIds)) if (unknownIds.includes(line.id)) yieldClaimedUnits(tx, line);
  });
  const movedTo = await moveUnsentLines(upload, billIds, new Set(unknownIds));

  await insertBills(
    upload,
    dueBills(upload, billIds).filter(({ id }) => !remote.bills.has(id)),
  );
  // What a part gives back goes first: others would take it for paid when its table closes.
  const givenBack = lineIds.filter((id) => remote.lines.get(id)?.status === 'Paid');
  for (const chunk of [givenBack, lineIds.filter((id) => !givenBack.includes(id))].flatMap(chunksOf)) {
    const lines = dueLines(upload, billIds).filter(({ id }) => chunk.includes(id));
    const isReadable = (line: TransItemV2) => {
      const row = remote.lines.get(line.id);
      return (
        !row ||
        !hasLineMoved(line, row, terminal.now()) ||
        backendVersionOfLine(line, row, terminal.now()) !== undefined
      );
    };
    await sendBillLines(upload, lines.filter(isReadable), remote.lines);
  }
  const known = dueBills(upload, billIds).filter(({ id }) => remote.bills.has(id));
  const isDue = (id: string) => dueBills(upload, [id]).length + dueLines(upload, [id]).length > 0;
  const isReady = ({ id, paidSplitTransIds }: TransactionV2) =>
    dueLines(upload, [id]).length === 0 && !paidSplitTransIds.some(isDue);
  await updateBills(upload, known.filter(isReady), remote.bills);
  const elsewhere = lineIds.flatMap((id) => terminal.db.get('TransItemV2', id)?.transactionId ?? []);
  return [...changed, ...movedTo, ...elsewhere, ...mendOpenBills(terminal)];
}

/** A bill goes up with its parts, or it would be closed before the lines that have paid for it are there. */
function withParts(upload: Upload, billIds: readonly string[]): string[] {
  return [...new Set([...billIds, ...dueBills(upload, billIds).flatMap((bill) => bill.paidSplitTransIds)])];
}

/** Sends some bills and their lines, in the caller's turn. Throws when the back end cannot be read or reached. */
export async function sendSales(upload: Upload, billIds: readonly string[]): Promise<void> {
  const dueOf = (ids: readonly string[]) => [...dueBills(upload, ids), ...dueLines(upload, ids)];
  let ids = withParts(upload, billIds);
  let tried: ReturnType<typeof dueOf> = [];
  for (let round = 1; round <= MAX_ROUNDS; round++) {
    tried = dueOf(ids);
    if (tried.length === 0) return;
    const dueIds = new Set(tried.map((record) => ('transactionId' in record ? record.transactionId : record.id)));
    ids = withParts(upload, [...dueIds, ...(await sendRound(upload, [...dueIds]))]);
  }
  // A record that changed here meanwhile has an upload of its own coming.
  const isAsTried = (record: TransactionV2 | TransItemV2) =>
    tried.some((before) => before.id === record.id && Object.keys(changesBetween(before, record)).length === 0);
  const stuck = dueOf(ids).filter(isAsTried);
  if (stuck.length === 0) return;
  upload.failures.push(new Error(`The back end did not take ${stuck.map(({ id }) => id).join(', ')}`));
  // Like a refused line, a stuck one must not keep its bill's payment from the back end.
  for (const record of stuck) if ('transactionId' in record) upload.refused.add(record.id);
  await sendRound(upload, ids);
}
