import { memberOf, parseJson } from '@/core/json';
import type { TableWording } from '@/core/store';
import { NUMBER_WORDING_PRESETS, NUMBER_WORDING_STYLES, TABLE_WORDING_PRESETS } from './wordingPresets';

const TABLE_WORD_LENGTH = 30;
const NUMBER_TEXT_LENGTH = 40;

/** Keeps what is usable of a wording from the back office, given as JSON text or as a record. Never fails. */
export function parseTableWording(value: unknown): TableWording {
  const stored = typeof value === 'string' ? parseJson(value) : value;
  const table = parseTable(memberOf(stored, 'table'));
  const number = parseNumber(memberOf(stored, 'number'));
  return { ...(table && { table }), ...(number && { number }) };
}

export function isDefaultTableWording(wording: TableWording): boolean {
  return !wording.table && !wording.number;
}

function parseTable(table: unknown): TableWording['table'] {
  if (typeof table === 'string') return TABLE_WORDING_PRESETS.has(table) ? table : undefined;
  const custom = memberOf(table, 'custom');
  const one = clipText(memberOf(custom, 'one'), TABLE_WORD_LENGTH);
  const other = clipText(memberOf(custom, 'other'), TABLE_WORD_LENGTH);
  return one ? { custom: { one, other: other || one } } : undefined;
}

function parseNumber(number: unknown): TableWording['number'] {
  if (typeof number === 'string') {
    return NUMBER_WORDING_PRESETS.has(number) || NUMBER_WORDING_STYLES.includes(number) ? number : undefined;
  }
  const custom = clipText(memberOf(number, 'custom'), NUMBER_TEXT_LENGTH);
  return custom ? { custom } : undefined;
}

/** Counts whole characters, so that the cut never leaves half of an emoji or a rare Chinese character. */
function clipText(text: unknown, length: number): string {
  return typeof text === 'string' ? [...text.trim()].slice(0, length).join('') : '';
}
