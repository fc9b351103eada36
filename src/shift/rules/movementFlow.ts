/*
 * Carries one drawer movement from the choice of its kind to the point where it can be written.
 * Events yield a new state and leave the previous one untouched. The person and the form come
 * first, then a manager where both the setting and the kind call for one. Facts come with the
 * event and are not stored, so approval is decided by those given when the form is continued.
 */
import type { TillPerson } from '@/till/rules/tillContext';
import { CASH_MOVEMENTS, type CashMovementType, type TillSettings } from '@/till/rules/tillSettings';
import type { TillStaff } from './tillStaff';

export interface MovementFlow {
  /** "save" is never shown: the screen writes, and stays where it was if that fails. */
  step: 'kind' | 'who' | 'form' | 'approve' | 'save';
  kind: CashMovementType;
  person?: TillPerson;
  amount: number | null;
  reason: string;
  /** The reason is typed, although there are preset ones. */
  isOtherReason: boolean;
  note: string;
  approver?: TillPerson;
  /** Why the last event led nowhere. */
  warning?: 'till.enterAmount';
}

export type MovementEvent =
  | { type: 'chosen'; kind: CashMovementType }
  | { type: 'identified'; person: TillPerson }
  | { type: 'edited'; changes: Partial<Pick<MovementFlow, 'amount' | 'reason' | 'isOtherReason' | 'note'>> }
  | { type: 'continued' }
  | { type: 'approved'; manager: TillPerson }
  | { type: 'back' };

interface MovementFacts extends TillStaff {
  settings: Pick<TillSettings, 'manager_pin_cash_out'>;
}

export const NEW_MOVEMENT: MovementFlow = {
  step: 'kind',
  kind: 'cash_in',
  amount: null,
  reason: '',
  isOtherReason: false,
  note: '',
};

const needsApproval = (kind: CashMovementType, { settings }: MovementFacts) =>
  settings.manager_pin_cash_out && CASH_MOVEMENTS[kind].needsManager;

/**
 * False does not mean that no approval is recorded: a standing manager is not asked, but
 * "continued" still stores that person as approver.
 */
export function asksForManager(kind: CashMovementType, facts: MovementFacts): boolean {
  return needsApproval(kind, facts) && !facts.standingManager;
}

function withPerson(flow: MovementFlow, person: TillPerson | undefined): MovementFlow {
  if (!person) return { ...flow, step: 'who' };
  // A "no_sale" skips the form, and with it the amount and the approval.
  return { ...flow, person, step: flow.kind === 'no_sale' ? 'save' : 'form' };
}

export function advanceMovementFlow(before: MovementFlow, event: MovementEvent, facts: MovementFacts): MovementFlow {
  const flow = { ...before, warning: undefined };
  switch (event.type) {
    case 'chosen':
      // Starting from NEW_MOVEMENT drops the amount, reason and approver of an earlier choice.
      return withPerson({ ...NEW_MOVEMENT, kind: event.kind }, facts.signedIn);
    case 'identified':
      return withPerson(flow, event.person);
    case 'edited':
      return { ...flow, ...event.changes };
    case 'continued':
      // Null and 0 are refused alike.
      if (!flow.amount) return { ...flow, warning: 'till.enterAmount' };
      if (asksForManager(flow.kind, facts)) return { ...flow, step: 'approve' };
      // Sets the approver anew, so none is carried over from an earlier pass through the form.
      return { ...flow, approver: needsApproval(flow.kind, facts) ? facts.standingManager : undefined, step: 'save' };
    case 'approved':
      return { ...flow, approver: event.manager, step: 'save' };
    case 'back':
      return { ...flow, step: 'form' };
  }
}
