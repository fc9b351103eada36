import { isAction, type Middleware } from '@reduxjs/toolkit';
import { type AppStore, createAppStore } from './appStore';
import { RESET_REDUX, type RootState } from './rootReducer';
import { forgetShutWebhooks, withShutWebhooks } from './shutWebhooks';
import {
  fileOf,
  fileText,
  NEVER_OUTDATED,
  readSlice,
  replacesLockedFile,
  type SliceKey,
  type StoreServices,
} from './sliceFiles';

/** Long enough for the actions of one tap to share a write. */
const SAVE_DELAY_MS = 50;
const RETRY_DELAY_MS = 5000;

export interface PersistedStore {
  store: AppStore;
  /** The sealed slices that started empty because their files did not open, as when the key store is locked. */
  shutSlices: readonly SliceKey[];
  /** Whether any other file was damaged, so that something older or nothing took the place of what it held. */
  hasDamagedSlices: boolean;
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

/** In a page that has just started no sync is running, and the open bill is priced anew. */
const PASSING: readonly SliceKey[] = ['syncingSlice', 'priceSummary'];
const storedKeys = (state: RootState) => (Object.keys(state) as SliceKey[]).filter((key) => !PASSING.includes(key));

/** The store as it was left, saving itself soon after each change: one file a slice. */
export async function openAppStore(services: StoreServices): Promise<PersistedStore> {
  const initial = createAppStore().getState();
  const restored: Partial<RootState> = {};
  const onDisk = new Map<SliceKey, Version>();
  const locked = new Set<SliceKey>();
  let hasDamagedSlices = false;

  async function restore<Key extends SliceKey>(key: Key) {
    const { slice, isCurrent, isLocked, isDamaged } = await readSlice(services, key, initial[key]);
    restored[key] = slice;
    hasDamagedSlices ||= isDamaged && !isLocked;
    if (isLocked) locked.add(key);
    else if (isCurrent) onDisk.set(key, versionOf(slice));
  }

  const releaseLocked: Middleware = (api) => (next) => (action) => {
    const before = api.getState();
    const result = next(action);
    if (RESET_REDUX.match(action)) forgetShutWebhooks(services);
    for (const key of locked) {
      if (isAction(action) && replacesLockedFile(key, action, [before, api.getState()])) locked.delete(key);
    }
    return result;
  };

  await Promise.all(storedKeys(initial).map(restore));
  const webhooks = restored.webHookData ?? initial.webHookData;
  restored.webHookData = await withShutWebhooks(services, webhooks, locked.has('webHookData'));
  const shutSlices = [...locked].filter((key) => restored[key] === initial[key]);
  const saved = keepSaved(createAppStore(restored, releaseLocked), services, onDisk, locked);
  return { ...saved, shutSlices, hasDamagedSlices };
}

/** `onDisk` holds what a restart would bring back, for the slices where that is certain. `locked` ones are not written. */
function keepSaved(
  store: AppStore,
  { storage, secretBox, onSaveFailure }: StoreServices,
  onDisk: Map<SliceKey, Version>,
  locked: ReadonlySet<SliceKey>,
): Omit<PersistedStore, 'shutSlices' | 'hasDamagedSlices'> {
  /** By their delay: a change does not wait for a retry that is due later. */
  const timers = new Map<number, ReturnType<typeof setTimeout>>();
  let lastSave: Promise<unknown> = Promise.resolve();
  let isFailing = false;
  let isClosed = false;

  function unsaved(): [SliceKey, Version][] {
    const state = store.getState();
    return storedKeys(state)
      .filter((key) => !locked.has(key) && state[key] !== onDisk.get(key)?.slice)
      .flatMap((key): [SliceKey, Version][] => {
        const version = versionOf(state[key]);
        if (version.json !== onDisk.get(key)?.json) return [[key, version]];
        onDisk.set(key, version);
        return [];
      });
  }

  /** Removing a file takes no room, so it succeeds on a full disk. */
  function withdrawOutdated(key: SliceKey) {
    if (key !== NEVER_OUTDATED) return;
    onDisk.delete(key);
    try {
      storage.removeItemSync(fileOf(key));
    } catch (error) {
      console.error(`The outdated file of "${key}" could not be removed:`, error);
    }
  }

  async function saveUnsaved() {
    const writes = unsaved().map(async ([key, version]) => {
      onDisk.delete(key);
      await storage.setItem(fileOf(key), fileText(secretBox, key, version.json)).catch((error) => {
        withdrawOutdated(key);
        throw error;
      });
      // A blocking write made meanwhile has landed behind this one.
      if (!onDisk.has(key)) onDisk.set(key, version);
    });
    const results = await Promise.allSettled(writes);
    throwFailures(results.flatMap((result) => (result.status === 'rejected' ? [result.reason] : [])));
  }

  function flush() {
    const save = lastSave.then(saveUnsaved);
    lastSave = save.then(
      () => {
        isFailing = false;
      },
      (error) => {
        if (!isFailing) onSaveFailure?.(error);
        isFailing = true;
        saveIn(RETRY_DELAY_MS);
      },
    );
    return save;
  }

  function flushSync() {
    const failures: unknown[] = [];
    for (const [key, version] of unsaved()) {
      try {
        storage.setItemSync(fileOf(key), fileText(secretBox, key, version.json));
        onDisk.set(key, version);
      } catch (error) {
        withdrawOutdated(key);
        failures.push(error);
      }
    }
    throwFailures(failures);
  }

  function saveIn(delay: number) {
    if (isClosed || timers.has(delay)) return;
    const timer = setTimeout(() => {
      timers.delete(delay);
      flush().catch((error) => console.error(error));
    }, delay);
    timers.set(delay, timer);
  }

  const unsubscribe = store.subscribe(() => saveIn(SAVE_DELAY_MS));
  // A slice that came from its previous version gets a sound file again.
  if (unsaved().length > 0) saveIn(SAVE_DELAY_MS);

  function close() {
    isClosed = true;
    unsubscribe();
    for (const timer of timers.values()) clearTimeout(timer);
    return flush();
  }

  return { store, flush, flushSync, close };
}

function throwFailures(failures: unknown[]): void {
  if (failures.length > 0) throw new AggregateError(failures, `The state could not be saved: ${failures[0]}`);
}
