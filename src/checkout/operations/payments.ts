import { stopAll } from '@/core/stopAll';
import {
  ADD_SPLIT_TRANSITEM,
  isOutletMethod,
  type PaidAmountRecord,
  REMOVE_BILL_DISC,
  REMOVE_PAID_AMOUNT,
  SET_BILL_DISC,
  SET_CREDIT_SELECTED,
  SET_FUNCID,
  SET_INPUTTED_PAID_AMOUNT,
  SET_PAYMENT_GATEWAY,
  watchStore,
} from '@/core/store';
import { perTerminal, type Terminal } from '@/core/terminal';
import { chargeFor } from '@/gateways/operations/gatewayPayment';
import { knownPaymentMethods } from '@/payments/operations/paymentMethods';
import { MEMBER_CREDIT_PAYMENT_METHOD_ID } from '@/payments/rules/paymentMethods';
import { currentPriceSummary } from '@/sales/operations/priceSummaryUpdater';
import { awaitsSettlement } from '@/sales/rules/billStatus';
import type { CheckoutTerms } from '@/sales/rules/priceSummary';
import type { BillDiscount } from '../rules/billDiscounts';
import {
  chargedOnly,
  dueOf,
  type EntryAction,
  type EntryNotice,
  type EntrySnapshot,
  enterPayment,
  gatewayRecordOf,
  methodOf,
  paymentsFollowing,
} from '../rules/paymentEntry';
import { storeMemberShares } from './memberShares';
import { updateVouchers } from './voucherSession';

type Cashier = Pick<Terminal, 'db' | 'store' | 'now'>;

function chargedPaymentOf({ db, store }: Cashier): PaidAmountRecord | undefined {
  const charge = chargeFor(db, store.getState().openTrans.transactionId);
  // The bill may have fallen since, and then the guest gets the difference back in cash.
  return charge && { quarnSubFuncId: charge.methodId, paidAmountInputted: charge.amount, hasChange: true };
}

/** Priced anew: the store's summary follows a change only after the running block. */
export function readPayments(terminal: Cashier): EntrySnapshot {
  const { grandTotal, pointsDiscountCents, cashbackDiscountCents } = currentPriceSummary(terminal);
  const charged = chargedPaymentOf(terminal);
  const entered = terminal.store.getState().paymentPaidAmount.records.filter(isOutletMethod);
  const uncharged = entered.filter(({ quarnSubFuncId }) => quarnSubFuncId !== charged?.quarnSubFuncId);
  return {
    grandTotal: grandTotal,
    pointsDiscountCents,
    cashbackDiscountCents,
    records: charged ? [charged, ...uncharged] : entered,
    methods: knownPaymentMethods(terminal.db),
    charged,
  };
}

function dropCredit({ store: { dispatch } }: Cashier): void {
  dispatch(SET_CREDIT_SELECTED(false));
  dispatch(REMOVE_PAID_AMOUNT(MEMBER_CREDIT_PAYMENT_METHOD_ID));
}

/** What was due when the payments were entered or, without any, when staff last saw the total. */
const enteredFor = perTerminal(() => ({ due: 0 }));

function storePayments(terminal: Cashier, snapshot: EntrySnapshot, records: readonly PaidAmountRecord[]): void {
  const { dispatch } = terminal.store;
  const { methods } = snapshot;
  enteredFor(terminal).due = dueOf(snapshot);
  dispatch(SET_INPUTTED_PAID_AMOUNT(records));
  const gateway = gatewayRecordOf({ records, methods });
  dispatch(SET_PAYMENT_GATEWAY({ paymentGateway: (gateway && methodOf({ methods }, gateway)?.titleName) ?? '' }));
  if (records.length > 0) dropCredit(terminal);
}

/** Whatever has cleared the payments, money that a gateway has taken is entered again: without it, it would go back. */
export function keepChargedPayment(terminal: Cashier): void {
  const snapshot = readPayments(terminal);
  const { charged } = snapshot;
  const isEntered = (record: PaidAmountRecord) =>
    record.quarnSubFuncId === charged?.quarnSubFuncId &&
    record.paidAmountInputted === charged.paidAmountInputted &&
    record.hasChange === charged.hasChange;
  if (charged && !terminal.store.getState().paymentPaidAmount.records.some(isEntered))
    storePayments(terminal, snapshot, snapshot.records);
}

/** Another terminal has used the charge or given it back. Left among the payments, it would be asked for once more. */
export function dropLostCharge(terminal: Cashier): void {
  const { openTrans, priceSummary } = terminal.store.getState();
  const bill = terminal.db.get('TransactionV2', openTrans.transactionId);
  const isOpen = bill && awaitsSettlement(bill, priceSummary.grandTotal);
  if (isOpen && !chargedPaymentOf(terminal)) clearPayments(terminal);
}

/**
 * Enters a charged sale as it was, unless staff have begun to enter it anew. Cash in hand is left out where the charge
 * has come to cover the bill.
 */
