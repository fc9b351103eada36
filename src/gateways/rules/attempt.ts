import { HOUR_MS } from '@/core/durations';
import type { CheckedCompletion } from '@/sales/operations/checkout';
import { GATEWAYS, type Gateway, type References } from './gateways';

/**
 * - `offline`: nobody can pay it yet; it begins when the network returns
 * - `creating`: the request is out. At a card terminal that lasts until the guest has finished
 * - `waiting`: the code or page can be paid
 * - `unsure`: the card terminal's answer was lost or is long in coming, and staff must say what it shows
 * - `paid`: the gateway has the money, and no bill has it yet
 * - `claimed`: its bill is closed on staff's word, and the gateway is asked on
 * - `refunding`: the refund is out
 * - `unproven`: taken as unpaid, though the gateway has not said so
 * - `owed`: the refund failed
 */
type LivePhase = 'offline' | 'creating' | 'waiting' | 'unsure' | 'paid' | 'claimed' | 'refunding' | 'unproven' | 'owed';
const LAST_PHASES = ['completed', 'refunded', 'failed'] as const;
type Phase = LivePhase | (typeof LAST_PHASES)[number];

/** One payment at a gateway, from before its first request until its money is on a bill or back with the guest. */
export interface GatewayAttempt {
  readonly id: string;
  /** For a split part, the main bill. */
  readonly billId: string;
  readonly gateway: Gateway;
  readonly amount: number;
  readonly currency: string;
  readonly startedAt: number;
  readonly references: References;
  readonly phase: Phase;
  /** What it pays. Null for the refund of a completed bill. */
  readonly sale: { readonly methodId: number; readonly checked: CheckedCompletion } | null;
  /** Of such a refund: the method that the bill was paid with. */
  readonly methodId?: number;
  /** No screen shows it any more. */
  readonly isLeft: boolean;
  /** Its bill was paid otherwise, voided or merged: money that comes goes back. */
  readonly isUnwanted: boolean;
  /** It is staff who say that the code was paid. */
  readonly isClaimed?: boolean;
  /** Why it failed, or why its bill could not be completed. */
  readonly failure?: string;
  readonly paidBillId?: string;
}

export type AttemptEvent =
  | { type: 'online' }
  /** The hosted page exists, but nobody sees it before the bill's row in the back end bears its order id. */
  | { type: 'ordered'; references: Partial<References> }
  | { type: 'created'; references: Partial<References> }
  | { type: 'paid'; references?: Partial<References> }
  | { type: 'refused'; failure: string }
  | { type: 'answerLost'; failure: string }
  /** The network is gone, and nobody can pay what was asked for. */
  | { type: 'cutOff' }
  /** `isTraceable` is false when the result, should one come, could no longer be learnt. */
  | { type: 'stillOpen'; at: number; isTraceable: boolean }
  | { type: 'redirected'; status: string }
  | { type: 'staffSaid'; isPaid: boolean }
  | { type: 'cancelled' }
  | { type: 'resumed'; sale: GatewayAttempt['sale'] }
  | { type: 'restarted' }
  | { type: 'billClosed' }
  | { type: 'completed'; paidBillId: string }
  | { type: 'completionFailed'; failure: string }
  | { type: 'refundAsked' }
  | { type: 'refunded'; status: string }
  | { type: 'refundFailed'; failure: string };

type Work = 'create' | 'withdraw' | 'complete' | 'refund';
export type Report = 'paidLate' | 'notCompleted' | 'refundedLate' | 'refundFailed' | 'resultUnknown' | 'neverPaid';

export interface Step {
  attempt: GatewayAttempt;
  work?: Work;
  /** For staff, who are not looking at the attempt. */
  report?: Report;
  /** The bill's `paymentGatewayTransStatus` from now on. */
  status?: string;
}

/** Longer than any code or page can be paid. */
export const LIFETIME_MS = HOUR_MS;

/** What a bill's `paymentGatewayTransStatus` says of a refund where the gateway has no word of its own. */
export const REFUND_STATUS = { done: 'Refunded', failed: 'Refund failed' } as const;

/** The status of a payment that its gateway has ended without money. */
export const NOT_PAID = 'Failed';

/** Whether the gateway took money, though it may have gone back since. Each has its own words for both. */
export const tellsOfMoney = (status: string | null) =>
  !['', 'pending', 'failed', 'cancelled'].includes(status?.toLowerCase() ?? '');

