export { type CompanyScope, currentOwnerId, openCompanyScope } from './operations/companyScope';
export { currentGeneration, endGeneration, type Generation, StaleRunError } from './operations/generation';
export { broadcastDataUpdate, connectedSocket } from './operations/realtimeNotices';
export { toTransactionRow, toTransItemRow } from './rules/billRows';
