/*
 * Runs the real launcher as a child process on a fresh temporary folder and judges it by its
 * output, its exit code and the files it leaves. Both tests build the page first, so that a
 * finished build is there before the launcher starts.
 */
import { execFile } from 'node:child_process';
import fs from 'node:fs';
import path from 'node:path';
import { promisify } from 'node:util';
import { PROJECT_FOLDER } from '@app/dataFolder';
import { DEMO } from '@standins/index';
import { temporaryFolder } from '@tests/support/temporaryFolder';
import { expect, it } from 'vitest';
import { EMPTY_BUILD_CONFIG } from '@/core/desktop/shellInterface';
import { buildPage, findLastBuild } from '../../scripts/pageBuild';

function start(folder: string, settings: NodeJS.ProcessEnv) {
  // Later entries win: the empty build settings blank out what the surrounding shell configures,
  // and a test's own settings override both.
  const env = {
    ...process.env,
    ...EMPTY_BUILD_CONFIG,
    KELVORA_DATA: folder,
    KELVORA_HEADLESS: '1',
    KELVORA_KEY_STORE: '0',
    ...settings,
  };
  return promisify(execFile)(process.execPath, ['scripts/launch.mjs'], { cwd: PROJECT_FOLDER, env });
}

it('starts the demo restaurant when nothing is configured, and says how to sign in', async () => {
  const folder = temporaryFolder();
  const build = await buildPage();
  const { stdout } = await start(folder, {
    KELVORA_CAPTURE: path.join(folder, 'window.png'),
    KELVORA_CAPTURE_DELAY: '1000',
  });
  expect(stdout).toContain(DEMO.email);
  expect(fs.readdirSync(folder)).toEqual(expect.arrayContaining(['standins', 'window.png']));
  // The last build must still be the one made above, not one of the launcher's own.
  expect(findLastBuild({})).toBe(build);
});

it('says so when the browser does not start', async () => {
  const folder = temporaryFolder();
  await buildPage();
  const settings = { PUBLIC_SUPABASE_URL: 'http://127.0.0.1:1', KELVORA_BROWSER: path.join(folder, 'missing') };
  await expect(start(folder, settings)).rejects.toMatchObject({
    code: 1,
    stderr: expect.stringContaining('did not start'),
  });
});
