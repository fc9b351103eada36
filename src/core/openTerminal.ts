import { createBackend } from './backend';
import { openDatabase } from './database';
import type { BuildConfig, DatabaseFiles, KeyValueStorage, SecretBox } from './desktop';
import { type AppStore, openAppStore, type PersistedStore, type StoreServices } from './store';
import type { Terminal } from './terminal';

export interface TerminalServices {
  config: BuildConfig;
  fetch: typeof fetch;
  storage: KeyValueStorage;
  secretBox: SecretBox;
  databaseFiles: DatabaseFiles;
  now?: () => Date;
  onSaveFailure?: StoreServices['onSaveFailure'];
  /** Awaited when there is no database yet, or none any more. Until it has succeeded, every start calls it again. */
  beforeNewDatabase?(persistence: PersistedStore): Promise<void>;
}

export interface OpenTerminal extends Terminal {
  readonly persistence: PersistedStore;
  close(): Promise<void>;
}

/** Database, stored state and back-end client, ready for use. Only the database can make it fail. */
export async function openTerminal(services: TerminalServices): Promise<OpenTerminal> {
  const { config, fetch, storage, secretBox, databaseFiles, now = () => new Date() } = services;
  let store: AppStore | undefined;
  const backend = createBackend({
    config: {
      supabaseUrl: config.PUBLIC_SUPABASE_URL,
      supabaseAnonKey: config.PUBLIC_SUPABASE_ANON_KEY,
      remoteConfigUrl: config.REMOTE_CONFIG_URL,
      realtimeUrl: config.REALTIME_URL,
      realtimeSecret: config.REALTIME_SECRET,
    },
    fetch,
    storage,
    secretBox,
    isAccountSignedIn: () => Boolean(store?.getState().outletAuth.outletToken),
  });
  // The back end comes first, so that its probe, its socket and its configuration are under way while the files open.
  const openingStore = openAppStore(services);
  const beforeCreating = async () => services.beforeNewDatabase?.(await openingStore);
  const [db, persistence] = await Promise.all([
    openDatabase({ files: databaseFiles, secretBox, beforeCreating }),
    openingStore,
    backend.loadAppConfig(),
  ]).catch((error) => {
    backend.stop();
    throw error;
  });
  store = persistence.store;

  async function close() {
    backend.stop();
    await persistence.close().finally(db.close);
  }

  return { db, store, backend, storage, config, fetch, now, persistence, close };
}
