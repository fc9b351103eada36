import path from 'node:path';
import { APP_NAME } from '@/core/desktop/appInfo';
import { type BuildConfig, EMPTY_BUILD_CONFIG } from '@/core/desktop/shellInterface';
import { applicationDataFolder } from './platform/dataLocation';
import { currentSystem } from './platform/system';

export type Environment = Record<string, string | undefined>;

export interface Settings {
  config: BuildConfig;
  isDevelopment: boolean;
  dataFolder: string;
  /** The browser's program file, when the usual places are not to be searched. */
  browser?: string;
  headless: boolean;
  capture?: { file: string; delayMs: number };
  useKeyStore: boolean;
  /** The first wait before a page that died young is loaded again. */
  reloadPauseMs: number;
  /** In bytes: what the page is told in place of the machine's own memory. */
  totalMemory?: number;
  /** For tests alone: whoever reaches this port has all the rights of the page. */
  openDebuggingPort: boolean;
}

function numberOr(text: string | undefined, fallback: number): number {
  return text && Number.isFinite(Number(text)) ? Number(text) : fallback;
}

/** `variant` names a run with data of its own, so that it never touches those of the real terminal. */
export function readSettings(env: Environment, variant?: 'demo'): Settings {
  const config = { ...EMPTY_BUILD_CONFIG };
  for (const name of Object.keys(config) as (keyof BuildConfig)[]) config[name] = env[name]?.trim() ?? '';
  const isDevelopment = config.APP_CONFIG === 'development';
  const folderName = `${APP_NAME}${variant ? ` (${variant})` : ''}${isDevelopment ? ' (dev)' : ''}`;
  return {
    config,
    isDevelopment,
    dataFolder: path.resolve(env.KELVORA_DATA || applicationDataFolder({ ...currentSystem(), env }, folderName)),
    browser: env.KELVORA_BROWSER || undefined,
    headless: env.KELVORA_HEADLESS === '1',
    capture: env.KELVORA_CAPTURE
      ? { file: env.KELVORA_CAPTURE, delayMs: numberOr(env.KELVORA_CAPTURE_DELAY, 15_000) }
      : undefined,
    useKeyStore: env.KELVORA_KEY_STORE !== '0',
    reloadPauseMs: numberOr(env.KELVORA_RELOAD_PAUSE, 1000),
    totalMemory: numberOr(env.KELVORA_MEMORY_GIB, 0) * 2 ** 30 || undefined,
    openDebuggingPort: env.KELVORA_TEST_PORT === '1',
  };
}
