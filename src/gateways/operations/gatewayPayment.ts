import { type DatabaseReader, type Live, newRecordId } from '@/core/database';
import { RESET_PAID_RECORDS, SET_FUNCID, SET_PAYMENT_GATEWAY } from '@/core/store';
import type { Terminal } from '@/core/terminal';
import { waitAtMost } from '@/core/timers';
import { METHOD_KIND } from '@/payments/rules/paymentMethods';
import { requireBill, sellingCurrency } from '@/sales/operations/bills';
import type { CheckedCompletion } from '@/sales/operations/checkout';
import { awaitsSettlement } from '@/sales/rules/billStatus';
import { attemptToResume, type GatewayAttempt, isSameCharge } from '../rules/attempt';
import { attemptsOn, type Charge, chargeOf, sharedChargeOn } from '../rules/billFields';
import { GATEWAYS, gatewayOfTitle, NO_REFERENCES, redirectStatusOf } from '../rules/gateways';
import { type AttemptKey, attemptsOf, belongsToPart, findAttempt, followAttempt, storeStep, tell } from './attempts';
import { newGatewayOrderRef } from './clients/yeahPay';
import { poll } from './work';

const LAST_QUESTION_MS = 5000;

export type GatewayRefusal = 'testBill' | 'unknownGateway' | 'alreadyCharged';
type GatewayStart = { attempt: Live<GatewayAttempt> } | { refusal: GatewayRefusal };

/** The entered payment that a gateway is to take. */
function gatewayRecordOf(db: DatabaseReader, { terms }: CheckedCompletion) {
  for (const { quarnSubFuncId: methodId, paidAmountInputted: amount } of terms.paidAmountRecords) {
    const method = db.get('PaymentMethodV2', methodId);
    const gateway = method?.quarnFuncId === METHOD_KIND.gateway && gatewayOfTitle(method.titleName);
    if (gateway) return { gateway, methodId, amount };
  }
  return undefined;
}

/** Money that a gateway holds for the bill, whose completion has failed or is still to come. */
export function chargedAttemptOf(db: DatabaseReader, billId: string): GatewayAttempt | undefined {
  return attemptsOf(db, billId).find(({ phase }) => phase === 'paid');
}

/** The same, wherever it was taken. */
export function chargeFor(db: DatabaseReader, billId: string): Charge | undefined {
  const bill = db.get('TransactionV2', billId);
  const own = attemptsOn(bill).map(chargeOf).find(Boolean);
  const shared = bill && !own && sharedChargeOn(bill);
  return shared && !belongsToPart(db, bill) ? shared : own;
}

/**
 * Charges the gateway payment among the checked ones; the worker does the rest, completion included. Calling it again
 * gives the same attempt.
 */
export function startGatewayPayment(terminal: Terminal, checked: CheckedCompletion): GatewayStart {
  const { db } = terminal;
  const { billId } = checked;
  if (requireBill(db, billId).isTest) return { refusal: 'testBill' };
  if (chargeFor(db, billId)) return { refusal: 'alreadyCharged' };
  const record = gatewayRecordOf(db, checked);
  if (!record) return { refusal: 'unknownGateway' };

  const { gateway, methodId, amount } = record;
  const isOnline = terminal.backend.isAppOnline();
  // A card terminal's answer can be lost after it has charged, so its reference is stored beforehand.
  const transId = GATEWAYS[gateway].kind === 'terminal' ? newGatewayOrderRef(terminal.now()) : '';
  const wanted: GatewayAttempt = {
    id: newRecordId(),
    billId,
    gateway,
    amount,
    currency: sellingCurrency(terminal.store.getState()),
    startedAt: terminal.now().getTime(),
    references: { ...NO_REFERENCES, transId },
    phase: isOnline ? 'creating' : 'offline',
    sale: { methodId, checked },
    isLeft: false,
    isUnwanted: false,
  };
  const open = attemptToResume(attemptsOf(db, billId), wanted);
  if (open) tell(terminal, open, { type: 'resumed', sale: isSameCharge(open, wanted) ? wanted.sale : open.sale });
  else storeStep(terminal, { attempt: wanted, work: isOnline ? 'create' : undefined });
  return { attempt: followAttempt(terminal, (open && findAttempt(db, open)) ?? wanted) };
}

/** After a failure or cancel. Bill discount and split selection stay, and what was entered for a bill closed elsewhere. */
export function dropEnteredPayments({ db, store }: Terminal, billId: string): void {
  const { openTrans, priceSummary } = store.getState();
  const bill = db.get('TransactionV2', billId);
  if (openTrans.transactionId !== billId || !bill || !awaitsSettlement(bill, priceSummary.grandTotal)) return;
  store.dispatch(RESET_PAID_RECORDS());
  store.dispatch(SET_FUNCID({ funcId: 0 }));
  store.dispatch(SET_PAYMENT_GATEWAY({ paymentGateway: '' }));
}

/** No screen shows the attempt any more. It lives on until its gateway has ended it. */
export function leaveGatewayPayment(terminal: Terminal, attempt: GatewayAttempt): void {
  if (!attempt.isLeft) tell(terminal, attempt, { type: 'cancelled' });
}

/** Asks the gateway before staff decide. What it says shows in the attempt; one that is slow keeps nobody waiting. */
export async function askOnceMore(terminal: Terminal, attempt: AttemptKey): Promise<void> {
  await waitAtMost(LAST_QUESTION_MS, poll(terminal, attempt));
}

/** Unless the guest has paid, the attempt is left to end by itself. */
export async function cancelGatewayPayment(
  terminal: Terminal,
  attempt: Live<GatewayAttempt>,
): Promise<'paid' | 'left'> {
  await askOnceMore(terminal, attempt.current());
  if (['paid', 'completed'].includes(attempt.current().phase)) return 'paid';
  leaveGatewayPayment(terminal, attempt.current());
  return 'left';
}

/** Staff's word, under a code or after a card terminal's lost answer. */
export function completeGatewayPayment(terminal: Terminal, attempt: AttemptKey, isPaid = true): void {
  tell(terminal, attempt, { type: 'staffSaid', isPaid });
}

/** Sends a refund, for the first time or again: one that another terminal sent is unknown here. */
export function sendRefund(terminal: Terminal, refund: GatewayAttempt): void {
  const currency = refund.currency || sellingCurrency(terminal.store.getState());
  if (findAttempt(terminal.db, refund)) tell(terminal, refund, { type: 'refundAsked' });
  else storeStep(terminal, { attempt: { ...refund, currency, phase: 'refunding' }, work: 'refund' });
}

/** For every navigation of the hosted page. */
export function handleCheckoutRedirect(terminal: Terminal, attempt: AttemptKey, address: string): void {
  const status = redirectStatusOf(address, terminal.config.REVENUE_MONSTER_REDIRECT_LANDING);
  if (status !== undefined) tell(terminal, attempt, { type: 'redirected', status });
}
