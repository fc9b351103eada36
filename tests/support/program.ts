import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import fs from 'node:fs';
import os from 'node:os';
import path from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { PROJECT_FOLDER } from '@app/dataFolder';
import { readTextIfPresent } from '@app/durableFiles';
import { logFileIn } from '@app/log';
import type { Environment } from '@app/settings';
import { type Browser, chromium, type Page } from 'playwright-core';
import { EMPTY_BUILD_CONFIG } from '@/core/desktop/shellInterface';
import { buildPage, type PageBuild } from '../../scripts/pageBuild';

interface Size {
  width: number;
  height: number;
}

export const SMALLEST_WINDOW: Size = { width: 1024, height: 680 };

export interface ProgramOptions extends PageBuild {
  /** The data folder of an earlier run, for a restart. It is the caller's to remove. Default: a temporary one. */
  folder?: string;
  /** Settings such as PUBLIC_SUPABASE_URL. None is taken from the machine. */
  env?: Environment;
  /** Default: 1366 × 900. */
  window?: Size;
  /** The display, whose shape decides between landscape and portrait. Default: that of the window. */
  screen?: Size;
  scheme?: 'light' | 'dark';
  /** The machine's memory, as the page learns it. */
  memoryGib?: number;
}

export interface Program {
  /** Read it anew after the page process was replaced: the earlier object is dead. */
  readonly page: Page;
  folder: string;
  /** The text of "desktop.log". */
  readLog(): string;
  /** Runs what ends the page process, such as pressing F5, and gives the page that takes its place. */
  replacePage(action: (page: Page) => Promise<unknown>): Promise<Page>;
  /** Kills the page process and gives the page that takes its place. */
  killPage(): Promise<Page>;
  /** These three resolve once the shell has ended, with its exit status. The data folder stays, for a restart. */
  killBrowser(): Promise<number | null>;
  killShell(): Promise<number | null>;
  /** As a person does it: the page gets to make its last writes. */
  closeWindow(): Promise<number | null>;
  /** Ends what still runs and removes a temporary data folder. */
  dispose(): Promise<void>;
}

const START_LIMIT_MS = 60_000;

/** The shell alone, for runs that need no page to click. */
export async function spawnShell(options: ProgramOptions & { folder: string }): Promise<ChildProcess> {
  const env = {
    ...process.env,
    ...EMPTY_BUILD_CONFIG,
    APP_CONFIG: options.development ? 'development' : 'production',
    OWN_IPV4: '127.0.0.1',
    KELVORA_DATA: options.folder,
    KELVORA_HEADLESS: '1',
    KELVORA_KEY_STORE: '0',
    KELVORA_RELOAD_PAUSE: '0',
    KELVORA_TEST_PORT: '1',
    KELVORA_MEMORY_GIB: String(options.memoryGib ?? 8),
    ...options.env,
  };
  const args = ['--import', 'tsx', 'app/main.ts', await buildPage(options)];
  return spawn(process.execPath, args, { cwd: PROJECT_FOLDER, env, stdio: ['ignore', 'inherit', 'inherit', 'ipc'] });
}

export function debuggingAddress(folder: string): string {
  const profiles = path.join(folder, 'browser');
  const portOf = (name: string) => readTextIfPresent(path.join(profiles, name, 'DevToolsActivePort'))?.split('\n')[0];
  return `http://127.0.0.1:${fs.readdirSync(profiles).map(portOf).find(Boolean)}`;
}

async function killProcesses(browser: Browser, type: 'browser' | 'renderer'): Promise<void> {
  const { processInfo } = await (await browser.newBrowserCDPSession()).send('SystemInfo.getProcessInfo');
  for (const { id } of processInfo.filter((info) => info.type === type)) {
    try {
      process.kill(id, 'SIGKILL');
    } catch {
      // It has just ended by itself.
    }
  }
}

async function shapePage(page: Page, { window = { width: 1366, height: 900 }, screen, scheme }: ProgramOptions) {
  if (scheme) await page.emulateMedia({ colorScheme: scheme });
  await page.setViewportSize(window);
  if (!screen) return;
  // The driver makes the display as large as the window, anew at every screenshot.
  await page.evaluate(({ width, height }) => {
    Object.defineProperties(globalThis.screen, { width: { value: width }, height: { value: height } });
    dispatchEvent(new Event('resize'));
  }, screen);
}

/** Starts the real program, headless, and waits until its prelude has run. */
export async function startProgram(options: ProgramOptions = {}): Promise<Program> {
  const folder = options.folder ?? fs.mkdtempSync(path.join(os.tmpdir(), 'kelvora-'));
  const readLog = () => readTextIfPresent(logFileIn(path.join(folder, 'logs'))) ?? '';
  const countStarts = () => readLog().split('] renderer start').length;
  const startsBefore = countStarts();
  const shell = await spawnShell({ ...options, folder });
  const exited = once(shell, 'exit').then(() => shell.exitCode);
  let browser: Browser | undefined;
  let page: Page;

  const attachAfter = async (starts: number) => {
    const limit = Date.now() + START_LIMIT_MS;
    while (countStarts() === starts) {
      if (shell.exitCode !== null || Date.now() > limit) throw new Error(`The page did not start:\n${readLog()}`);
      await sleep(20);
    }
    // The driver never forgives a page its crash, so every page process gets a new connection.
    await browser?.close();
    browser = await chromium.connectOverCDP(debuggingAddress(folder));
    page = browser.contexts()[0]!.pages()[0]!;
    if (options.env?.KELVORA_HEADLESS !== '0') await shapePage(page, options);
    return page;
  };
  const replacePage: Program['replacePage'] = async (action) => {
    const starts = countStarts();
    await action(page).catch((error) => {
      if (!/crashed|closed/i.test(String(error))) throw error;
    });
    return attachAfter(starts);
  };
  const signalShell = (signal: NodeJS.Signals) => {
    shell.kill(signal);
    return exited;
  };
  const dispose = async () => {
    await signalShell('SIGTERM');
    await browser?.close();
    if (!options.folder) await fs.promises.rm(folder, { recursive: true, force: true, maxRetries: 10 });
  };

  await attachAfter(startsBefore).catch(async (error) => {
    await dispose();
    throw error;
  });
  return {
    get page() {
      return page;
    },
    folder,
    readLog,
    replacePage,
    killPage: () => replacePage(() => killProcesses(browser!, 'renderer')),
    killBrowser: () => killProcesses(browser!, 'browser').then(() => exited),
    killShell: () => signalShell('SIGKILL'),
    closeWindow: () => page.close().then(() => exited),
    dispose,
  };
}
