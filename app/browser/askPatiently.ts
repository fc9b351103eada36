import { setTimeout as sleep } from 'node:timers/promises';
import type { Debuggee, Results } from './protocol';

const PAUSE_MS = 25;

/** For the questions that the browser refuses while one document gives way to the next. */
export async function askPatiently<Method extends keyof Results>(
  page: Debuggee,
  method: Method,
  limitMs: number,
): Promise<Results[Method]> {
  try {
    return await page.ask(method);
  } catch (error) {
    if (limitMs <= 0) throw error;
    await sleep(PAUSE_MS);
    return askPatiently(page, method, limitMs - PAUSE_MS);
  }
}