export const tellsOfRefund = (status: string | null) => /refunded/i.test(status ?? '');

export const isOver = ({ phase }: GatewayAttempt) => LAST_PHASES.some((last) => last === phase);
/** The money is there, and staff have to take the rest of a bill that has grown, at whichever terminal. */
export const awaitsStaff = ({ phase, failure }: GatewayAttempt) => phase === 'paid' && failure !== undefined;
/** Nothing goes on by itself any more, but the guest's money may lie at the gateway. Its bill shows it to staff. */
export const isUnsettled = ({ phase }: GatewayAttempt) => phase === 'unproven' || phase === 'owed';
/** Whether the gateway can be asked what has become of it. */
export const isInquired = ({ phase }: GatewayAttempt) => phase === 'waiting' || phase === 'claimed';
/** Its bill was closed on staff's word, and nobody has paid. */
export const isNeverPaid = ({ phase, isClaimed }: GatewayAttempt) => phase === 'failed' && isClaimed === true;
/** Only a look into the gateway's own records can tell, and only there can it be refunded. */
export const isUntraceable = ({ phase, references }: GatewayAttempt) =>
  phase === 'unproven' && references.transId === '';
const isAtCardTerminal = ({ gateway }: GatewayAttempt) => GATEWAYS[gateway].kind === 'terminal';

/** The guest may have paid, and nobody can say so for the moment. */
export function isInDoubt(attempt: GatewayAttempt, isOnline: boolean): boolean {
  const { phase, isLeft } = attempt;
  if (phase === 'unsure' || isUntraceable(attempt)) return true;
  return isLeft && (phase === 'creating' ? isAtCardTerminal(attempt) : phase === 'waiting' && !isOnline);
}

function withReferences(attempt: GatewayAttempt, references?: Partial<References>): GatewayAttempt {
  return { ...attempt, references: { ...attempt.references, ...references } };
}

function fail(attempt: GatewayAttempt, failure: string, rest?: Omit<Step, 'attempt'>): Step {
  return { attempt: { ...attempt, phase: 'failed', failure }, ...rest };
}

function takeMoney(attempt: GatewayAttempt): Step {
  if (attempt.isUnwanted) return { attempt: { ...attempt, phase: 'refunding' }, work: 'refund' };
  return { attempt: { ...attempt, phase: 'paid', failure: undefined }, work: 'complete', status: 'Success' };
}

const leaveUnproven = (attempt: GatewayAttempt, report?: Report): Step => ({
  attempt: { ...attempt, phase: 'unproven', isLeft: true },
  report,
});

function loseAnswer(attempt: GatewayAttempt, failure: string): Step {
  // Nobody has seen the code or page of a lost answer, so nobody can pay it.
  if (!isAtCardTerminal(attempt)) return fail(attempt, failure);
  if (attempt.isUnwanted) return leaveUnproven(attempt, 'resultUnknown');
  return { attempt: { ...attempt, phase: 'unsure', failure }, report: attempt.isLeft ? 'resultUnknown' : undefined };
}

function whileCreating(attempt: GatewayAttempt, event: AttemptEvent): Step | undefined {
  switch (event.type) {
    case 'ordered':
      // The row may belong to a newer attempt by now.
      return attempt.isLeft ? undefined : { attempt: withReferences(attempt, event.references), status: 'pending' };
    case 'created': {
      const created = withReferences(attempt, event.references);
      if (attempt.isLeft) return fail(created, '', { work: 'withdraw' });
      const isOrdered = attempt.references.orderId !== '';
      return { attempt: { ...created, phase: 'waiting' }, status: isOrdered ? undefined : 'pending' };
    }
    case 'paid':
      return takeMoney(withReferences(attempt, event.references));
    case 'refused':
      return fail(attempt, event.failure);
    case 'answerLost':
      return loseAnswer(attempt, event.failure);
    case 'cutOff':
      return attempt.isLeft ? fail(attempt, '') : { attempt: { ...attempt, phase: 'offline' } };
    case 'restarted':
      return loseAnswer(attempt, '');
  }
}

/** Nobody can pay it any more, whatever the gateway says. */
const hasExpired = ({ startedAt }: GatewayAttempt, now: number) => now - startedAt >= LIFETIME_MS;

