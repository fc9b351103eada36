export { syncTransactionsSupa, syncTransactionsSupa_byId, syncTransItemsSupa } from './operations/billPull';
export {
  hasUnsentSales,
  pushUnsyncedTransactions,
  pushUnsyncedTransItems,
  uploadTransactions,
  uploadTransItems,
} from './operations/billUpload';
export { type CompanyScope, currentOwnerId, openCompanyScope } from './operations/companyScope';
export { currentGeneration, endGeneration, type Generation, StaleRunError } from './operations/generation';
export { broadcastDataUpdate, connectedSocket } from './operations/realtimeNotices';
export { startBillUploads } from './operations/startBillUploads';
export { type NoticePulls, startRealtimeListener } from './operations/startRealtimeListener';
export { toTransactionRow, toTransItemRow } from './rules/billRows';
