import type { AuthChangeEvent, SupabaseClient } from '@supabase/supabase-js';
import { isAppActive, type KeyValueStorage, onAppActiveChange, type SecretBox } from '@/core/desktop';
import { createListeners } from '../listeners';
import { type AppConfig, chooseAppConfig } from './appConfig';
import { type BackendClient, forwardingClient } from './backendClient';
import { type Connection, hasUsableAddress, openConnection } from './connection';
import { startNetworkMonitor } from './networkMonitor';
import { showNoInternetWarning } from './offlineGuard';
import { openRealtimeSocket, type RealtimeSocket } from './realtimeSocket';
import type { Fetch } from './timedFetch';
import { createSchemaDirectory, type SchemaDirectory } from './userCompany';

/** The build's settings; an unset one is "". */
interface BackendConfig {
  supabaseUrl: string;
  supabaseAnonKey: string;
  remoteConfigUrl: string;
  realtimeUrl: string;
  realtimeSecret: string;
}

export interface BackendOptions {
  config: BackendConfig;
  fetch: Fetch;
  storage: KeyValueStorage;
  secretBox: SecretBox;
  /** Whether the store holds an outlet account. While it does, no data is ever asked for anonymously. */
  isAccountSignedIn(): boolean;
}

export interface Backend {
  readonly supabaseClient: BackendClient;
  readonly realtimeSocket: RealtimeSocket;
  readonly schemas: SchemaDirectory;
  /** Moves to the address of the remote configuration, or of its stored copy. Never fails; takes 5 s at most. */
  loadAppConfig(): Promise<void>;
  activeBackendUrl(): string;

  /** "Not yet known" counts as online. */
  isAppOnline(): boolean;
  onOnlineChange(listener: (isOnline: boolean) => void): () => void;
  /** Probes now instead of at the next turn, and says whether the terminal is online. */
  checkNetwork(): Promise<boolean>;
  /** Whether the terminal is online; when it is not, a banner says so. */
  requireOnline(title?: string): boolean;

  /** Listeners run in a task of their own, so they may call the client. */
  onAuthEvent(listener: (event: AuthChangeEvent) => void): () => void;
  /** For the services that trust the back end's sign-in; null without a session. */
  accessToken(): Promise<string | null>;
  refreshBackendSession(): Promise<boolean>;
  /** Ends this terminal's session only. The stored one is always dropped, also offline. Never fails. */
  signOut(): Promise<void>;
  /** A client of the same back end that stores nothing, for trying a password without touching the session. */
  createTransientClient(): SupabaseClient;

  stop(): void;
}

export function createBackend({ config, fetch, storage, secretBox, isAccountSignedIn }: BackendOptions): Backend {
  const builtIn: AppConfig = { supabase: { url: config.supabaseUrl, anonKey: config.supabaseAnonKey } };
  const authListeners = createListeners<[AuthChangeEvent]>();
  const network = startNetworkMonitor(fetch);
  const realtimeSocket = openRealtimeSocket(config.realtimeUrl, config.realtimeSecret);
  const supabaseClient = forwardingClient(() => connection.client);
  let connection = connect(builtIn);

  function fetchAndWatch(...request: Parameters<Fetch>): Promise<Response> {
    return fetch(...request).catch((error) => {
      network.doubt();
      throw error;
    });
  }

  function connect(target: AppConfig): Connection {
    const opened = openConnection(target, { fetch: fetchAndWatch, isAccountSignedIn, keep: { storage, secretBox } });
    opened.client.auth.onAuthStateChange((event) => {
      if (opened === connection) announce(event);
    });
    return opened;
  }

  function announce(event: AuthChangeEvent) {
    // The library holds its lock while it tells us; a listener that awaited the client there would wait for ever.
    setTimeout(() => authListeners.tell(event));
  }

  function steerAutoRefresh() {
    const { auth } = connection.client;
    void (isAppActive() && network.isOnline() ? auth.startAutoRefresh() : auth.stopAutoRefresh());
  }

  function followAddress() {
    network.watch(hasUsableAddress(connection.config) ? connection.config.supabase.url : null);
    steerAutoRefresh();
  }

  function applyAppConfig(target: AppConfig, label: string) {
    const { url } = target.supabase;
    if (url === connection.config.supabase.url) {
      console.log(`[appConfig] ${label} config matches active client, no swap needed:`, url);
      return;
    }
    console.log(`[appConfig] applying ${label} config, switching Supabase client to:`, url);
    connection.close();
    connection = connect(target);
    followAddress();
  }

  async function signOut() {
    // The library's own sign-out keeps the session when its request fails, and waits behind a refresh that cannot get
    // through. A new client does neither, and no late answer to the old one can bring the session back.
    const ended = connection;
    const accessToken = await ended.dropSession();
    connection = connect(ended.config);
    steerAutoRefresh();
    announce('SIGNED_OUT');
    if (!accessToken || !network.isOnline()) return;
    const { error } = await ended.client.auth.admin.signOut(accessToken, 'local');
    if (error) console.warn('[supabase] The back end was not told of the sign-out:', error.message);
  }

  network.onChange(steerAutoRefresh);
  const stopFollowingApp = onAppActiveChange(steerAutoRefresh);
  followAddress();

  return {
    supabaseClient,
    realtimeSocket,
    schemas: createSchemaDirectory(supabaseClient),
    async loadAppConfig() {
      const chosen = await chooseAppConfig({ builtIn, remoteConfigUrl: config.remoteConfigUrl, fetch, storage });
      if (chosen) applyAppConfig(chosen.config, chosen.label);
      else console.log('[appConfig] no valid cached config, using env fallback:', config.supabaseUrl);
    },
    activeBackendUrl: () => connection.config.supabase.url,

    isAppOnline: network.isOnline,
    onOnlineChange: network.onChange,
    checkNetwork: network.probe,
    requireOnline(title) {
      if (!network.isOnline()) showNoInternetWarning(title);
      return network.isOnline();
    },

    onAuthEvent: authListeners.add,
    accessToken: async () => (await connection.client.auth.getSession()).data.session?.access_token ?? null,
    refreshBackendSession: async () => (await connection.renewAccessToken()) !== null,
    signOut,
    createTransientClient: () => openConnection(connection.config, { fetch, isAccountSignedIn: () => false }).client,

    stop() {
      stopFollowingApp();
      network.stop();
      authListeners.clear();
      realtimeSocket.disconnect();
      connection.close();
    },
  };
}
