/*
 * Turns the text of a query's filters into conditions that judge one row at a time as true, false
 * or null. Parameters named and/or go to junction, which splits their bracketed list and calls
 * itself for nested groups; other names are columns and go to comparison. Both read the text and
 * convert the operands once, up front, so unreadable text throws before a row is looked at, and
 * the returned closures only read rows.
 */
import type { Json, JsonObject } from '../http';
import { compareValues, toColumnValue } from './columns';
import type { Table } from './store';
import { bracketedList, unquote, unreadable } from './syntax';

/** As in SQL, a comparison with null is neither true nor false, and only true lets a row through. */
export type Condition = (row: JsonObject) => boolean | null;

const COMPARISONS = new Map<string, (order: number) => boolean>([
  ['eq', (order) => order === 0],
  ['neq', (order) => order !== 0],
  ['gt', (order) => order > 0],
  ['gte', (order) => order >= 0],
  ['lt', (order) => order < 0],
  ['lte', (order) => order <= 0],
]);
const CONSTANTS = new Map<string, Json>([
  ['null', null],
  ['true', true],
  ['false', false],
]);

/**
 * Null stays null: on a row whose column is null, both "eq.5" and "not.eq.5" let nothing through.
 */
const negated =
  (condition: Condition): Condition =>
  (row) => {
    const result = condition(row);
    return result === null ? null : !result;
  };

/**
 * readValue depends on where the test stands: a plain parameter keeps its operand as written,
 * while an entry of an and/or list is unquoted. The entries of "in" are unquoted in both places.
 */
function comparison(table: Table, column: string, test: string, readValue: (text: string) => string): Condition {
  const type = table.typeOf(column);
  const [, operator = '', operand = ''] = /^(\w+)\.(.*)$/s.exec(test) ?? [];
  const unlessNull = (holds: (value: Json) => boolean): Condition => {
    return (row) => (row[column] === null || row[column] === undefined ? null : holds(row[column]));
  };

  if (operator === 'not') return negated(comparison(table, column, operand, readValue));
  // Must not go through unlessNull, which would answer null for an empty column, so that "is.null"
  // could never be true. Any operand outside CONSTANTS falls through and is refused as unreadable.
  if (operator === 'is' && CONSTANTS.has(operand)) return (row) => row[column] === CONSTANTS.get(operand);
  if (operator === 'in') {
    const allowed = new Set(bracketedList(operand).map((entry) => toColumnValue(type, unquote(entry))));
    return unlessNull((value) => allowed.has(value));
  }
  const holds = COMPARISONS.get(operator);
  if (!holds) throw unreadable(test);
  const other = toColumnValue(type, readValue(operand));
  return unlessNull((value) => holds(compareValues(value, other)));
}

function junction(table: Table, operator: string, list: string): Condition {
  if (operator.startsWith('not.')) return negated(junction(table, operator.slice(4), list));
  const conditions = bracketedList(list).map((entry) => {
    // Groups are tried before columns, since "not.and(...)" would otherwise be read as a test on a
    // column called "not".
    const [, nested, nestedList = ''] = /^((?:not\.)?(?:and|or))(\(.*)$/s.exec(entry.trim()) ?? [];
    if (nested) return junction(table, nested, nestedList);
    const [, column, test = ''] = /^(\w+)\.(.*)$/s.exec(entry.trim()) ?? [];
    if (!column) throw unreadable(entry);
    return comparison(table, column, test, unquote);
  });
  // One true settles an "or" and one false settles an "and", even beside nulls. Otherwise a null
  // keeps the result open: "or" over false and null gives null, over false and false gives false.
  const decisive = operator === 'or';
  return (row) => {
    const results = conditions.map((condition) => condition(row));
    if (results.includes(decisive)) return decisive;
    return results.includes(null) ? null : !decisive;
  };
}

/** The condition of one query parameter: "status=eq.Paid", or "or=(a.gt.1,and(a.eq.1,b.gt.2))". */
export function parseFilter(table: Table, name: string, value: string): Condition {
  return /^(not\.)?(and|or)$/.test(name) ? junction(table, name, value) : comparison(table, name, value, String);
}
