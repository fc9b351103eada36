import type { DatabaseReader, Live, TransactionV2 } from '@/core/database';
import { createListeners } from '@/core/listeners';
import { perTerminal, type Terminal } from '@/core/terminal';
import { requireBill } from '@/sales/operations/bills';
import { unsentChanges } from '@/sales/rules/knownVersion';
import {
  type AttemptEvent,
  advance,
  awaitsStaff,
  type GatewayAttempt,
  isNeverPaid,
  isOver,
  type Step,
} from '../rules/attempt';
import { attemptsOn, gatewayFields, isNamedOn } from '../rules/billFields';
import { GATEWAYS, type Gateway, gatewayOfType, leadingReference } from '../rules/gateways';

type Keeper = Pick<Terminal, 'db'>;
type StepListener = (step: Step, before: GatewayAttempt | undefined) => void;
export type AttemptKey = Pick<GatewayAttempt, 'id' | 'billId'>;

const listenersOf = perTerminal(() => createListeners<Parameters<StepListener>>());

/** Hears every step after its commit. Returns the function that stops listening. */
export function onAttemptStep(terminal: Keeper, listener: StepListener): () => void {
  return listenersOf(terminal).add(listener);
}

export const billsWithAttempts = (db: DatabaseReader) => db.query('TransactionV2').where('gatewayAttempt != nil');

export const attemptsOf = (db: DatabaseReader, billId: string) => attemptsOn(db.get('TransactionV2', billId));

/** The parts of this bill that were paid with its payment of that reference. */
export function partsPaidWith(db: DatabaseReader, bill: TransactionV2, gateway: Gateway, reference: string | null) {
  const filter = `outletId == $0 AND startDatetime >= $1 AND id != $2 AND ${leadingReference(gateway).field} == $3`;
  const { id, outletId, startDatetime } = bill;
  return reference ? db.query('TransactionV2').where(filter, outletId, startDatetime, id, reference).all() : [];
}

/** An upload never blanks the gateway columns, so a pull brings a part's references back to its main bill. */
export function belongsToPart(db: DatabaseReader, bill: TransactionV2): boolean {
  const gateway = gatewayOfType(bill.paymentGatewayType);
  return !!gateway && partsPaidWith(db, bill, gateway, bill[leadingReference(gateway).field]).length > 0;
}

/** Undefined once it is over. */
export function findAttempt(db: DatabaseReader, { id, billId }: AttemptKey): GatewayAttempt | undefined {
  return attemptsOf(db, billId).find((attempt) => attempt.id === id);
}

/** Other terminals then show it on the bill. */
export const concernsOthers = (attempt: GatewayAttempt) =>
  attempt.phase === 'refunded' || attempt.phase === 'owed' || awaitsStaff(attempt) || isNeverPaid(attempt);

function fieldChanges(bill: TransactionV2, { attempt, status }: Step): Partial<TransactionV2> {
  if (status === undefined) return {};
  const sent = concernsOthers(attempt) && { synced: false };
  if (attempt.phase === 'paid') return { ...gatewayFields(attempt, status), ...sent };
  if (status === 'pending') {
    // A result that comes on the bill's row is found by the order id there, so that must stay while the payment is open.
    if (GATEWAYS[attempt.gateway].answersOnRow) return { ...gatewayFields(attempt, status), synced: false };
    const isTaken = attemptsOn(bill).some(({ gateway }) => GATEWAYS[gateway].answersOnRow);
    return isTaken ? {} : gatewayFields(attempt, status);
  }
  if (!isNamedOn(bill, attempt)) return {};
  return { paymentGatewayTransStatus: status, ...sent };
}

/** Stores a step, in the caller's write or one of its own. Its work begins only when it is on disk. */
export function storeStep(terminal: Keeper, step: Step): void {
  const { attempt } = step;
  terminal.db.write((tx) => {
    const bill = requireBill(tx, attempt.billId);
    const stored = attemptsOn(bill);
    const before = stored.find(({ id }) => id === attempt.id);
    const all = before ? stored.map((other) => (other === before ? attempt : other)) : [...stored, attempt];
    const live = all.filter((other) => !isOver(other));
    const gatewayAttempt = live.length > 0 ? JSON.stringify(live) : null;
    const changes = { ...fieldChanges(bill, step), gatewayAttempt };
    tx.update('TransactionV2', bill.id, changes.synced === false ? unsentChanges(bill, changes) : changes);
    tx.afterCommit(() => listenersOf(terminal).tell(step, before));
  });
}

/** Lets something happen to an attempt, unless that is over. */
export function tell(terminal: Keeper, key: AttemptKey, event: AttemptEvent): void {
  const before = terminal.db.isOpen ? findAttempt(terminal.db, key) : undefined;
  if (!before) return;
  const step = advance(before, event);
  if (step.attempt !== before || step.work) storeStep(terminal, step);
}

/** The attempt as it goes on. Unlike the bill, this keeps how it ended. */
export function followAttempt(terminal: Keeper, first: GatewayAttempt): Live<GatewayAttempt> {
  let current = first;
  const listeners = createListeners<[value: GatewayAttempt, before: GatewayAttempt]>();
  const stop = onAttemptStep(terminal, ({ attempt }) => {
    if (attempt.id !== first.id) return;
    const before = current;
    // Read again: a listener before this one may have taken the attempt further already.
    current = isOver(current) ? current : isOver(attempt) ? attempt : (findAttempt(terminal.db, attempt) ?? attempt);
    if (isOver(current)) stop();
    listeners.tell(current, before);
  });
  return {
    current: () => current,
    subscribe: listeners.add,
  };
}
