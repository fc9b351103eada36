/*
 * Joins the slice reducers into the one reducer of the store and derives the state's type from
 * them, so a slice added to the map is in `RootState` without further typing. Actions pass
 * straight through to the slices, except that a sign-out first strips the state down to its
 * attendance part.
 */
import { combineReducers, createAction, type UnknownAction } from '@reduxjs/toolkit';
import { attendanceSlice } from './slices/attendance';
import { cartListSlice } from './slices/cartList';
import { categoryFilterSlice } from './slices/categoryFilter';
import { displaySettingsSlice } from './slices/displaySettings';
import { einvoiceSlice } from './slices/einvoice';
import { flexibleGridPositionsSlice } from './slices/flexibleGridPositions';
import { generalSettingSlice } from './slices/generalSetting';
import { generalStateSlice } from './slices/generalState';
import { itemDraggableGridListPositioningSlice } from './slices/itemDraggableGridListPositioning';
import { kdsSlice } from './slices/kds';
import { membershipSlice } from './slices/membership';
import { openTransSlice } from './slices/openTrans';
import { outletAuthSlice } from './slices/outletAuth';
import { paymentPaidAmountSlice } from './slices/paymentPaidAmount';
import { priceSummarySlice } from './slices/priceSummary';
import { printingSettingSlice } from './slices/printingSetting';
import { resortItemSlice } from './slices/resortItem';
import { savedPrinterSlice } from './slices/savedPrinter';
import { searchFilterSlice } from './slices/searchFilter';
import { syncingSlice } from './slices/syncing';
import { userAuthSlice } from './slices/userAuth';
import { userSettingSlice } from './slices/userSetting';
import { voucherSummarySlice } from './slices/voucherSummary';
import { webHookDataSlice } from './slices/webHookData';

/**
 * The keys are more than names in memory: `fileOf` builds the file name from them, so `kds` is
 * stored as `store:kds`. Under a new key a slice would no longer find its file and would start as
 * initial. Slices added here are stored too, unless persistence lists them as passing.
 */
const reduceSlices = combineReducers({
  outletAuth: outletAuthSlice.reducer,
  userAuth: userAuthSlice.reducer,
  openTrans: openTransSlice.reducer,
  printingSetting: printingSettingSlice.reducer,
  flexibleGridPositions: flexibleGridPositionsSlice.reducer,
  categoryFilter: categoryFilterSlice.reducer,
  displaySettings: displaySettingsSlice.reducer,
  itemDraggableGridListPositioning: itemDraggableGridListPositioningSlice.reducer,
  searchFilter: searchFilterSlice.reducer,
  cartList: cartListSlice.reducer,
  paymentPaidAmount: paymentPaidAmountSlice.reducer,
  userSetting: userSettingSlice.reducer,
  generalSetting: generalSettingSlice.reducer,
  resortItem: resortItemSlice.reducer,
  generalState: generalStateSlice.reducer,
  webHookData: webHookDataSlice.reducer,
  priceSummary: priceSummarySlice.reducer,
  savedPrinterSlice: savedPrinterSlice.reducer,
  syncingSlice: syncingSlice.reducer,
  membership: membershipSlice.reducer,
  voucherSummary: voucherSummarySlice.reducer,
  attendance: attendanceSlice.reducer,
  einvoice: einvoiceSlice.reducer,
  kds: kdsSlice.reducer,
});

export type RootState = ReturnType<typeof reduceSlices>;

/** Signing the outlet out: all is as on a first start, except punches that are not in the database yet. */
export const RESET_REDUX = createAction('RESET_REDUX');

/**
 * `combineReducers` hands undefined to each slice whose key is absent, and the slice answers with
 * its initial state. On a reset just `attendance` is passed on, so it alone keeps its value; if
 * there is no state yet, it starts as initial too.
 */
export function rootReducer(state: Partial<RootState> | undefined, action: UnknownAction): RootState {
  return reduceSlices(RESET_REDUX.match(action) ? { attendance: state?.attendance } : state, action);
}
