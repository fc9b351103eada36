/*
 * Tests the log on real files: when it is moved aside, what a line looks like, and that a failure
 * never reaches the caller.
 */
import fs from 'node:fs';
import { temporaryFolder } from '@tests/support/temporaryFolder';
import { expect, it } from 'vitest';
import { createLog, logFileIn } from './log';

it('moves a log aside only when it is larger than 5 MiB', () => {
  const folder = temporaryFolder();
  const [file, log] = [logFileIn(folder), createLog(folder)];
  fs.writeFileSync(`${file}.old`, 'older');
  // Exactly at the limit, so the first line is still added here. That line takes the file past
  // 5242880 bytes, and the second call moves it aside.
  fs.writeFileSync(file, Buffer.alloc(5 * 1024 * 1024));

  log('info', 'first');
  expect(fs.readFileSync(`${file}.old`, 'utf8')).toBe('older');
  log('error', 'renderer gone', { reason: 'killed' }, 9);
  expect(fs.readFileSync(`${file}.old`, 'utf8').slice(-13)).toBe('[info] first\n');
  expect(fs.readFileSync(file, 'utf8')).toMatch(/^\d{4}-.+\.\d{3}Z \[error\] renderer gone \{"reason":"killed"\} 9\n$/);
});

it('still writes a log that cannot be moved aside', () => {
  const folder = temporaryFolder();
  const file = logFileIn(folder);
  // A folder that is not empty cannot be replaced by a file, so the renaming fails.
  fs.mkdirSync(`${file}.old/in the way`, { recursive: true });
  fs.writeFileSync(file, Buffer.alloc(6 * 1024 * 1024));

  createLog(folder)('info', 'kept');
  expect(fs.readFileSync(file, 'utf8').slice(-12)).toBe('[info] kept\n');
});

it('never throws', () => {
  expect(() => createLog(`${temporaryFolder()}/missing`)('info', 'lost')).not.toThrow();
  // `JSON.stringify` throws on a bigint.
  expect(() => createLog(temporaryFolder())('info', 1n)).not.toThrow();
});
