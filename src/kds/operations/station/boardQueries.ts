import type { DatabaseReader } from '@/core/database';
import { MAX_AUTO_CLEAR_MINUTES } from '../../rules/stationSettings';
import { OPEN_STATUSES, RECALLABLE_STATUSES } from '../../rules/ticketStates';

const RECALL_LENGTH = 20;
const LONGEST_STAY_MS = MAX_AUTO_CLEAR_MINUTES * 60_000;

/** Tickets that became ready before this are off every board. It moves in steps, so that the query is seldom made anew. */
export const finishedBefore = (now: number) => (Math.floor(now / LONGEST_STAY_MS) - 1) * LONGEST_STAY_MS;

/** Only these are read: without the relay, finished tickets are never uploaded and pile up. Oldest first. */
export function showableTickets(db: DatabaseReader, readySince: number) {
  return db
    .query('KdsTicketV2')
    .where("status IN $0 OR (status == 'ready' AND readyAt > $1)", OPEN_STATUSES, new Date(readySince))
    .sort('receivedAt');
}

export function recallableTickets(db: DatabaseReader) {
  return db
    .query('KdsTicketV2')
    .where('status IN $0', RECALLABLE_STATUSES)
    .sort('readyAt', 'desc')
    .slice(0, RECALL_LENGTH);
}

export const soldOutItems = (db: DatabaseReader) => db.query('ItemV2').where('isSoldOut == true').select(['titleName']);