export function reenterChargedSale(terminal: Cashier, terms: CheckoutTerms): void {
  const { dispatch, getState } = terminal.store;
  const { isSplit, splitTransItem, billDiscFeat } = getState().paymentPaidAmount;
  if (isSplit !== terms.isSplit || readPayments(terminal).records.length > 1) return;
  for (const { id, qty } of splitTransItem.length === 0 ? terms.splitTransItem : []) {
    const line = terminal.db.get('TransItemV2', id);
    if (line) dispatch(ADD_SPLIT_TRANSITEM({ id, _id: line._id, qty }));
  }
  if (billDiscFeat === 0) dispatch(SET_BILL_DISC(terms));
  const snapshot = readPayments(terminal);
  const { charged } = snapshot;
  const others = terms.paidAmountRecords.filter(
    (record) => isOutletMethod(record) && record.quarnSubFuncId !== charged?.quarnSubFuncId,
  );
  const isCovered = charged !== undefined && charged.paidAmountInputted >= dueOf(snapshot);
  storePayments(terminal, snapshot, [...(isCovered ? [] : others), ...chargedOnly(snapshot)]);
}

/** Gives the reason when the entry is refused. */
export function changePaidAmount(terminal: Cashier, action: EntryAction): EntryNotice | undefined {
  const snapshot = readPayments(terminal);
  const { records, funcId, notice } = enterPayment(snapshot, action);
  if (funcId !== undefined) terminal.store.dispatch(SET_FUNCID({ funcId }));
  if (!notice) storePayments(terminal, snapshot, records);
  return notice;
}

/** False once the total has changed and the payments have yet to follow it. */
export function areEnteredForTotal(terminal: Cashier): boolean {
  const snapshot = readPayments(terminal);
  return snapshot.records.length === 0 || dueOf(snapshot) === enteredFor(terminal).due;
}

function followDue(terminal: Cashier, isOwnChange: boolean): void {
  storeMemberShares(terminal);
  const snapshot = readPayments(terminal);
  const records = paymentsFollowing(snapshot, enteredFor(terminal).due, isOwnChange);
  if (records !== snapshot.records) storePayments(terminal, snapshot, records);
  enteredFor(terminal).due = dueOf(snapshot);
}

/** For what staff change at the checkout themselves: a voucher, points, a discount. */
export function withPaymentsFollowing<Result>(terminal: Cashier, change: () => Result): Result {
  const result = change();
  // What a percentage comes to is part of the same change.
  updateVouchers(terminal);
  followDue(terminal, true);
  return result;
}

/**
 * Watches for whatever else changes what is due: another terminal, a guest's phone, the member's balance. `onNewTotal`
 * hears what was due and what is now, since the guest may have been told the first; of a bill closed elsewhere, nothing
 * is. Returns the stop.
 */
export function startPaymentsFollowing(
  terminal: Cashier,
  onNewTotal: (before: number, now: number) => void,
): () => void {
  const { db, store } = terminal;
  let hasStopped = false;
  // Not a part's total: that is of staff's own choosing.
  let hasShownBill = false;
  function follow(): void {
    if (hasStopped || !db.isOpen) return;
    const { due: before } = enteredFor(terminal);
    const { records, isSplit } = store.getState().paymentPaidAmount;
    const isKnown = hasShownBill || records.length > 0;
    followDue(terminal, false);
    const { due: now } = enteredFor(terminal);
    if (isKnown && now !== before && now > 0) onNewTotal(before, now);
    hasShownBill = !isSplit;
  }
  // After the vouchers that the guest has asked for.
  queueMicrotask(follow);
  return stopAll(
    watchStore(
      store,
      (state) => [state.priceSummary.grandTotal, state.membership],
      () => queueMicrotask(follow),
    ),
    db.onChange('Membership', follow),
    db.onChange('VoucherRedemption', follow),
    () => {
      hasStopped = true;
    },
  );
}

/**
 * A method that the back office switches off takes its payment along: no tile is left to show it, and a gateway's would
 * pass for money in hand. Returns the stop.
 */
export function followPaymentMethods(terminal: Cashier): () => void {
  return terminal.db.onChange('PaymentMethodV2', () => {
    if (!terminal.db.isOpen) return;
    const snapshot = readPayments(terminal);
    const kept = snapshot.records.filter((record) => record === snapshot.charged || methodOf(snapshot, record));
    if (kept.length < snapshot.records.length) storePayments(terminal, snapshot, kept);
  });
}

/** Takes off all payments and credit. False when one stays, because a gateway has charged it. */
export function clearPayments(terminal: Cashier): boolean {
  const snapshot = readPayments(terminal);
  storePayments(terminal, snapshot, chargedOnly(snapshot));
  dropCredit(terminal);
  terminal.store.dispatch(SET_FUNCID({ funcId: 0 }));
  return !snapshot.charged;
}

/** The payments were meant for another total, so they go, as does the old discount. A split's selection stays. */
export function setBillDiscount(terminal: Cashier, discount: BillDiscount): void {
  clearPayments(terminal);
  withPaymentsFollowing(terminal, () => terminal.store.dispatch(SET_BILL_DISC(discount)));
}

export function removeBillDiscount(terminal: Cashier): void {
  withPaymentsFollowing(terminal, () => terminal.store.dispatch(REMOVE_BILL_DISC()));
}
