import { billsListing, type TransactionV2, transItemsOf, useDatabase, useQuery, useRecord } from '@/core/database';
import { showNotice } from '@/core/notices';
import { useAppSelector } from '@/core/store';
import { type Terminal, useTerminal } from '@/core/terminal';
import { useOperations } from '@/core/useOperations';
import type { PaymentMethod } from '@/payments/rules/paymentMethods';
import { i18n } from '@/resources/texts';
import type { Seller } from '@/sales/operations/bills';
import { mainBillOf } from '@/sales/operations/paidParts';
import { useActiveOperator } from '@/session/hooks/useActiveOperator';
import { remindStaff } from '@/sync/operations/activity/staffWarnings';
import { owedPaymentNotesIn } from '@/sync/rules/paymentNotes';
import { useTillLock } from '@/till/hooks/useTillLock';
import {
  confirmReturn,
  correctPayment,
  paymentsToReturn,
  refundBill,
  refundOnline,
  refundPlanOf,
  settleSurplus,
  surplusToSettle,
} from '../operations/paidBills';
import type { Counter } from '../rules/billActions';
import { carryOut } from './refusals';

/** A refund gives back the payment that the bill shows. Another terminal's may have been given back by hand, or not. */
function showRefunded(terminal: Seller, billId: string): void {
  const title = i18n.t('notifier.refunded');
  const readOwed = () => owedPaymentNotesIn(terminal.db.get('TransactionV2', billId)?.transactionRemark ?? '');
  const description = [...readOwed(), i18n.t('notifier.secondPaymentNotRefunded')].join('. ');
  const isDone = () => readOwed().length === 0;
  if (isDone()) showNotice({ title, alertType: 'warn' });
  else remindStaff(terminal, { title, description, isDone });
}

const OPERATIONS = {
  refundBill(terminal: Seller, billId: string, reason: string) {
    const isDone = carryOut(() => refundBill(terminal, billId, reason));
    if (isDone) showRefunded(terminal, billId);
    return isDone;
  },
  refundOnline: (terminal: Terminal, billId: string, refundId: string) =>
    carryOut(() => refundOnline(terminal, billId, refundId)),
  confirmReturn: (terminal: Seller, billId: string) => carryOut(() => confirmReturn(terminal, billId)),
  settleSurplus: (terminal: Seller, billId: string, wasServed: boolean) =>
    carryOut(() => settleSurplus(terminal, billId, wasServed)),
  correctPayment(terminal: Seller, billId: string, method: PaymentMethod) {
    const isDone = carryOut(() => correctPayment(terminal, billId, method));
    if (isDone) showNotice({ title: i18n.t('transaction.paymentUpdated') + method.titleName, alertType: 'success' });
    return isDone;
  },
};

/** Each tells staff how it went, and says whether it was done. */
export function usePaidBillActions() {
  return useOperations(OPERATIONS);
}

export function useCounter(): Counter {
  const { locked, enabled, context } = useTillLock();
  return {
    operator: useActiveOperator().effectiveOperator,
    outletId: useAppSelector((state) => state.generalSetting.selectedOutlet_id),
    posId: context.posId,
    hasTill: enabled,
    isTillLocked: locked,
  };
}

export function useRefundPlan(bill: TransactionV2) {
  return refundPlanOf(useTerminal(), bill);
}

/** What this till may have to give back for a bill: a second payment, and what was paid beyond the order. */
export function useMoneyOwed(bill: TransactionV2) {
  const terminal = useTerminal();
  return { payments: paymentsToReturn(terminal, bill), surplus: surplusToSettle(terminal, bill) };
}

/** Whether staff of this till are still to settle any of that. */
export function useOwesMoney(billId: string): boolean {
  const terminal = useTerminal();
  const bill = useRecord('TransactionV2', billId);
  return !!bill && paymentsToReturn(terminal, bill).length + surplusToSettle(terminal, bill).length > 0;
}

export function useBillLines(billId: string) {
  return useQuery((db) => transItemsOf(db, billId).sort('status').sort('salesCategoryId'));
}

/** The bill that this one was split from, also when it arrives later than its part. */
export function useMainBill(partId: string) {
  const db = useDatabase();
  const [listing] = useQuery(() => billsListing(db, partId).select([]));
  const mainId = (listing ?? mainBillOf(db, partId))?.id;
  return useRecord('TransactionV2', mainId, ['_id', 'receiptNo', 'status', 'tableName', 'isAutoTable']);
}
