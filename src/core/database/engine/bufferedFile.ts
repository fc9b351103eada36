import type { ByteRun, DatabaseFiles } from '@/core/desktop/storage';
import { MAX_PAGES_A_TRIP, ReadAhead } from './readAhead';
import { childrenOf, childrenWith, PAGE_BYTES } from './treePages';

// Every call to `files` is a round trip to the shell, so reads look ahead and writes travel in batches.
const MAX_PAGES = 1024;
/** Enough for ten busy years. */
const MAX_KEPT_PAGES = 1024;
/** Ids that were made together often run on into an index's next page, which costs far less than a trip of its own. */
const FEWEST_PAGES = 2;
/** The log is read to be moved into the file: all of it, in no order. */
const FEWEST_LOG_PAGES = 32;
/** Deeper than any index grows, and an end to a damaged one that leads in a circle. */
const MAX_LEVELS = 8;
const MAX_QUEUED_BYTES = 8 << 20;

function copyOverlap(source: ByteRun, target: ByteRun): void {
  const start = Math.max(source.offset, target.offset);
  const end = Math.min(source.offset + source.bytes.length, target.offset + target.bytes.length);
  if (start >= end) return;
  target.bytes.set(source.bytes.subarray(start - source.offset, end - source.offset), start - target.offset);
}

function joinNeighbours(runs: readonly ByteRun[]): ByteRun[] {
  const groups: { offset: number; end: number; members: ByteRun[] }[] = [];
  for (const run of runs) {
    const end = run.offset + run.bytes.length;
    const last = groups.at(-1);
    if (last?.end === run.offset) {
      last.members.push(run);
      last.end = end;
    } else {
      groups.push({ offset: run.offset, end, members: [run] });
    }
  }
  return groups.map(({ offset, end, members }) => {
    const bytes = new Uint8Array(end - offset);
    for (const member of members) bytes.set(member.bytes, member.offset - offset);
    return { offset, bytes };
  });
}

/** One open file: a bounded read cache, and writes that wait for the next `flush`. */
export class BufferedFile {
  size: number;
  private storedSize: number;
  /** Least recently used first. */
  private readonly pages = new Map<number, ByteRun>();
  /** Those that never make room for others. */
  private readonly kept = new Set<number>();
  private readonly readAhead: ReadAhead;
  private queue: ByteRun[] = [];
  private queuedBytes = 0;

  constructor(
    private readonly files: DatabaseFiles,
    readonly handle: number,
    private readonly isLog: boolean,
  ) {
    this.size = this.storedSize = files.size(handle);
    this.readAhead = new ReadAhead(isLog ? FEWEST_LOG_PAGES : FEWEST_PAGES);
  }

  /** False when the file ends before `target` is full; the rest is then zeros. */
  read(target: ByteRun): boolean {
    const wantedEnd = target.offset + target.bytes.length;
    const end = Math.min(wantedEnd, this.size);
    for (let index = Math.floor(target.offset / PAGE_BYTES); index * PAGE_BYTES < end; index++) {
      copyOverlap(this.page(index), target);
    }
    target.bytes.fill(0, Math.max(0, end - target.offset));
    return end === wantedEnd;
  }

  /**
   * Fetches the pages on which an index holds these texts, many in a trip, and pauses between trips. What is newer in the
   * log is not seen, and may lead to a wrong page: that costs only time.
   */
  *fetchKeys(root: number, keys: readonly string[]): Generator<void, void> {
    let level = [{ index: root, keys: keys.toSorted() }];
    for (let depth = 0; depth < MAX_LEVELS && level.length > 0; depth++) {
      const below: typeof level = [];
      for (let start = 0; start < level.length; start += MAX_PAGES_A_TRIP) {
        const shares = level.slice(start, start + MAX_PAGES_A_TRIP);
        this.fetchAll(shares.map(({ index }) => index));
        for (const share of shares) {
          if (this.isStored(share.index)) below.push(...childrenWith(this.page(share.index).bytes, share.keys));
        }
        yield;
      }
      level = below;
    }
  }

