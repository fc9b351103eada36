import { createClient, type SupabaseClient, type WebSocketLikeConstructor } from '@supabase/supabase-js';
import * as v from 'valibot';
import type { KeyValueStorage, SecretBox } from '@/core/desktop';
import type { AppConfig } from './appConfig';
import { createBackendFetch } from './backendFetch';
import { openSessionVault } from './sessionVault';
import type { Fetch } from './timedFetch';

interface ConnectionOptions {
  fetch: Fetch;
  isAccountSignedIn(): boolean;
  /** Left out for a client whose session lives in memory only. */
  keep?: { storage: KeyValueStorage; secretBox: SecretBox };
}

/** One client of one back end, with its session. */
export interface Connection {
  readonly config: AppConfig;
  readonly client: SupabaseClient;
  /** The access token of a renewed session; null on any failure. */
  renewAccessToken(): Promise<string | null>;
  /** Cuts the client off from the stored session: whatever it still has under way can no longer change it. */
  close(): void;
  /** Closes, deletes the stored session, and gives the access token that it held. */
  dropSession(): Promise<string | null>;
}

/** The library refuses to be built without an address; this one is never asked. */
const NOWHERE = { url: 'https://unset.invalid', anonKey: 'unset' };
const refuseUnconfigured: Fetch = () => Promise.reject(new TypeError('No back-end address is configured'));

/** The library wants a WebSocket class for its channels, and Node 20 has none. We never open one. */
const NoChannels = class {} as unknown as WebSocketLikeConstructor;

const storedSession = v.pipe(v.string(), v.parseJson(), v.object({ access_token: v.string() }));

export function hasUsableAddress({ supabase }: AppConfig): boolean {
  return /^https?:\/\//i.test(supabase.url.trim()) && URL.canParse(supabase.url) && supabase.anonKey !== '';
}

export function openConnection(config: AppConfig, { fetch, isAccountSignedIn, keep }: ConnectionOptions): Connection {
  const usable = hasUsableAddress(config);
  const { url, anonKey } = usable ? config.supabase : NOWHERE;
  let vault = keep && openSessionVault(keep.storage, keep.secretBox, new URL(url).hostname);
  // Clients with the same key share a lock and each other's sign-in events.
  const storageKey = crypto.randomUUID();

  const client = createClient(url, anonKey, {
    auth: {
      storageKey,
      persistSession: keep !== undefined,
      storage: {
        getItem: async (key) => (key === storageKey && vault ? vault.read() : null),
        setItem: async (key, value) => (key === storageKey ? vault?.write(value) : undefined),
        removeItem: async (key) => (key === storageKey ? vault?.write(null) : undefined),
      },
      // No other tab shares the session, and the browser's lock is taken away from a holder that is merely slow.
      lock: (_name, _timeout, work) => work(),
      // The owner starts and stops the automatic refresh.
      autoRefreshToken: false,
      detectSessionInUrl: false,
    },
    global: {
      fetch: usable ? createBackendFetch({ fetch, anonKey, isAccountSignedIn, renewAccessToken }) : refuseUnconfigured,
    },
    realtime: { transport: NoChannels },
  });

  async function renewAccessToken(): Promise<string | null> {
    const result = await client.auth.refreshSession().catch(() => null);
    return result?.data.session?.access_token ?? null;
  }

  function close() {
    vault = undefined;
    void client.auth.stopAutoRefresh();
  }

  async function dropSession() {
    const held = vault;
    close();
    const session = v.safeParse(storedSession, await held?.read());
    await held?.write(null);
    return session.success ? session.output.access_token : null;
  }

  return { config, client, renewAccessToken, close, dropSession };
}
