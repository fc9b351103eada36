import type { TransactionV2, TransItemV2 } from '@/core/database';
import { isText } from '../../rules/columns';
import { isBillOverruled, isLineOverruled } from '../../rules/statusOrder';
import { chunksOf } from '../foundations/idChunks';
import { takeBackendBills } from './billPull';
import { mendOpenBills } from './mendOpenBills';
import { readRemoteLines, sendBillLines } from './sendBillLines';
import { adoptOtherPayments, insertBills, noteSecondPayments, readRemoteBills, updateBills } from './sendBills';
import { billIdsOf, moveUnsentLines } from './strandedLines';
import { dueBills, dueLines, type RemoteRows, type Upload } from './upload';

interface Remote {
  bills: RemoteRows;
  lines: RemoteRows;
}

/** A second round is needed when a write was overtaken or lines were moved; a third hardly ever. */
const MAX_ROUNDS = 4;

const isStaleBill = (bill: TransactionV2, remote: Remote) => isBillOverruled(bill, remote.bills.get(bill.id));

/** The lines of a stale bill wait for it to be brought up to date, which decides what they are. */
function isStaleLine({ terminal }: Upload, line: TransItemV2, remote: Remote): boolean {
  const bill = terminal.db.get('TransactionV2', line.transactionId);
  return (bill && isStaleBill(bill, remote)) || isLineOverruled(line, bill, remote.lines.get(line.id));
}

/** Pulls the bills that a merge has taken a bill's lines to, for the copies on them. */
async function takeMergeTargets(upload: Upload, targetId: unknown, taken: string[] = []): Promise<void> {
  if (!isText(targetId) || !targetId || taken.includes(targetId)) return;
  await takeBackendBills(upload.terminal, upload.scope, [targetId]);
  const next = upload.terminal.db.get('TransactionV2', targetId)?.transferredToTransId;
  await takeMergeTargets(upload, next, [...taken, targetId]);
}

const remoteBillOf = ({ id, transactionId }: TransItemV2, remote: Remote) =>
  String(remote.lines.get(id)?.transaction_id ?? transactionId);

/** Takes over what happened to these bills behind this terminal's back. Gives the bills whose lines it changed. */
async function catchUp(upload: Upload, billIds: readonly string[], remote: Remote): Promise<string[]> {
  const { terminal, scope } = upload;
  const { db } = terminal;
  const staleBills = billIds
    .flatMap((id) => db.get('TransactionV2', id) ?? [])
    .filter((bill) => isStaleBill(bill, remote));
  for (const { id, receiptNo, status, payments } of staleBills) {
    console.warn(
      `Bill ${receiptNo} is "${status}" here but "${remote.bills.get(id)?.status}" in the back end, which holds. Payments here:`,
      JSON.stringify(payments),
    );
  }
  await noteSecondPayments(upload, staleBills, remote.bills);
  for (const { id, status } of dueBills(upload, billIds))
    if (status !== 'Transferred') await takeMergeTargets(upload, remote.bills.get(id)?.transferredToTransId);
  const isElsewhere = (line: TransItemV2) =>
    line.status === 'Unpaid' && remoteBillOf(line, remote) !== line.transactionId;
  const doubtful = dueLines(upload, billIds).filter((line) => isStaleLine(upload, line, remote) || isElsewhere(line));
  await takeBackendBills(terminal, scope, [
    ...staleBills.map(({ id }) => id),
    ...doubtful.map((line) => remoteBillOf(line, remote)),
  ]);
  adoptOtherPayments(upload, dueBills(upload, billIds), remote.bills);

  // An edit follows its line to the open bill that another terminal has moved it to.
  const followed = dueLines(upload, billIds)
    .filter((line) => isElsewhere(line) && db.get('TransactionV2', remoteBillOf(line, remote))?.status === 'Unpaid')
    .map((line) => db.write((tx) => tx.update('TransItemV2', line.id, { transactionId: remoteBillOf(line, remote) })));
  return [...billIdsOf(followed), ...mendOpenBills(terminal)];
}

/**
 * New bills, then lines, then the bills that the back end has. So a bill closes there only after its lines, and a line
 * that is still unpaid on a closed bill was missed.
 */
async function sendRound(upload: Upload, billIds: readonly string[]): Promise<string[]> {
  const lineIds = dueLines(upload, billIds).map(({ id }) => id);
  const remote = { bills: await readRemoteBills(upload, billIds), lines: await readRemoteLines(upload, lineIds) };
  const changed = await catchUp(upload, billIds, remote);
  const unknownIds = lineIds.filter((id) => !remote.lines.has(id));
  const movedTo = await moveUnsentLines(upload, billIds, new Set(unknownIds));

  await insertBills(
    upload,
    dueBills(upload, billIds).filter(({ id }) => !remote.bills.has(id)),
  );
  for (const chunk of chunksOf(lineIds)) {
    const lines = dueLines(upload, billIds).filter(
      (line) => chunk.includes(line.id) && !isStaleLine(upload, line, remote),
    );
    await sendBillLines(upload, lines, remote.lines);
  }
  const waiting = billIdsOf(dueLines(upload, billIds));
  const known = dueBills(upload, billIds).filter((bill) => remote.bills.has(bill.id) && !isStaleBill(bill, remote));
  await updateBills(
    upload,
    known.filter(({ id }) => !waiting.includes(id)),
    remote.bills,
  );
  return [...changed, ...movedTo, ...mendOpenBills(upload.terminal)];
}

/** Sends some bills and their lines, in the caller's turn. Throws when the back end cannot be read or reached. */
export async function sendSales(upload: Upload, billIds: readonly string[]): Promise<void> {
  const dueOf = (ids: readonly string[]) => [...dueBills(upload, ids), ...dueLines(upload, ids)];
  let ids = billIds;
  let tried: ReturnType<typeof dueOf> = [];
  for (let round = 1; round <= MAX_ROUNDS; round++) {
    tried = dueOf(ids);
    if (tried.length === 0) return;
    const dueIds = new Set(tried.map((record) => ('transactionId' in record ? record.transactionId : record.id)));
    ids = [...new Set([...dueIds, ...(await sendRound(upload, [...dueIds]))])];
  }
  // A record that changed here meanwhile has an upload of its own coming.
  const stuck = dueOf(ids).filter((record) => tried.includes(record));
  if (stuck.length === 0) return;
  upload.failures.push(new Error(`The back end did not take ${stuck.map(({ id }) => id).join(', ')}`));
  // Like a refused line, a stuck one must not keep its bill's payment from the back end.
  for (const record of stuck) if ('transactionId' in record) upload.refused.add(record.id);
  await sendRound(upload, ids);
}
