import { type CashCount, cashCountTotal, createCashCount } from '@/till/rules/cashCounts';
import type { TillPerson } from '@/till/rules/tillContext';
import type { TillSettings } from '@/till/rules/tillSettings';
import { closingSignature, type TillClosing } from '@/till/rules/tillSummary';
import type { TillStaff } from './tillStaff';

export interface CloseFlow {
  /**
   * The other terminals are heard twice: before the count ("checking") and just before the till closes ("closing").
   * "save" is never shown.
   */
  step: 'who' | 'checking' | 'prepare' | 'count' | 'declare' | 'result' | 'approve' | 'leave' | 'closing' | 'save';
  person?: TillPerson;
  /** The other terminals' entries were fetched. */
  wasChecked: boolean;
  unpaidBills: number;
  cash: CashCount;
  /** By method name; a total that is not entered is missing, and counts as 0. */
  declaredTotals: Readonly<Record<string, number>>;
  reason: string;
  recounts: number;
  /** The signature of the result that the person went on with. The approver vouches for that one alone. */
  accepted?: string;
  approver?: TillPerson;
  toLeave?: number;
  /** Why the last event led nowhere, or back. */
  warning?: 'till.reasonNeeded' | 'till.resultChanged';
}

export type CloseEvent =
  | { type: 'identified'; person: TillPerson }
  | { type: 'checked'; wasChecked: boolean; unpaidBills: number }
  | { type: 'edited'; changes: Partial<Pick<CloseFlow, 'cash' | 'declaredTotals' | 'reason' | 'toLeave'>> }
  | { type: 'approved'; manager: TillPerson }
  | { type: 'continued' | 'back' | 'recounted' | 'resultChanged' };

export interface CloseFacts extends TillStaff {
  settings: Pick<TillSettings, 'default_float' | 'manager_pin_over_tolerance'>;
  declareMethods: readonly string[];
  /** Of the count as it stands, and of the entries as they stand. */
  closing: TillClosing;
}

export function startCloseFlow(currency: string, { signedIn }: TillStaff): CloseFlow {
  return {
    step: signedIn ? 'checking' : 'who',
    person: signedIn,
    wasChecked: false,
    unpaidBills: 0,
    cash: createCashCount(currency),
    declaredTotals: {},
    reason: '',
    recounts: 0,
  };
}

/** Never more stays in the drawer than was counted. */
export function splitCountedCash({ cash, toLeave = 0 }: CloseFlow): { left: number; toBank: number } {
  const counted = cashCountTotal(cash);
  const left = Math.min(toLeave, counted);
  return { left, toBank: counted - left };
}

/** The flow is past a result that no longer holds. */
export function isResultOutdated({ step, accepted }: CloseFlow, closing: TillClosing): boolean {
  return ['approve', 'leave', 'closing'].includes(step) && accepted !== closingSignature(closing);
}

function acceptResult(flow: CloseFlow, { closing, settings, standingManager }: CloseFacts): CloseFlow {
  if (closing.anyVariance && !flow.reason.trim()) return { ...flow, warning: 'till.reasonNeeded' };
  const accepted = closingSignature(closing);
  const needsApproval = closing.anyVariance && settings.manager_pin_over_tolerance;
  const approver = needsApproval ? (accepted === flow.accepted && flow.approver) || standingManager : undefined;
  return {
    ...flow,
    accepted,
    approver,
    // A reason typed before a recount must not stand on a balanced report.
    reason: closing.anyVariance ? flow.reason : '',
    toLeave: flow.toLeave ?? Math.min(settings.default_float, closing.countedCash),
    step: needsApproval && !approver ? 'approve' : 'leave',
  };
}

function goOn(flow: CloseFlow, facts: CloseFacts): CloseFlow {
  switch (flow.step) {
    case 'prepare':
      return { ...flow, step: 'count' };
    case 'count':
      return { ...flow, step: facts.declareMethods.length > 0 ? 'declare' : 'result' };
    case 'declare':
      return { ...flow, step: 'result' };
    case 'result':
      return acceptResult(flow, facts);
    case 'leave':
      return { ...flow, step: 'closing' };
    default:
      return flow;
  }
}

export function advanceCloseFlow(before: CloseFlow, event: CloseEvent, facts: CloseFacts): CloseFlow {
  const flow = { ...before, warning: undefined };
  if (event.type === 'resultChanged' || isResultOutdated(flow, facts.closing)) {
    return { ...flow, step: 'result', approver: undefined, warning: 'till.resultChanged' };
  }
  switch (event.type) {
    case 'identified':
      return { ...flow, person: event.person, step: 'checking' };
    case 'checked':
      if (flow.step === 'closing') return { ...flow, wasChecked: event.wasChecked, step: 'save' };
      return { ...flow, wasChecked: event.wasChecked, unpaidBills: event.unpaidBills, step: 'prepare' };
    case 'edited':
      return { ...flow, ...event.changes };
    case 'continued':
      return goOn(flow, facts);
    case 'back':
      return { ...flow, step: flow.step === 'declare' ? 'count' : 'result' };
    case 'recounted':
      return { ...flow, recounts: flow.recounts + 1, approver: undefined, step: 'count' };
    case 'approved':
      return { ...flow, approver: event.manager, step: 'leave' };
  }
}
