/*
 * Carries a payment attempt through its dealings with the outside: asking the gateway to create,
 * withdraw or refund it, asking how it stands, and completing its bill. The routines call the
 * client listed for the gateway in CLIENTS and turn what comes back, errors included, into events
 * for `tell`. Results of creating and refunding go through tellUntilStored, whereas an inquiry is
 * told once, because a later poll can ask again. Two stores are kept per terminal: the latest poll
 * of each attempt, and the time of the last network change, which helps decide whether a bill is
 * pulled before it is completed.
 */
import { OfflineGuardError, SupabaseRequestError } from '@/core/backend';
import { formatErrorMessage } from '@/core/errors';
import { perTerminal, type Terminal } from '@/core/terminal';
import { sleep, waitAtMost } from '@/core/timers';
import { i18n, type TextKey } from '@/resources/texts';
import { completeTransaction } from '@/sales/operations/completion';
import { awaitsSettlement } from '@/sales/rules/billStatus';
import { wordRefusal } from '@/sales/rules/wordRefusal';
import { syncTransactionsSupa_byId } from '@/sync/operations/bills/billPull';
import { ANSWER_LIMIT_MS } from '@/sync/operations/foundations/askInTime';
import {
  type AttemptEvent,
  claimOn,
  type GatewayAttempt,
  isInquired,
  REFUND_STATUS,
  tellsOfMoney,
} from '../rules/attempt';
import { attemptsOn, isNamedOn, isPaidWith } from '../rules/billFields';
import { GATEWAYS, gatewayOfType, leadingReference, type References } from '../rules/gateways';
import { type AttemptKey, attemptsOf, findAttempt, partsPaidWith, storeStep, tell } from './attempts';
import { CLIENTS } from './clients';
import { LostAnswerError } from './clients/requests';
import { handTransIdToPart, uploadOrderId } from './clients/revenueMonster';

const LATE_MONEY_REASON = 'Paid after the bill was closed';
const STORE_AGAIN_MS = 3000;

const logFailure = (what: string) => (error: unknown) => console.warn(what, formatErrorMessage(error));

/** For a result that nobody can be asked for again: a write that the disk refuses must not lose it. */
async function tellUntilStored(terminal: Terminal, key: AttemptKey, event: AttemptEvent): Promise<void> {
  // The tries have no limit, so a caller stays here until the event is stored.
  for (let tries = 1; ; tries++) {
    try {
      return tell(terminal, key, event);
    } catch (error) {
      // One log line is enough: at a try every 3000 ms, a minute of refusals would add about
      // twenty.
      if (tries === 1) console.error('Error update transaction :', formatErrorMessage(error));
      await sleep(STORE_AGAIN_MS);
    }
  }
}

/**
 * A missing bill gives false, and a part that is not stored or has no known gateway is skipped.
 */
function hasPartWithoutTransId({ db }: Terminal, billId: string): boolean {
  return (db.get('TransactionV2', billId)?.paidSplitTransIds ?? []).some((id) => {
    const part = db.get('TransactionV2', id);
    const gateway = part && gatewayOfType(part.paymentGatewayType);
    return gateway && GATEWAYS[gateway].answersOnRow && !part.paymentGatewayTransId;
  });
}

/** The page's address is held back: until this has succeeded, nobody can pay. */
async function prepareRow(terminal: Terminal, key: AttemptKey, references: Partial<References>): Promise<void> {
  // The list is taken once, before the new order id is stored, so both rounds ask about the same
  // attempts.
  const onRow = attemptsOf(terminal.db, key.billId).filter(({ gateway }) => GATEWAYS[gateway].answersOnRow);
  const askAboutEarlier = () => Promise.all(onRow.map((earlier) => poll(terminal, earlier)));
  // This has to finish before the upload below: the row bears one order id, and the new one
  // displaces that of an earlier page.
  await askAboutEarlier();
  // The real address arrives with the `created` event, which create tells only after this function
  // has returned. If the upload throws, that event is replaced by a failure and the address is
  // never stored.
  tell(terminal, key, { type: 'ordered', references: { ...references, address: '' } });
  // Read again, because the guest may have left during the polls. The row then keeps its order id,
  // and `created` makes the left attempt fail and be withdrawn.
  const attempt = terminal.db.isOpen ? findAttempt(terminal.db, key) : undefined;
  if (!attempt || attempt.isLeft) return;
  await uploadOrderId(terminal, attempt);
  // The row has forgotten them, and staff are told so while the guest is still there.
  void askAboutEarlier();
}

