import { PageLinks } from './pageLinks';
import { childrenOf } from './treePages';

/** A few milliseconds. More would be little cheaper, and a tap waits for the trip. */
export const MAX_PAGES_A_TRIP = 48;
const MAX_SCANS = 1000;

/**
 * Guesses which pages the engine will ask for next. The pages of all tables and indexes lie mingled in the file, in the
 * order in which they were needed, so a scan is followed along its tree. A wrong guess costs only time.
 */
export class ReadAhead {
  /** Null where the next is not known yet. Pages of no tree, like those of a picture, follow one another. */
  private readonly successors = new PageLinks();
  /** For scans from the newest to the oldest. */
  private readonly predecessors = new PageLinks();
  /** The outermost children of each inner page, by which a scan passes on to those of its neighbour. */
  private readonly ends = new Map<number, { first: number; last: number }>();
  /** How a scan goes on if it does so as expected, by the page that it would ask for. */
  private readonly scans = new Map<number, { count: number; isBackward: boolean }>();

  /** `fewest` is the number of pages that a read out of the blue fetches. */
  constructor(private readonly fewest: number) {}

  learnFrom(index: number, page: Uint8Array): void {
    const children = childrenOf(page);
    const [first, last] = [children[0], children.at(-1)];
    if (first === undefined || last === undefined) return;
    this.ends.set(index, { first, last });
    const before = this.ends.get(this.predecessors.get(index) ?? -1)?.last;
    const after = this.ends.get(this.successors.get(index) ?? -1)?.first;
    let previous = before;
    for (const child of children) {
      if (previous !== undefined) this.link(previous, child);
      previous = child;
    }
    this.link(last, after);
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
    if (next !== null) this.scans.set(next, { count: Math.min(5 * count, MAX_PAGES_A_TRIP), isBackward });
    // A read out of the blue may as well begin a scan the other way.
    const previous = scan ? null : (this.predecessors.get(wanted) ?? null);
    if (previous !== null && !this.scans.has(previous))
      this.scans.set(previous, { count: this.fewest, isBackward: true });
    return pages;
  }

  private link(page: number, next: number | undefined): void {
    this.successors.set(page, next ?? null);
    if (next !== undefined) this.predecessors.set(next, page);
  }

  private successorOf(page: number): number | null {
    const successor = this.successors.get(page);
    return successor === undefined ? page + 1 : successor;
  }
}
