export type { BackendClient } from './backendClient';
export { resolveCompanySchema } from './companySchema';
export { type Backend, type BackendConfig, type BackendOptions, createBackend } from './createBackend';
export { useCompanySchema, useNetworkStatus } from './hooks';
export { OfflineGuardError, showNoInternetWarning } from './offlineGuard';
export {
  type BillNotice,
  type IncomingEvents,
  type OutgoingEvents,
  RECONNECTION_DELAY_MS,
  type RealtimeSocket,
  type RelayEnvelope,
} from './realtimeSocket';
export {
  dataOrThrow,
  describeRequestError,
  isJwtExpiredError,
  type RequestFailure,
  retryOnLostBlob,
  SupabaseRequestError,
} from './requestError';
export { REQUEST_TIMEOUT_HEADER } from './timedFetch';
export { fetchUserCompany, type UserCompany } from './userCompany';
