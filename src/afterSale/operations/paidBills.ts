import type { DatabaseReader, PaymentV2, TransactionV2 } from '@/core/database';
import type { Terminal } from '@/core/terminal';
import { onlineRefundOf } from '@/gateways/operations/followSales';
import { sendRefund } from '@/gateways/operations/gatewayPayment';
import { missingPaymentOf, openRefundsOf } from '@/gateways/rules/billFields';
import { MEMBER_CREDIT_PAYMENT_METHOD_ID, type PaymentMethod } from '@/payments/rules/paymentMethods';
import { updateTransactionPayment, updateTransactionRemark } from '@/sales/operations/billCorrections';
import { updateTransactionStatus } from '@/sales/operations/billReversal';
import { requireBill, type Seller } from '@/sales/operations/bills';
import { readActiveOperator } from '@/session/operations/activeOperator';
import { paymentsOwedBy, surplusOwedBy, withPaymentsReturned, withSurplusSettled } from '@/sync/rules/paymentNotes';
import { isTillLocked, readTillContext } from '@/till/operations/openSession';
import {
  paymentMethodRefs,
  recordSurplusReturn,
  recordTillReturn,
  secondPaymentLines,
  withSurplusReturned,
} from '@/till/operations/tillEntries';
import { buildTillPaymentLines, linesToReturn, makeCheckModeResolver } from '@/till/rules/paymentLines';
import {
  type AfterSaleRefusal,
  type Counter,
  obstacleToCorrection,
  obstacleToOnlineRefund,
  obstacleToRefund,
  obstacleToReturn,
} from '../rules/billActions';

/** Looks again inside the write: a second press or another terminal may have come since the dialog opened. */
function changeUnless(
  terminal: Seller,
  billId: string,
  obstacleTo: (bill: TransactionV2, counter: Counter) => AfterSaleRefusal | undefined,
  change: () => void,
): AfterSaleRefusal | undefined {
  return terminal.db.write((tx) => {
    const { posId, enabled } = readTillContext(terminal);
    const counter = {
      operator: readActiveOperator(terminal).effectiveOperator,
      outletId: terminal.store.getState().generalSetting.selectedOutlet_id,
      posId,
      hasTill: enabled,
      isTillLocked: isTillLocked(terminal),
    };
    const refusal = obstacleTo(requireBill(tx, billId), counter);
    if (!refusal) change();
    return refusal;
  });
}

/** What a refund leaves to staff, method by method. Points, credit and cashback go back by themselves. */
export function moneyToHandOver(
  db: DatabaseReader,
  bill: Pick<TransactionV2, 'payments' | 'quarnSubFuncId' | 'changeAmt'>,
  except?: PaymentV2,
) {
  const isFromGuest = (methodId: number | undefined) =>
    methodId !== undefined && methodId !== MEMBER_CREDIT_PAYMENT_METHOD_ID;
  const payments = bill.payments.filter((one, index) => isFromGuest(bill.quarnSubFuncId[index]) && one !== except);
  const paid = payments.map(({ payMethodName, payAmt }) => ({ method: payMethodName, amount: payAmt }));
  return linesToReturn(buildTillPaymentLines(paid, bill.changeAmt, makeCheckModeResolver(paymentMethodRefs(db), {})));
}

/** How the money of a paid bill would go back: by hand, and by itself through the gateway that took it. */
export function refundPlanOf(terminal: Terminal, bill: TransactionV2) {
  const online = onlineRefundOf(terminal, bill);
  const paid = withSurplusReturned(bill);
  const byHand = { ...paid, changeAmt: paid.changeAmt - (online?.change ?? 0) };
  return { byHand: moneyToHandOver(terminal.db, byHand, online?.payment ?? missingPaymentOf(bill)), online };
}

/** Gives the reason when it is refused. All that goes back with the money follows `updateTransactionStatus`. */
export function refundBill(terminal: Seller, billId: string, reason: string): AfterSaleRefusal | undefined {
  return changeUnless(terminal, billId, obstacleToRefund, () =>
    updateTransactionStatus(terminal, billId, 'Refunded', reason),
  );
}

/** The payments that this till took for a bill after another terminal had been paid, as the bill's remark has them. */
export function paymentsToReturn(terminal: Seller, bill: TransactionV2): string[] {
  const { posId, enabled } = readTillContext(terminal);
  const owed = paymentsOwedBy(posId, bill.transactionRemark);
  return owed.length > 0 && enabled && secondPaymentLines(terminal, bill).length === 0 ? [] : owed;
}

/** Staff say that they have given them back. Gives the reason when it is refused. */
export function confirmReturn(terminal: Seller, billId: string): AfterSaleRefusal | undefined {
  return changeUnless(terminal, billId, obstacleToReturn, () => {
    const bill = requireBill(terminal.db, billId);
    if (paymentsToReturn(terminal, bill).length === 0) return;
    const { posId } = readTillContext(terminal);
    recordTillReturn(terminal, bill);
    updateTransactionRemark(terminal, billId, withPaymentsReturned(posId, bill.transactionRemark));
  });
}

/** The dishes that this till was paid for beyond the order, until staff have settled that with the guests. */
export const surplusToSettle = (terminal: Seller, bill: TransactionV2) =>
  surplusOwedBy(readTillContext(terminal).posId, bill);

/** Staff say that the dishes were served, or that they have given the money back. Gives the reason when it is refused. */
export function settleSurplus(terminal: Seller, billId: string, wasServed: boolean): AfterSaleRefusal | undefined {
  return changeUnless(terminal, billId, obstacleToReturn, () => {
    const bill = requireBill(terminal.db, billId);
    const surplus = surplusToSettle(terminal, bill);
    if (surplus.length === 0) return;
    if (!wasServed) recordSurplusReturn(terminal, bill, surplus);
    updateTransactionRemark(terminal, billId, withSurplusSettled(bill.transactionRemark, wasServed));
  });
}

/** Sends one of the bill's `openRefundsOf`. Gives the reason when it is refused. */
export function refundOnline(terminal: Terminal, billId: string, refundId: string): AfterSaleRefusal | undefined {
  return changeUnless(terminal, billId, obstacleToOnlineRefund, () => {
    const refund = openRefundsOf(requireBill(terminal.db, billId)).find(({ id }) => id === refundId);
    if (refund) sendRefund(terminal, refund);
  });
}

/** Gives the reason when it is refused. */
export function correctPayment(
  terminal: Seller,
  billId: string,
  method: Pick<PaymentMethod, 'titleName' | 'quarnSubFuncId' | 'hasChange'>,
): AfterSaleRefusal | undefined {
  return changeUnless(terminal, billId, obstacleToCorrection, () => updateTransactionPayment(terminal, billId, method));
}
