/*
 * Tests the durable file operations against real temporary folders, with single `fs` calls made to
 * fail by a chosen code. A last test reads the program's own sources, to keep removing and
 * renaming in one module.
 */
import fs from 'node:fs';
import path from 'node:path';
import { temporaryFolder } from '@tests/support/temporaryFolder';
import { afterEach, expect, it, vi } from 'vitest';
import { PROJECT_FOLDER } from './dataFolder';
import { readTextIfPresent, removeFile, replaceFile } from './durableFiles';

const refusal = (code: string) => () => {
  throw Object.assign(new Error(code), { code });
};

// The spies sit on the shared `fs` object, so one left in place would break the tests that follow.
afterEach(() => vi.restoreAllMocks());

it.each(['EPERM', 'EBUSY', 'EACCES'])('waits for a scanner that holds the file (%s)', (code) => {
  const folder = temporaryFolder();
  const file = path.join(folder, '陳 小明');
  // Each spy refuses once, and the retry after the pause reaches the real call.
  for (const call of ['renameSync', 'unlinkSync'] as const) vi.spyOn(fs, call).mockImplementationOnce(refusal(code));

  replaceFile(file, 'saved');
  vi.spyOn(fs, 'readFileSync').mockImplementationOnce(refusal(code));
  expect(readTextIfPresent(file)).toBe('saved');
  removeFile(file);
  // The second removal meets a missing file, which must pass without an error.
  removeFile(file);
  expect(fs.readdirSync(folder)).toEqual([]);
});

it.each([
  ['renameSync', 'EPERM'],
  ['writeFileSync', 'ENOSPC'],
] as const)('keeps the old text and no draft when %s fails for good', (call, code) => {
  const folder = temporaryFolder();
  const file = path.join(folder, 'settings');
  replaceFile(file, 'old');
  // Set only after 'old' is written, and refuses every time. EPERM is retried until the patience
  // of one second runs out, while ENOSPC is no sign of a held file and is thrown at once.
  vi.spyOn(fs, call).mockImplementation(refusal(code));

  expect(() => replaceFile(file, 'new')).toThrow(code);
  expect([fs.readdirSync(folder), fs.readFileSync(file, 'utf8')]).toEqual([['settings'], 'old']);
});

it('is the only place that removes or renames a file without waiting for a scanner', () => {
  const sources = ['app', 'scripts', 'standins']
    .flatMap((folder) =>
      fs
        .readdirSync(path.join(PROJECT_FOLDER, folder), { recursive: true, encoding: 'utf8' })
        .map((name) => path.join(folder, name)),
    )
    .filter((file) => /(?<!\.test)\.tsx?$/.test(file));
  // Matches calls by their text, so the opening bracket matters: a mere mention of `rmSync` in a
  // comment does not count.
  const doesItself = (file: string) =>
    /\b(rm|unlink|rename)Sync\(|\b(fs|promises)\.(unlink|rename)\(/.test(
      fs.readFileSync(path.join(PROJECT_FOLDER, file), 'utf8'),
    );
  expect(sources.filter(doesItself)).toEqual([path.join('app', 'durableFiles.ts')]);
});
