/*
 * Picks the per-user data folder by platform. On Windows and Linux an environment variable comes
 * first; unset or empty, it gives way to a folder under home.
 */
import path from 'node:path';
import type { System } from './system';

export function applicationDataFolder({ platform, home, env }: System, name: string): string {
  if (platform === 'win32') return path.win32.join(env.APPDATA || path.win32.join(home, 'AppData', 'Roaming'), name);
  if (platform === 'darwin') return path.posix.join(home, 'Library', 'Application Support', name);
  return path.posix.join(env.XDG_CONFIG_HOME || path.posix.join(home, '.config'), name);
}
