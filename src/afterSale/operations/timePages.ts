import type { Live } from '@/core/database';

const FIRST_PAGE = 50;
const LARGEST_PAGE = 2000;

/** Rows from before `before` (all, without it): the newest `limit` of them, or all down to and including `from`. */
export type PageBounds = { before?: Date } & ({ limit: number } | { from: Date });

export interface TimePages<Row> {
  /** All that is read so far, newest first; the same array until something in it changes. */
  current(): readonly Row[];
  subscribe(listener: () => void): () => void;
  readMore(): void;
}

/**
 * A long list that is read as far as it is scrolled, and stays live. Only its last page has a limit. The others are
 * stretches of time, so rows that come or go shift no border, and rows of one instant always share a page.
 */
export function createTimePages<Row>(
  openPage: (bounds: PageBounds) => Live<readonly Row[]>,
  timeOf: (row: Row) => Date,
): TimePages<Row> {
  const stretches: Live<readonly Row[]>[] = [];
  let bounds: { before?: Date; limit: number } = { limit: FIRST_PAGE };
  let last = openPage(bounds);
  let joined: { pages: (readonly Row[])[]; rows: readonly Row[] } = { pages: [], rows: [] };
  const listeners = new Map<() => void, (() => void)[]>();

  function current(): readonly Row[] {
    const pages = [...stretches, last].map((page) => page.current());
    if (pages.some((page, index) => page !== joined.pages[index])) joined = { pages, rows: pages.flat() };
    return joined.rows;
  }

  function unsubscribe(listener: () => void): void {
    for (const stop of listeners.get(listener) ?? []) stop();
    listeners.delete(listener);
  }

  function subscribe(listener: () => void) {
    unsubscribe(listener);
    const stops = [...stretches, last].map((page) => page.subscribe(() => listener()));
    listeners.set(listener, stops);
    return () => unsubscribe(listener);
  }

  function readMore(): void {
    const oldest = last.current()[bounds.limit - 1];
    if (!oldest) return;
    const border = timeOf(oldest);
    stretches.push(openPage({ before: bounds.before, from: border }));
    // Every sale is offered to every page, so a long scroll must not leave thousands of them.
    bounds = { before: border, limit: Math.min(bounds.limit * 2, LARGEST_PAGE) };
    last = openPage(bounds);
    for (const listener of [...listeners.keys()]) {
      subscribe(listener);
      listener();
    }
  }

  return { current, subscribe, readMore };
}
