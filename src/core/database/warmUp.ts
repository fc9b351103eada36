import { HOUR_MS } from '@/core/durations';
import { runStepsWhenIdle } from '@/core/idle';
import type { Database } from './database';
import { transItemsOf } from './links';
import { newRecordId } from './recordIds';

/** About as many as come in one trip. */
const RECORDS_A_STEP = 2000;
/** Those in sight when the list of past bills opens. */
const LATEST_BILLS = 50;

/** The places where the next bill and its lines will be entered. */
function* readEndsOfIndexes(db: Database): Generator<void, void> {
  const bills = db.query('TransactionV2');
  const latest = bills.sort('endDatetime', 'desc').first();
  if (!latest) return;
  for (const time of ['startDatetime', 'endDatetime'] as const) {
    bills.where('outletId == $0', latest.outletId).sort(time, 'desc').slice(0, LATEST_BILLS).keys();
  }
  bills.where('receiptNo == $0', latest.receiptNo).count();
  yield;
  const nextId = newRecordId();
  for (const type of ['TransactionV2', 'TransItemV2', 'TillEntryV2'] as const) db.get(type, nextId);
  transItemsOf(db, nextId).count();
}

/** As screens ask for them: by id, by table, and with their lines. */
function* readBillsAtHand(db: Database): Generator<void, void> {
  const bills = db.query('TransactionV2');
  for (const atHand of [bills.where("status == 'Unpaid'"), bills.sort('endDatetime', 'desc').slice(0, LATEST_BILLS)]) {
    for (const { id, tableId } of atHand.select(['tableId']).all()) {
      db.get('TransactionV2', id);
      bills.where("tableId == $0 AND status == 'Unpaid'", tableId).count();
      for (const lineId of transItemsOf(db, id).keys()) db.get('TransItemV2', lineId);
      yield;
    }
  }
}

function* readTodaysSales(db: Database, now: Date): Generator<void, void> {
  const paidLines = db.query('TransItemV2').where("status == 'Paid' AND transaction.outletId != nil");
  for (let hours = 0; hours < 24; hours++) {
    const end = now.getTime() - hours * HOUR_MS;
    paidLines.where('endDatetime > $0 AND endDatetime <= $1', new Date(end - HOUR_MS), new Date(end)).count();
    yield;
  }
}

/** The indexes of ids and names; and by a property without an index, the records themselves. */
function* readMembersAndCatalogue(db: Database): Generator<void, void> {
  const [members, items] = [db.query('Membership'), db.query('ItemV2')];
  const searched = [
    members.where("id > ''"),
    members.where('name != nil'),
    items.where("id > ''"),
    items.where('titleName != nil'),
    items.where('price != nil'),
  ];
  for (const records of searched) {
    for (let start = RECORDS_A_STEP; records.slice(start).exists(); start += RECORDS_A_STEP) yield;
  }
}

/** Reads what a shift is about to need, the small things first, pausing after every few pages. */
export function* warmUpSteps(db: Database, now: Date): Generator<void, void> {
  yield* readEndsOfIndexes(db);
  yield* readBillsAtHand(db);
  yield* readTodaysSales(db, now);
  yield* readMembersAndCatalogue(db);
}

/**
 * Every page that is not in memory costs a round trip to the shell, and the first search or report needs hundreds.
 * This fetches them in idle slots, mostly while the splash shows.
 */
export function startDatabaseWarmUp({ db, now }: { db: Database; now(): Date }): () => void {
  return runStepsWhenIdle(warmUpSteps(db, now()), () => db.isOpen).cancel;
}
