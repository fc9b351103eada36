import { runWhenIdle } from '@/core/idle';
import type { Database } from './database';
import { transItemsOf } from './links';
import { newRecordId } from './recordIds';

const HOUR_MS = 3_600_000;
const RECORDS_A_STEP = 500;

/** The places where the next bill and its lines will be entered. */
function readEndsOfIndexes(db: Database): void {
  const bills = db.query('TransactionV2');
  const latest = bills.sort('endDatetime', 'desc').first();
  if (!latest) return;
  for (const time of ['startDatetime', 'endDatetime'] as const) {
    bills.where('outletId == $0', latest.outletId).sort(time, 'desc').first();
  }
  bills.where('receiptNo == $0', latest.receiptNo).count();
  db.tally('TransactionV2', 'outletId', latest.outletId);
  const nextId = newRecordId();
  for (const type of ['TransactionV2', 'TransItemV2', 'TillEntryV2'] as const) db.get(type, nextId);
  transItemsOf(db, nextId).count();
}

/** Reads what a shift is about to need, pausing after every few pages. */
export function* warmUpSteps(db: Database, now: Date): Generator<void, void> {
  const items = db.query('ItemV2');
  // The indexes of the items' ids, by which tiles read them, and names; then
  // properties without an index, so that the records themselves are read.
  const searched = [
    items.where("id > ''"),
    items.where('titleName != nil'),
    items.where('price != nil'),
    db.query('Membership').where('name != nil'),
  ];
  for (const records of searched) {
    for (let start = RECORDS_A_STEP; records.slice(start).exists(); start += RECORDS_A_STEP) yield;
  }
  for (const id of db.query('TransactionV2').where("status == 'Unpaid'").keys()) {
    transItemsOf(db, id).all();
    yield;
  }
  readEndsOfIndexes(db);
  yield;
  const paidLines = db.query('TransItemV2').where("status == 'Paid' AND transaction.outletId != nil");
  for (let hours = 0; hours < 24; hours++) {
    const end = now.getTime() - hours * HOUR_MS;
    paidLines.where('endDatetime > $0 AND endDatetime <= $1', new Date(end - HOUR_MS), new Date(end)).all();
    yield;
  }
}

/**
 * Every page that is not in memory costs a round trip to the shell, and the first search or report needs hundreds.
 * This fetches them in idle slots, mostly while the splash shows.
 */
export function startDatabaseWarmUp({ db, now }: { db: Database; now(): Date }): () => void {
  const steps = warmUpSteps(db, now());
  const step = () => {
    if (db.isOpen && !steps.next().done) next = runWhenIdle(step);
  };
  let next = runWhenIdle(step);
  return () => next.cancel();
}
