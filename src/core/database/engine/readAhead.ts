export const PAGE_BYTES = 8 << 10;

const MAX_PAGES_A_TRIP = 64;
const MAX_SUCCESSORS = 200_000;
const MAX_SCANS = 1000;

/** From SQLite's file format: the first byte of an inner page of an index or a table, and places in its header. */
const INNER_PAGE_KINDS = [2, 5];
const [CELL_COUNT, LAST_CHILD, CELL_PLACES] = [3, 8, 12];

/** The pages below an inner page, in the order of their keys and counted from 0; none for any other page. */
function childrenOf(page: Uint8Array): number[] {
  const view = new DataView(page.buffer, page.byteOffset, page.length);
  if (page.length !== PAGE_BYTES || !INNER_PAGE_KINDS.includes(view.getUint8(0))) return [];
  const end = Math.min(CELL_PLACES + 2 * view.getUint16(CELL_COUNT), PAGE_BYTES);
  const cells: number[] = [];
  for (let place = CELL_PLACES; place < end; place += 2) cells.push(view.getUint16(place));
  return [...cells, LAST_CHILD].filter((cell) => cell + 4 <= PAGE_BYTES).map((cell) => view.getUint32(cell) - 1);
}

/**
 * Guesses which pages the engine will ask for next. The pages of all tables and indexes lie mingled in the file, in the
 * order in which they were needed, so a scan is followed along its tree. A wrong guess costs only time.
 */
export class ReadAhead {
  /** Null at the end of an inner page's children. Pages of no tree, like those of a picture, follow one another. */
  private readonly successors = new Map<number, number | null>();
  /** For scans from the newest to the oldest. */
  private readonly predecessors = new Map<number, number>();
  /** How a scan goes on if it does so as expected, by the page that it would ask for. */
  private readonly scans = new Map<number, { count: number; isBackward: boolean }>();

  /** `fewest` is the number of pages that a read out of the blue fetches. */
  constructor(private readonly fewest: number) {}

  learnFrom(page: Uint8Array): void {
    const children = childrenOf(page);
    if (this.successors.size > MAX_SUCCESSORS) {
      this.successors.clear();
      this.predecessors.clear();
    }
    for (const [position, child] of children.entries()) {
      const next = children[position + 1];
      this.successors.set(child, next ?? null);
      if (next !== undefined) this.predecessors.set(next, child);
    }
  }

  /** What to fetch along with a page. */
  pagesAfter(wanted: number): number[] {
    const scan = this.scans.get(wanted);
    const { count, isBackward } = scan ?? { count: this.fewest, isBackward: false };
    const step = (page: number) => (isBackward ? (this.predecessors.get(page) ?? null) : this.successorOf(page));
    const pages: number[] = [];
    let next = step(wanted);
    for (; next !== null && pages.length < count - 1; next = step(next)) pages.push(next);
    this.scans.delete(wanted);
    if (this.scans.size > MAX_SCANS) this.scans.clear();
    if (next !== null) this.scans.set(next, { count: Math.min(4 * count, MAX_PAGES_A_TRIP), isBackward });
    // A read out of the blue may as well begin a scan the other way.
    const previous = scan ? undefined : this.predecessors.get(wanted);
    if (previous !== undefined && !this.scans.has(previous))
      this.scans.set(previous, { count: this.fewest, isBackward: true });
    return pages;
  }

  private successorOf(page: number): number | null {
    const successor = this.successors.get(page);
    return successor === undefined ? page + 1 : successor;
  }
}
