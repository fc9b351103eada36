/*
 * Drives the closing of a till from the first check to the saved result. Each event goes through
 * `send` to the flow rules, and the flow that comes back is either shown or handed to `save`.
 * Meanwhile the result is worked out anew from the session's entries, so a sale that arrives
 * during the count is noticed and fed back as an event. The flow ends in onClosed after a
 * successful write, or in onCancel when the session turns out to be closed already.
 */
import { useEffect, useEffectEvent, useMemo, useRef, useState } from 'react';
import { useQuery, useRecord } from '@/core/database';
import { showNotice } from '@/core/notices';
import { useTerminal } from '@/core/terminal';
import { useTillEntries } from '@/till/hooks/useTill';
import { useTillContext } from '@/till/hooks/useTillContext';
import { useTillFormat } from '@/till/hooks/useTillFormat';
import { findOpenTillSession, readTillContext } from '@/till/operations/openSession';
import { closeTill } from '@/till/operations/tillActions';
import { cashCountTotal } from '@/till/rules/cashCounts';
import { offeredDeclareMethods } from '@/till/rules/paymentLines';
import { computeTillClosing, declareMethodsOf, fromLastShift } from '@/till/rules/tillSummary';
import { countUnpaidBills } from '../operations/preparation';
import {
  advanceCloseFlow,
  type CloseEvent,
  type CloseFlow,
  isResultOutdated,
  splitCountedCash,
  startCloseFlow,
} from '../rules/closeFlow';
import { carryOn, showTillRefusal, useTillCatchUp, writeToTill } from './flowParts';
import { useTillStaff } from './useTillStaff';

/** The result of the count so far, which follows the session's entries. */
function useLiveClosing(sessionId: string, { cash, declaredTotals }: CloseFlow) {
  const { tolerance, payment_checks } = useTillContext().settings;
  const session = useRecord('TillSessionV2', sessionId, ['status', 'openingFloat', 'openedAt']);
  const entries = useTillEntries(sessionId);
  const methods = useQuery((db) => db.query('PaymentMethodV2'));
  // Until a session is found, the float counts as 0 and no entry counts as late, so the figures
  // can still be worked out.
  const { openingFloat = 0, openedAt } = session ?? {};
  const figures = useMemo(() => {
    const offered = offeredDeclareMethods(methods, payment_checks);
    const count = { openingFloat, countedCash: cashCountTotal(cash), declaredTotals, tolerance };
    // The closing comes before the list of methods to declare, because that list also draws on its
    // summary: a method with takings is asked for even if it is no longer offered.
    const closing = computeTillClosing(entries, { ...count, declareMethods: offered });
    return {
      closing,
      declareMethods: declareMethodsOf(offered, closing.summary),
      late: openedAt ? fromLastShift(entries, openedAt) : [],
    };
  }, [entries, methods, payment_checks, openingFloat, openedAt, cash, declaredTotals, tolerance]);
  return { ...figures, isOpen: session?.status === 'open' };
}

interface CloseFlowEnds {
  onCancel(): void;
  onClosed(sessionId: string, print: boolean): void;
}

export function useCloseFlow({ onCancel, onClosed }: CloseFlowEnds) {
  const terminal = useTerminal();
  const { currency, t } = useTillFormat();
  const { settings, posTitle } = useTillContext();
  const staff = useTillStaff();
  const [flow, setFlow] = useState(() => startCloseFlow(currency, staff));
  // Fixed by the first check: a count must not pass on to a session that is opened later.
  const [sessionId, setSessionId] = useState<string>();
  const { closing, declareMethods, late, isOpen } = useLiveClosing(sessionId ?? '', flow);
  // A ref, because it must hold at once, before the next render: it tells this terminal's own
  // closing from one made elsewhere.
  const isClosedHere = useRef(false);

  function save(counted: CloseFlow) {
    const { person, reason, approver } = counted;
    if (!person || !sessionId) return;
    // `shown` carries the figures that were on screen. If the entries give another result by now,
    // closeTill refuses with "resultChanged" instead of storing it.
    const close = { ...counted, person, sessionId, shown: closing, varianceNote: reason, approvedBy: approver };
    const outcome = writeToTill(terminal, () =>
      closeTill(terminal, { ...close, cashLeft: splitCountedCash(counted).left }),
    );
    // After a refusal or a failure the count is kept and the user is back at the "leave" step. The
    // banner has already been shown by writeToTill.
    if (!outcome?.ok) return setFlow({ ...counted, step: 'leave' });
    // Set before onClosed, since the session now stops being open and would otherwise be reported
    // as closed by someone else.
    isClosedHere.current = true;
    // `flow` still holds the earlier check and `counted` the latest one, so the notice appears
    // only if the other terminals could be reached before and no longer can.
    if (flow.wasChecked && !counted.wasChecked) {
      showNotice({ title: t('till.offlineClose', { till: posTitle }), alertType: 'warn' });
    }
    onClosed(sessionId, settings.print_on_close);
  }

  function send(event: CloseEvent) {
    carryOn(advanceCloseFlow(flow, event, { ...staff, settings, declareMethods, closing }), setFlow, save);
  }

  // Runs twice in a full flow: before the count, and again just before the write, so that late
  // sales can still change the result.
  useTillCatchUp(flow.step === 'checking' || flow.step === 'closing', (wasChecked) => {
    setSessionId(sessionId ?? findOpenTillSession(terminal.db, readTillContext(terminal))?.id ?? '');
    send({ type: 'checked', wasChecked, unpaidBills: countUnpaidBills(terminal) });
  });

  // Undefined means that the first check has not finished, which must not pass for a closed till.
  const isGone = sessionId !== undefined && !isOpen;
  const isOutdated = isResultOutdated(flow, closing);
  // An effect event sees the current flow and session without making them dependencies, so the
  // effect below runs only when one of its two flags changes.
  const followTill = useEffectEvent(() => {
    if (isClosedHere.current) return;
    if (!isGone) return send({ type: 'resultChanged' });
    showTillRefusal(terminal, 'alreadyClosed');
    onCancel();
  });
  useEffect(() => {
    if (isGone || isOutdated) followTill();
  }, [isGone, isOutdated]);

  return { flow, send, closing, declareMethods, late, settings, till: posTitle };
}
