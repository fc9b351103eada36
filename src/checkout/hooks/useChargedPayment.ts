/*
 * Watches a bill for money that a gateway has taken and, while the panel has the focus, keeps that
 * payment entered, retries a booking that failed and tells staff what stands in its way. The
 * charge is looked up at each render, and the effects react to what changed. Without focus both
 * lookups give undefined, which ends the retry and runs the cleanup for a lost charge.
 */
import { useIsFocused } from '@react-navigation/core';
import { useEffect, useEffectEvent } from 'react';
import { useRecord } from '@/core/database';
import { formatMoney } from '@/core/money';
import { showNotice } from '@/core/notices';
import { useAppSelector } from '@/core/store';
import { useTerminal } from '@/core/terminal';
import { chargedAttemptOf, chargeFor } from '@/gateways/operations/gatewayPayment';
import { i18n } from '@/resources/texts';
import { SalesError } from '@/sales/rules/salesError';
import { wordRefusal } from '@/sales/rules/wordRefusal';
import { completeCharged } from '../operations/completeOrder';
import { dropLostCharge, keepChargedPayment } from '../operations/payments';
import type { CompletionState } from './useCompletion';

const wordCharge = (amount: number, text: 'chargedStands' | 'paidOnline') =>
  i18n.t(`gateway.${text}`, { amount: formatMoney(amount) });

/**
 * Money that a gateway has taken and its worker could not book: the panel tries again when it comes to the front, and
 * until the bill is paid that payment stays entered.
 */
export function useChargedPayment(billId: string, show: (state: CompletionState) => void): void {
  const terminal = useTerminal();
  const isInFront = useIsFocused();
  const { records, isSplit } = useAppSelector((state) => state.paymentPaidAmount);
  // Following the record renders the hook again when the bill changes, also from another terminal,
  // and the lookups below then read the charge afresh.
  const bill = useRecord('TransactionV2', billId);
  const charged = bill && isInFront ? chargedAttemptOf(terminal.db, bill.id) : undefined;
  const chargedAmount = bill && isInFront ? chargeFor(terminal.db, bill.id)?.amount : undefined;
  // There is no attempt here, and so no checked sale to complete with. Such a charge gets a notice
  // only.
  const isFromElsewhere = chargedAmount !== undefined && !charged;
  // A part is the split screen's to complete, and a whole bill the checkout's.
  const isStuck = charged?.failure !== undefined && charged.sale?.checked.terms.isSplit === isSplit;

  // As an effect event it sees the latest charge and callback without being a dependency, so a
  // fresh attempt object does not start another booking.
  const complete = useEffectEvent(() => {
    if (!charged?.sale) return;
    const outcome = completeCharged(terminal, charged.sale.checked);
    if (outcome.type === 'completed') return show({ phase: 'completed', bill: outcome.bill });
    const { error } = outcome;
    // False for any other kind of error, which then ends in the failed state, worded above the
    // amount paid.
    const reason = error instanceof SalesError && error.reason;
    const paid = wordCharge(charged.amount, reason === 'totalChanged' ? 'chargedStands' : 'paidOnline');
    if (reason === 'totalChanged') showNotice({ title: paid, alertType: 'warn' });
    // The split screen comes up under the finger.
    else if (reason === 'hasPaidParts')
      showNotice({ title: paid, description: i18n.t('gateway.partTaken'), alertType: 'warn', stopsTaps: true });
    else show({ phase: 'failed', message: `${wordRefusal(error, i18n.t)}\n${paid}` });
  });
  // One try each time isStuck turns true, and none while it stays so. Coming back to the front
  // counts as a new turn.
  useEffect(() => {
    if (isStuck) complete();
  }, [isStuck]);

  // The records are a dependency so that the charge is entered again after staff change or clear
  // the payments.
  useEffect(() => {
    if (chargedAmount !== undefined) keepChargedPayment(terminal);
  }, [terminal, chargedAmount, records]);

  // Does its work as cleanup alone: when the amount changes or vanishes, and when the panel goes
  // away.
  useEffect(
    () => (chargedAmount === undefined ? undefined : () => dropLostCharge(terminal)),
    [terminal, chargedAmount],
  );

  useEffect(() => {
    if (isFromElsewhere) showNotice({ title: wordCharge(chargedAmount, 'paidOnline'), alertType: 'warn' });
  }, [isFromElsewhere, chargedAmount]);
}
