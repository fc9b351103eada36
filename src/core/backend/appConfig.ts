/*
 * Picks the back-end address and key that the app shall use. `chooseAppConfig` tries the remote
 * file, then the copy stored from an earlier success, then the build's values. Each candidate must
 * pass the same shape check, and a source that fails or holds something invalid yields null, which
 * leads on to the next one.
 */
import * as v from 'valibot';
import type { KeyValueStorage } from '@/core/desktop';
import { parseJson } from '@/core/json';
import type { Fetch } from './timedFetch';

/** Where the back end is, as the build or the remote configuration file says. */
export interface AppConfig {
  supabase: { url: string; anonKey: string };
}

interface AppConfigSources {
  builtIn: AppConfig;
  remoteConfigUrl: string;
  fetch: Fetch;
  storage: KeyValueStorage;
}

const STORED_COPY_KEY = 'app-remote-config';
const FETCH_LIMIT_MS = 5000;

/**
 * Plain http is refused for every source, the build's own included. A key of " " is trimmed to ""
 * and fails too.
 */
const appConfigShape = v.object({
  supabase: v.object({
    url: v.pipe(
      v.string(),
      v.check((url) => URL.canParse(url) && new URL(url).protocol === 'https:'),
    ),
    anonKey: v.pipe(v.string(), v.trim(), v.nonEmpty()),
  }),
});

export function isValidAppConfig(value: unknown): value is AppConfig {
  return v.is(appConfigShape, value);
}

/**
 * A rejected read and a value of the wrong shape end alike, so callers have just null to handle.
 */
async function validOrNull(read: () => Promise<unknown>): Promise<AppConfig | null> {
  const value = await read().catch(() => null);
  return isValidAppConfig(value) ? value : null;
}

function fetchRemoteAppConfig({ remoteConfigUrl, fetch }: AppConfigSources): Promise<AppConfig | null> {
  return validOrNull(async () => {
    if (!remoteConfigUrl) return null;
    // The signal also covers reading the body, so a stalled download cannot hold up the fallback.
    const response = await fetch(remoteConfigUrl, { signal: AbortSignal.timeout(FETCH_LIMIT_MS) });
    const body = await response.text();
    return response.ok ? JSON.parse(body) : null;
  });
}

function readCachedAppConfig({ storage }: AppConfigSources): Promise<AppConfig | null> {
  return validOrNull(async () => parseJson(await storage.getItem(STORED_COPY_KEY)));
}

/** The live file, else its stored copy, else the build's own values; null when none of them is valid. Never fails. */
export async function chooseAppConfig(
  sources: AppConfigSources,
): Promise<{ config: AppConfig; label: 'live' | 'cached' } | null> {
  const live = await fetchRemoteAppConfig(sources);
  if (live) {
    // Failing to store the copy is ignored: the live values are good for this run either way.
    await sources.storage.setItem(STORED_COPY_KEY, JSON.stringify(live)).catch(() => undefined);
    return { config: live, label: 'live' };
  }
  const stored = (await readCachedAppConfig(sources)) ?? sources.builtIn;
  return isValidAppConfig(stored) ? { config: stored, label: 'cached' } : null;
}
