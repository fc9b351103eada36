import * as v from 'valibot';

export type Row = Record<string, unknown>;

export const isText = (value: unknown): value is string => typeof value === 'string';
export const isNumber = (value: unknown): value is number => Number.isFinite(value);
const uuid = v.pipe(v.string(), v.uuid());
export const isUuid = (value: unknown): value is string => v.is(uuid, value);
const isFlag = (value: unknown): value is boolean => typeof value === 'boolean';

/** Any value as text; "" for none. */
export const textOf = (value: unknown): string => String(value ?? '');

export const entriesOf = (value: unknown): unknown[] => (Array.isArray(value) ? value : []);

/** The back end sends some settings as JSON objects, and others of the same column as texts. */
export function toJsonText(value: unknown): string | null {
  if (value === null || value === undefined) return null;
  return isText(value) ? value : JSON.stringify(value);
}

/**
 * Typed access to a back-end row. A column that does not fit, or is null without a fallback, throws a `TypeError`.
 * The message names the column and never the value, which may be a secret.
 */
export function columnsOf(row: Row) {
  function reader<Value>(expected: string, fits: (value: unknown) => value is Value) {
    const checked = (column: string, value: unknown): Value => {
      if (fits(value)) return value;
      throw new TypeError(`${column} must be ${expected}`);
    };
    return {
      required: (column: string, fallback?: Value) => checked(column, row[column] ?? fallback),
      optional: (column: string) => (row[column] == null ? undefined : checked(column, row[column])),
      list: (column: string) =>
        entriesOf(row[column]).flatMap((entry) => (entry === null ? [] : checked(column, entry))),
    };
  }
  const [texts, numbers, flags] = [
    reader('a text', isText),
    reader('a number', isNumber),
    reader('true or false', isFlag),
  ];
  return {
    text: texts.required,
    optionalText: texts.optional,
    texts: texts.list,
    number: numbers.required,
    optionalNumber: numbers.optional,
    numbers: numbers.list,
    /** An empty one means no, where it is not said to mean yes. */
    flag: (column: string, fallback = false) => flags.required(column, fallback),
  };
}

/** Rows in rising order of a column that holds numbers, or times as the back end writes them. */
export function sortedBy(column: string, rows: readonly Row[]): Row[] {
  return rows.toSorted(({ [column]: a }, { [column]: b }) => {
    if (isNumber(a) && isNumber(b)) return a - b;
    return Number(textOf(a) > textOf(b)) - Number(textOf(a) < textOf(b));
  });
}
