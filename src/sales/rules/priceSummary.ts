/*
 * Turns the lines of a bill, the cart and the choices made at checkout into the figures to show
 * and to pay. The bill's lines are narrowed first, then priced together with the cart's, and only
 * the resulting grand total is settled against the payments. No state is kept between calls.
 */
import type { TaxDtlsV2 } from '@/core/database';
import type { DiscountFigures, PriceSummary } from '@/core/store';
import { type DiscountTerms, type PricedLine, priceBill } from './billPricing';
import { type ItemDiscount, NO_BILL_DISCOUNT } from './linePricing';
import { type PaymentTerms, settle } from './payments';
import { type ChosenUnits, linesOfPart, type PaidUnits } from './splitBill';

/** All that checkout has chosen for a bill, as plain values. */
export interface CheckoutTerms extends DiscountTerms, PaymentTerms {
  readonly isSplit: boolean;
  /**
   * Read only while isSplit is set.
   */
  readonly splitTransItem: readonly ChosenUnits[];
}

export interface PriceSummaryPayload<Line = PricedLine & ItemDiscount> extends CheckoutTerms {
  /** The bill's unpaid lines. */
  readonly transData?: readonly Line[];
  /**
   * Added whole: neither a split nor paidUnits narrows them.
   */
  readonly cartItemData?: readonly PricedLine[];
  readonly paidUnits?: PaidUnits;
}

export interface CalculatedSummary extends PriceSummary, DiscountFigures {
  lineTaxDtls: { id: string; taxDtls: TaxDtlsV2[] }[];
}

/** Gives the zero summary. */
export const NOTHING_TO_PRICE: PriceSummaryPayload = {
  ...NO_BILL_DISCOUNT,
  paidAmountRecords: [],
  isSplit: false,
  splitTransItem: [],
};

/** The sent lines that are priced: of a part, the units chosen for it; else all units that no part has paid. */
export function linesToPay<Line extends PricedLine & ItemDiscount>(
  payload: PriceSummaryPayload<Line>,
): readonly Line[] {
  const { isSplit, splitTransItem, transData = [], paidUnits = new Map() } = payload;
  const chosen = isSplit ? splitTransItem : transData;
  // With units paid but no split, the lines themselves serve as the choice, and linesOfPart cuts
  // them to what is left. With neither, they pass through untouched and keep the amounts they came
  // with.
  return isSplit || paidUnits.size > 0 ? linesOfPart(transData, chosen, paidUnits) : transData;
}

export function calculatePricing(payload: PriceSummaryPayload): CalculatedSummary {
  const lines = [...linesToPay(payload), ...(payload.cartItemData ?? [])];
  const bill = priceBill(lines, payload);
  // Nothing is due on an empty bill, so settle would call it paid. It is answered apart: even with
  // 500 in cash entered, paid is 0 and isPaid false.
  const payment = lines.length > 0 ? settle(bill.grandTotal, payload) : { paid: 0, change: 0, isPaid: false };
  return {
    subTotal: bill.subtotal,
    allTaxDtls: bill.taxDtls,
    taxAmount: bill.taxAmount,
    roundOff: bill.roundOff,
    grandTotal: bill.grandTotal,
    paidAmount: payment.paid,
    change: payment.change,
    isPaid: payment.isPaid,
    discountableSubt: bill.discountableSubtotal,
    billDiscAmount: bill.billDiscAmount,
    pointsDiscountCents: payload.pointsDiscountCents ?? 0,
    voucherDiscountCents: bill.voucherDiscAfterTax,
    voucherDiscountBeforeTaxCents: bill.voucherDiscBeforeTax,
    cashbackDiscountCents: payload.cashbackDiscountCents ?? 0,
    voucherBaseCents: bill.voucherBaseCents,
    voucherBaseBeforeTaxCents: bill.voucherBaseBeforeTaxCents,
    lineTaxDtls: bill.lines.map(({ id, taxDtls }) => ({ id, taxDtls })),
  };
}
