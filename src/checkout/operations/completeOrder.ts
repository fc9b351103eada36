import type { TransactionV2 } from '@/core/database';
import type { Terminal } from '@/core/terminal';
import { chargeFor } from '@/gateways/operations/gatewayPayment';
import { memberOnBillOf } from '@/members/operations/membershipOnComplete';
import { type CheckedCompletion, checkCompletion } from '@/sales/operations/checkout';
import { completeTransaction } from '@/sales/operations/completion';
import { readMemberAgain } from '@/sync/operations/members/memberPull';
import { isTillLocked } from '@/till/operations/openSession';
import { awaitsGateway } from '../rules/paymentEntry';
import { currentMemberShares } from './memberShares';
import { areEnteredForTotal, readPayments, reenterChargedSale } from './payments';

/** One stay at the checkout, as far as paying needs it. */
export interface Visit {
  /** In a split, the main bill. */
  readonly billId: string;
  /** False once staff have left the screen. */
  isInFront(): boolean;
  /** False when a voucher was refused, which it has announced. */
  checkVouchers(): Promise<boolean>;
}

export type OrderRefusal =
  | 'tillClosed'
  | 'notPaid'
  | 'gatewayNotCharged'
  | 'totalChanged'
  | 'testBillAtGateway'
  | 'notEnoughCredit'
  | 'balanceChanged';

/** Nothing has changed after any of these. */
export type Unfinished =
  | { type: 'refused'; reason: OrderRefusal }
  /** Needs no word: staff have left, or have been told already. */
  | { type: 'stopped' }
  /** For `wordRefusal`. */
  | { type: 'failed'; error: unknown };

const refused = (reason: OrderRefusal): Unfinished => ({ type: 'refused', reason });
const STOPPED: Unfinished = { type: 'stopped' };

/** Who takes the money: staff have it in hand, or a gateway is to charge the guest. */
type Way = 'atCounter' | 'throughGateway';

/** What stands in the way at this moment. Asked before the waits, and again after them. */
function obstacleTo(terminal: Terminal, visit: Visit, way: Way): Unfinished | undefined {
  const { db, store } = terminal;
  const { openTrans, priceSummary } = store.getState();
  if (!visit.isInFront() || openTrans.transactionId !== visit.billId) return STOPPED;
  // The guest's money is taken: nothing may keep it from the bill.
  if (chargeFor(db, visit.billId)) return undefined;
  if (isTillLocked(terminal)) return refused('tillClosed');
  if (currentMemberShares(terminal).isCreditShort) return refused('notEnoughCredit');
  if (!priceSummary.isPaid) return refused('notPaid');
  if (!areEnteredForTotal(terminal)) return refused('totalChanged');
  if (way === 'atCounter')
    return awaitsGateway(readPayments(terminal), false) ? refused('gatewayNotCharged') : undefined;
  return db.get('TransactionV2', visit.billId)?.isTest ? refused('testBillAtGateway') : undefined;
}

/** Another terminal may have spent the same balance. False when points or cashback no longer pay what was shown. */
async function checkMember(terminal: Terminal): Promise<boolean> {
  const shown = terminal.store.getState().membership;
  const member = memberOnBillOf(terminal);
  if (!member || !(shown.creditSelected || shown.cashbackSelected || shown.pointsUsed > 0)) return true;
  await readMemberAgain(terminal, member.id, member.cashbackId);
  const { pointsUsed, cashbackDiscountCents } = currentMemberShares(terminal);
  return pointsUsed === shown.pointsUsed && cashbackDiscountCents === shown.cashbackDiscountCents;
}

/** All checks and waits, and after the last of them the frozen figures. Changes nothing. */
async function checkOrder(terminal: Terminal, visit: Visit, way: Way, lastWait?: () => Promise<void>) {
  const shown = terminal.store.getState().priceSummary;
  const isCharged = chargeFor(terminal.db, visit.billId) !== undefined;
  const early = obstacleTo(terminal, visit, way);
  if (early) return early;
  if (!isCharged) {
    const [vouchersHold, memberHolds] = await Promise.all([visit.checkVouchers(), checkMember(terminal)]);
    if (!vouchersHold || !visit.isInFront()) return STOPPED;
    if (!memberHolds) return refused('balanceChanged');
  }
  await lastWait?.();
  const late = obstacleTo(terminal, visit, way);
  return late ?? { type: 'checked' as const, checked: checkCompletion(terminal, visit.billId, shown) };
}

function failure(error: unknown): Unfinished {
  console.error('The order was not completed:', error);
  return { type: 'failed', error };
}

/** Pays the open bill, or in split mode the chosen part. `beforeWrite` lets a screen show that the checks are over. */
export async function completeOrder(
  terminal: Terminal,
  visit: Visit,
  beforeWrite?: () => Promise<void>,
): Promise<{ type: 'completed'; bill: TransactionV2 } | Unfinished> {
  try {
    const outcome = await checkOrder(terminal, visit, 'atCounter', beforeWrite);
    return outcome.type === 'checked'
      ? { type: 'completed', bill: completeTransaction(terminal, outcome.checked) }
      : outcome;
  } catch (error) {
    return failure(error);
  }
}

/** Settles a sale that a gateway has charged, from its frozen inputs. Where that fails, staff go on from those. */
export function completeCharged(terminal: Terminal, checked: CheckedCompletion) {
  try {
    return { type: 'completed' as const, bill: completeTransaction(terminal, checked) };
  } catch (error) {
    reenterChargedSale(terminal, checked.terms);
    return { type: 'failed' as const, error };
  }
}

/** The completion's checks, before a gateway is asked: once it has charged, it is too late to refuse. */
export function checkBeforeGateway(terminal: Terminal, visit: Visit) {
  return checkOrder(terminal, visit, 'throughGateway').catch(failure);
}
