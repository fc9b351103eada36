import fs from 'node:fs';
import path from 'node:path';

/** The browser is to be a window and nothing else. */
const PREFERENCES = {
  autofill: { enabled: false, profile_enabled: false, credit_card_enabled: false },
  browser: { enable_spellchecking: false },
  credentials_enable_service: false,
  printing: { enabled: false },
  profile: { password_manager_enabled: false, default_content_setting_values: { sound: 1 } },
  signin: { allowed: false },
  translate: { enabled: false },
};

export const FLAGS = [
  '--remote-debugging-pipe',
  '--no-first-run',
  '--no-default-browser-check',
  '--edge-skip-compat-layer-relaunch',
  // Started from an administrator's terminal, the browser would start itself anew, without its pipe.
  '--do-not-de-elevate',
  '--disable-background-networking',
  '--disable-breakpad',
  '--disable-component-update',
  '--disable-default-apps',
  '--disable-extensions',
  '--disable-sync',
  '--disable-search-engine-choice-screen',
  '--hide-crash-restore-bubble',
  '--disable-features=Translate,MediaRouter,OptimizationHints,BackForwardCache,OverscrollHistoryNavigation,TouchpadOverscrollHistoryNavigation,IntensiveWakeUpThrottling',
  '--disable-pinch',
  // The profile holds nothing to protect, and the browser must not ask for the key store's password.
  '--password-store=basic',
  '--use-mock-keychain',
  // The link to the kitchen runs on timers, also while the window is covered or minimised.
  '--disable-background-timer-throttling',
  '--disable-backgrounding-occluded-windows',
  '--disable-renderer-backgrounding',
  // The bell rings before the first touch.
  '--autoplay-policy=no-user-gesture-required',
  // As root the browser refuses to start with its sandbox.
  ...(process.getuid?.() === 0 ? ['--no-sandbox', '--test-type'] : []),
];

/** A new one for every start: no pages to restore, no zoom to remember, no lock left by a killed browser. */
export function createProfile(parent: string): string {
  fs.mkdirSync(parent, { recursive: true, mode: 0o700 });
  const profile = fs.mkdtempSync(path.join(parent, 'profile-'));
  fs.mkdirSync(path.join(profile, 'Default'));
  fs.writeFileSync(path.join(profile, 'Default', 'Preferences'), JSON.stringify(PREFERENCES));
  return profile;
}

/** What cannot be removed now goes at the next start. */
export function removeProfile(profile: string): Promise<void> {
  return fs.promises.rm(profile, { recursive: true, force: true, maxRetries: 3 }).catch(() => {});
}

/** Removes those that are there at the time of the call, so a browser can be started meanwhile. */
export async function removeLeftProfiles(parent: string): Promise<void> {
  const names = fs.existsSync(parent) ? fs.readdirSync(parent) : [];
  await Promise.all(names.map((name) => removeProfile(path.join(parent, name))));
}