  /**
   * Fetches the roots and inner pages of these trees and keeps them for good. They are one page in three hundred, and
   * with them any record is one trip away instead of three.
   */
  keepInnerPages(roots: readonly number[]): void {
    const below = (index = -1) => (this.isStored(index) ? childrenOf(this.page(index).bytes) : []);
    let trees = roots.map((root) => [root]);
    for (let depth = 0; depth < MAX_LEVELS && trees.length > 0; depth++) {
      const level = trees.flat();
      if (this.kept.size + level.length > MAX_KEPT_PAGES) return;
      for (const index of level) this.kept.add(index);
      this.fetchAll(level);
      // All leaves of a tree lie equally deep, so one page tells. The last is where new records go.
      const samples = trees.map((pages) => below(pages.at(-1)).at(-1) ?? -1);
      this.fetchAll(samples);
      trees = trees.filter((_, tree) => below(samples[tree]).length > 0).map((pages) => pages.flatMap(below));
    }
  }

  write(run: ByteRun): void {
    const end = run.offset + run.bytes.length;
    for (let index = Math.floor(run.offset / PAGE_BYTES); index * PAGE_BYTES < end; index++) {
      const page = this.pages.get(index);
      if (page) copyOverlap(run, page);
    }
    if (!this.isLog) this.readAhead.learnFrom(run.offset / PAGE_BYTES, run.bytes);
    this.queue.push(run);
    this.queuedBytes += run.bytes.length;
    this.size = Math.max(this.size, end);
    if (this.queuedBytes >= MAX_QUEUED_BYTES) this.flush();
  }

  truncate(size: number): void {
    if (size === this.size) return;
    this.size = size;
    this.pages.clear();
    this.flush();
  }

  /** After a failure nothing of the batch is remembered: the next commit would store it along with its own. */
  flush(): void {
    if (this.queue.length === 0 && this.size === this.storedSize) return;
    const runs = joinNeighbours(this.queue);
    this.queue = [];
    this.queuedBytes = 0;
    try {
      this.files.write(this.handle, runs, this.size);
      this.storedSize = this.size;
    } catch (error) {
      this.pages.clear();
      this.size = this.storedSize;
      const [first] = runs.toSorted((a, b) => a.offset - b.offset);
      if (this.isLog && first) this.spoil(first);
      throw error;
    }
  }

  /** A refused commit may have reached the disk all the same, where the next start would find and honour it. */
  private spoil({ offset, bytes }: ByteRun): void {
    try {
      this.files.write(this.handle, [{ offset, bytes: bytes.slice(0, 24).map((byte) => ~byte) }], this.storedSize);
    } catch {
      // A disk that takes nothing has not taken the commit either.
    }
  }

  private page(index: number): ByteRun {
    const page = this.pages.get(index) ?? this.fetch(index, this.readAhead.pagesAfter(index));
    this.pages.delete(index);
    this.pages.set(index, page);
    return page;
  }

  /** A full cache hands on the memory of its oldest page: a long scan would otherwise ask for hundreds of megabytes. */
  private makeRoom(): Uint8Array {
    if (this.pages.size >= MAX_PAGES + this.kept.size) {
      for (const [index, page] of this.pages) {
        this.pages.delete(index);
        if (!this.kept.has(index)) return page.bytes;
        this.pages.set(index, page);
      }
    }
    return new Uint8Array(PAGE_BYTES);
  }

  private fetchAll(indexes: readonly number[]): void {
    const missing = indexes.filter((index) => this.isStored(index) && !this.pages.has(index));
    for (let start = 0; start < missing.length; start += MAX_PAGES_A_TRIP) {
      const [first = 0, ...along] = missing.slice(start, start + MAX_PAGES_A_TRIP);
      this.pages.set(first, this.fetch(first, along));
    }
  }

  private isStored(index: number): boolean {
    return index >= 0 && index * PAGE_BYTES < this.storedSize;
  }

  /** Gives the wanted page, and puts those that came along into the cache. */
  private fetch(wanted: number, along: readonly number[]): ByteRun {
    const others = along.filter((index) => index !== wanted && this.isStored(index) && !this.pages.has(index));
    const offsets = [wanted, ...others].map((index) => index * PAGE_BYTES);
    const stored = this.files.read(this.handle, offsets, PAGE_BYTES);
    const pageAt = (index: number, position: number) => {
      const page = { offset: index * PAGE_BYTES, bytes: this.makeRoom() };
      page.bytes.set(stored.subarray(position * PAGE_BYTES, (position + 1) * PAGE_BYTES));
      for (const run of this.queue) copyOverlap(run, page);
      if (!this.isLog) this.readAhead.learnFrom(index, page.bytes);
      return page;
    };
    for (const [position, index] of others.entries()) this.pages.set(index, pageAt(index, position + 1));
    return pageAt(wanted, 0);
  }
}
