import type { DatabaseReader, TransItemV2 } from '@/core/database';
import {
  ADD_SPLIT_TRANSITEM,
  isOutletMethod,
  REMOVE_SPLIT_TRANSITEM,
  RESET_PAID_AMOUNT,
  SET_INPUTTED_PAID_AMOUNT,
  SET_IS_SPLIT,
  type SplitSelection,
  UPDATE_SPLIT_TRANSITEM,
} from '@/core/store';
import { onAttemptStep } from '@/gateways/operations/attempts';
import { chargeFor } from '@/gateways/operations/gatewayPayment';
import { updateCurrentTransaction } from '@/sales/operations/billCorrections';
import { updateTransactionStatus } from '@/sales/operations/billReversal';
import { changeBill, requireUnpaidBill, type Seller } from '@/sales/operations/bills';
import { dropMemberChoices } from '@/sales/operations/openBill';
import {
  completeSplitTransaction,
  isPaidUpInParts,
  leftToPay,
  missingPartIds,
  paidPartsOf,
} from '@/sales/operations/paidParts';
import { currentPriceSummary } from '@/sales/operations/priceSummaryUpdater';
import { readActiveOperator } from '@/session/operations/activeOperator';
import { isTillLocked } from '@/till/operations/openSession';
import { type AfterSaleRefusal, mayVoidParts } from '../rules/billActions';

interface OfferedLine {
  readonly line: TransItemV2;
  readonly left: number;
  readonly isWhole: boolean;
}

/** How far a split is. It is read from the database alone, so it outlasts a restart and is the same on every terminal. */
export interface SplitState {
  readonly isOpen: boolean;
  readonly paidParts: number;
  /** Listed on the bill, but not here yet. Until they are, nothing is offered: it may be what they paid. */
  readonly missingPartIds: readonly string[];
  readonly offered: readonly OfferedLine[];
}

export function readSplit(db: DatabaseReader, billId: string): SplitState {
  const bill = db.get('TransactionV2', billId);
  if (!bill) return { isOpen: false, paidParts: 0, missingPartIds: [], offered: [] };
  const isOpen = bill.status === 'Unpaid';
  const missing = isOpen ? missingPartIds(db, bill) : [];
  const left = isOpen && missing.length === 0 ? leftToPay(db, bill) : [];
  return {
    isOpen,
    paidParts: new Set([...paidPartsOf(db, bill).map(({ id }) => id), ...missing]).size,
    missingPartIds: missing,
    offered: left.map(({ line, qty }) => ({
      line,
      left: qty,
      isWhole: db.get('ItemV2', line.itemId)?.isOpenQuantity === true,
    })),
  };
}

/** The split press. The totals are taken without discount and vouchers, and before split mode empties the summary. */
export function prepareSplit(terminal: Seller): void {
  terminal.store.dispatch(RESET_PAID_AMOUNT());
  dropMemberChoices(terminal);
  updateCurrentTransaction(terminal, terminal.store.getState().openTrans.transactionId, currentPriceSummary(terminal));
}

/** Nothing is chosen, entered or discounted. */
export function beginPart({ store: { dispatch } }: Seller): void {
  dispatch(RESET_PAID_AMOUNT());
  dispatch(SET_IS_SPLIT(true));
}

/**
 * For the way into the split screen. Another terminal may have taken a part after money was entered here for the whole
 * bill. The guest may have paid that already, so it goes along, for all that is left.
 */
export function enterSplit(terminal: Seller, billId: string): void {
  const { db, store } = terminal;
  const { records, isSplit } = store.getState().paymentPaidAmount;
  const entered = records.filter(isOutletMethod);
  // A gateway's charge enters itself.
  if (isSplit || entered.length === 0 || chargeFor(db, billId)) {
    beginPart(terminal);
    return;
  }
  store.dispatch(SET_IS_SPLIT(true));
  for (const { line, left } of readSplit(db, billId).offered) chooseUnits(terminal, line, left);
  store.dispatch(SET_INPUTTED_PAID_AMOUNT(entered));
}

