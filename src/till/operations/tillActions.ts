/*
 * Opens and closes till sessions and books cash movements into the open one. Refusals that can be
 * expected come back as an outcome with a reason instead of being thrown. Closing takes two steps:
 * previewClose computes the result of a count without writing, and closeTill gets that result back
 * as `shown`, computes it again and writes only if the two agree. New and changed sessions are
 * marked as not uploaded, except when a rejected close is dismissed.
 */
import { type DatabaseReader, newRecordId, posDetailsOf, type TillEntryV2, type TillSessionV2 } from '@/core/database';
import { SHARED_SCHEMA } from '@/core/sharedSchema';
import type { Terminal } from '@/core/terminal';
import { type CashCount, cashCountTotal, storedCashCount } from '../rules/cashCounts';
import { offeredDeclareMethods, tillCashEffect } from '../rules/paymentLines';
import { wholeNumber } from '../rules/storedValues';
import type { TillContext, TillPerson } from '../rules/tillContext';
import type { TillOutcome } from '../rules/tillRefusals';
import { tillEntryAsRow } from '../rules/tillRows';
import { formatSessionCode, toOutletLetters } from '../rules/tillSessions';
import type { CashMovementType } from '../rules/tillSettings';
import { closingSignature, computeTillClosing, type TillClosing } from '../rules/tillSummary';
import { sessionEntriesOf } from './entryRows';
import { findOpenTillSession, readTillContext, tillSessionsOf } from './openSession';
import { createTillEntry } from './tillEntries';

type Cashier = Pick<Terminal, 'db' | 'store' | 'now'>;

/**
 * The shared schema has no lookup and uses outlet 1 and POS 1. Elsewhere a missing record, a
 * number that can't be parsed and 0 all fall back to 1 as well, so a code can always be formed,
 * though not always a unique one.
 */
function sessionCodeFor(db: DatabaseReader, { companySchema, outletId, posId }: TillContext, openedAt: Date): string {
  if (companySchema === SHARED_SCHEMA) return formatSessionCode(toOutletLetters(1), 1, openedAt);
  const outlet = db.query('OutletV2').where('id == $0', outletId).first();
  const pos = posDetailsOf(db, posId).first();
  return formatSessionCode(toOutletLetters(Number(outlet?.outlet_intId) || 1), Number(pos?.id_int) || 1, openedAt);
}

/** `isJoined`: the till was open already, and nothing was written. */
export function openTill(
  terminal: Cashier,
  { person, cash, note = '' }: { person: TillPerson; cash: CashCount; note?: string },
): TillOutcome<{ session: TillSessionV2; isJoined: boolean }> {
  const { db } = terminal;
  const context = readTillContext(terminal);
  if (!context.enabled) return { ok: false, reason: 'tillOff' };
  if (!context.posId) return { ok: false, reason: 'noPos' };
  const open = findOpenTillSession(db, context);
  // On joining, the cash and note passed in are dropped; the session keeps the opening count it
  // already has.
  if (open) return { ok: true, session: open, isJoined: true };

  const { companySchema, ownedUserId, outletId, outletName, posId, posTitle } = context;
  // Taken once, so that the session code and the stored opening time come from the same moment.
  const openedAt = terminal.now();
  // `openingExpected` is what the most recently opened of this till's closed sessions left behind,
  // and stays undefined for a till that has none.
  const session = db.write((tx) =>
    tx.create('TillSessionV2', {
      id: newRecordId(),
      companySchema,
      ownedUserId,
      outletId,
      outletName,
      posId,
      posTitle,
      sessionCode: sessionCodeFor(db, context, openedAt),
      status: 'open',
      openedAt,
      openedById: person.id,
      openedByName: person.name,
      openingFloat: wholeNumber(cashCountTotal(cash)),
      openingCount: storedCashCount(cash),
      openingExpected: tillSessionsOf(db, context, 'closed').first()?.cashLeft,
      openingNote: note.trim() || null,
      openedHere: true,
      openUploaded: false,
      closeUploaded: false,
      closeRejected: false,
    }),
  );
  return { ok: true, session, isJoined: false };
}

interface CashMovement {
  type: CashMovementType;
  amount: number;
  person: TillPerson;
  reason?: string;
  note?: string;
  approvedByName?: string;
}

/**
 * The amount goes to tillCashEffect with no payment lines, and the type decides how it counts. The
 * remaining words pass through to createTillEntry, which trims the reason and note and stores
 * blank ones as null.
 */
