import type { AppStore } from './appStore';
import { CLEAR_LOGGED_IN_MEMBER, RESET_MEMBERSHIP_SESSION } from './slices/membership';
import { CLEAR_OPEN_TRANSACTION } from './slices/openTrans';
import { CLEAR_VOUCHER_SUMMARY } from './slices/voucherSummary';

/** Leaves the open bill, with its member and vouchers. The bill itself, the cart and entered payments stay. */
export function clearOpenBillState({ dispatch }: Pick<AppStore, 'dispatch'>): void {
  dispatch(CLEAR_OPEN_TRANSACTION());
  dispatch(CLEAR_LOGGED_IN_MEMBER());
  dispatch(RESET_MEMBERSHIP_SESSION());
  dispatch(CLEAR_VOUCHER_SUMMARY());
}
