import { billsListing, type DatabaseReader, type TransactionV2, type TransItemV2, transItemsOf } from '@/core/database';
import { sum } from '@/core/numbers';
import { priceBill } from '../rules/billPricing';
import { NO_BILL_DISCOUNT } from '../rules/linePricing';
import { SalesError } from '../rules/salesError';
import { linesOfPart, type PaidUnits, paidUnitsOf, unitsLeft } from '../rules/splitBill';
import { announce } from './announcements';
import { requireBill, requireUnpaidBill, type Seller, unpaidLinesOf, updateBill } from './bills';

/** The lines that parts have paid for any of these, as far as they are here. */
export const partLinesFor = (db: DatabaseReader, lineIds: readonly string[]) =>
  db.query('TransItemV2').where('splitFromId != nil AND splitFromId IN $0', lineIds).all();

/** All lines of the bill's parts, as far as they are here. Those of earlier releases name no line, but the bill lists them. */
export function partLinesOf(db: DatabaseReader, bill: TransactionV2): TransItemV2[] {
  const listed = db.query('TransItemV2').where('transactionId IN $0 AND splitFromId == nil', bill.paidSplitTransIds);
  return [...partLinesFor(db, transItemsOf(db, bill.id).keys()), ...listed.all()];
}

const isPaid = ({ status }: TransItemV2) => status === 'Paid';

export function paidUnitsOn(db: DatabaseReader, bill: TransactionV2): PaidUnits {
  return paidUnitsOf(unpaidLinesOf(db, bill.id).all(), partLinesOf(db, bill).filter(isPaid));
}

/** Whether its open bill asks for dishes of this part again once that is refunded. Another part may have paid for them too. */
export function isDueAgainWithout(db: DatabaseReader, partId: string): boolean {
  const main = mainBillOf(db, partId);
  if (main?.status !== 'Unpaid') return false;
  const lines = unpaidLinesOf(db, main.id).all();
  const paying = partLinesOf(db, main).filter(isPaid);
  const unitsPaidBy = (partLines: readonly TransItemV2[]) => sum([...paidUnitsOf(lines, partLines).values()]);
  return unitsPaidBy(paying.filter(({ transactionId }) => transactionId !== partId)) < unitsPaidBy(paying);
}

/** The parts that are here and still "Paid". */
export function paidPartsOf(db: DatabaseReader, bill: TransactionV2): TransactionV2[] {
  const paying = partLinesOf(db, bill).map(({ transactionId }) => transactionId);
  const ids = new Set([...bill.paidSplitTransIds, ...paying]);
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
    // One that arrived late may not be listed yet.
    const paying = paidPartsOf(tx, before).map(({ id }) => id);
    const paidSplitTransIds = [...new Set([...before.paidSplitTransIds, ...paying])];
    const closed = { ...totals, paidSplitTransIds, status: 'Split', endDatetime: terminal.now() } as const;
    const bill = updateBill(tx, billId, closed);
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
