/*
 * Turns the rows of a bill into ticket lines in the order given, without adding anything up. Each
 * row gets a label from the translations, its amount as money, a weight and a colour, all chosen
 * by its `kind`.
 */
import { formatMoney } from '@/core/money';
import type { Translate } from '@/resources/texts';
import { type BillRow, type MemberRow, taxLabel } from '@/sales/rules/totalRows';
import type { LineText } from './LineTextTicket';

const LABELS = {
  subtotal: 'payment.subtotal',
  billDiscount: 'checkout.billDiscountTitle',
  voucher: 'checkout.voucherDiscount',
  rounding: 'payment.roundOff',
  grandTotal: 'payment.grandTotal',
  cashback: 'checkout.cashbackUsed',
  points: 'checkout.pointsRedeemed',
  finalTotal: 'checkout.finalTotal',
} as const;

function labelOf(row: BillRow | MemberRow, t: Translate): string {
  // Returning here also leaves only the kinds that `LABELS` covers, so a new kind without an entry
  // there does not compile.
  if (row.kind === 'tax') return taxLabel(row, t);
  // A discount with a rate of 10 ends in " 10 %". One without a rate keeps the bare label, while a
  // rate of 0 is still shown.
  const rate = row.kind === 'billDiscount' && row.rate !== undefined ? ` ${row.rate} %` : '';
  return t(LABELS[row.kind]) + rate;
}

interface Look {
  /** The company's, unless another is given. */
  currency?: string;
  /** Bold, so that a closed ticket shows them too. */
  hasBoldVouchers?: boolean;
}

/** How a bill comes to its total, as the lines of a ticket. */
export function totalTexts(rows: readonly (BillRow | MemberRow)[], t: Translate, look: Look = {}): LineText[] {
  // One row may become two lines: rounding brings a divider ahead of its own.
  return rows.flatMap((row): LineText[] => {
    const isTotal = row.kind === 'grandTotal' || row.kind === 'finalTotal';
    const isMembers = row.kind === 'voucher' || row.kind === 'cashback' || row.kind === 'points';
    const line: LineText = {
      type: isTotal || (look.hasBoldVouchers && row.kind === 'voucher') ? 'Bold' : 'Normal',
      label: labelOf(row, t),
      value: formatMoney(row.amount, look.currency),
      color: isMembers ? 'var(--text-accent)' : undefined,
    };
    return row.kind === 'rounding' ? [{ type: 'Divider' }, line] : [line];
  });
}
