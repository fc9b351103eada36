import type { Key } from './schema/recordType';

export interface Change {
  readonly key: Key;
  /** The properties that changed; none when the record came or went. */
  readonly names?: readonly string[];
}

const REMEMBERED_CHANGES = 1000;

/** The latest changes to the records of one type, and who wants to hear that there are new ones. */
export class ChangeLog {
  /** Counts every change. */
  version = 0;
  private readonly latest: Change[] = [];
  private readonly listeners = new Set<() => void>();
  private isTellingScheduled = false;

  add(change: Change): void {
    this.version++;
    if (this.latest.push(change) > 2 * REMEMBERED_CHANGES) this.latest.splice(0, REMEMBERED_CHANGES);
    this.tellSoon();
  }

  /** Any record may have changed. */
  addUnknown(): void {
    this.version++;
    this.latest.length = 0;
    this.tellSoon();
  }

  /** Nothing when the log no longer reaches back that far. */
  since(version: number): readonly Change[] | undefined {
    const count = this.version - version;
    return count <= this.latest.length ? this.latest.slice(this.latest.length - count) : undefined;
  }

  /** The listener is called after the running synchronous block, once for all its changes. */
  subscribe(listener: () => void): () => void {
    this.listeners.add(listener);
    return () => this.listeners.delete(listener);
  }

  unsubscribeAll(): void {
    this.listeners.clear();
  }

  private tellSoon(): void {
    if (this.isTellingScheduled) return;
    this.isTellingScheduled = true;
    queueMicrotask(() => this.tell());
  }

  private tell(): void {
    this.isTellingScheduled = false;
    for (const listener of [...this.listeners]) {
      try {
        if (this.listeners.has(listener)) listener();
      } catch (error) {
        console.error('A database listener failed:', error);
      }
    }
  }
}
