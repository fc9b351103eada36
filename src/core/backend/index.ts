export { resolveCompanySchema } from './companySchema';
export { type Backend, type BackendOptions, createBackend } from './createBackend';
export { useNetworkStatus } from './hooks';
export { OfflineGuardError } from './offlineGuard';
export {
  type BillNotice,
  type IncomingEvents,
  RECONNECTION_DELAY_MS,
  type RealtimeSocket,
  type RelayEnvelope,
} from './realtimeSocket';
export {
  dataOrThrow,
  isJwtExpiredError,
  type RequestFailure,
  retryOnLostBlob,
  SupabaseRequestError,
} from './requestError';
export { REQUEST_TIMEOUT_HEADER } from './timedFetch';
export { fetchUserCompany, type UserCompany } from './userCompany';
