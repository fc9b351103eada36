import type { TaxDtlsV2, TransItemV2 } from '@/core/database';
import {
  exactPercentage,
  exactProportion,
  type Fraction,
  fractionOf,
  minorUnits,
  multiply,
  percentage,
  proportion,
  roundFraction,
  roundParts,
  sumFractions,
  times,
  toFiniteNumber,
} from '@/core/money';
import { clamp, sum } from '@/core/numbers';
import { capDiscount, DISCOUNT, unitTotal } from './linePricing';
import { sumQuantities } from './quantities';

export type PricedLine = Pick<
  TransItemV2,
  'id' | 'price' | 'modifiersSubtotal' | 'qty' | 'itemDiscAmount' | 'isDiscountable' | 'taxDtls'
>;

export interface DiscountTerms {
  readonly billDiscFeat: number;
  readonly billDiscParam: number;
  readonly voucherDiscountCents?: number;
  readonly voucherDiscountBeforeTaxCents?: number;
}

interface LineFigures {
  id: string;
  /** What the line costs after its item discount. */
  net: number;
  itemDiscAmount: number;
  billDiscAmount: number;
  /** Final: over all lines, they add up to the bill's taxes. */
  taxDtls: TaxDtlsV2[];
}

export interface BillFigures {
  subtotal: number;
  discountableSubtotal: number;
  billDiscAmount: number;
  taxDtls: TaxDtlsV2[];
  taxAmount: number;
  /** What the vouchers really took off, which may be less than they are worth. */
  voucherDiscBeforeTax: number;
  voucherDiscAfterTax: number;
  roundOff: number;
  grandTotal: number;
  voucherBaseCents: number;
  voucherBaseBeforeTaxCents: number;
  lines: LineFigures[];
}

/** One tax on one line. `entry.amount` is filled in when all lines under that tax are rounded together. */
interface Charge {
  entry: Omit<TaxDtlsV2, 'amount'> & { amount: number };
  exact: Fraction;
  exactWithoutVoucher: Fraction;
}

export function round5(amount: number): number {
  return 5 * Math.round(amount / 5) || 0;
}

/** What an after-tax voucher may take off: the discountable net with its part of the exclusive tax. */
export function voucherBase(discountableNet: number, discountedSubtotal: number, exclusiveTax: number): number {
  const subtotal = toFiniteNumber(discountedSubtotal);
  if (subtotal <= 0) return 0;
  const net = clamp(toFiniteNumber(discountableNet), 0, subtotal);
  return roundFraction(sumFractions([fractionOf(net), exactProportion(toFiniteNumber(exclusiveTax), net, subtotal)]));
}

function itemDiscountAndNet(line: PricedLine) {
  const gross = multiply(unitTotal(line), line.qty, 'HALF_AWAY_FROM_ZERO');
  const itemDiscount = capDiscount(line.itemDiscAmount, gross);
  return { line, itemDiscount, net: gross - itemDiscount };
}

/** Rounded line by line; the bill's discount is the sum of the shares. */
function billDiscountShare(net: number, discountable: number, { billDiscFeat, billDiscParam }: DiscountTerms): number {
  if (billDiscFeat === DISCOUNT.percentage) return percentage(net, billDiscParam);
  if (billDiscFeat !== DISCOUNT.amount || discountable <= 0) return 0;
  return proportion(capDiscount(billDiscParam, discountable), net, discountable);
}

interface DiscountedLine {
  readonly subtotal: number;
  readonly itemDiscAmount: number;
  /** Its share of the bill's discount. */
  readonly billDiscAmount: number;
}

/** A bill keeps its discount's rate as a whole number. False where that is not the rate that was taken off its lines. */
export function isDiscountRateExact(rate: number, lines: readonly DiscountedLine[]): boolean {
  return lines.every(
    ({ subtotal, itemDiscAmount, billDiscAmount }) =>
      billDiscAmount === 0 || billDiscAmount === percentage(subtotal - itemDiscAmount, rate),
  );
}

/** Goes by the line's cost before it is rounded to a minor unit, which is just below 0 for some lines given away. */
function voucherShare(voucher: number, line: PricedLine, itemDiscount: number, discountable: number): number {
  if (voucher === 0 || discountable <= 0) return 0;
  const ofGross = exactProportion(voucher, unitTotal(line), discountable);
  const ofDiscount = exactProportion(voucher, -itemDiscount, discountable);
  return Math.max(0, roundFraction(sumFractions([times(ofGross, fractionOf(line.qty)), ofDiscount])));
}

