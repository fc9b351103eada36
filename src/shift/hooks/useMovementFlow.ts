/*
 * Takes a cash movement from its first entry to the saved record: events go through the flow
 * rules, and the step "save" leads to a single write, a notice and onDone.
 */
import { useState } from 'react';
import { showNotice } from '@/core/notices';
import { useTerminal } from '@/core/terminal';
import { useTillContext } from '@/till/hooks/useTillContext';
import { useTillFormat } from '@/till/hooks/useTillFormat';
import { addCashMovement } from '@/till/operations/tillActions';
import {
  advanceMovementFlow,
  asksForManager,
  type MovementEvent,
  type MovementFlow,
  NEW_MOVEMENT,
} from '../rules/movementFlow';
import { carryOn, writeToTill } from './flowParts';
import { useTillStaff } from './useTillStaff';

export function useMovementFlow(onDone: () => void) {
  const terminal = useTerminal();
  const { t, money } = useTillFormat();
  const { settings } = useTillContext();
  const facts = { ...useTillStaff(), settings };
  const [flow, setFlow] = useState(NEW_MOVEMENT);

  function save({ kind, person, reason, note, approver, ...entered }: MovementFlow) {
    if (!person) return;
    // An amount that was never entered is written as 0.
    const amount = entered.amount ?? 0;
    const movement = { type: kind, amount, person, reason, note, approvedByName: approver?.name };
    // writeToTill has already told the user why it did not work. The flow on screen is left as it
    // was, so nothing has to be entered again.
    if (!writeToTill(terminal, () => addCashMovement(terminal, movement))?.ok) return;
    const saved = t('till.movementSaved', { type: t(`till.movement.${kind}`), amount: money(amount) });
    showNotice({ title: kind === 'no_sale' ? t('till.drawerOpened') : saved, alertType: 'success' });
    onDone();
  }

  function send(event: MovementEvent) {
    carryOn(advanceMovementFlow(flow, event, facts), setFlow, save);
  }

  // Both depend on the kind chosen so far, so they follow the flow as it changes.
  return { flow, send, presetReasons: settings.reasons[flow.kind], asksForManager: asksForManager(flow.kind, facts) };
}
