import type { KdsOutboxV2 } from '@/core/database';
import type { KdsProgress, KdsStatus } from './bodies';
import { isReadyStatus } from './protocol';
import { lineIdsOf, liveItemsOf, parseLineStatuses, readTicketPayload } from './ticket';

// What a terminal makes of the statuses that its screens report. The records given here are those of one bill.

/** How many of a bill's tickets for kitchen stations are at each stage. */
export type KdsSummary = Record<'notSent' | 'waiting' | 'cooking' | 'ready', number>;

const NO_TICKETS: KdsSummary = { notSent: 0, waiting: 0, cooking: 0, ready: 0 };

/** A paper that the kitchen may lack counts like a ticket that has not reached its screen. */
export function withMissedDockets(onScreens: KdsSummary | undefined, missed: number): KdsSummary | undefined {
  if (missed === 0) return onScreens;
  const { notSent, ...others } = onScreens ?? NO_TICKETS;
  return { ...others, notSent: notSent + missed };
}

const isReady = ({ kdsStatus }: KdsOutboxV2) => isReadyStatus(kdsStatus);

/** A ticket with nothing left to cook neither holds an order back nor makes it ready. */
const deciding = (records: readonly KdsOutboxV2[], role: string) =>
  records.filter((record) => record.role === role && liveItemsOf(readTicketPayload(record)).length > 0);

function areStationsReady(records: readonly KdsOutboxV2[]): boolean {
  const stations = deciding(records, 'prep');
  return stations.length > 0 && stations.every(isReady);
}

function doneLinesOf(record: KdsOutboxV2): string[] {
  const statuses = parseLineStatuses(record.kdsItemStatus);
  return lineIdsOf(record).filter((lineId) => isReady(record) || statuses[lineId] === 'done');
}

/** For the expo screen or pickup display that `own` goes to. */
export function buildProgress(records: readonly KdsOutboxV2[], own: KdsOutboxV2, now: Date): KdsProgress {
  const isWanted = liveItemsOf(readTicketPayload(own)).length > 0;
  const allReady = isWanted && areStationsReady(records);
  // The expo's release of an earlier round says nothing about this one.
  const ownLines = lineIdsOf(own);
  const expo = deciding(records, 'expo').filter((record) => lineIdsOf(record).some((id) => ownLines.includes(id)));
  return {
    ticketId: own.ticketId,
    transactionId: own.transactionId,
    doneLines: [...new Set(records.filter(({ role }) => role === 'prep').flatMap(doneLinesOf))].sort(),
    allReady,
    readyForPickup: expo.length > 0 ? expo.some(isReady) : allReady,
    at: now.toISOString(),
  };
}

/** Whether the till should ring now. With an expo screen that is its decision; a pickup display never decides. */
export function isReadyToAnnounce(records: readonly KdsOutboxV2[]): boolean {
  const news = records.filter(({ readyAlerted }) => !readyAlerted);
  const expo = deciding(news, 'expo');
  return expo.length > 0 ? expo.some(isReady) : deciding(news, 'prep').length > 0 && areStationsReady(records);
}

/** The last status that a screen reported for the record's ticket, to tell another screen. */
export function reportedStatusOf(record: KdsOutboxV2): KdsStatus | undefined {
  const { ticketId, transactionId, kdsStatus, kdsStatusAt, kdsItemStatus } = record;
  if (!kdsStatus || !kdsStatusAt) return undefined;
  const items = Object.entries(parseLineStatuses(kdsItemStatus)).map(([lineId, status]) => ({
    lineId,
    status,
    at: null,
  }));
  return { ticketId, transactionId, srev: 0, status: kdsStatus, items, by: '', at: kdsStatusAt.toISOString() };
}

export const SUMMARY_PROPERTIES = [
  'transactionId',
  'ackedAt',
  'fallbackPrintedAt',
  'kdsStatus',
  'kdsItemStatus',
] as const;

export function stageOf(record: Pick<KdsOutboxV2, (typeof SUMMARY_PROPERTIES)[number]>): keyof KdsSummary {
  if (!record.kdsStatus) return record.ackedAt || record.fallbackPrintedAt ? 'waiting' : 'notSent';
  if (isReadyStatus(record.kdsStatus)) return 'ready';
  const hasDoneLine = Object.values(parseLineStatuses(record.kdsItemStatus)).includes('done');
  return record.kdsStatus === 'in_progress' || hasDoneLine ? 'cooking' : 'waiting';
}
