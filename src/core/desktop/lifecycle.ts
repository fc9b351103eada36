import { waitAtMost } from '../timers';
import { send } from './connection';
import { describeForLog, logToDesktop } from './log';

type Flush = () => unknown;

const FLUSH_LIMIT_MS = 3000;
const flushes = new Set<Flush>();

/** The window is visible and not minimised. Losing the focus is not leaving. */
export function isAppActive(): boolean {
  return globalThis.document?.visibilityState !== 'hidden';
}

export function onAppActiveChange(listener: (isActive: boolean) => void): () => void {
  const report = () => listener(isAppActive());
  globalThis.document?.addEventListener('visibilitychange', report);
  return () => globalThis.document?.removeEventListener('visibilitychange', report);
}

/**
 * Registers the last writes of the page; they run in the order of registration. A reload waits for a returned
 * promise, a closing window cannot: what must not be lost is written before `flush` returns.
 */
export function onBeforeExit(flush: Flush): () => void {
  flushes.add(flush);
  return () => void flushes.delete(flush);
}

/** Starts every flush before it returns; one that fails keeps no other from running. */
export async function flushBeforeExit(): Promise<void> {
  const run = async (flush: Flush) => {
    try {
      await flush();
    } catch (error) {
      logToDesktop('error', `last write failed: ${describeForLog(error)}`);
    }
  };
  await Promise.all([...flushes].map(run));
}

/** Writes what is pending, then has the shell load the page again in a new process. */
export async function reloadPage(): Promise<void> {
  await waitAtMost(FLUSH_LIMIT_MS, flushBeforeExit());
  send('desktop:reload');
}
