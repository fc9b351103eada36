import type { KdsOutboxV2 } from '@/core/database';
import { groupBy } from '@/core/lists';
import { sumBy } from '@/core/numbers';
import { countUnits } from '@/sales/rules/quantities';
import type { KdsProgress, KdsStatus } from './bodies';
import { lineIdsOf, liveItemsOf, parseLineStatuses, readTicketPayload } from './ticket';
import { isReadyStatus, TICKET_STATES } from './ticketStates';

// What a terminal makes of the statuses that its screens report. The records given here are those of one bill.

/** How many of a bill's dishes are at each stage. */
export type KdsSummary = Record<'notSent' | 'waiting' | 'cooking' | 'ready', number>;

const NO_DISHES: KdsSummary = { notSent: 0, waiting: 0, cooking: 0, ready: 0 };

/** Of several bills at one table. */
export const addUpSummaries = (summaries: readonly KdsSummary[]): KdsSummary => ({
  notSent: sumBy(summaries, ({ notSent }) => notSent),
  waiting: sumBy(summaries, ({ waiting }) => waiting),
  cooking: sumBy(summaries, ({ cooking }) => cooking),
  ready: sumBy(summaries, ({ ready }) => ready),
});

/** What is on a paper that the kitchen may lack counts as if it had not reached its screen. */
export function withMissedDockets(onScreens: KdsSummary | undefined, missed: number): KdsSummary | undefined {
  if (missed === 0) return onScreens;
  const { notSent, ...others } = onScreens ?? NO_DISHES;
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

const STAGES = ['notSent', 'waiting', 'cooking', 'ready'] as const;

function stageOf(record: KdsOutboxV2, lineId: string): number {
  const { kdsStatus, ackedAt, fallbackPrintedAt } = record;
  const lineStatuses = parseLineStatuses(record.kdsItemStatus);
  if (lineStatuses[lineId] === 'done') return STAGES.indexOf('ready');
  const reached = ackedAt || fallbackPrintedAt ? 'waiting' : 'notSent';
  const stage = STAGES.indexOf(kdsStatus ? TICKET_STATES[kdsStatus].stage : reached);
  return Object.values(lineStatuses).includes('done') ? Math.max(stage, STAGES.indexOf('cooking')) : stage;
}

/**
 * Of the screens that show one station the furthest counts, since one cook answers for them all. A dish that several
 * stations have a part in is as far as the last of them.
 */
export function countDishes(records: readonly KdsOutboxV2[]): KdsSummary {
  const parts = records.flatMap((record) =>
    liveItemsOf(readTicketPayload(record)).map((item) => ({ ...item, stage: stageOf(record, item.lineId) })),
  );
  const summary = { ...NO_DISHES };
  for (const dish of groupBy(parts, ({ lineId }) => lineId).values()) {
    const stations = [...groupBy(dish, ({ kpNo }) => kpNo).values()];
    const stage = Math.min(...stations.map((screens) => Math.max(...screens.map((part) => part.stage))));
    summary[STAGES[stage] ?? 'notSent'] += countUnits(dish.slice(0, 1));
  }
  return summary;
}