const isUnanswered = (error: unknown) =>
  error instanceof LostAnswerError ||
  (error instanceof SupabaseRequestError && ['network', 'timeout'].includes(error.reason));

/** As staff read it. What the network said is for the log. */
function wordFailure(error: unknown, unanswered: TextKey): string {
  if (error instanceof OfflineGuardError) return i18n.t('network.noInternet');
  if (!isUnanswered(error)) return formatErrorMessage(error);
  console.error('A gateway did not answer:', formatErrorMessage(error));
  return i18n.t(unanswered);
}

/**
 * An error that is an answer ends the attempt as refused. Without an answer, it depends on whether
 * the guest could have paid.
 */
async function failureOf({ backend }: Terminal, { gateway }: GatewayAttempt, error: unknown): Promise<AttemptEvent> {
  if (error instanceof OfflineGuardError) return { type: 'cutOff' };
  const failure = wordFailure(error, 'gateway.noAnswer');
  if (!isUnanswered(error)) return { type: 'refused', failure };
  const mayBePaid = GATEWAYS[gateway].kind === 'terminal';
  // A card terminal may have taken the money, so its answer counts as lost without a look at the
  // network. For a code or page, a working network also means a lost answer, which fails the
  // attempt, while a dead one gives `cutOff`, which lets it begin again later.
  return mayBePaid || (await backend.checkNetwork()) ? { type: 'answerLost', failure } : { type: 'cutOff' };
}

export async function create(terminal: Terminal, attempt: GatewayAttempt): Promise<void> {
  const { answersOnRow } = GATEWAYS[attempt.gateway];
  let event: AttemptEvent;
  try {
    // A failure here is only logged, so it does not stop the new payment.
    if (!answersOnRow && hasPartWithoutTransId(terminal, attempt.billId))
      await handTransIdToPart(terminal, attempt.billId).catch(logFailure("A part's transaction id was not read:"));
    event = await CLIENTS[attempt.gateway].create(terminal, attempt);
    if (answersOnRow && event.type === 'created') await prepareRow(terminal, attempt, event.references);
  } catch (error) {
    event = await failureOf(terminal, attempt, error);
  }
  await tellUntilStored(terminal, attempt, event);
}

async function inquire(terminal: Terminal, key: AttemptKey): Promise<void> {
  const attempt = terminal.db.isOpen ? findAttempt(terminal.db, key) : undefined;
  if (!attempt || !isInquired(attempt) || !terminal.backend.isAppOnline()) return;
  const outcome = await CLIENTS[attempt.gateway].inquire?.(terminal, attempt);
  // The time is taken after the answer, and the attempt's age is measured against it to see
  // whether it has expired.
  if (outcome)
    tell(terminal, key, outcome.type === 'stillOpen' ? { ...outcome, at: terminal.now().getTime() } : outcome);
}

const pollsOf = perTerminal(() => new Map<string, { done: Promise<void>; hasBegun: boolean }>());

/** Asks how the payment stands. Polls never overlap, and the answer is never older than this call. Never fails. */
export function poll(terminal: Terminal, key: AttemptKey): Promise<void> {
  const polls = pollsOf(terminal);
  const last = polls.get(key.id);
  // A poll that is queued but has not begun will ask later than this call, so it can be shared. Of
  // three calls made while none is running, the first queues an inquiry and the others get its
  // promise; a call made once it has begun queues a second.
  if (last && !last.hasBegun) return last.done;
  const next = { hasBegun: false, done: Promise.resolve(last?.done) };
  next.done = next.done.then(async () => {
    next.hasBegun = true;
    // The error is caught here so that `done` never rejects, which would keep the poll chained
    // behind it from running.
    await inquire(terminal, key).catch(logFailure('Polling error:'));
    // A newer poll may have taken the entry. Deleting that one would let the next call start
    // beside it.
    if (polls.get(key.id) === next) polls.delete(key.id);
  });
  polls.set(key.id, next);
  return next.done;
}

export async function withdraw(terminal: Terminal, attempt: GatewayAttempt): Promise<void> {
  // A client without `withdraw` skips the whole chain. The poll follows even after a failure,
  // since the guest may have paid in the meantime.
  await CLIENTS[attempt.gateway]
    .withdraw?.(terminal, attempt)
    .catch(logFailure('A payment was not cancelled at its gateway:'));
  await poll(terminal, attempt);
}

