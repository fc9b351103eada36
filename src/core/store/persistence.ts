import { type AppStore, createAppStore } from './appStore';
import type { RootState } from './rootReducer';
import { fileOf, fileText, readSlice, type SliceKey, type StoreServices } from './sliceFiles';

/** Long enough for the actions of one tap to share a write. */
const SAVE_DELAY_MS = 50;
const RETRY_DELAY_MS = 5000;

export interface PersistedStore {
  store: AppStore;
  /** Resolves when every change so far is on disk; rejects when one could not be written. */
  flush(): Promise<void>;
  /** The same without waiting, for a page that is going away. */
  flushSync(): void;
  /** Flushes; later changes are not saved. */
  close(): Promise<void>;
}

interface Version {
  slice: object;
  json: string;
}

const versionOf = (slice: object): Version => ({ slice, json: JSON.stringify(slice) });

/** No sync is running in a page that has just started, whatever the last one was doing. */
const storedKeys = (state: RootState) => (Object.keys(state) as SliceKey[]).filter((key) => key !== 'syncingSlice');

/** The store as it was left, saving itself soon after each change: one file a slice. */
export async function openAppStore(services: StoreServices): Promise<PersistedStore> {
  const initial = createAppStore().getState();
  const restored: Partial<RootState> = {};
  const onDisk = new Map<SliceKey, Version>();

  async function restore<Key extends SliceKey>(key: Key) {
    const { slice = initial[key], isCurrent = true } = (await readSlice(services, key, initial[key])) ?? {};
    restored[key] = slice;
    if (isCurrent) onDisk.set(key, versionOf(slice));
  }

  await Promise.all(storedKeys(initial).map(restore));
  return keepSaved(createAppStore(restored), services, onDisk);
}

/** `onDisk` holds what a restart would bring back, for the slices where that is certain. */
function keepSaved(
  store: AppStore,
  { storage, secretBox }: StoreServices,
  onDisk: Map<SliceKey, Version>,
): PersistedStore {
  let timer: ReturnType<typeof setTimeout> | undefined;
  let lastSave: Promise<unknown> = Promise.resolve();
  let isClosed = false;

  function unsaved(): [SliceKey, Version][] {
    const state = store.getState();
    return storedKeys(state)
      .filter((key) => state[key] !== onDisk.get(key)?.slice)
      .flatMap((key): [SliceKey, Version][] => {
        const version = versionOf(state[key]);
        if (version.json !== onDisk.get(key)?.json) return [[key, version]];
        onDisk.set(key, version);
        return [];
      });
  }

  async function saveUnsaved() {
    const writes = unsaved().map(async ([key, version]) => {
      onDisk.delete(key);
      await storage.setItem(fileOf(key), fileText(secretBox, key, version.json));
      // A blocking write made meanwhile has landed behind this one.
      if (!onDisk.has(key)) onDisk.set(key, version);
    });
    const results = await Promise.allSettled(writes);
    throwFailures(results.flatMap((result) => (result.status === 'rejected' ? [result.reason] : [])));
  }

  function flush() {
    const save = lastSave.then(saveUnsaved);
    lastSave = save.catch(() => saveIn(RETRY_DELAY_MS));
    return save;
  }

  function flushSync() {
    const failures: unknown[] = [];
    for (const [key, version] of unsaved()) {
      try {
        storage.setItemSync(fileOf(key), fileText(secretBox, key, version.json));
        onDisk.set(key, version);
      } catch (error) {
        failures.push(error);
      }
    }
    throwFailures(failures);
  }

  function saveIn(delay: number) {
    if (isClosed || timer !== undefined) return;
    timer = setTimeout(() => {
      timer = undefined;
      flush().catch((error) => console.error(error));
    }, delay);
  }

  const unsubscribe = store.subscribe(() => saveIn(SAVE_DELAY_MS));
  // A slice that came from its previous version gets a sound file again.
  if (unsaved().length > 0) saveIn(SAVE_DELAY_MS);

  function close() {
    isClosed = true;
    unsubscribe();
    clearTimeout(timer);
    return flush();
  }

  return { store, flush, flushSync, close };
}

function throwFailures(failures: unknown[]): void {
  if (failures.length > 0) throw new AggregateError(failures, `The state could not be saved: ${failures[0]}`);
}
