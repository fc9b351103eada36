import * as v from 'valibot';
import type { KdsOutboxV2 } from '@/core/database';
import { HOUR_MS } from '@/core/durations';
import { parseJson } from '@/core/json';
import { KDS_MAX_BACKOFF_MS, readerOf } from './protocol';
import { liveItemsOf, readTicketPayload } from './ticket';

const STALE_AFTER_MS = 2 * HOUR_MS;

export const outboxIdOf = (kdsId: string, ticketId: string) => `${kdsId}|${ticketId}`;

const PrintInputSchema = v.array(v.object({ kpNo: v.number(), lineIds: v.array(v.string()), isPrinted: v.boolean() }));

/** The dockets that were left off paper because the record's screen shows them. */
export type KdsPrintInput = v.InferOutput<typeof PrintInputSchema>;

const readPrintInput = readerOf(PrintInputSchema);
export const printInputOf = (record: KdsOutboxV2): KdsPrintInput => readPrintInput(parseJson(record.printInput)) ?? [];

/** What of the record is still to be cooked and on no paper yet, whichever record of its bill that was printed for. */
export function missingDockets(record: KdsOutboxV2, billRecords: readonly KdsOutboxV2[]): KdsPrintInput {
  const live = liveItemsOf(readTicketPayload(record)).map(({ lineId }) => lineId);
  const printed = billRecords.flatMap(printInputOf).filter(({ isPrinted }) => isPrinted);
  const isOnPaper = (kpNo: number, lineId: string) =>
    printed.some((docket) => docket.kpNo === kpNo && docket.lineIds.includes(lineId));
  return printInputOf(record)
    .map((docket) => ({
      ...docket,
      lineIds: docket.lineIds.filter((id) => live.includes(id) && !isOnPaper(docket.kpNo, id)),
    }))
    .filter(({ lineIds }) => lineIds.length > 0);
}

/** It will go to paper unless its screen confirms it first. */
export function awaitsPaper({ fallbackSeconds, ackedAt, fallbackPrintedAt }: KdsOutboxV2): boolean {
  return fallbackSeconds > 0 && !ackedAt && !fallbackPrintedAt;
}

export function isFallbackDue(record: KdsOutboxV2, now: Date): boolean {
  return awaitsPaper(record) && now.getTime() - record.createdAt.getTime() >= record.fallbackSeconds * 1000;
}

/** A time further ahead than the longest back-off was set before the clock was turned back. */
export function isSendDue({ nextAttemptAt }: KdsOutboxV2, now: Date): boolean {
  const waitMs = nextAttemptAt.getTime() - now.getTime();
  return waitMs <= 0 || waitMs > KDS_MAX_BACKOFF_MS;
}

/** Long since dealt with: a screen that does not have it would show it as a new order. */
export function isStale(record: KdsOutboxV2, now: Date, isBillClosed: () => boolean): boolean {
  if (record.isOnScreen || now.getTime() - record.createdAt.getTime() <= STALE_AFTER_MS) return false;
  return record.fallbackPrintedAt !== null || isBillClosed();
}

/** To be sent at once, as if for the first time. */
export const pendingAgain = (now: Date) => ({ ackedAt: null, attempts: 0, nextAttemptAt: now });
