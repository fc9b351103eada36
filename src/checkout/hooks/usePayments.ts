/*
 * Connects payment panels to the operations on payments and discounts, and derives what the panels
 * show: the main action, the money in hand and whether the bill is closed. Item discounts and the
 * reset run inside withPaymentsFollowing, because they touch what the entered payments are
 * measured against. The reading hooks combine the store with the bill's record, so a change made
 * on another terminal reaches them as well.
 */
import { useRecord } from '@/core/database';
import { formatMoney } from '@/core/money';
import { showNotice } from '@/core/notices';
import { RESET_PAID_AMOUNT, type RootState, useAppSelector } from '@/core/store';
import { type Terminal, useTerminal } from '@/core/terminal';
import { useOperations } from '@/core/useOperations';
import { chargeFor } from '@/gateways/operations/gatewayPayment';
import { discountLine, removeLineDiscount } from '@/ordering/operations/lineActions';
import type { CartListRow } from '@/ordering/rules/cartRows';
import { knownPaymentMethods } from '@/payments/operations/paymentMethods';
import { METHOD_KIND, paymentTitle } from '@/payments/rules/paymentMethods';
import { i18n } from '@/resources/texts';
import { awaitsSettlement } from '@/sales/rules/billStatus';
import type { ItemDiscount } from '@/sales/rules/linePricing';
import { changePaidAmount, removeBillDiscount, setBillDiscount, withPaymentsFollowing } from '../operations/payments';
import { awaitsGateway, type EntryAction, mainActionOf, methodOf } from '../rules/paymentEntry';

/** In a split, the part has no units yet. */
export const isNothingChosen = ({ paymentPaidAmount }: RootState) =>
  paymentPaidAmount.isSplit && paymentPaidAmount.splitTransItem.length === 0;

const OPERATIONS = {
  // With no units chosen, a part has nothing to pay for yet, so the entry is turned away before it
  // touches the payments. Otherwise the operation may hand back a notice's name, which completes
  // the text key shown as a warning.
  changePaidAmount(terminal: Terminal, action: EntryAction) {
    if (isNothingChosen(terminal.store.getState()))
      return showNotice({ title: i18n.t('checkout.selectItemsForPayment'), alertType: 'warn' });
    const notice = changePaidAmount(terminal, action);
    if (notice) showNotice({ title: i18n.t(`notifier.${notice}`), alertType: 'warn' });
  },
  setBillDiscount,
  removeBillDiscount,
  /** Payments and bill discount were meant for another total. */
  resetPayments: (terminal: Terminal) =>
    withPaymentsFollowing(terminal, () => terminal.store.dispatch(RESET_PAID_AMOUNT())),
  // A discount on a line moves the total, so the payments already entered have to follow within
  // the same operation.
  discountItem: (terminal: Terminal, row: CartListRow, discount: ItemDiscount, units: number) =>
    withPaymentsFollowing(terminal, () => discountLine(terminal, row, discount, units)),
  removeItemDiscount: (terminal: Terminal, row: CartListRow) =>
    withPaymentsFollowing(terminal, () => removeLineDiscount(terminal, row)),
};

export function useChangePaidAmount() {
  return useOperations(OPERATIONS);
}

/**
 * The store tells what is entered and whether that is enough, the record whether a gateway has
 * charged the bill already. mainActionOf makes one action out of them.
 */
export function useMainAction(billId: string) {
  const { db } = useTerminal();
  const { records, funcId } = useAppSelector((state) => state.paymentPaidAmount);
  const isPaid = useAppSelector((state) => state.priceSummary.isPaid);
  const bill = useRecord('TransactionV2', billId);
  // Passed on so that a payment still to be charged can be told from one that the gateway has
  // taken.
  const isCharged = bill !== undefined && chargeFor(db, bill.id) !== undefined;
  const entered = { records, methods: knownPaymentMethods(db) };
  return mainActionOf({ awaitsGateway: awaitsGateway(entered, isCharged), isPaid, funcId });
}

/** In words, what the guest may have handed over. A gateway's payment is its own matter. */
export function useMoneyInHand(): string {
  const methods = knownPaymentMethods(useTerminal().db);
  const records = useAppSelector((state) => state.paymentPaidAmount.records);
  // An empty list leaves a record out: one whose method is not known has no title to show, and a
  // gateway's money is not in staff's hands. An amount of 1250 reads as 12.50 behind its method's
  // title, and with no payments left the result is an empty text.
  const payments = records.flatMap((record) => {
    const method = methodOf({ methods }, record);
    if (!method || method.quarnFuncId === METHOD_KIND.gateway) return [];
    return `${paymentTitle(method.titleName, i18n.t)} ${formatMoney(record.paidAmountInputted)}`;
  });
  return payments.join(', ');
}

/** Paid, voided or merged, here or on another terminal. The back end's own mark for a gateway's money closes nothing. */
export function useIsBillClosed(billId: string): boolean {
  // A bill without a record counts as closed, and so does one that is no longer the open one here.
  const bill = useRecord('TransactionV2', billId);
  const isOpenHere = useAppSelector((state) => state.openTrans.transactionId === billId);
  // This total belongs to whichever bill is open, so it is weighed against the record only after
  // the check that this is the open bill.
  const grandTotal = useAppSelector((state) => state.priceSummary.grandTotal);
  return !bill || !isOpenHere || !awaitsSettlement(bill, grandTotal);
}
