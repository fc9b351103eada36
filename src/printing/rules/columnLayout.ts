import { clamp } from '@/core/numbers';
import { cutToDisplayWidth, displayWidth, padToDisplayWidth } from './displayWidth';
import { printable } from './printable';

export interface Column {
  width: number;
  align?: 'left' | 'centre' | 'right';
  /**
   * What becomes of a text that is too wide: it is `cut` off, goes on below at a blank (`wrap`) or at the column's edge
   * (`break`), or, being a number that must stay whole, `grow`s at the cost of the layout's widest column.
   */
  overflow: 'cut' | 'wrap' | 'break' | 'grow';
  /** Before it comes to that, it takes what the other columns leave blank, if that is enough. */
  borrows?: boolean;
  dropsBlanks?: boolean;
}

interface ColumnLayout {
  columns: readonly Column[];
  /** Between two columns. One blank by default. */
  gap?: string;
  /** Between a line and its continuation. A line feed by default. */
  continuation?: string;
}

interface Cell extends Column {
  text: string;
}

/** A name keeps this much, however long the number beside it. */
const LEAST_NAME_WIDTH = 6;

const excessOf = ({ text, width }: Cell) => displayWidth(text) - width;

function moveColumns(from: Cell, to: Cell, available: number): void {
  const moved = clamp(excessOf(to), 0, available);
  from.width -= moved;
  to.width += moved;
}

/** Shifts columns between the cells; the line keeps its width. */
function rebalance(cells: Cell[]): void {
  const widest = cells.reduce((a, b) => (b.width > a.width ? b : a));
  for (const cell of cells.filter((each) => excessOf(each) > 0)) {
    if (cell.overflow === 'grow') moveColumns(widest, cell, widest.width - LEAST_NAME_WIDTH);
    if (!cell.borrows) continue;
    const lenders = cells.filter((other) => excessOf(other) < 0);
    const spare = lenders.reduce((sum, lender) => sum - excessOf(lender), 0);
    if (spare >= excessOf(cell)) for (const lender of lenders) moveColumns(lender, cell, -excessOf(lender));
  }
}

/** A text with room for its first `fitting` units goes on below at a blank, if it has one. */
export function splitAtBlank(text: string, fitting: number): [shown: string, rest: string] {
  const lastBlank = text.lastIndexOf(' ', fitting);
  // The "*" or "+" before a note or a modifier stays with it.
  const end = lastBlank > 0 && /[^*+ ]/.test(text.slice(0, lastBlank)) ? lastBlank : fitting;
  return [text.slice(0, end).trimEnd(), text.slice(end).trimStart()];
}

function split({ text, width, overflow }: Cell): [shown: string, rest: string] {
  const fitting = cutToDisplayWidth(text, width);
  if (fitting === text || overflow === 'cut') return [fitting, ''];
  return overflow === 'wrap' ? splitAtBlank(text, fitting.length) : [fitting, text.slice(fitting.length)];
}

function aligned(text: string, { width, align }: Cell): string {
  const spare = width - displayWidth(text);
  const indent = align === 'right' ? spare : align === 'centre' ? Math.floor(spare / 2) : 0;
  return padToDisplayWidth(' '.repeat(indent) + text, width);
}

/** A label's colon is not worth a line of its own. */
const isWorthALine = (rest: string) => !/^\s*:?\s*$/.test(rest);

/** One text for each column, from left to right. They are made printable here. */
export function formatColumns({ columns, gap = ' ', continuation = '\n' }: ColumnLayout, ...texts: string[]): string {
  const lines: string[] = [];
  let rests = columns.map(({ dropsBlanks }, index) => {
    const text = printable(texts[index] ?? '');
    return dropsBlanks ? text.replace(/\s/g, '') : text;
  });
  do {
    const cells = columns.map((column, index) => ({ ...column, text: rests[index] ?? '' }));
    if (lines.length === 0) rebalance(cells);
    const parts = cells.map((cell) => ({ cell, texts: split(cell) }));
    lines.push(parts.map(({ cell, texts: [shown] }) => aligned(shown, cell)).join(gap));
    rests = parts.map(({ texts: [, rest] }) => rest);
  } while (rests.some(isWorthALine));
  return lines.join(continuation);
}
