import { spawnSync } from 'node:child_process';
import { existsSync } from 'node:fs';
import { findBrowser, NO_BROWSER } from '@app/platform/browserLocation';

/** A new machine is often still installing its own updates, and holds the lock. */
const PATIENCE = ['-o', 'DPkg::Lock::Timeout=300', '-o', 'Acquire::Retries=3'];

const canInstall = existsSync('/etc/debian_version') && process.getuid?.() === 0;
const hasBrowser = () => Boolean(process.env.KELVORA_BROWSER || findBrowser());

/** It explains its own failures. What counts is whether there is a browser afterwards. */
function aptGet(...args: string[]): void {
  const env = { ...process.env, DEBIAN_FRONTEND: 'noninteractive' };
  spawnSync('apt-get', ['-qq', ...PATIENCE, ...args], { env, stdio: ['ignore', 'ignore', 'inherit'] });
}

if (!hasBrowser() && canInstall) {
  console.error('No browser found: installing Chromium.');
  // This fails as a whole when any one source is out of reach, though Debian's own lists have arrived.
  aptGet('update');
  aptGet('install', '--yes', '--no-install-recommends', 'chromium', 'fonts-dejavu-core');
}
if (!hasBrowser()) {
  console.error(NO_BROWSER);
  process.exit(1);
}
