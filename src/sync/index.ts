export { useFirstSync } from './hooks/useFirstSync';
export { useSyncData } from './hooks/useSyncData';
export { useSyncPrompts } from './hooks/useSyncPrompts';
export {
  logActivity,
  logErrorActivity,
  logWarningActivity,
  resetActivitySession,
  startActivityLog,
} from './operations/activityLog';
export { syncTransactionsSupa, syncTransactionsSupa_byId, syncTransItemsSupa } from './operations/billPull';
export {
  hasUnsentSales,
  pushUnsyncedTransactions,
  pushUnsyncedTransItems,
  uploadTransactions,
  uploadTransItems,
} from './operations/billUpload';
export { type CompanyScope, currentOwnerId, openCompanyScope } from './operations/companyScope';
export {
  handleBootstrapAuthSyncSupabase,
  handleSyncDataSupabase,
  handleSyncItemListSupabase,
} from './operations/fullPull';
export { pushUnsyncedDataSupabase, tryPush } from './operations/fullPush';
export { currentGeneration, endGeneration, type Generation, StaleRunError } from './operations/generation';
export { syncItemsSupa } from './operations/itemPull';
export { syncOutletsSupa, syncPosDetailsSupa } from './operations/masterTables';
export { NOTICE_PULLS } from './operations/noticePulls';
export { broadcastDataUpdate, connectedSocket } from './operations/realtimeNotices';
export { startSessionWatch } from './operations/sessionExpiry';
export { updateOutletMembershipSettings, updatePosTableLayout } from './operations/settingWrites';
export { startBillUploads } from './operations/startBillUploads';
export { type NoticePulls, startRealtimeListener } from './operations/startRealtimeListener';
export { startSyncManager } from './operations/startSyncManager';
export { syncItemStockSupa } from './operations/stockPull';
export { startStockPush } from './operations/stockPush';
export { toTransactionRow, toTransItemRow } from './rules/billRows';
