import { parseJson } from '@/core/json';
import { toFiniteNumber } from '@/core/money';

// Till records come from the back end and from older builds: what does not read counts as empty, and nothing throws.

export function wholeNumber(value: unknown): number {
  return Math.round(toFiniteNumber(value)) || 0;
}

export function isObject(value: unknown): value is Record<string, unknown> {
  return typeof value === 'object' && value !== null && !Array.isArray(value);
}

export function objectOrNull(value: unknown): Record<string, unknown> | null {
  return isObject(value) ? value : null;
}

export function storedObject(text: string | null): Record<string, unknown> | null {
  return objectOrNull(parseJson(text));
}
