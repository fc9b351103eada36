/*
 * Names till sessions, tells which of them still wait for upload, merges downloaded ones into
 * local records and prepares them for reports. The upload flags tie this together: a session with
 * an unsent opening or close is never overwritten by a download. Reports read the figures and
 * settings stored with the session, so a later change of settings does not alter how an old shift
 * is judged.
 */
import dayjs from 'dayjs';
import type { TillSessionV2 } from '@/core/database';
import { HOUR_MS } from '@/core/durations';
import { outletLetters } from '@/sales/rules/receiptNumbers';
import { compactCashCount } from './cashCounts';
import { keepEqualJson, storedObject } from './storedValues';
import { parseTillSettings } from './tillSettings';
import { summariseTillEntries, type TillSummary } from './tillSummary';

/**
 * Zero and negative numbers are raised to 1 and so get the letters of outlet 1.
 */
export function toOutletLetters(outletNumber: number): string {
  return outletLetters(Math.max(1, outletNumber));
}

/** "B3-250305-0807", in local time. */
export function formatSessionCode(letters: string, posNumber: number, openedAt: Date): string {
  return `${letters}${posNumber}-${dayjs(openedAt).format('YYMMDD-HHmm')}`;
}

/**
 * These two queries state the same conditions as the two halves of isTillSessionPendingUpload, so
 * they have to change together.
 */
export const PENDING_OPENING = 'openedHere == true AND openUploaded == false';
export const PENDING_CLOSING = "status == 'closed' AND closeUploaded == false AND closeRejected == false";

/** So many closed sessions of a till stay on a terminal. */
export const KEPT_CLOSINGS = 10;

/**
 * A rejected close no longer waits, but the session stays pending while its own opening is unsent.
 */
export function isTillSessionPendingUpload(session: TillSessionV2): boolean {
  const isCloseWaiting = session.status === 'closed' && !session.closeUploaded && !session.closeRejected;
  return isCloseWaiting || (session.openedHere && !session.openUploaded);
}

const JSON_FIELDS = ['openingCount', 'closingCount', 'settings', 'summary'] as const;

/** What to store of a downloaded session; nothing where this terminal knows better. */
export function mergeDownloadedSession(
  local: TillSessionV2 | undefined,
  downloaded: TillSessionV2,
): TillSessionV2 | undefined {
  if (!local) return downloaded;
  // An open row was read before the close arrived: a till never opens again.
  if (isTillSessionPendingUpload(local) || (local.status === 'closed' && downloaded.status !== 'closed'))
    return undefined;
  const texts = JSON_FIELDS.map((field) => [field, keepEqualJson(local[field], downloaded[field])]);
  // A downloaded row knows nothing of these three; fromTillSessionRow sets them all to false, so
  // without this a merge would forget what happened on this terminal.
  const { openedHere, closedHere, closeRejected } = local;
  return { ...downloaded, ...Object.fromEntries(texts), openedHere, closedHere, closeRejected };
}

const LONG_SHIFT_MS = 16 * HOUR_MS;

export function isOpenTooLong({ openedAt }: Pick<TillSessionV2, 'openedAt'>, now: Date): boolean {
  // The limit is inclusive: a till opened at 08:00 is open too long from midnight on.
  return now.getTime() - openedAt.getTime() >= LONG_SHIFT_MS;
}

/** Figures that an older build did not store read as those of an empty shift. */
function storedSummary(text: string | null): TillSummary | null {
  const summary = storedObject(text);
  // The stored figures are spread last and win; the empty summary only fills in missing keys.
  return summary && { ...summariseTillEntries([], { openingFloat: 0 }), ...summary };
}

/** A session as the reports show it. */
export function toTillSessionView(session: TillSessionV2, fallbackTolerance: number) {
  const closingCount = storedObject(session.closingCount);
  // The fallback tolerance applies only without stored settings. Stored settings that lack a
  // usable tolerance give 0.
  const settings = storedObject(session.settings);
  return {
    sessionCode: session.sessionCode,
    outletName: session.outletName,
    posTitle: session.posTitle || session.posId,
    status: session.status,
    openedAt: session.openedAt,
    openedByName: session.openedByName,
    openingFloat: session.openingFloat,
    openingExpected: session.openingExpected,
    closedAt: session.closedAt,
    closedByName: session.closedByName,
    expectedCash: session.expectedCash,
    countedCash: session.countedCash,
    variance: session.variance,
    cashLeft: session.cashLeft,
    varianceNote: session.varianceNote,
    approvedByName: session.approvedByName,
    closingCount: closingCount && compactCashCount(closingCount),
    summary: storedSummary(session.summary),
    tolerance: settings ? parseTillSettings(settings).tolerance : fallbackTolerance,
  };
}

export type TillSessionView = ReturnType<typeof toTillSessionView>;
