// Runs before anything is installed, so it is plain JavaScript and uses Node alone.
import { spawnSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import { existsSync, readFileSync, writeFileSync } from 'node:fs';

const STAMP = 'node_modules/.installed-from';

const wanted = createHash('sha256').update(readFileSync('package-lock.json')).digest('hex');
if (!existsSync(STAMP) || readFileSync(STAMP, 'utf8') !== wanted) {
  console.error('Installing the packages that Kelvora needs. This takes a moment, once.');
  // Standard output belongs to the command that follows: some print JSON there.
  const stdio = ['ignore', process.stderr, process.stderr];
  const { status } = spawnSync('npm ci --include=dev --loglevel=error', { shell: true, stdio });
  if (status !== 0) process.exit(status ?? 1);
  writeFileSync(STAMP, wanted);
}
