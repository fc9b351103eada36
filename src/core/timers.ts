/** Without a time, it only lets waiting input and drawing go first. */
export const sleep = (ms = 0) => new Promise<void>((resolve) => setTimeout(resolve, ms));

/** Runs the work at the end of each period. Returns the function that stops it. */
export function every(periodMs: number, work: () => unknown): () => void {
  const timer = setInterval(work, periodMs);
  return () => clearInterval(timer);
}

/** The work's result, or `undefined` once the time is up. The work itself goes on. */
export function waitAtMost<Result>(limitMs: number, work: Promise<Result>): Promise<Result | undefined> {
  return new Promise((resolve, reject) => {
    const timer = setTimeout(resolve, limitMs, undefined);
    work.then(resolve, reject).finally(() => clearTimeout(timer));
  });
}

export interface Debouncer {
  /** Runs the task once its key has been quiet for a while. It replaces the key's waiting task. */
  schedule(key: string, task: () => void, delayMs?: number): void;
  cancelAll(): void;
}

/** Timers run on the monotonic clock, and two runs of a key are at least one delay apart without comparing times. */
export function createDebouncer(quietMs: number): Debouncer {
  const timers = new Map<string, ReturnType<typeof setTimeout>>();
  return {
    schedule(key, task, delayMs = quietMs) {
      clearTimeout(timers.get(key));
      const run = () => {
        timers.delete(key);
        task();
      };
      timers.set(key, setTimeout(run, delayMs));
    },
    cancelAll() {
      for (const timer of timers.values()) clearTimeout(timer);
      timers.clear();
    },
  };
}
