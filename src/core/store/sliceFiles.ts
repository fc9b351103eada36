import type { KeyValueStorage, SecretBox } from '@/core/desktop/storage';
import type { RootState } from './rootReducer';

export type SliceKey = keyof RootState;

export interface StoreServices {
  storage: KeyValueStorage;
  secretBox: SecretBox;
}

/** Pairing tokens, and webhook addresses, which commonly carry their key. */
const SEALED: readonly SliceKey[] = ['kds', 'webHookData'];

export const fileOf = (key: SliceKey) => `store:${key}`;

export function fileText(secretBox: SecretBox, key: SliceKey, json: string): string {
  return SEALED.includes(key) ? secretBox.seal(json) : json;
}

const kindOf = (value: unknown) => (value === null ? 'null' : Array.isArray(value) ? 'list' : typeof value);
const isRecord = (value: unknown): value is Record<string, unknown> => kindOf(value) === 'object';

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

/** The slice from its file, else from the version before; nothing when neither can be read. */
export async function readSlice<Slice extends object>(
  { storage, secretBox }: StoreServices,
  key: SliceKey,
  initial: Slice,
): Promise<{ slice: Slice; isCurrent: boolean } | undefined> {
  for (const isCurrent of [true, false]) {
    try {
      const text = await (isCurrent ? storage.getItem(fileOf(key)) : storage.getPreviousItem(fileOf(key)));
      if (text === null) continue;
      const stored = parseRecord(SEALED.includes(key) ? secretBox.open(text) : text);
      return { slice: completed(initial, stored), isCurrent };
    } catch (error) {
      console.error(`The ${isCurrent ? 'current' : 'previous'} file of "${key}" is unreadable:`, error);
    }
  }
  return undefined;
}

function parseRecord(json: string | null): Record<string, unknown> {
  if (json === null) throw new Error("It was not sealed with this terminal's key.");
  const value: unknown = JSON.parse(json);
  if (!isRecord(value)) throw new Error('It holds no record.');
  return value;
}
