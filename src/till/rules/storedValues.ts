import { isRecord, parseJson } from '@/core/json';
import { toFiniteNumber } from '@/core/money';

// Till records come from the back end and from older builds: what does not read counts as empty, and nothing throws.

export function wholeNumber(value: unknown): number {
  return Math.round(toFiniteNumber(value)) || 0;
}

export function objectOrNull(value: unknown): Record<string, unknown> | null {
  return isRecord(value) ? value : null;
}

export function storedObject(text: string | null): Record<string, unknown> | null {
  return objectOrNull(parseJson(text));
}

const inKeyOrder = (text: string | null) =>
  JSON.stringify(parseJson(text), (_key, value) =>
    isRecord(value) ? Object.fromEntries(Object.entries(value).sort(([a], [b]) => (a < b ? -1 : 1))) : value,
  );

/** The back end returns objects with their keys in any order. Keeping the stored text makes that no change. */
export function keepEqualJson<Text extends string | null>(stored: Text | undefined, downloaded: Text): Text {
  return stored !== undefined && inKeyOrder(stored) === inKeyOrder(downloaded) ? stored : downloaded;
}
