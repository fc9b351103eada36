/*
 * Keeps the figures of the open bill and its discounts together in one flat state. A newly worked
 * out summary replaces everything at once, so figures of two calculations never mix. The discount
 * clearing names just the points and voucher discounts, so the totals stand until the next summary
 * is set. All reducers work from the same initial state, in which every amount is 0.
 */
import { createSlice, type PayloadAction } from '@reduxjs/toolkit';
import type { TaxDtlsV2 } from '@/core/database';
import { fieldReducers } from '../fieldReducers';

/** The open bill's figures, in minor units. */
export interface PriceSummary {
  subTotal: number;
  allTaxDtls: TaxDtlsV2[];
  taxAmount: number;
  roundOff: number;
  grandTotal: number;
  paidAmount: number;
  /** Negative while money is due. */
  change: number;
  isPaid: boolean;
  discountableSubt: number;
  billDiscAmount: number;
}

/** What the member's choices take off, and the bases that vouchers are worked out on. Minor units. */
export interface DiscountFigures {
  pointsDiscountCents: number;
  voucherDiscountCents: number;
  voucherDiscountBeforeTaxCents: number;
  cashbackDiscountCents: number;
  voucherBaseCents: number;
  voucherBaseBeforeTaxCents: number;
}

/**
 * The discount figures as a caller may hand them over: each one can be left out or null, and is
 * then stored as 0.
 */
type OptionalFigures = { [Figure in keyof DiscountFigures]?: number | null };

const initialState: PriceSummary & DiscountFigures = {
  subTotal: 0,
  allTaxDtls: [],
  taxAmount: 0,
  roundOff: 0,
  grandTotal: 0,
  paidAmount: 0,
  change: 0,
  isPaid: false,
  discountableSubt: 0,
  billDiscAmount: 0,
  pointsDiscountCents: 0,
  voucherDiscountCents: 0,
  voucherDiscountBeforeTaxCents: 0,
  cashbackDiscountCents: 0,
  voucherBaseCents: 0,
  voucherBaseBeforeTaxCents: 0,
};

const { resetFields, reset } = fieldReducers(initialState);

export const priceSummarySlice = createSlice({
  name: 'priceSummary',
  initialState,
  reducers: {
    // Builds a new state instead of merging into the old one. With 500 stored in
    // pointsDiscountCents, a payload without that figure leaves 0, not 500. The fields are listed
    // one by one, so extra properties on the payload stay out of the store.
    SET_PRICE_SUMMARY: (_state, { payload }: PayloadAction<PriceSummary & OptionalFigures>) => ({
      subTotal: payload.subTotal,
      allTaxDtls: payload.allTaxDtls,
      taxAmount: payload.taxAmount,
      roundOff: payload.roundOff,
      grandTotal: payload.grandTotal,
      paidAmount: payload.paidAmount,
      change: payload.change,
      isPaid: payload.isPaid,
      discountableSubt: payload.discountableSubt,
      billDiscAmount: payload.billDiscAmount,
      pointsDiscountCents: payload.pointsDiscountCents ?? 0,
      voucherDiscountCents: payload.voucherDiscountCents ?? 0,
      voucherDiscountBeforeTaxCents: payload.voucherDiscountBeforeTaxCents ?? 0,
      cashbackDiscountCents: payload.cashbackDiscountCents ?? 0,
      voucherBaseCents: payload.voucherBaseCents ?? 0,
      voucherBaseBeforeTaxCents: payload.voucherBaseBeforeTaxCents ?? 0,
    }),
    CLEAR_DISCOUNT_CENTS: resetFields('pointsDiscountCents', 'voucherDiscountCents'),
    RESET_PRICE_SUMMARY: reset,
  },
});

export const { SET_PRICE_SUMMARY, CLEAR_DISCOUNT_CENTS, RESET_PRICE_SUMMARY } = priceSummarySlice.actions;
