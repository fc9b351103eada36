/*
 * Lists where a browser's program file may be on each system, and picks the first that exists. The
 * list depends only on the `System` passed in; `findBrowser` alone looks at the disk.
 */
import { existsSync } from 'node:fs';
import path from 'node:path';
import { currentSystem, type System } from './system';

const ON_WINDOWS = [
  'Microsoft\\Edge\\Application\\msedge.exe',
  'Google\\Chrome\\Application\\chrome.exe',
  'Chromium\\Application\\chrome.exe',
];
const ON_MAC = ['Google Chrome', 'Microsoft Edge', 'Chromium'].map((name) => `${name}.app/Contents/MacOS/${name}`);
const ON_LINUX = ['chromium', 'google-chrome', 'google-chrome-stable', 'microsoft-edge', 'chromium-browser'];

export const NO_BROWSER =
  'Kelvora needs Microsoft Edge, Google Chrome or Chromium. Install one of them and start again, ' +
  'or name its program file in KELVORA_BROWSER.';

/** In the order of preference. */
export function browserPlaces({ platform, home, env }: System): string[] {
  // The names form the outer loop, so Edge in the last Windows folder still comes before Chrome in
  // the first. A folder that is unset or empty is left out.
  const combine = (join: typeof path.join, folders: (string | undefined)[], names: string[]) =>
    names.flatMap((name) => folders.flatMap((folder) => (folder ? [join(folder, name)] : [])));
  // The joining follows the given platform, not the running one, so a Windows list has backslashes
  // on any system.
  if (platform === 'win32') {
    return combine(path.win32.join, [env['ProgramFiles(x86)'], env.ProgramFiles, env.LOCALAPPDATA], ON_WINDOWS);
  }
  if (platform === 'darwin') return combine(path.posix.join, ['/Applications', `${home}/Applications`], ON_MAC);
  return combine(path.posix.join, env.PATH?.split(':') ?? [], ON_LINUX);
}

/**
 * Gives undefined when no place exists. It tests only for existence, not whether the file can be
 * run.
 */
export function findBrowser(): string | undefined {
  return browserPlaces(currentSystem()).find((place) => existsSync(place));
}