export function addCashMovement(
  terminal: Cashier,
  { type, amount, person, ...words }: CashMovement,
): TillOutcome<{ entry: TillEntryV2 }> {
  const context = readTillContext(terminal);
  if (!context.enabled) return { ok: false, reason: 'tillOff' };
  const session = findOpenTillSession(terminal.db, context);
  if (!session) return { ok: false, reason: 'notOpen' };
  const entry = createTillEntry(terminal, context, session, {
    ...words,
    entryType: type,
    cashAmount: tillCashEffect(type, [], amount),
    operatorId: person.id,
    operatorName: person.name,
  });
  return { ok: true, entry };
}

interface Counted {
  cash: CashCount;
  /** By method name. */
  declaredTotals: Readonly<Record<string, number>>;
}

/**
 * Reads the stored entries directly and not the rows kept for the screens, so the result that
 * closeTill relies on can't come from a stale cache.
 */
export function previewClose(
  terminal: Cashier,
  session: TillSessionV2,
  { cash, declaredTotals }: Counted,
): TillClosing {
  const { db } = terminal;
  const { payment_checks, tolerance } = readTillContext(terminal).settings;
  return computeTillClosing(sessionEntriesOf(db, session.id).all().map(tillEntryAsRow), {
    openingFloat: session.openingFloat,
    countedCash: cashCountTotal(cash),
    declaredTotals,
    declareMethods: offeredDeclareMethods(db.query('PaymentMethodV2').all(), payment_checks),
    tolerance,
  });
}

/**
 * What the person counted and confirmed, gathered on screen before the close is written.
 */
export interface TillClose extends Counted {
  /** The session that was counted: another one may have been opened since. */
  sessionId: string;
  /** The result that the person saw, and gave a reason for. */
  shown: TillClosing;
  person: TillPerson;
  cashLeft: number;
  varianceNote?: string;
  approvedBy?: TillPerson;
  /**
   * This and `recounts` don't affect the result; they are only stored within the summary.
   */
  unpaidBills: number;
  recounts: number;
}

export function closeTill(
  terminal: Cashier,
  close: TillClose,
): TillOutcome<{ session: TillSessionV2; closing: TillClosing }> {
  const { db } = terminal;
  const open = db.get('TillSessionV2', close.sessionId);
  // A session that can't be found is refused with the same reason as one that is closed.
  if (open?.status !== 'open') return { ok: false, reason: 'alreadyClosed' };
  const closing = previewClose(terminal, open, close);
  // A sale booked after the result was shown can change it. Nothing is written then, and the new
  // result has to be shown, since the reason and approval were given for the old one.
  if (closingSignature(closing) !== closingSignature(close.shown)) return { ok: false, reason: 'resultChanged' };

  // If it is 22:00:00 here and the last entry says 22:00:07, the close is stored as 22:00:07.
  // Without a last entry the parse gives NaN, which counts as 0, so the present time stands.
  const { expectedCash, countedCash, variance, summary } = closing;
  // Another terminal's clock may run ahead, and reports leave out whatever is later than the close.
  const closedAt = new Date(Math.max(terminal.now().getTime(), Date.parse(summary.lastEntryAt ?? '') || 0));
  // The settings are stored with the session as they are at the close, so a later change to them
  // leaves this copy as it was. A negative `cashLeft` is stored as 0.
  const session = db.write((tx) =>
    tx.update('TillSessionV2', open.id, {
      status: 'closed',
      closedAt,
      closedById: close.person.id,
      closedByName: close.person.name,
      expectedCash,
      countedCash,
      variance,
      closingCount: storedCashCount(close.cash),
      cashLeft: Math.max(0, wholeNumber(close.cashLeft)),
      varianceNote: close.varianceNote?.trim() || null,
      approvedById: close.approvedBy?.id ?? null,
      approvedByName: close.approvedBy?.name ?? null,
      settings: JSON.stringify(readTillContext(terminal).settings),
      summary: JSON.stringify({ ...summary, unpaidBillsAtClose: close.unpaidBills, recounts: close.recounts }),
      closedHere: true,
      closeUploaded: false,
      closeRejected: false,
    }),
  );
  return { ok: true, session, closing };
}

/**
 * Clearing `closeRejected` takes the session out of what useRejectedClose finds. `closeUploaded`
 * is set along with it, so the close is not marked as still to be sent.
 */
export function dismissRejectedClose({ db }: Pick<Terminal, 'db'>, sessionId: string): void {
  // A session that is no longer stored is passed over without an error.
  if (!db.get('TillSessionV2', sessionId)) return;
  db.write((tx) => tx.update('TillSessionV2', sessionId, { closeRejected: false, closeUploaded: true }));
}
