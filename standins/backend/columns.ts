import { isObject, type Json } from '../http';
import { restError } from './refusals';

/** What each type of column holds. `uuid`, `serial` and `stamp` fill themselves when a new row leaves them out. */
export interface ColumnValues {
  uuid: string;
  serial: number;
  stamp: string;
  text: string;
  int: number;
  number: number;
  bool: boolean;
  time: string;
  json: Json;
  texts: string[];
  ints: number[];
}
export type ColumnType = keyof ColumnValues;

const ISO_TIME = /^\d{4}-\d\d-\d\d(?:[T ]\d\d:\d\d(?::\d\d(?:\.(\d+))?)?(?:Z|[+-]\d\d:?\d\d)?)?$/;

function timeText(milliseconds: number, microseconds: string): string {
  return new Date(milliseconds).toISOString().replace('Z', `${microseconds}+00:00`);
}

let lastStamp = { milliseconds: 0, microseconds: 0 };

/** The server's own time. Rows stamped within one millisecond keep their order by the microseconds. */
export function stamp(): string {
  const milliseconds = Date.now();
  const before = milliseconds === lastStamp.milliseconds ? lastStamp.microseconds : 0;
  lastStamp = { milliseconds, microseconds: Math.min(before + 1, 999) };
  return timeText(milliseconds, String(lastStamp.microseconds).padStart(3, '0'));
}

function invalid(type: string, value: Json): never {
  const code = type.startsWith('timestamp') ? '22007' : '22P02';
  throw restError(code, `invalid input syntax for type ${type}: "${toText(value)}"`);
}

/** Objects are kept with their shortest keys first, so they rarely come back as they were sent. */
function toJson(value: Json): Json {
  if (Array.isArray(value)) return value.map(toJson);
  if (!isObject(value)) return value;
  const members = Object.entries(value).sort(([a], [b]) => a.length - b.length || (a < b ? -1 : 1));
  return Object.fromEntries(members.map(([key, member]) => [key, toJson(member)]));
}

function toText(value: Json): string {
  return typeof value === 'string' ? value : JSON.stringify(toJson(value));
}

function toNumber(value: Json): number {
  const number = typeof value === 'string' && value.trim() ? Number(value) : value;
  return typeof number === 'number' && Number.isFinite(number) ? number : invalid('numeric', value);
}

function toInt(value: Json): number {
  return /^-?\d+$/.test(toText(value)) ? Number(value) : invalid('bigint', value);
}

function toBool(value: Json): boolean {
  const text = toText(value);
  return text === 'true' || text === 'false' ? text === 'true' : invalid('boolean', value);
}

/** Always UTC with six decimals, so that times compare as texts. */
function toTime(value: Json): string {
  const parts = ISO_TIME.exec(toText(value));
  const milliseconds = parts ? Date.parse(parts[0]) : Number.NaN;
  if (Number.isNaN(milliseconds)) return invalid('timestamp with time zone', value);
  return timeText(milliseconds, (parts?.[1] ?? '').padEnd(6, '0').slice(3, 6));
}

const listOf = (toEntry: (value: Json) => Json) => (value: Json) =>
  Array.isArray(value) ? value.map((entry) => (entry === null ? null : toEntry(entry))) : invalid('array', value);

const CONVERSIONS: Record<ColumnType, (value: Json) => Json> = {
  uuid: toText,
  serial: toInt,
  stamp: toTime,
  text: toText,
  int: toInt,
  number: toNumber,
  bool: toBool,
  time: toTime,
  json: toJson,
  texts: listOf(toText),
  ints: listOf(toInt),
};

/** The value as a column of this type keeps it; refuses one that does not fit. */
export function toColumnValue(type: ColumnType, value: Json): Json {
  return value === null ? null : CONVERSIONS[type](value);
}

/** Orders two values of one column, neither of them null. */
export function compareValues(a: Json, b: Json): number {
  if (typeof a === 'number' && typeof b === 'number') return a - b;
  const [left, right] = [toText(a), toText(b)];
  return left < right ? -1 : Number(left > right);
}
