/*
 * Opens a shift, moves cash and closes the shift by calling the till's operations directly on a
 * terminal. Closing needs a count first: `countShift` looks up the open session and previews the
 * close, and `closeShift` hands the outcome to `closeTill`.
 */
import type { Terminal } from '@/core/terminal';
import { findOpenTillSession, readTillContext } from '@/till/operations/openSession';
import { addCashMovement, closeTill, openTill, previewClose, type TillClose } from '@/till/operations/tillActions';
import type { CashCount } from '@/till/rules/cashCounts';
import type { CashMovementType } from '@/till/rules/tillSettings';

// The till's operations as the flows call them, for tests without a screen.

export const inTotal = (total: number): CashCount => ({ mode: 'total', count: {}, total });

export const openSessionOf = (terminal: Terminal) => findOpenTillSession(terminal.db, readTillContext(terminal));

export function openShift(terminal: Terminal, float: number, name = 'Aisha') {
  const opened = openTill(terminal, { person: { name }, cash: inTotal(float) });
  // Throws with the reason, so a failed setup stops the test here and callers get a plain session.
  if (!opened.ok) throw new Error(opened.reason);
  return opened.session;
}

export function moveCash(terminal: Terminal, type: CashMovementType, amount: number, reason?: string) {
  return addCashMovement(terminal, { type, amount, reason, person: { name: 'Ben' } });
}

/** Counts the open till, and gives what `closeTill` takes. */
export function countShift(terminal: Terminal, cash: CashCount, more: Partial<TillClose> = {}): TillClose {
  // Needs an open till: without a session, reading its id below fails.
  const session = openSessionOf(terminal)!;
  const counted = { cash, declaredTotals: {}, ...more };
  // The preview gets the same `counted` that is spread last into the result, so both rest on the
  // same cash. Being last, it also lets `more` replace defaults such as the person or `cashLeft`.
  const shown = previewClose(terminal, session, counted);
  return {
    sessionId: session.id,
    shown,
    person: { name: 'Aisha' },
    cashLeft: 0,
    unpaidBills: 0,
    recounts: 0,
    ...counted,
  };
}

export function closeShift(terminal: Terminal, counted: number, name = 'Aisha') {
  return closeTill(terminal, countShift(terminal, inTotal(counted), { person: { name } }));
}
