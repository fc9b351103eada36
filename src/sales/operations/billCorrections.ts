import type { PaymentMethodV2 } from '@/core/database';
import type { PriceSummary } from '@/core/store';
import { gatewayPaymentOf } from '@/gateways/rules/billFields';
import { cashTestOf, recordTillPaymentChange } from '@/till/operations/tillEntries';
import { changeBill, requireBill, requireUnpaidBill, type Seller } from './bills';

function totalsOf({ subTotal, grandTotal, roundOff, allTaxDtls }: PriceSummary) {
  return {
    subtotal: subTotal,
    grandTotal: grandTotal,
    roundOff: roundOff,
    taxDtls: allTaxDtls,
  };
}

/** Keeps the whole bill's totals on it before it is split. */
export function updateCurrentTransaction(terminal: Seller, billId: string, summary: PriceSummary): void {
  const stamp = { endDatetime: terminal.now(), paymentUserName: terminal.store.getState().userAuth.userName };
  changeBill(terminal, requireUnpaidBill(terminal.db, billId), 'totals', { ...totalsOf(summary), ...stamp });
}

/** Keeps the totals on the bill for its pre-settlement print. */
export function preSettlementPresave(terminal: Seller, billId: string, summary: PriceSummary): void {
  changeBill(terminal, requireUnpaidBill(terminal.db, billId), 'preSettlement', totalsOf(summary));
}

/** The bill's own remark, which staff type in. */
export function updateTransactionRemark(terminal: Seller, billId: string, transactionRemark: string): void {
  changeBill(terminal, requireBill(terminal.db, billId), 'remark', { transactionRemark });
}

/** The remark of its refund. */
export function updateTransactionRemarks(terminal: Seller, billId: string, refundRemarks: string): void {
  changeBill(terminal, requireBill(terminal.db, billId), 'refundRemark', { refundRemarks });
}

/** Corrects the method of a bill's only payment. A bill with several stays as it is. */
export function updateTransactionPayment(
  terminal: Seller,
  billId: string,
  method: Pick<PaymentMethodV2, 'titleName' | 'quarnSubFuncId' | 'hasChange'> | undefined,
): void {
  terminal.db.write((tx) => {
    const before = requireBill(tx, billId);
    const [payment, ...others] = before.payments;
    if (!method || !payment || others.length > 0) return;
    const payMethodName = method.titleName;
    // Other programs correct the name alone, so the id does not tell.
    if (before.quarnSubFuncId[0] === method.quarnSubFuncId) {
      if (payment.payMethodName === payMethodName) return;
      if (!tx.query('PaymentMethodV2').where('titleName == $0', payment.payMethodName).exists()) {
        // The method goes by a new name since, which moves no money.
        changeBill(terminal, before, 'payment', { payments: [{ ...payment, payMethodName }] });
        return;
      }
    }
    // Cash that never was gave no change, nor does a card. For an online payment it left the drawer, whatever its name.
    const gaveChange = !cashTestOf(tx)(payment.payMethodName) && (method.hasChange || gatewayPaymentOf(before));
    const changeAmt = gaveChange ? before.changeAmt : 0;
    const totalPayAmt = before.grandTotal + changeAmt;
    const bill = changeBill(terminal, before, 'payment', {
      payments: [{ payMethodName, payAmt: totalPayAmt }],
      quarnSubFuncId: [method.quarnSubFuncId],
      totalPayAmt,
      changeAmt,
    });
    if (before.status === 'Paid') recordTillPaymentChange(terminal, before, bill);
  });
}

/** Removes the bill from this terminal; its lines stay. */
export function deleteTransaction({ db }: Seller, billId: string): void {
  db.write((tx) => tx.delete('TransactionV2', requireBill(tx, billId).id));
}
