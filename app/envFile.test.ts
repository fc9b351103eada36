/*
 * Writes one settings file in several encodings and checks that loading it fills in only what the
 * environment lacks.
 */
import fs from 'node:fs';
import path from 'node:path';
import { temporaryFolder } from '@tests/support/temporaryFolder';
import { expect, it } from 'vitest';
import { loadEnvFile } from './envFile';

it.each([
  ['utf8', ''],
  ['utf8', '\ufeff'],
  ['utf16le', '\ufeff'],
] as const)('reads every setting in %s after %j, and leaves those that are set', (encoding, mark) => {
  const file = path.join(temporaryFolder(), '.env');
  // Node writes the mark as the bytes FF FE in UTF-16, which is what the loader looks for.
  fs.writeFileSync(file, `${mark}FIRST=https://a.example\r\nFOLDER=陳 小明\r\nSET=file\r\n`, encoding);
  const env = { SET: 'caller' };
  loadEnvFile(file, env);
  loadEnvFile(`${file}.missing`, env);
  expect(env).toEqual({ FIRST: 'https://a.example', FOLDER: '陳 小明', SET: 'caller' });
});