/** Other terminals know of a payment that staff have claimed, and one may have tried to refund it. */
const unpaidStatusOf = ({ isClaimed }: GatewayAttempt) => (isClaimed ? NOT_PAID : '');

function whileWaiting(attempt: GatewayAttempt, event: AttemptEvent): Step | undefined {
  switch (event.type) {
    // The gateway had told the back end first, and so another terminal.
    case 'completed':
      return { attempt: { ...attempt, phase: 'completed', paidBillId: event.paidBillId } };
    case 'paid':
      return takeMoney(withReferences(attempt, event.references));
    case 'staffSaid':
      return event.isPaid ? takeMoney({ ...attempt, isClaimed: true }) : undefined;
    case 'refused':
      return fail(attempt, event.failure, { status: unpaidStatusOf(attempt) });
    case 'redirected':
      if (event.status === 'SUCCESS') return takeMoney(attempt);
      if (['FAILED', 'CANCELLED'].includes(event.status)) return fail(attempt, event.status, { status: NOT_PAID });
      // The page has gone, but it did not say that the payment has.
      return { attempt: withReferences({ ...attempt, isLeft: true }, { address: '' }), status: 'Cancelled' };
    case 'cancelled':
    case 'billClosed':
      return { attempt, work: 'withdraw', status: '' };
    case 'stillOpen': {
      // A row bears one order id, so a later page has taken this one's place.
      const isReplaced = !event.isTraceable && GATEWAYS[attempt.gateway].answersOnRow;
      if (!attempt.isLeft || !(isReplaced || hasExpired(attempt, event.at))) return undefined;
      return event.isTraceable
        ? fail(attempt, '', { status: unpaidStatusOf(attempt) })
        : leaveUnproven(attempt, 'resultUnknown');
    }
  }
}

function whilePaid(attempt: GatewayAttempt, event: AttemptEvent): Step | undefined {
  switch (event.type) {
    case 'completed': {
      const completed = { ...attempt, phase: 'completed', paidBillId: event.paidBillId } as const;
      // After a failure it is staff who complete the bill, and they need not be told.
      return { attempt: completed, report: attempt.isLeft && !attempt.failure ? 'paidLate' : undefined };
    }
    case 'completionFailed':
      return {
        attempt: { ...attempt, failure: event.failure },
        report: attempt.isLeft ? 'notCompleted' : undefined,
        status: 'Success',
      };
    case 'restarted':
    case 'billClosed':
      return takeMoney(attempt);
  }
}

const endUnpaid = (attempt: GatewayAttempt) => fail(attempt, '', { status: NOT_PAID, report: 'neverPaid' });

const withdrawClaim = (attempt: GatewayAttempt): Step => ({
  attempt: { ...attempt, phase: 'waiting', isUnwanted: true },
  work: 'withdraw',
});

function whileClaimed(attempt: GatewayAttempt, event: AttemptEvent): Step | undefined {
  switch (event.type) {
    case 'paid':
      return { attempt: { ...attempt, phase: 'completed' } };
    case 'refused':
      return endUnpaid(attempt);
    case 'stillOpen':
      return hasExpired(attempt, event.at) ? endUnpaid(attempt) : undefined;
    // Whether there is money to give back remains to be seen.
    case 'refundAsked':
      return withdrawClaim({ ...attempt, sale: null, methodId: attempt.sale?.methodId });
    case 'billClosed':
      return withdrawClaim(attempt);
  }
}

const oweRefund = (attempt: GatewayAttempt, failure: string): Step => ({
  attempt: { ...attempt, phase: 'owed', failure },
  status: REFUND_STATUS.failed,
  report: 'refundFailed',
});

function whileRefunding(attempt: GatewayAttempt, event: AttemptEvent): Step | undefined {
  switch (event.type) {
    case 'refunded': {
      const report = attempt.sale ? 'refundedLate' : undefined;
      return { attempt: { ...attempt, phase: 'refunded' }, status: event.status || REFUND_STATUS.done, report };
    }
    case 'refundFailed':
      return oweRefund(attempt, event.failure);
    // It may have gone through, so it is not sent again by itself.
    case 'restarted':
      return oweRefund(attempt, '');
  }
}

