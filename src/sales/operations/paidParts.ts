import {
  billsListing,
  type DatabaseReader,
  type TransactionV2,
  type TransItemV2,
  transactionOf,
  transItemsOf,
} from '@/core/database';
import { priceBill } from '../rules/billPricing';
import { NO_BILL_DISCOUNT } from '../rules/linePricing';
import { SalesError } from '../rules/salesError';
import { isSameOrder, linesOfPart, type PaidUnits, paidUnitsOf, unitsLeft } from '../rules/splitBill';
import { announce } from './announcements';
import { requireBill, requireUnpaidBill, type Seller, unpaidLinesOf, updateBill } from './bills';

// A part is known in two ways. `splitFromId` never leaves this terminal, and `paidSplitTransIds` can be overwritten by
// another terminal's older copy of the bill, so both are read.

/** The lines of the parts that the bill lists, as far as they are here. */
export const partLinesOf = (db: DatabaseReader, bill: TransactionV2) =>
  db.query('TransItemV2').where('transactionId IN $0', bill.paidSplitTransIds).all();

/** Those of them that may have paid for this line. */
export function partLinesFor(db: DatabaseReader, line: TransItemV2): TransItemV2[] {
  const bill = transactionOf(db, line);
  return bill ? partLinesOf(db, bill).filter((partLine) => isSameOrder(partLine, line)) : [];
}

/** The lines of parts taken here that have paid for units of these. No other terminal knows which they paid. */
export function paidHereOf(db: DatabaseReader, lineIds: readonly string[]): TransItemV2[] {
  const partLines = db.query('TransItemV2').where('splitFromId != nil AND splitFromId IN $0', lineIds).all();
  return partLines.filter(({ status }) => status === 'Paid');
}

export function paidUnitsOn(db: DatabaseReader, bill: TransactionV2): PaidUnits {
  const lines = unpaidLinesOf(db, bill.id).all();
  const paidHere = paidHereOf(
    db,
    lines.map(({ id }) => id),
  );
  const paidElsewhere = partLinesOf(db, bill).filter(({ status, splitFromId }) => status === 'Paid' && !splitFromId);
  return paidUnitsOf(lines, [...paidHere, ...paidElsewhere]);
}

/** The parts that are here and still "Paid". */
export function paidPartsOf(db: DatabaseReader, bill: TransactionV2): TransactionV2[] {
  const partLines = db
    .query('TransItemV2')
    .where('splitFromId != nil AND splitFromId IN $0', transItemsOf(db, bill.id).keys())
    .all();
  const ids = new Set([...bill.paidSplitTransIds, ...partLines.map(({ transactionId }) => transactionId)]);
  return [...ids].flatMap((id) => db.get('TransactionV2', id) ?? []).filter(({ status }) => status === 'Paid');
}

/** Listed parts whose bill or lines have not arrived here. `leftToPay` still holds their units. */
export function missingPartIds(db: DatabaseReader, bill: Pick<TransactionV2, 'paidSplitTransIds'>): string[] {
  return bill.paidSplitTransIds.filter((id) => !db.get('TransactionV2', id) || !transItemsOf(db, id).exists());
}

/** A listed part that has not arrived here yet counts as paid. */
export function hasPaidParts(db: DatabaseReader, bill: TransactionV2): boolean {
  const isPaid = (partId: string) => (db.get('TransactionV2', partId)?.status ?? 'Paid') === 'Paid';
  return bill.paidSplitTransIds.some(isPaid) || paidUnitsOn(db, bill).size > 0;
}

export function refusePaidParts(db: DatabaseReader, bill: TransactionV2): void {
  if (hasPaidParts(db, bill)) throw new SalesError('hasPaidParts');
}

/** The lines of a bill being split that are not paid in full, each with the units that are left. */
export function leftToPay(db: DatabaseReader, bill: TransactionV2): { line: TransItemV2; qty: number }[] {
  const paid = paidUnitsOn(db, bill);
  return unpaidLinesOf(db, bill.id)
    .all()
    .map((line) => ({ line, qty: unitsLeft(line, paid) }))
    .filter(({ qty }) => qty > 0);
}

function totalsOf(lines: readonly TransItemV2[]) {
  const { subtotal, grandTotal, roundOff, taxDtls } = priceBill(lines, NO_BILL_DISCOUNT);
  return { subtotal, grandTotal, roundOff, taxDtls };
}

/** An open bill cut to what its parts have left, for printing. Nothing for any other bill. */
export function restOfBill(db: DatabaseReader, bill: TransactionV2) {
  const paid = paidUnitsOn(db, bill);
  if (bill.status !== 'Unpaid' || paid.size === 0) return undefined;
  const unpaid = unpaidLinesOf(db, bill.id).all();
  const lines = linesOfPart(unpaid, unpaid, paid);
  return { bill: { ...bill, ...totalsOf(lines) }, lines };
}

export function isPaidUpInParts(db: DatabaseReader, bill: TransactionV2): boolean {
  return paidUnitsOn(db, bill).size > 0 && leftToPay(db, bill).length === 0;
}

/** Closes a bill whose units are all paid in parts. Its own lines stay "Unpaid" for good. */
export function completeSplitTransaction(terminal: Seller, billId: string): void {
  terminal.db.write((tx) => {
    if (requireBill(tx, billId).status === 'Split') return;
    const before = requireUnpaidBill(tx, billId);
    if (!isPaidUpInParts(tx, before)) throw new SalesError('splitUnfinished');
    // Lines may have come and gone since the split began.
    const totals = totalsOf(unpaidLinesOf(tx, billId).all());
    const bill = updateBill(tx, billId, { ...totals, status: 'Split', endDatetime: terminal.now() });
    announce(terminal, { type: 'billSplit', origin: 'pos', before, bill });
  });
}

/** The bill that this one was split from. Where its lines have moved on to an open bill, that one lists the part too. */
export function mainBillOf(db: DatabaseReader, partId: string): TransactionV2 | undefined {
  const listing = billsListing(db, partId).all();
  const mainLine = db.get('TransItemV2', transItemsOf(db, partId).first()?.splitFromId);
  return (
    listing.find(({ status }) => status === 'Unpaid') ?? listing[0] ?? db.get('TransactionV2', mainLine?.transactionId)
  );
}
