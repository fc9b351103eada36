/*
 * Real shell programs are started, reloaded, killed and closed, and the tests check what each
 * ending leaves behind. The data folder ties this together: the log and the stored values live
 * under it, and `processesNaming` finds the processes that mention it. A later start on the same
 * folder therefore shows what an earlier run managed to save.
 */
import { once } from 'node:events';
import fs from 'node:fs';
import path from 'node:path';
import { type Program, spawnShell } from '@tests/support/program';
import { temporaryFolder } from '@tests/support/temporaryFolder';
import { decode } from 'fast-png';
import type { Page } from 'playwright-core';
import { expect, it, onTestFinished } from 'vitest';
import { processesNaming } from './processes';
import { DESKTOP_PAGE, eventually, startDesktopPage, whenLoaded } from './startDesktopPage';

/**
 * Disposal is registered as soon as the program runs, so it also happens when a later expectation
 * fails.
 */
async function start(folder?: string, env?: NodeJS.ProcessEnv): Promise<Program> {
  const program = await startDesktopPage({ folder, env });
  onTestFinished(program.dispose);
  return program;
}

/**
 * Only registers the write. A value found later proves that the exit handler ran, and it uses the
 * synchronous call because the page is about to go.
 */
const writeAtExit = (page: Page, text: string) =>
  page.evaluate((value) => {
    const { onBeforeExit, keyValueStorage } = testPage.desktop;
    onBeforeExit(() => keyValueStorage.setItemSync('last', value));
  }, text);
const lastWrite = (page: Page) => page.evaluate(() => testPage.desktop.keyValueStorage.getItem('last'));
const listen = (page: Page, port: number) =>
  page.evaluate(
    (wanted) =>
      new Promise<number>((resolve, reject) => {
        const server = testPage.desktop.TcpSocketModule.createServer().on('error', reject);
        server.listen({ port: wanted, host: '127.0.0.1' }, () => resolve(server.address()!.port));
      }),
    port,
  );

it('replaces the page process after F5 and after a kill, and makes the last writes of a closing window', async () => {
  const usersFolder = temporaryFolder();
  const program = await start(undefined, { XDG_CONFIG_HOME: usersFolder });
  expect(program.readLog()).toMatch(/^\S+Z \[info\] start 1\.0\.29 node \S+ \w+\/\w+\n/);
  expect(program.readLog()).toContain(
    `[info] renderer start, realm at ${path.join(program.folder, 'realm', 'default.realm')}\n`,
  );

  await writeAtExit(program.page, 'before F5');
  // Of those that the system gives to whoever asks, another test could take it in between.
  const port = 20_000 + (process.pid % 10_000);
  // The port lies between 20000 and 29999; process 54321, for example, gets 24321.
  expect(await listen(program.page, port)).toBe(port);
  await whenLoaded(await program.replacePage((page) => page.keyboard.press('F5')));
  expect(await lastWrite(program.page)).toBe('before F5');
  // Listening again succeeds only if the replaced page's server has let go of the port; otherwise
  // `listen` rejects.
  expect(await listen(program.page, port)).toBe(port);
  expect(program.readLog()).not.toContain('[error]');

  await whenLoaded(await program.killPage());
  expect(program.readLog()).toMatch(/\[error\] renderer gone \{"reason":"(killed|crashed)"/);

  await writeAtExit(program.page, 'at closing');
  expect(await program.closeWindow()).toBe(0);
  await eventually(() => processesNaming(program.folder)).toEqual([]);
  // Crash dumps would end in ".dmp", and the kill above must not leave one in the user's folder.
  expect(fs.readdirSync(usersFolder, { recursive: true }).join()).not.toContain('.dmp');
  expect(await lastWrite((await start(program.folder)).page)).toBe('at closing');
});

it('lets a second copy end at once, and leaves nothing behind when the shell or the browser is killed', async () => {
  const first = await start();
  const { folder } = first;
  const logBefore = first.readLog();
  // Exit code 0 and no signal: the second copy on a folder in use ends by itself, and the
  // unchanged log shows that it wrote nothing there.
  expect(await once(await spawnShell({ folder, entry: DESKTOP_PAGE }), 'exit')).toEqual([0, null]);
  expect(first.readLog()).toBe(logBefore);

  // Makes sure that the search does find running processes, so that the empty lists below mean
  // something.
  if (process.platform === 'linux') expect(processesNaming(folder)).not.toEqual([]);
  await first.killShell();
  await eventually(() => processesNaming(folder)).toEqual([]);

  expect(await (await start(folder)).killBrowser()).toBe(0);
  await eventually(() => processesNaming(folder)).toEqual([]);
});

it.each([
  ['window.png', '[info] captured '],
  ['missing/window.png', '[error] capture failed '],
])('takes the capture %s of a page that is still loading, and quits', async (name, line) => {
  const folder = temporaryFolder();
  const file = path.join(folder, name);
  const env = { KELVORA_CAPTURE: file, KELVORA_CAPTURE_DELAY: '0' };
  expect(await once(await spawnShell({ folder, entry: DESKTOP_PAGE, env }), 'exit')).toEqual([0, null]);
  expect(fs.readFileSync(path.join(folder, 'logs', 'desktop.log'), 'utf8')).toContain(line);
  // Where the target folder is missing there is no picture to decode, yet the program must still
  // quit with 0.
  if (line.includes('captured')) expect(decode(fs.readFileSync(file)).width).toBeGreaterThan(1000);
});
