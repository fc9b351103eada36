import dayjs from 'dayjs';
import type { TillSessionV2 } from '@/core/database';
import { outletLetters } from '@/sales/rules/receiptNumbers';
import { compactCashCount } from './cashCounts';
import { storedObject } from './storedValues';
import { parseTillSettings } from './tillSettings';
import { summariseTillEntries, type TillSummary } from './tillSummary';

export function toOutletLetters(outletNumber: number): string {
  return outletLetters(Math.max(1, outletNumber));
}

/** "B3-250305-0807", in local time. */
export function formatSessionCode(letters: string, posNumber: number, openedAt: Date): string {
  return `${letters}${posNumber}-${dayjs(openedAt).format('YYMMDD-HHmm')}`;
}

export function isTillSessionPendingUpload(session: TillSessionV2): boolean {
  const isCloseWaiting = session.status === 'closed' && !session.closeUploaded && !session.closeRejected;
  return isCloseWaiting || (session.openedHere && !session.openUploaded);
}

/** Figures that an older build did not store read as those of an empty shift. */
function storedSummary(text: string | null): TillSummary | null {
  const summary = storedObject(text);
  return summary && { ...summariseTillEntries([], { openingFloat: 0 }), ...summary };
}

/** A session as the reports show it. */
export function toTillSessionView(session: TillSessionV2, fallbackTolerance: number) {
  const closingCount = storedObject(session.closingCount);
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
