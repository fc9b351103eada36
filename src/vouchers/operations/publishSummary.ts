/*
 * Compares the summary with what the store holds and, if anything differs, spreads its figures
 * over separate store entries. All of them are written in one run, so that they stem from one
 * summary. Without a summary, amounts fall to 0, the multiplier to 1 and the selected id to null.
 */
import {
  type AppStore,
  SET_SELECTED_VOUCHER_ID,
  SET_VOUCHER_CREDIT,
  SET_VOUCHER_DISCOUNT,
  SET_VOUCHER_DISCOUNT_BEFORE_TAX_CENTS,
  SET_VOUCHER_DISCOUNT_CENTS,
  SET_VOUCHER_MULTIPLIER,
  SET_VOUCHER_POINTS,
  SET_VOUCHER_SUMMARY,
  type VoucherSummary,
} from '@/core/store';

/** Puts the summary where pricing and completion read it, unless it is there already. */
export function publishVoucherSummary({ getState, dispatch }: AppStore, summary: VoucherSummary | null): void {
  const { voucherSummary, membership } = getState();
  const [beforeTax, afterTax] = [summary?.totalDiscountBeforeTax ?? 0, summary?.totalDiscountAfterTax ?? 0];
  // Matching text is not enough: if either membership amount differs, everything is dispatched
  // again.
  const isThere =
    JSON.stringify(voucherSummary.summary) === JSON.stringify(summary) &&
    membership.voucherDiscountBeforeTaxCents === beforeTax &&
    membership.voucherDiscountCents === afterTax;
  if (isThere) return;
  dispatch(SET_VOUCHER_SUMMARY(summary));
  dispatch(SET_VOUCHER_DISCOUNT_CENTS(afterTax));
  dispatch(SET_VOUCHER_DISCOUNT_BEFORE_TAX_CENTS(beforeTax));
  dispatch(SET_VOUCHER_DISCOUNT(summary?.totalDiscount ?? 0));
  dispatch(SET_VOUCHER_CREDIT(summary?.totalCashback ?? 0));
  dispatch(SET_VOUCHER_POINTS(summary?.pointsEarned ?? 0));
  dispatch(SET_VOUCHER_MULTIPLIER(summary?.pointsMultiplier ?? 1));
  dispatch(SET_SELECTED_VOUCHER_ID(summary?.appliedVoucherIds[0] ?? null));
}
