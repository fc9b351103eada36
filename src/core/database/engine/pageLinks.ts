/** Some 34 GB of file. A higher number is taken from a page that only looked like an inner one. */
const MOST_PAGES = 1 << 22;
const [UNSET, NOWHERE] = [0, -1];

/** From a page to another, or with null to none. A map would take twenty times the memory, and time at each start. */
export class PageLinks {
  private targets = new Int32Array(0);

  get(page: number): number | null | undefined {
    const target = this.targets[page] ?? UNSET;
    if (target === UNSET) return undefined;
    return target === NOWHERE ? null : target - 1;
  }

  set(page: number, target: number | null): void {
    if (page >= MOST_PAGES) return;
    if (page >= this.targets.length) {
      const longer = new Int32Array(2 * page + 1);
      longer.set(this.targets);
      this.targets = longer;
    }
    this.targets[page] = target === null || target >= MOST_PAGES ? NOWHERE : target + 1;
  }
}
