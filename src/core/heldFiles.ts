import { isHeld } from './errors';
import { sleep } from './timers';

const PATIENCE_MS = 15_000;
const PAUSE_MS = 250;

/** Repeats what is refused because another program, such as a backup, holds a file: for as long as people bear a start. */
export async function onceReleased<Result>(work: () => Promise<Result>): Promise<Result> {
  for (const limit = performance.now() + PATIENCE_MS; ; await sleep(PAUSE_MS)) {
    try {
      return await work();
    } catch (error) {
      if (!isHeld(error) || performance.now() >= limit) throw error;
    }
  }
}
