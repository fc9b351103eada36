import {
  newObjectId,
  newRecordId,
  type TransactionV2,
  type TransItemV2,
  transItemsOf,
  type Write,
} from '@/core/database';
import type { CartLine } from '@/core/store';
import { isLive } from '../rules/billStatus';
import { dividedIdOf, lineObjectIdOf } from '../rules/derivedIds';
import { unsentChanges } from '../rules/knownVersion';
import { divideForDiscount, type ItemDiscount, NO_ITEM_DISCOUNT, repriceLine, splitLine } from '../rules/linePricing';
import { sumQuantities } from '../rules/quantities';
import { SalesError } from '../rules/salesError';
import { unitsLeft } from '../rules/splitBill';
import { announce, type Origin, type VoidCause } from './announcements';
import { requireUnpaidBill, type Seller, sellingCurrency, unpaidLinesOf } from './bills';
import { leaveBill } from './openBill';
import { completeSplitTransaction, isPaidUpInParts, paidUnitsOn, refusePaidParts } from './paidParts';
import { adjustStock } from './stockCounts';

/** A priced line that is on no bill yet. */
type NewLine = Omit<CartLine, 'startDatetime' | 'endDatetime' | 'status'> & { status: 'Unpaid' | 'Paid' };

type LineEdit = ItemDiscount & Pick<TransItemV2, 'id' | 'qty' | 'noteRemarks'>;

/** Every change of a line waits for its upload. */
export function updateLine(tx: Write, lineId: string, changes: Partial<TransItemV2>): TransItemV2 {
  const before = tx.get('TransItemV2', lineId);
  if (!before) throw new SalesError('itemNotFound');
  return tx.update('TransItemV2', lineId, unsentChanges(before, changes));
}

/** Stores the line under its own id, at its own prices, and takes it from stock. */
export function createTransItem(terminal: Seller, bill: TransactionV2, priced: NewLine, origin: Origin): TransItemV2 {
  return terminal.db.write((tx) => {
    if (!tx.get('ItemV2', priced.itemId)) throw new SalesError('itemNotFound', undefined, priced.titleName);
    const now = terminal.now();
    const line = tx.create('TransItemV2', {
      ...priced,
      _id: lineObjectIdOf(priced.id),
      categoryId: tx.query('CategoryV2').where('categoryNo == $0', priced.categoryNo).keys()[0] ?? '',
      transactionId: bill.id,
      startDatetime: now,
      endDatetime: now,
      currency: sellingCurrency(terminal.store.getState()),
      isTest: bill.isTest === true,
      synced: false,
    });
    adjustStock(tx, bill, line.itemId, -line.qty);
    announce(terminal, { type: 'lineCreated', origin, bill, line });
    return line;
  });
}

/** The same goods under a new id: the catalogue is not asked, and stock does not move. */
export function copyLine(tx: Write, line: TransItemV2, changes: Partial<TransItemV2>): TransItemV2 {
  const identity = { _id: newObjectId(), id: newRecordId(), kitchenLineId: null, splitFromId: null };
  const unsent = { synced: false, known: null, offered: null };
  return tx.create('TransItemV2', { ...line, ...identity, ...changes, ...unsent });
}

/** For a copy that the kitchen goes on cooking under the original's id. */
export function kitchenLink(line: TransItemV2): Pick<TransItemV2, 'kitchenLineId'> {
  return { kitchenLineId: line.kitchenLineId ?? line.id };
}

/** Units that a split part has paid would otherwise be changed under that part: they must be among those that stay. */
function editableLine({ db }: Seller, lineId: string, unitsThatStay = 0) {
  const line = db.get('TransItemV2', lineId);
  if (line?.status !== 'Unpaid') throw new SalesError('itemNotFound');
  const bill = requireUnpaidBill(db, line.transactionId);
  const paidUnits = paidUnitsOn(db, bill).get(line.id) ?? 0;
  if (paidUnits > unitsThatStay) throw new SalesError('hasPaidParts');
  return { bill, line, paidUnits };
}

/** Whether an edit does nothing but take units off. */
function onlyLowers(line: TransItemV2, edit: LineEdit, discountQty: number | undefined): boolean {
  const discount = discountQty === undefined ? NO_ITEM_DISCOUNT : edit;
  const isSameDiscount = discount.itemDiscFeat === line.itemDiscFeat && discount.itemDiscParam === line.itemDiscParam;
  return isSameDiscount && (discountQty ?? edit.qty) === edit.qty && edit.noteRemarks === line.noteRemarks;
}

/** With the last unpaid units voided, no payment will come to close a bill that was being split. */
function closeWhenPaidUp(terminal: Seller, tx: Write, bill: TransactionV2): void {
  const { cartList, openTrans } = terminal.store.getState();
  const hasMoreToCome = cartList.transactionId === bill.id;
  if (hasMoreToCome || !isPaidUpInParts(tx, bill)) return;
  if (openTrans.transactionId === bill.id) tx.afterCommit(() => leaveBill(terminal));
  completeSplitTransaction(terminal, bill.id);
}

/**
 * Edits a sent line, whose modifiers and prices stay as stored. Units taken off become a voided line; `discountQty`
 * units get the edit's discount, on a line of their own when they are not all.
 */
