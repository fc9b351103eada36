/*
 * Opens the till for a shift, or joins the session that another terminal has opened meanwhile. It
 * first catches up with the other terminals, then runs each event through the flow rules until
 * they ask for the save. Either way it ends with a notice and onDone.
 */
import { useState } from 'react';
import { showNotice } from '@/core/notices';
import { useTerminal } from '@/core/terminal';
import { useTill } from '@/till/hooks/useTill';
import { useTillFormat } from '@/till/hooks/useTillFormat';
import { findOpenTillSession, readTillContext } from '@/till/operations/openSession';
import { openTill } from '@/till/operations/tillActions';
import { advanceOpenFlow, type OpenEvent, type OpenFlow, startOpenFlow } from '../rules/openFlow';
import { carryOn, useTillCatchUp, writeToTill } from './flowParts';
import { useTillStaff } from './useTillStaff';

export function useOpenFlow(onDone: () => void) {
  const terminal = useTerminal();
  const { t, currency, money, time } = useTillFormat();
  const { context, closedSessions } = useTill();
  // Null when there is no closed session, or when the last one holds no such amount; an amount of
  // 0 stays 0.
  const facts = { ...useTillStaff(), leftByLastShift: closedSessions[0]?.cashLeft ?? null };
  const [flow, setFlow] = useState(() => startOpenFlow(currency));
  const till = context.posTitle;

  // Reads the database directly instead of the rendered state, so a session that came in with the
  // catch-up counts at once.
  function joinIfOpen(): boolean {
    const open = findOpenTillSession(terminal.db, readTillContext(terminal));
    if (!open) return false;
    const title = t('till.joinedTill', { till, name: open.openedByName, time: time(open.openedAt) });
    showNotice({ title, alertType: 'success' });
    onDone();
    return true;
  }

  function save({ person, cash, reason }: OpenFlow) {
    if (!person) return;
    const opened = writeToTill(terminal, () => openTill(terminal, { person, cash, note: reason }));
    if (!opened?.ok) return;
    // The amount comes from the session that was stored, not from the count that was typed in.
    const description = t('till.floatCounted', { amount: money(opened.session.openingFloat) });
    showNotice({ title: t('till.tillOpened', { till }), description, alertType: 'success' });
    onDone();
  }

  function send(event: OpenEvent) {
    // Plain edits skip the look-up. Other events, among them the end of the check, must not lead
    // on to a second opening of the same till.
    if (event.type !== 'edited' && joinIfOpen()) return;
    carryOn(advanceOpenFlow(flow, event, facts), setFlow, save);
  }

  useTillCatchUp(flow.step === 'checking', (wasChecked) => send({ type: 'checked', wasChecked }));
  return { flow, send, till, leftByLastShift: facts.leftByLastShift };
}