/**
 * Tells the attempts of a bill that was paid otherwise, voided or merged, here or on another terminal. That one may have
 * used their money for the bill, or for a part of it that is still open.
 */
export function noticeClosedBill({ db }: Terminal, billId: string): void {
  const bill = db.get('TransactionV2', billId);
  if (!bill) return;
  for (const attempt of attemptsOn(bill)) {
    const { gateway, references } = attempt;
    const parts = partsPaidWith(db, bill, gateway, references[leadingReference(gateway).name]);
    const paid = [bill, ...parts].find((one) => isNamedOn(one, attempt) && isPaidWith(one, attempt));
    // Another terminal has tried to give back what the guest had yet to pay.
    const isTooLate = attempt.isClaimed && bill.paymentGatewayTransStatus === REFUND_STATUS.failed;
    // A claimed attempt whose bill says 'Refund failed' can go on to `billClosed`, which puts it
    // back to waiting as unwanted, so that money still to come is refunded.
    if (paid && !isTooLate) {
      tell({ db }, attempt, { type: 'completed', paidBillId: paid.id });
      // Staff have corrected its payment to this one, ahead of the gateway.
      const claim = claimOn(paid.id, { ...attempt, isClaimed: true, isUnwanted: false });
      // A status such as 'pending' or 'Failed' does not tell of money yet, so a claim with its own
      // id is stored, and polls can go on asking the gateway.
      if (!tellsOfMoney(paid.paymentGatewayTransStatus)) storeStep({ db }, { attempt: claim, status: 'Success' });
    } else if (!awaitsSettlement(bill, attempt.amount)) tell({ db }, attempt, { type: 'billClosed' });
  }
}

export const pullBill = (terminal: Terminal, billId: string) =>
  syncTransactionsSupa_byId(terminal, billId).catch(logFailure('A paid bill was not pulled:'));

/**
 * Zero lies before any real start time, so no attempt counts as out of touch until a change is
 * noted.
 */
const networkChangeOf = perTerminal(() => ({ at: 0 }));

/** The network has gone or returned. */
export function noteNetworkChange(terminal: Terminal): void {
  networkChangeOf(terminal).at = terminal.now().getTime();
}

/** While it was left or this terminal out of touch, another one could close the bill. */
async function lookAtBill(terminal: Terminal, { billId, isLeft, startedAt }: GatewayAttempt): Promise<void> {
  // An attempt begun at 12:00 was out of touch if the network changed at 12:05; one begun at 12:10
  // was not.
  const wasOutOfTouch = startedAt <= networkChangeOf(terminal).at;
  if (!terminal.backend.isAppOnline() || !(isLeft || wasOutOfTouch)) return;
  const pull = pullBill(terminal, billId);
  await (isLeft ? pull : waitAtMost(ANSWER_LIMIT_MS, pull));
}

export async function complete(terminal: Terminal, attempt: GatewayAttempt): Promise<void> {
  await lookAtBill(terminal, attempt);
  if (!terminal.db.isOpen) return;
  // This comes after the pull and before the attempt is read again: if the bill turns out to be
  // closed, the attempt leaves `paid` and the check below stops a second completion.
  noticeClosedBill(terminal, attempt.billId);
  const current = findAttempt(terminal.db, attempt);
  if (current?.phase !== 'paid' || !current.sale) return;
  try {
    completeTransaction(terminal, current.sale.checked);
  } catch (error) {
    // The attempt stays `paid` but now has a failure, which is how awaitsStaff recognises it.
    await tellUntilStored(terminal, attempt, { type: 'completionFailed', failure: wordRefusal(error, i18n.t) });
  }
}

export async function refund(terminal: Terminal, attempt: GatewayAttempt): Promise<void> {
  const remark = terminal.db.get('TransactionV2', attempt.billId)?.refundRemarks ?? '';
  // Every error, a missing answer included, becomes `refundFailed`. The attempt is then owed, and
  // only a new request sends the refund again.
  const event = await CLIENTS[attempt.gateway]
    .refund(terminal, attempt, attempt.sale ? LATE_MONEY_REASON : remark)
    .then(
      (status): AttemptEvent => ({ type: 'refunded', status }),
      (error): AttemptEvent => ({ type: 'refundFailed', failure: wordFailure(error, 'gateway.refundUnanswered') }),
    );
  await tellUntilStored(terminal, attempt, event);
}
