import { execFileSync } from 'node:child_process';
import { existsSync } from 'node:fs';
import { findBrowser, NO_BROWSER } from '@app/platform/browserLocation';

const canInstall = existsSync('/etc/debian_version') && process.getuid?.() === 0;
const hasBrowser = () => Boolean(process.env.KELVORA_BROWSER || findBrowser());

if (!hasBrowser() && canInstall) {
  console.log('No browser found: installing Chromium.');
  const env = { ...process.env, DEBIAN_FRONTEND: 'noninteractive' };
  for (const args of [['update'], ['install', '--yes', '--no-install-recommends', 'chromium', 'fonts-dejavu-core']]) {
    execFileSync('apt-get', ['-qq', ...args], { env, stdio: ['ignore', 'ignore', 'inherit'] });
  }
}
if (!hasBrowser()) {
  console.error(NO_BROWSER);
  process.exit(1);
}