/** Puts `qty` units of the line into the current part. Any change takes the part's payments off. */
export function chooseUnits({ store }: Seller, { id, _id }: Omit<SplitSelection, 'qty'>, qty: number): void {
  const chosen = store.getState().paymentPaidAmount.splitTransItem.find((entry) => entry.id === id)?.qty ?? 0;
  if (qty === chosen) return;
  if (qty === 0) store.dispatch(REMOVE_SPLIT_TRANSITEM(_id));
  else store.dispatch(chosen === 0 ? ADD_SPLIT_TRANSITEM({ id, _id, qty }) : UPDATE_SPLIT_TRANSITEM({ id, qty }));
}

/**
 * After a change of the bill: what was voided or paid meanwhile leaves the selection, and a bill that is paid up closes.
 * Staff have chosen nothing anew, so what they entered stays, to follow the total.
 */
export function followBill(terminal: Seller, billId: string): void {
  const { db, store } = terminal;
  const { isOpen, offered } = readSplit(db, billId);
  const { splitTransItem, records } = store.getState().paymentPaidAmount;
  for (const entry of splitTransItem) {
    const left = offered.find(({ line }) => line.id === entry.id)?.left ?? 0;
    chooseUnits(terminal, entry, Math.min(entry.qty, left));
  }
  if (store.getState().paymentPaidAmount.records !== records)
    store.dispatch(SET_INPUTTED_PAID_AMOUNT(records.filter(isOutletMethod)));
  if (isOpen && isPaidUpInParts(db, requireUnpaidBill(db, billId))) completeSplitTransaction(terminal, billId);
}

/**
 * A cancelled code leaves its units chosen. When the guest pays it after all, the same choice would stand for the next
 * units of those lines, and look as if that guest still owed. Returns the stop.
 */
export function followLateParts(terminal: Seller, billId: string): () => void {
  return onAttemptStep(terminal, ({ attempt, report }) => {
    if (report !== 'paidLate' || attempt.billId !== billId) return;
    const paid = attempt.sale?.checked.terms.splitTransItem ?? [];
    const chosen = terminal.store.getState().paymentPaidAmount.splitTransItem;
    if (chosen.some(({ id }) => paid.some((entry) => entry.id === id))) beginPart(terminal);
  });
}

/**
 * For parts that never arrive: staff go on without them. One that does after all names the lines that it has paid, so
 * these are taken off the bill, or the double payment is pointed out.
 */
export function dropMissingParts(terminal: Seller, billId: string): void {
  terminal.db.write((tx) => {
    const bill = requireUnpaidBill(tx, billId);
    const missing = missingPartIds(tx, bill);
    const paidSplitTransIds = bill.paidSplitTransIds.filter((id) => !missing.includes(id));
    changeBill(terminal, bill, 'paidParts', { paidSplitTransIds });
  });
}

/**
 * Voids the paid parts, all or none, and ends split mode. Gives the reason when it is refused. The parts of a bill that
 * has closed meanwhile are sales like any other, and stay.
 */
export function cancelSplit(terminal: Seller, billId: string): AfterSaleRefusal | undefined {
  return terminal.db.write((tx) => {
    const bill = tx.get('TransactionV2', billId);
    if (bill?.status === 'Unpaid') {
      if (missingPartIds(tx, bill).length > 0) return 'partMissing';
      const parts = paidPartsOf(tx, bill);
      if (parts.length > 0 && !mayVoidParts(readActiveOperator(terminal).effectiveOperator)) return 'noRight';
      if (parts.length > 0 && isTillLocked(terminal)) return 'tillLocked';
      for (const { id } of parts) updateTransactionStatus(terminal, id, 'Voided');
    }
    tx.afterCommit(() => terminal.store.dispatch(RESET_PAID_AMOUNT()));
    return undefined;
  });
}
