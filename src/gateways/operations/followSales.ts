import type { TransactionV2, Write } from '@/core/database';
import type { Terminal } from '@/core/terminal';
import { onAnnouncing } from '@/sales/operations/announcements';
import { requireBill, updateBill } from '@/sales/operations/bills';
import { OF_GATEWAY, pick } from '@/sync/rules/billMerge';
import { readTillContext } from '@/till/operations/openSession';
import { cashTestOf, tillLinesForTransaction } from '@/till/operations/tillEntries';
import { claimOn, type GatewayAttempt, tellsOfRefund } from '../rules/attempt';
import {
  attemptsOn,
  type GatewayPayment,
  gatewayFields,
  gatewayPaymentOf,
  isNamedOn,
  isPaidWith,
  NO_GATEWAY_FIELDS,
  refundOf,
} from '../rules/billFields';
import { leadingReference } from '../rules/gateways';
import { attemptsOf, belongsToPart, storeStep, tell } from './attempts';
import { chargeFor, sendRefund } from './gatewayPayment';

/** For a part that was paid without a charge of this terminal's. */
function bookPart(tx: Write, bill: TransactionV2, part: TransactionV2): void {
  const charge = chargeFor(tx, bill.id);
  if (charge && isPaidWith(part, { sale: charge, amount: charge.amount }))
    updateBill(tx, part.id, pick(bill, OF_GATEWAY));
  // Money that still comes goes back, so no other terminal may take it for the rest.
  else if (bill.gatewayAttempt) updateBill(tx, bill.id, { paymentGatewayRawResponse: '' });
}

/** `paid` is the bill itself or a part of it. The attempt that paid it ends, and all others are too late. */
function bookPayment(terminal: Terminal, tx: Write, billId: string, paid: TransactionV2): void {
  const bill = requireBill(tx, billId);
  const attempts = attemptsOn(bill);
  const used = attempts.find(
    (attempt) => (attempt.phase === 'paid' || isNamedOn(paid, attempt)) && isPaidWith(paid, attempt),
  );
  for (const attempt of attempts)
    tell(terminal, attempt, attempt === used ? { type: 'completed', paidBillId: paid.id } : { type: 'billClosed' });
  const isPart = paid.id !== billId;
  if (isPart && !used) bookPart(tx, bill, paid);
  if (!used) return;
  if (isPart) updateBill(tx, billId, NO_GATEWAY_FIELDS);
  // From the attempt: a pull may have overwritten the bill's fields meanwhile.
  updateBill(tx, paid.id, gatewayFields(used, 'Success'));
  if (used.isClaimed) storeStep(terminal, { attempt: claimOn(paid.id, used) });
}

/** The till pays such a bill back in cash, so the gateway must not pay it a second time. */
function wasCorrectedToCash(terminal: Terminal, bill: TransactionV2): boolean {
  const lines = tillLinesForTransaction(terminal.db, bill, readTillContext(terminal).settings);
  return lines.length === 1 && lines[0]?.check === 'count';
}

/** What a gateway gives back by itself when the paid bill is refunded. */
export function onlineRefundOf(terminal: Terminal, bill: TransactionV2): GatewayPayment | undefined {
  const { db } = terminal;
  const payment = gatewayPaymentOf(bill, cashTestOf(db));
  // On a paid bill, what has gone back already was money that came too late.
  if (!payment || tellsOfRefund(bill.paymentGatewayTransStatus)) return undefined;
  const { gateway, references, isNamed } = payment;
  if (!isNamed && (wasCorrectedToCash(terminal, bill) || belongsToPart(db, bill))) return undefined;
  // Late money that is still to go back, or on its way, was never this bill's.
  const { name } = leadingReference(gateway);
  const isOther = (attempt: GatewayAttempt) =>
    attempt.phase !== 'claimed' && attempt.references[name] === references[name];
  return attemptsOf(db, bill.id).some(isOther) ? undefined : payment;
}

function giveBack(terminal: Terminal, bill: TransactionV2): void {
  const payment = onlineRefundOf(terminal, bill);
  if (!payment) return;
  const claimed = attemptsOf(terminal.db, bill.id).find(({ phase }) => phase === 'claimed');
  if (claimed) tell(terminal, claimed, { type: 'refundAsked' });
  else sendRefund(terminal, refundOf(bill, payment));
}

/** Inside the sales engine's own writes, so that no stop can come between a sale or refund and its gateway's side. */
export function followSales(terminal: Terminal): () => void {
  return onAnnouncing(terminal, (tx, heard) => {
    if (heard.type === 'billSettled') bookPayment(terminal, tx, heard.bill.id, heard.bill);
    if (heard.type === 'billChanged' && heard.change === 'paidParts') {
      const partId = heard.bill.paidSplitTransIds.find((id) => !heard.before.paidSplitTransIds.includes(id));
      if (partId) bookPayment(terminal, tx, heard.bill.id, requireBill(tx, partId));
    }
    if ((heard.type === 'billRefunded' || heard.type === 'billVoided') && heard.before.status === 'Paid')
      giveBack(terminal, heard.bill);
  });
}
