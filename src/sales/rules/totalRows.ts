import type { TaxDtlsV2, TransItemV2 } from '@/core/database';
import type { DiscountFigures, PriceSummary } from '@/core/store';
import type { Translate } from '@/resources/texts';
import { type DiscountTerms, isDiscountRateExact } from './billPricing';
import { DISCOUNT } from './linePricing';
import { splitDue } from './payments';

type TaxName = Pick<TaxDtlsV2, 'titleName' | 'isInclusive'>;

/** A row between a bill's lines and its total. Without inclusive taxes, the rows add up to the total, which is last. */
export type BillRow = {
  /** Minor units, negative where something is taken off. */
  readonly amount: number;
} & (
  | { readonly kind: 'subtotal' | 'voucher' | 'rounding' | 'grandTotal' }
  /** A discount of an amount has no rate, nor has one whose exact rate is not known. */
  | { readonly kind: 'billDiscount'; readonly rate?: number }
  | ({ readonly kind: 'tax' } & TaxName)
);

/** What a member's balances take off the total. Again the last is what is left. */
export interface MemberRow {
  readonly kind: 'cashback' | 'points' | 'finalTotal';
  readonly amount: number;
}

/** What is in the prices already must not read as if it came on top. */
export function taxLabel({ titleName, isInclusive }: TaxName, t: Translate): string {
  return isInclusive ? t('payment.includedTax', { tax: titleName }) : titleName;
}

export interface BillTotals extends DiscountTerms {
  readonly subtotal: number;
  readonly billDiscAmount: number;
  readonly voucherDiscBeforeTax: number | null;
  readonly taxDtls: readonly (TaxName & Pick<TaxDtlsV2, 'amount'>)[];
  readonly voucherDiscAfterTax: number | null;
  readonly roundOff: number;
  readonly grandTotal: number;
}

function rowsOf(totals: BillTotals, rate?: number): BillRow[] {
  const { billDiscFeat, billDiscParam, billDiscAmount } = totals;
  const hasDiscount = billDiscAmount !== 0 || (billDiscFeat !== DISCOUNT.none && billDiscParam > 0);
  const voucher = (amount: number | null): BillRow[] => (amount ? [{ kind: 'voucher', amount: 0 - amount }] : []);
  return [
    { kind: 'subtotal', amount: totals.subtotal },
    ...(hasDiscount ? [{ kind: 'billDiscount', rate, amount: 0 - billDiscAmount } as const] : []),
    ...voucher(totals.voucherDiscBeforeTax),
    ...totals.taxDtls.map(
      ({ titleName, isInclusive, amount }) => ({ kind: 'tax', titleName, isInclusive, amount }) as const,
    ),
    ...voucher(totals.voucherDiscAfterTax),
    { kind: 'rounding', amount: totals.roundOff },
    { kind: 'grandTotal', amount: totals.grandTotal },
  ];
}

const rateOf = ({ billDiscFeat, billDiscParam }: DiscountTerms) =>
  billDiscFeat === DISCOUNT.percentage ? billDiscParam : undefined;

type LineShares = Pick<TransItemV2, 'subtotal' | 'itemDiscAmount' | 'billDiscAmount'>;

/** How a stored bill comes to its total. Of one that nobody has paid, give `withTotals`. */
export function storedBillRows(bill: BillTotals, lines: readonly LineShares[]): BillRow[] {
  const rate = rateOf(bill);
  return rowsOf(bill, rate !== undefined && isDiscountRateExact(rate, lines) ? rate : undefined);
}

type Summary = PriceSummary & DiscountFigures;

/** How the open bill, or its chosen part, comes to its total. */
export function openBillRows(summary: Summary, { billDiscFeat, billDiscParam }: DiscountTerms): BillRow[] {
  const totals = {
    billDiscFeat,
    billDiscParam,
    subtotal: summary.subTotal,
    billDiscAmount: summary.billDiscAmount,
    voucherDiscBeforeTax: summary.voucherDiscountBeforeTaxCents,
    taxDtls: summary.allTaxDtls,
    voucherDiscAfterTax: summary.voucherDiscountCents,
    roundOff: summary.roundOff,
    grandTotal: summary.grandTotal,
  };
  return rowsOf(totals, rateOf(totals));
}

/** None where a member's balances take nothing off. */
export function memberRows(summary: Summary): MemberRow[] {
  const { due, paidByCashback, paidByPoints } = splitDue(summary.grandTotal, summary);
  const taken = [
    { kind: 'cashback', amount: 0 - paidByCashback } as const,
    { kind: 'points', amount: 0 - paidByPoints } as const,
  ].filter(({ amount }) => amount !== 0);
  return taken.length > 0 ? [...taken, { kind: 'finalTotal', amount: due }] : [];
}