export function updateTransItem(terminal: Seller, edit: LineEdit, discountQty?: number): void {
  terminal.db.write((tx) => {
    const stored = tx.get('TransItemV2', edit.id);
    const unitsThatStay = stored && onlyLowers(stored, edit, discountQty) ? edit.qty : 0;
    const { bill, line: before, paidUnits } = editableLine(terminal, edit.id, unitsThatStay);
    if (edit.qty > before.qty) throw new SalesError('quantityRaised');
    if (!(edit.qty >= 0)) throw new SalesError('badQuantity');
    const { itemDiscFeat, itemDiscParam, noteRemarks } = edit;
    const { kept, discounted } = divideForDiscount(edit, discountQty);
    const noted = { ...before, noteRemarks, endDatetime: terminal.now() };
    const event = { origin: 'pos', bill } as const;

    // Its parts have paid their shares of the discount, so it shrinks with the line.
    const priced = paidUnits > 0 ? splitLine(noted, 0, kept.qty) : repriceLine(noted, kept);
    const line = updateLine(tx, before.id, { ...priced, status: kept.qty > 0 ? 'Unpaid' : 'Voided' });
    announce(terminal, { type: 'lineChanged', ...event, before, line });

    const removedQty = sumQuantities(before.qty, -edit.qty);
    if (removedQty > 0) {
      const removed = repriceLine(noted, { qty: removedQty, itemDiscFeat, itemDiscParam });
      const id = dividedIdOf(before.id, newRecordId());
      const voided = copyLine(tx, removed, { id, status: 'Voided' });
      adjustStock(tx, bill, voided.itemId, removedQty);
      announce(terminal, { type: 'lineCreated', ...event, line: voided });
      announce(terminal, {
        type: 'linesVoided',
        ...event,
        cause: 'loweredQuantity',
        before: [before],
        lines: [voided],
      });
    }
    if (discounted) {
      const id = dividedIdOf(before.id, newRecordId());
      const copy = copyLine(tx, repriceLine(noted, discounted), { id, ...kitchenLink(before) });
      announce(terminal, { type: 'lineCreated', ...event, line: copy });
    }
    closeWhenPaidUp(terminal, tx, bill);
  });
}

function voidUnpaidLines(
  terminal: Seller,
  bill: TransactionV2,
  before: readonly TransItemV2[],
  { status, cause }: { status: 'Voided'; cause: VoidCause },
): void {
  if (before.length === 0) return;
  terminal.db.write((tx) => {
    const lines = before.map(({ id }) => updateLine(tx, id, { status, endDatetime: terminal.now() }));
    for (const { itemId, qty } of lines) adjustStock(tx, bill, itemId, qty);
    announce(terminal, { type: 'linesVoided', origin: 'pos', bill, cause, before, lines });
    closeWhenPaidUp(terminal, tx, bill);
  });
}

/** Voids one sent line. */
export function voidTransItem(terminal: Seller, { id }: Pick<TransItemV2, 'id'>): void {
  const { bill, line } = editableLine(terminal, id);
  voidUnpaidLines(terminal, bill, [line], { status: 'Voided', cause: 'itself' });
}

/**
 * The live lines of a bill without what its parts have paid. Where that is some units of a line, they stay on it with
 * their share of its discount, and the others get a line of their own.
 */
export function separateUnitsLeft(terminal: Seller, tx: Write, bill: TransactionV2) {
  const paid = paidUnitsOn(tx, bill);
  const live = transItemsOf(tx, bill.id).all().filter(isLive);
  return live.flatMap((orderedAs): { line: TransItemV2; orderedAs: TransItemV2 }[] => {
    const paidQty = paid.get(orderedAs.id) ?? 0;
    const qty = unitsLeft(orderedAs, paid);
    if (paidQty === 0) return [{ line: orderedAs, orderedAs }];
    if (qty === 0) return [];
    updateLine(tx, orderedAs.id, { ...splitLine(orderedAs, 0, paidQty), endDatetime: terminal.now() });
    const id = dividedIdOf(orderedAs.id, newRecordId());
    return [{ line: copyLine(tx, splitLine(orderedAs, paidQty, qty), { id }), orderedAs }];
  });
}

/** Voids it too, for those who need no reason: false says that the line stays as it was. */
export function deleteTransItem(terminal: Seller, line: Pick<TransItemV2, 'id'>): boolean {
  try {
    voidTransItem(terminal, line);
    return true;
  } catch (error) {
    console.error('Error:', error);
    return false;
  }
}

/** Voids all items; the bill stays open. Lines take any other status only together with their bill. */
export function updateTransItemStatus(terminal: Seller, billId: string, status: 'Voided'): void {
  const bill = requireUnpaidBill(terminal.db, billId);
  refusePaidParts(terminal.db, bill);
  voidUnpaidLines(terminal, bill, unpaidLinesOf(terminal.db, billId).all(), { status, cause: 'allItems' });
}

/**
 * Leaves an open bill with nothing on it; the lines' records stay. They stay as voided ones, since a line that merely
 * lost its bill would keep its stock, be cooked, and come back with the next pull.
 */
export function deleteTransItemByTransId(terminal: Seller, billId: string): void {
  if (!terminal.db.get('TransactionV2', billId)) throw new SalesError('itemNotFound');
  updateTransItemStatus(terminal, billId, 'Voided');
}
