import { type Action, isAnyOf } from '@reduxjs/toolkit';
import type { KeyValueStorage, SecretBox } from '@/core/desktop/storage';
import { isHeld } from '../errors';
import { onceReleased } from '../heldFiles';
import { isRecord } from '../json';
import { RESET_REDUX, type RootState } from './rootReducer';
import { APPLY_REMOTE_KDS_STATION, ENSURE_KDS_IDENTITY, kdsSlice, TOUCH_KDS_PEER } from './slices/kds';
import { webHookDataSlice } from './slices/webHookData';

export type SliceKey = keyof RootState;

export interface StoreServices {
  storage: KeyValueStorage;
  secretBox: SecretBox;
  /** Told when saving begins to fail, and not again until it has succeeded. */
  onSaveFailure?(error: unknown): void;
}

/** Pairing tokens, and webhook addresses, which commonly carry their key. */
const SEALED: Partial<Record<SliceKey, { name: string }>> = { kds: kdsSlice, webHookData: webHookDataSlice };
export const isSealed = (key: string) => key in SEALED;

/** An outdated file of this slice would let the operator before last in without a PIN. Better none at all. */
export const NEVER_OUTDATED: SliceKey = 'userAuth';

const isNobodysChange = isAnyOf(ENSURE_KDS_IDENTITY, APPLY_REMOTE_KDS_STATION, TOUCH_KDS_PEER);

const hasPairings = ({ kds }: RootState) => kds.destinations.length > 0 || kds.peers.length > 0;

/**
 * A sealed file that did not open may do so once the key store is unlocked. Only a person's change replaces it, and no
 * mere setting the pairings: a kitchen screen that has come up as a till will be switched back before anyone asks why.
 */
export function replacesLockedFile(key: SliceKey, action: Action, beforeAndAfter: RootState[]): boolean {
  if (RESET_REDUX.match(action)) return true;
  if (!action.type.startsWith(`${SEALED[key]?.name}/`) || isNobodysChange(action)) return false;
  return key !== 'kds' || beforeAndAfter.some(hasPairings);
}

export const fileOf = (key: SliceKey) => `store:${key}`;

export function fileText(secretBox: SecretBox, key: SliceKey, json: string): string {
  return isSealed(key) ? secretBox.seal(json) : json;
}

const kindOf = (value: unknown) => (value === null ? 'null' : Array.isArray(value) ? 'list' : typeof value);

/** Another release may have stored the slice: a field that is missing, or of another kind, gets its initial value. */
function completed<Slice extends object>(initial: Slice, stored: Record<string, unknown>): Slice {
  const fields = { ...stored };
  for (const [name, initialValue] of Object.entries(initial)) {
    const value = stored[name];
    const fits = initialValue === null ? value !== undefined : kindOf(value) === kindOf(initialValue);
    if (!fits) delete fields[name];
    else if (isRecord(initialValue) && isRecord(value)) fields[name] = completed(initialValue, value);
  }
  return { ...initial, ...fields };
}

interface RestoredSlice<Slice> {
  slice: Slice;
  isCurrent: boolean;
  isLocked: boolean;
  /** Something that was stored has not come back. */
  isDamaged: boolean;
}

/** The slice from its file, else from the version before, else the initial one. */
export async function readSlice<Slice extends object>(
  { storage, secretBox }: StoreServices,
  key: SliceKey,
  initial: Slice,
): Promise<RestoredSlice<Slice>> {
  let [isLocked, isDamaged] = [false, false];
  for (const isCurrent of key === NEVER_OUTDATED ? [true] : [true, false]) {
    try {
      const text = await onceReleased(() =>
        isCurrent ? storage.getItem(fileOf(key)) : storage.getPreviousItem(fileOf(key)),
      );
      if (text === null) continue;
      const { stored, hasGaps } = parseRecord(isSealed(key) ? secretBox.open(text) : text);
      if (hasGaps) console.error(`An entry of "${key}" was null, and is dropped.`);
      const isWhole = isCurrent && !hasGaps;
      return { slice: completed(initial, stored), isCurrent: isWhole, isLocked, isDamaged: !isWhole };
    } catch (error) {
      // Anything older would take the place of a sound file.
      if (isHeld(error)) throw error;
      isLocked = isSealed(key);
      isDamaged = true;
      console.error(`The ${isCurrent ? 'current' : 'previous'} file of "${key}" is unreadable:`, error);
    }
  }
  return { slice: initial, isCurrent: true, isLocked, isDamaged };
}

/** No list of the state holds nulls. One that got in would break whoever goes through that list, at every start. */
function parseRecord(json: string | null): { stored: Record<string, unknown>; hasGaps: boolean } {
  if (json === null) throw new Error("It was not sealed with this terminal's key.");
  let hasGaps = false;
  const stored: unknown = JSON.parse(json, (_name, value) => {
    if (!Array.isArray(value) || !value.includes(null)) return value;
    hasGaps = true;
    return value.filter((entry) => entry !== null);
  });
  if (!isRecord(stored)) throw new Error('It holds no record.');
  return { stored, hasGaps };
}
