export interface Debouncer {
  /** Runs the task once its key has been quiet for a while. It replaces the key's waiting task. */
  schedule(key: string, task: () => void, delayMs?: number): void;
  cancelAll(): void;
}

/** Notices about one bill come in bursts: one for each line and each terminal. */
export const QUIET_MS = 500;

/** Timers run on the monotonic clock, and two runs of a key are at least one delay apart without comparing times. */
export function createDebouncer(): Debouncer {
  const timers = new Map<string, ReturnType<typeof setTimeout>>();
  return {
    schedule(key, task, delayMs = QUIET_MS) {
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
