import { createBackend } from './backend';
import { openDatabase } from './database';
import type { BuildConfig, DatabaseFiles, KeyValueStorage, SecretBox } from './desktop';
import { openAppStore, type PersistedStore } from './store';
import type { Terminal } from './terminal';

export interface TerminalServices {
  config: BuildConfig;
  fetch: typeof fetch;
  storage: KeyValueStorage;
  secretBox: SecretBox;
  databaseFiles: DatabaseFiles;
  now?: () => Date;
}

export interface OpenTerminal extends Terminal {
  readonly persistence: PersistedStore;
  close(): Promise<void>;
}

/** Database, stored state and back-end client, ready for use. Only the database can make it fail. */
export async function openTerminal(services: TerminalServices): Promise<OpenTerminal> {
  const { config, fetch, storage, secretBox, databaseFiles, now = () => new Date() } = services;
  const [db, persistence] = await Promise.all([
    openDatabase({ files: databaseFiles, secretBox }),
    openAppStore({ storage, secretBox }),
  ]);
  const { store } = persistence;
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
    isAccountSignedIn: () => store.getState().outletAuth.outletToken !== '',
  });
  await backend.loadAppConfig();

  async function close() {
    backend.stop();
    await persistence.close();
    db.close();
  }

  return { db, store, backend, storage, now, persistence, close };
}
