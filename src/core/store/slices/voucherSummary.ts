import { createSlice } from '@reduxjs/toolkit';
import { fieldReducers } from '../fieldReducers';

export type VoucherCampaignType = 'discount' | 'cashback' | 'points';
export type VoucherPriorityOrder = 'fixed-then-percentage' | 'percentage-then-fixed' | 'campaign-order';

/** What one accepted voucher gives. Figures that do not apply to its kind are 0. */
export interface VoucherLine {
  voucherId: string;
  title: string;
  campaignType: VoucherCampaignType;
  calculationType: 'fixed' | 'percentage' | 'multiplier';
  discount: number;
  taxOrder: 'before_tax' | 'after_tax';
  base: number;
  cashback: number;
  points: number;
  pointsMultiplier: number;
}

/** A line with all else that its redemption needs. */
export interface AppliedVoucher extends VoucherLine {
  /** The owner of the copy, else the member on the bill. */
  memberId: string | null;
  /** The member's copy that it was applied through. */
  memberVoucherId: string | null;
  /** After this use. */
  usesLeft: number;
}

/** All amounts are minor units. */
export interface VoucherSummary {
  eligible: boolean;
  isApplied: boolean;
  lines: AppliedVoucher[];
  appliedVoucherIds: string[];
  totalDiscount: number;
  totalDiscountBeforeTax: number;
  totalDiscountAfterTax: number;
  totalCashback: number;
  campaignType: VoucherCampaignType;
  title: string;
  /** Discount and cashback. */
  finalRewardAmount: number;
  pointsEarned: number;
  pointsMultiplier: number;
  /** The base of after-tax vouchers. */
  grandTotal: number;
}

interface AppliedVouchers {
  summary: VoucherSummary | null;
  creditEarned: number;
  pointsEarned: number;
  discountAmount: number;
  selectedVoucherId: string | null;
  pointsMultiplier: number;
  /** The outlet's setting; it outlives the bill. */
  priorityOrder: VoucherPriorityOrder;
}

const initialState: AppliedVouchers = {
  summary: null,
  creditEarned: 0,
  pointsEarned: 0,
  discountAmount: 0,
  selectedVoucherId: null,
  pointsMultiplier: 1,
  priorityOrder: 'fixed-then-percentage',
};

const { setValue, resetFields } = fieldReducers(initialState);

export const voucherSummarySlice = createSlice({
  name: 'voucherSummary',
  initialState,
  reducers: {
    SET_VOUCHER_SUMMARY: setValue('summary'),
    SET_VOUCHER_CREDIT: setValue('creditEarned'),
    SET_VOUCHER_POINTS: setValue('pointsEarned'),
    SET_VOUCHER_DISCOUNT: setValue('discountAmount'),
    SET_VOUCHER_MULTIPLIER: setValue('pointsMultiplier'),
    SET_SELECTED_VOUCHER_ID: setValue('selectedVoucherId'),
    SET_VOUCHER_PRIORITY: setValue('priorityOrder'),
    CLEAR_VOUCHER_SUMMARY: resetFields(
      'summary',
      'creditEarned',
      'pointsEarned',
      'discountAmount',
      'selectedVoucherId',
      'pointsMultiplier',
    ),
  },
});

export const {
  SET_VOUCHER_SUMMARY,
  SET_VOUCHER_CREDIT,
  SET_VOUCHER_POINTS,
  SET_VOUCHER_DISCOUNT,
  SET_VOUCHER_MULTIPLIER,
  SET_SELECTED_VOUCHER_ID,
  SET_VOUCHER_PRIORITY,
  CLEAR_VOUCHER_SUMMARY,
} = voucherSummarySlice.actions;