function whileUnsure(attempt: GatewayAttempt, event: AttemptEvent): Step | undefined {
  switch (event.type) {
    case 'staffSaid':
      return event.isPaid ? takeMoney(attempt) : leaveUnproven(attempt);
    case 'answerLost':
      return { attempt: { ...attempt, failure: event.failure } };
    case 'billClosed':
      return leaveUnproven(attempt, 'resultUnknown');
    default:
      return hearLate(attempt, event);
  }
}

/** The card terminal may still answer. */
function hearLate(attempt: GatewayAttempt, event: AttemptEvent): Step | undefined {
  if (event.type === 'paid') return takeMoney(withReferences(attempt, event.references));
  return event.type === 'refused' ? fail(attempt, event.failure) : undefined;
}

function whileUnsettled(attempt: GatewayAttempt, event: AttemptEvent): Step | undefined {
  if (event.type !== 'refundAsked') return hearLate(attempt, event);
  return { attempt: { ...attempt, phase: 'refunding', isUnwanted: true }, work: 'refund' };
}

const BY_PHASE: Record<LivePhase, (attempt: GatewayAttempt, event: AttemptEvent) => Step | undefined> = {
  offline(attempt, { type }) {
    if (attempt.isLeft) return fail(attempt, '');
    return type === 'online' ? { attempt: { ...attempt, phase: 'creating' }, work: 'create' } : undefined;
  },
  creating: whileCreating,
  waiting: whileWaiting,
  unsure: whileUnsure,
  paid: whilePaid,
  claimed: whileClaimed,
  refunding: whileRefunding,
  unproven: whileUnsettled,
  owed: whileUnsettled,
};

/** Who looks at the attempt and whether its bill wants it: these change alike in every phase. */
function withCircumstances(attempt: GatewayAttempt, event: AttemptEvent): GatewayAttempt {
  switch (event.type) {
    case 'cancelled':
    case 'restarted':
      return { ...attempt, isLeft: true };
    case 'billClosed':
      return { ...attempt, isLeft: true, isUnwanted: true };
    case 'resumed': {
      // Staff had given up on the card terminal, so it may hang.
      const isLate = attempt.isLeft && attempt.phase === 'creating' && isAtCardTerminal(attempt);
      return { ...attempt, isLeft: false, sale: event.sale, phase: isLate ? 'unsure' : attempt.phase };
    }
    default:
      return attempt;
  }
}

/** What goes on after staff's word has closed a bill. */
export const claimOn = (paidBillId: string, attempt: GatewayAttempt): GatewayAttempt => ({
  ...attempt,
  id: `claim ${attempt.id}`,
  billId: paidBillId,
  phase: 'claimed',
  isLeft: true,
});

/** What an event makes of an attempt. One that does not fit the phase changes nothing, so there is one result. */
export function advance(before: GatewayAttempt, event: AttemptEvent): Step {
  if (isOver(before) || (before.isUnwanted && event.type === 'billClosed')) return { attempt: before };
  const attempt = withCircumstances(before, event);
  return BY_PHASE[attempt.phase as LivePhase](attempt, event) ?? { attempt };
}

/** Shorter than the life of any code. */
const CODE_RESUMABLE_MS = 90_000;
/** A page that has ended mostly sends the guest back by itself, whatever its age. */
const PAGE_RESUMABLE_MS = 600_000;

/**
 * The attempt to show again instead of charging anew: one that a screen or a card terminal is still busy with, or a
 * page or young code of the same gateway and amount.
 */
export function attemptToResume(attempts: readonly GatewayAttempt[], wanted: GatewayAttempt) {
  const limit = GATEWAYS[wanted.gateway].kind === 'page' ? PAGE_RESUMABLE_MS : CODE_RESUMABLE_MS;
  const isYoung = ({ phase, startedAt, references }: GatewayAttempt) =>
    phase === 'waiting' && references.address !== '' && wanted.startedAt - startedAt < limit;
  const open = attempts.filter((attempt) => !attempt.isUnwanted && !isUnsettled(attempt));
  return (
    open.find((attempt) => !attempt.isLeft || isAtCardTerminal(attempt)) ??
    open.find((attempt) => isYoung(attempt) && isSameCharge(attempt, wanted))
  );
}

export const isSameCharge = (a: GatewayAttempt, b: GatewayAttempt) => a.gateway === b.gateway && a.amount === b.amount;
