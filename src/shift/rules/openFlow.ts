import { type CashCount, cashCountTotal, createCashCount } from '@/till/rules/cashCounts';
import type { TillPerson } from '@/till/rules/tillContext';
import type { TillStaff } from './tillStaff';

export interface OpenFlow {
  /** "save" is never shown: the screen writes, and stays where it was if that fails. */
  step: 'checking' | 'who' | 'count' | 'save';
  person?: TillPerson;
  /** The back end said that nobody else has the till open. */
  wasChecked: boolean;
  cash: CashCount;
  reason: string;
  /** Why the last event led nowhere. */
  warning?: 'till.reasonNeeded';
}

export type OpenEvent =
  | { type: 'checked'; wasChecked: boolean }
  | { type: 'identified'; person: TillPerson }
  | { type: 'edited'; changes: Partial<Pick<OpenFlow, 'cash' | 'reason'>> }
  | { type: 'continued' };

interface OpenFacts extends TillStaff {
  /** Null before the first shift. */
  leftByLastShift: number | null;
}

export function startOpenFlow(currency: string): OpenFlow {
  return { step: 'checking', wasChecked: false, cash: createCashCount(currency), reason: '' };
}

export function openingDifference(cash: CashCount, leftByLastShift: number | null): number {
  return leftByLastShift === null ? 0 : cashCountTotal(cash) - leftByLastShift;
}

export function advanceOpenFlow(
  before: OpenFlow,
  event: OpenEvent,
  { signedIn, leftByLastShift }: OpenFacts,
): OpenFlow {
  const flow = { ...before, warning: undefined };
  switch (event.type) {
    case 'checked':
      return { ...flow, wasChecked: event.wasChecked, person: signedIn, step: signedIn ? 'count' : 'who' };
    case 'identified':
      return { ...flow, person: event.person, step: 'count' };
    case 'edited':
      return { ...flow, ...event.changes };
    case 'continued':
      if (openingDifference(flow.cash, leftByLastShift) === 0) return { ...flow, reason: '', step: 'save' };
      return flow.reason.trim() ? { ...flow, step: 'save' } : { ...flow, warning: 'till.reasonNeeded' };
  }
}
