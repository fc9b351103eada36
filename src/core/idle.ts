// A minimised window draws no frames and grants no idle slots, so every wait here also has a timer behind it.

export interface ScheduledWork {
  cancel(): void;
}

interface Job {
  run(): void;
  timer: ReturnType<typeof setTimeout>;
}

const IDLE_LIMIT_MS = 250;
const FRAMES_LIMIT_MS = 100;
/** No further step is begun after this long, since a tap may be waiting. */
const SLOT_MS = 5;

/** Waiting jobs, oldest first. */
const queue = new Set<Job>();
let isSlotRequested = false;

function drop(job: Job): void {
  clearTimeout(job.timer);
  queue.delete(job);
}

function runJob(job: Job): void {
  drop(job);
  try {
    job.run();
  } catch (error) {
    console.error('Deferred work failed:', error);
  }
}

/** Runs an overdue job, but never ahead of an older one. */
function runThrough(last: Job): void {
  for (const job of queue) {
    if (!queue.has(last)) return;
    runJob(job);
  }
}

function requestSlot(): void {
  if (isSlotRequested || queue.size === 0) return;
  isSlotRequested = true;
  const request: (slot: () => void) => unknown = globalThis.requestIdleCallback ?? setTimeout;
  request(() => {
    isSlotRequested = false;
    const [oldest] = queue;
    if (oldest) runJob(oldest);
    requestSlot();
  });
}

/** Runs the callback in an idle slot of its own, after all that was scheduled before, within `timeout` at the latest. */
export function runWhenIdle(callback: () => void, { timeout = IDLE_LIMIT_MS } = {}): ScheduledWork {
  const job: Job = { run: callback, timer: setTimeout(() => runThrough(job), timeout) };
  queue.add(job);
  requestSlot();
  return { cancel: () => drop(job) };
}

/** `runWhenIdle` for a caller that waits for the result. */
export function inIdleSlot<T>(work: () => T, options?: { timeout?: number }): Promise<T> {
  return new Promise<void>((resolve) => runWhenIdle(resolve, options)).then(work);
}

/** Hands the list over slice by slice, each in its own idle slot. */
export async function runChunksWhenIdle<T>(
  list: readonly T[],
  callback: (slice: T[], startIndex: number) => void,
  { chunkSize = 50, timeout = IDLE_LIMIT_MS } = {},
): Promise<void> {
  const size = Math.max(1, chunkSize);
  for (let start = 0; start < list.length; start += size) {
    await inIdleSlot(() => callback(list.slice(start, start + size), start), { timeout });
  }
}

/** Takes work that nobody waits for through its steps, a few in each idle slot, for as long as it is wanted. */
export function runStepsWhenIdle(steps: Iterator<void>, isWanted: () => boolean): ScheduledWork {
  function work(): void {
    if (!isWanted()) return;
    const until = performance.now() + SLOT_MS;
    do {
      if (steps.next().done) return;
    } while (performance.now() < until);
    next = runWhenIdle(work);
  }
  let next = runWhenIdle(work);
  return { cancel: () => next.cancel() };
}

/** Runs everything that still waits for an idle slot, now: the page is about to go away. */
export function flushIdleWork(): void {
  for (const job of queue) runJob(job);
}

/** Runs the callback once what was just rendered is on the screen, and `delay` milliseconds have passed after that. */
export function runAfterFrames(callback: () => void, delay = 0): ScheduledWork {
  let isWaitingForFrames = true;
  const afterFrames = () => {
    if (!isWaitingForFrames) return;
    stop();
    timer = setTimeout(callback, delay);
  };
  const stop = () => {
    isWaitingForFrames = false;
    clearTimeout(timer);
  };
  let timer = setTimeout(afterFrames, FRAMES_LIMIT_MS);
  globalThis.requestAnimationFrame?.(() => requestAnimationFrame(afterFrames));
  return { cancel: stop };
}
