import { textAt } from './textAt';

// What reading ahead needs to know of SQLite's file format. Whatever a page holds, nothing here fails.

export const PAGE_BYTES = 8 << 10;

/** The first byte of an inner page, and places in its header. */
const [INNER_OF_INDEX, INNER_OF_TABLE] = [2, 5];
const [CELL_COUNT, LAST_CHILD, CELL_PLACES] = [3, 8, 12];
const CHILD_BYTES = 4;
/** The type of a text in a record's header is this and twice its length. */
const EMPTY_TEXT = 13;

const viewOf = (page: Uint8Array) => new DataView(page.buffer, page.byteOffset, page.length);

/** Where the cells of an inner page begin, each with its child, in the order of their keys. The last has no key. */
function cellsOf(page: Uint8Array): number[] {
  if (page.length !== PAGE_BYTES || (page[0] !== INNER_OF_INDEX && page[0] !== INNER_OF_TABLE)) return [];
  const view = viewOf(page);
  const end = Math.min(CELL_PLACES + 2 * view.getUint16(CELL_COUNT), PAGE_BYTES);
  const cells: number[] = [];
  for (let place = CELL_PLACES; place < end; place += 2) {
    cells.push(Math.min(view.getUint16(place), PAGE_BYTES - CHILD_BYTES));
  }
  cells.push(LAST_CHILD);
  return cells;
}

/** The pages below an inner page, in the order of their keys and counted from 0; none for any other page. */
export function childrenOf(page: Uint8Array): number[] {
  const cells = cellsOf(page);
  const view = viewOf(page);
  return cells.map((cell) => view.getUint32(cell) - 1);
}

/** A number of seven bits a byte, and the place after it. */
function numberAt(page: Uint8Array, start: number): [value: number, end: number] {
  for (let value = 0, place = start; ; ) {
    const byte = page[place++] ?? 0;
    value = value * 128 + (byte & 127);
    if (byte < 128) return [value, place];
  }
}

/** The first column of an index's cell, taken for a text. */
function keyAt(page: Uint8Array, cell: number): string {
  const [, record] = numberAt(page, cell + CHILD_BYTES);
  const [headerBytes, types] = numberAt(page, record);
  const [type] = numberAt(page, types);
  return textAt(page, record + headerBytes, Math.max(0, (type - EMPTY_TEXT) >> 1));
}

/** Shares sorted keys out among the pages below an inner page of an index, each to the first that can hold it. */
export function childrenWith(page: Uint8Array, keys: readonly string[]) {
  const cells = cellsOf(page);
  const view = viewOf(page);
  const shares: { index: number; keys: string[] }[] = [];
  let start = 0;
  for (const cell of cells) {
    if (start === keys.length) break;
    const highest = cell === LAST_CHILD ? undefined : keyAt(page, cell);
    let end = start;
    while (end < keys.length && (highest === undefined || (keys[end] ?? '') <= highest)) end++;
    if (end > start) shares.push({ index: view.getUint32(cell) - 1, keys: keys.slice(start, end) });
    start = end;
  }
  return shares;
}