function exactTax({ taxRate, isInclusive, isAppliedToNett }: TaxDtlsV2, base: number): Fraction {
  // Summed as decimals: as floats, 100 + 8.21 is not 108.21.
  if (isInclusive) return fractionOf(base - proportion(base, 100, sumQuantities(100, taxRate)));
  return isAppliedToNett ? fractionOf(percentage(base, taxRate)) : exactPercentage(base, taxRate);
}

function chargesOf(taxes: readonly TaxDtlsV2[], billDiscount: number, voucher: number): Charge[] {
  return taxes
    .toSorted((a, b) => Number(b.isAppliedToNett) - Number(a.isAppliedToNett) || a.taxCode - b.taxCode)
    .map((tax) => {
      const discount = tax.isDiscInclusive || tax.isAppliedToNett ? billDiscount : 0;
      const baseWithoutVoucher = Math.max(0, minorUnits(tax.taxableAmt) - discount);
      const taxableAmt = Math.max(0, baseWithoutVoucher - voucher);
      return {
        entry: { ...tax, taxableAmt },
        exact: exactTax(tax, taxableAmt),
        exactWithoutVoucher: exactTax(tax, baseWithoutVoucher),
      };
    });
}

/** Rounds each tax once for the bill, hands every line its part of that, and gives the bill's taxes. */
function roundTaxes(charges: readonly Charge[]): TaxDtlsV2[] {
  const firstOfEachTax = charges.filter(
    ({ entry }, index) => charges.findIndex((other) => other.entry.taxCode === entry.taxCode) === index,
  );
  return firstOfEachTax.map(({ entry: first }) => {
    const ofTax = charges.filter(({ entry }) => entry.taxCode === first.taxCode);
    const amounts = roundParts(ofTax.map(({ exact }) => exact));
    for (const [index, { entry }] of ofTax.entries()) entry.amount = amounts[index] ?? 0;
    return { ...first, taxableAmt: sum(ofTax.map(({ entry }) => entry.taxableAmt)), amount: sum(amounts) };
  });
}

/** Everything a bill costs, in minor units. Throws on an amount that is no whole number and a percentage past 100. */
export function priceBill(pricedLines: readonly PricedLine[], terms: DiscountTerms): BillFigures {
  const costs = pricedLines.map(itemDiscountAndNet);
  const subtotal = sum(costs.map(({ net }) => net));
  const discountableSubtotal = sum(costs.map(({ line, net }) => (line.isDiscountable ? net : 0)));
  const voucherBeforeTax = Math.max(0, terms.voucherDiscountBeforeTaxCents ?? 0);

  const lines = costs.map(({ line, itemDiscount, net }) => {
    const billDiscAmount = line.isDiscountable ? billDiscountShare(net, discountableSubtotal, terms) : 0;
    const voucher = line.isDiscountable ? voucherShare(voucherBeforeTax, line, itemDiscount, discountableSubtotal) : 0;
    const charges = chargesOf(line.taxDtls, billDiscAmount, voucher);
    return { id: line.id, net, itemDiscAmount: itemDiscount, billDiscAmount, charges };
  });
  const charges = lines.flatMap((line) => line.charges);
  const taxDtls = roundTaxes(charges);

  const billDiscAmount = sum(lines.map((line) => line.billDiscAmount));
  const discountedSubtotal = subtotal - billDiscAmount;
  const discountableNet = Math.max(0, discountableSubtotal - billDiscAmount);
  const taxWithoutVoucher = charges.filter(({ entry }) => !entry.isInclusive).map((c) => c.exactWithoutVoucher);
  const voucherBaseCents = voucherBase(
    discountableNet,
    discountedSubtotal,
    roundFraction(sumFractions(taxWithoutVoucher)),
  );

  const exclusiveTax = sum(taxDtls.map((tax) => (tax.isInclusive ? 0 : tax.amount)));
  const voucherDiscBeforeTax = Math.min(voucherBeforeTax, discountableNet);
  const taxedTotal = discountedSubtotal - voucherDiscBeforeTax + exclusiveTax;
  const voucherDiscAfterTax = capDiscount(terms.voucherDiscountCents ?? 0, Math.min(voucherBaseCents, taxedTotal));
  const total = taxedTotal - voucherDiscAfterTax;
  const grandTotal = round5(total);

  return {
    subtotal,
    discountableSubtotal,
    billDiscAmount,
    taxDtls,
    taxAmount: sum(taxDtls.map((tax) => tax.amount)),
    voucherDiscBeforeTax,
    voucherDiscAfterTax,
    roundOff: grandTotal - total,
    grandTotal,
    voucherBaseCents,
    voucherBaseBeforeTaxCents: discountableNet,
    lines: lines.map(({ charges, ...line }) => ({ ...line, taxDtls: charges.map(({ entry }) => entry) })),
  };
}
