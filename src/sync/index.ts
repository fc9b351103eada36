export { useFirstSync } from './hooks/useFirstSync';
export { useSyncData } from './hooks/useSyncData';
export { useSyncPrompts } from './hooks/useSyncPrompts';
export {
  logActivity,
  logErrorActivity,
  logWarningActivity,
  resetActivitySession,
  startActivityLog,
} from './operations/activity/activityLog';
export { syncTransactionsSupa, syncTransactionsSupa_byId, syncTransItemsSupa } from './operations/bills/billPull';
export {
  hasUnsentSales,
  offerUnsentSales,
  pushUnsyncedTransactions,
  pushUnsyncedTransItems,
  uploadTransactions,
  uploadTransItems,
} from './operations/bills/billUpload';
export { startBillUploads } from './operations/bills/startBillUploads';
export { type CompanyScope, currentOwnerId, openCompanyScope } from './operations/foundations/companyScope';
export { currentGeneration, endGeneration, type Generation, StaleRunError } from './operations/foundations/generation';
export { forgetSyncCursors } from './operations/foundations/syncCursors';
export { syncItemsSupa } from './operations/masterData/itemPull';
export { NO_OUTLETS_FAILURE, syncOutletsSupa, syncPosDetailsSupa } from './operations/masterData/masterTables';
export { updateOutletMembershipSettings, updatePosTableLayout } from './operations/masterData/settingWrites';
export { markSoldOut, startSoldOutPush } from './operations/masterData/soldOut';
export { upsertOnboardingInfo } from './operations/onboarding/onboardingUpload';
export { broadcastDataUpdate, connectedSocket } from './operations/realtime/realtimeNotices';
export { startRealtimeListener } from './operations/realtime/startRealtimeListener';
export {
  handleBootstrapAuthSyncSupabase,
  handleSyncDataSupabase,
  handleSyncItemListSupabase,
} from './operations/runs/fullPull';
export { pushUnsyncedDataSupabase, tryPush } from './operations/runs/fullPush';
export { startSessionWatch } from './operations/runs/sessionExpiry';
export { startSyncManager } from './operations/runs/startSyncManager';
export { syncItemStockSupa } from './operations/stock/stockPull';
export { startStockPush } from './operations/stock/stockPush';
export { toTransactionRow, toTransItemRow } from './rules/billRows';
