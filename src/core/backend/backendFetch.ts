import { JWT_EXPIRED_CODE } from './requestError';
import { addressOf, type Fetch, fetchWithTimeoutAndRetry } from './timedFetch';

const DATA_PATHS = /\/(rest|storage|functions)\/v1\//;
const EXPIRED_TOKEN = new RegExp(`${JWT_EXPIRED_CODE}|jwt expired`, 'i');

interface BackendFetchOptions {
  fetch: Fetch;
  anonKey: string;
  isAccountSignedIn(): boolean;
  /** The access token of a renewed session, or null when there is none to be had. */
  renewAccessToken(): Promise<string | null>;
}

/** The only network function of a client: time limits, read retries, and one repeat after a session refresh. */
export function createBackendFetch(options: BackendFetchOptions): Fetch {
  const { fetch, anonKey, isAccountSignedIn, renewAccessToken } = options;
  let pendingSessionRefresh: Promise<string | null> | null = null;

  return async (input, init) => {
    if (!DATA_PATHS.test(addressOf(input))) return fetchWithTimeoutAndRetry(fetch, input, init);

    // Without a usable session the library falls back on the anonymous key. Reads would then succeed with no rows,
    // which a pull cannot tell from "everything was deleted".
    const headers = new Headers(init?.headers);
    if (headers.get('Authorization') === `Bearer ${anonKey}` && isAccountSignedIn()) {
      return Response.json({ code: JWT_EXPIRED_CODE, message: 'JWT expired' }, { status: 401 });
    }

    const response = await fetchWithTimeoutAndRetry(fetch, input, init);
    if (response.status !== 401 || !EXPIRED_TOKEN.test(await response.clone().text())) return response;

    pendingSessionRefresh ??= renewAccessToken().finally(() => {
      pendingSessionRefresh = null;
    });
    const token = await pendingSessionRefresh;
    if (!token) return response;
    headers.set('Authorization', `Bearer ${token}`);
    return fetchWithTimeoutAndRetry(fetch, input, { ...init, headers });
  };
}
