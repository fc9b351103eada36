/*
 * Starts the program on the desktop test page and hands it over only when that page has set its
 * global testPage, so callers can use it at once.
 */
import { type Program, type ProgramOptions, startProgram } from '@tests/support/program';
import type { Page } from 'playwright-core';
import { expect, vi } from 'vitest';

export const DESKTOP_PAGE = 'tests/shell/desktopPage.tsx';

const PATIENCE = { timeout: 30_000, interval: 30 };

export const eventually = <Value>(read: () => Value) => expect.poll(read, PATIENCE);

export async function whenLoaded(page: Page): Promise<Page> {
  await vi.waitUntil(() => page.evaluate(() => 'testPage' in globalThis), PATIENCE);
  return page;
}

export async function startDesktopPage(options?: ProgramOptions): Promise<Program> {
  // The options come last, so a caller can replace even the entry.
  const program = await startProgram({ entry: DESKTOP_PAGE, ...options });
  await whenLoaded(program.page);
  return program;
}
