import type { TransactionV2, TransItemV2 } from '@/core/database';
import { sumBy } from '@/core/numbers';
import { priceBill } from './billPricing';
import { isClosedUnpaid } from './billStatus';

/** As the back end's rows name it. */
interface Closing {
  readonly status?: string | null;
  readonly completed_at?: string | null;
}

const closingOf = ({ status, endDatetime }: TransactionV2 | TransItemV2) => ({
  status,
  completed_at: endDatetime.toISOString(),
});

interface BillClosing extends Closing {
  readonly paidSplitTransIds?: readonly string[] | null;
}

/**
 * Without what shows on other bills: dishes that left a bill which was not merged as a whole, and what parts have paid
 * before the rest of the table was paid or voided.
 */
export function ownLines<Line extends Closing>(bill: BillClosing, lines: readonly Line[]): readonly Line[] {
  const isRest = !!bill.paidSplitTransIds?.length && bill.status !== 'Unpaid' && bill.status !== 'Split';
  const gone = [bill.status !== 'Transferred' && 'Transferred', isRest && 'Unpaid'];
  const own = lines.filter(({ status }) => !gone.includes(status ?? ''));
  return own.length > 0 ? own : lines;
}

/**
 * Voided lines show on a voided bill alone. A void stamps bill and lines with one time: those voided before it are in
 * no total, and show only where the bill has no others.
 */
export function listedLines<Line extends Closing>(bill: BillClosing, all: readonly Line[]): readonly Line[] {
  const lines = ownLines(bill, all);
  if (bill.status !== 'Voided') return lines.filter(({ status }) => status !== 'Voided');
  const timeOf = ({ completed_at }: Closing) => Date.parse(completed_at ?? '');
  const held = lines.filter((line) => line.status !== 'Voided' || !(timeOf(line) < timeOf(bill)));
  return held.length > 0 ? held : lines;
}

/** Whether dishes of a paid bill are not among these lines. */
export function lacksLines({ subtotal }: TransactionV2, lines: readonly TransItemV2[]): boolean {
  const paid = lines.filter(({ status }) => status === 'Paid');
  return sumBy(paid, (line) => line.subtotal - line.itemDiscAmount) < subtotal;
}

/**
 * The bill with totals that its lines come to. Its own will not do until it is paid: they are 0, or of its last
 * pre-settlement. Where they will, it is the same bill.
 */
export function withTotals(bill: TransactionV2, lines: readonly TransItemV2[]): TransactionV2 {
  if (bill.status !== 'Unpaid' && !isClosedUnpaid(bill)) return bill;
  const rows = lines.map((line) => ({ ...line, ...closingOf(line) }));
  const { subtotal, billDiscAmount, taxDtls, voucherDiscBeforeTax, voucherDiscAfterTax, roundOff, grandTotal } =
    priceBill(listedLines({ ...bill, ...closingOf(bill) }, rows), {
      ...bill,
      voucherDiscountCents: bill.voucherDiscAfterTax ?? 0,
      voucherDiscountBeforeTaxCents: bill.voucherDiscBeforeTax ?? 0,
    });
  if (bill.status !== 'Unpaid' && subtotal === bill.subtotal && grandTotal === bill.grandTotal) return bill;
  const vouchers = { voucherDiscBeforeTax, voucherDiscAfterTax };
  return { ...bill, subtotal, billDiscAmount, taxDtls, ...vouchers, roundOff, grandTotal };
}
