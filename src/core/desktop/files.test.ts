/*
 * Runs the desktop services against a shell in the same process that works with real files. Each
 * test gets its own shell, disposed of afterwards, and takes the caches folder from that shell's
 * paths. The save dialog and the two openers are mocks, so their recorded calls show what a person
 * would have been asked or shown.
 */
import fs from 'node:fs';
import { connectInProcessShell, type InProcessShell } from '@app/inProcessShell';
import { afterEach, beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest';
import { appFileSystem, desktopBridge, logSyncError, toFileUrl, webhookLogger } from '.';

const desktop = { chooseSavePath: vi.fn(), reveal: vi.fn(async () => {}), openInBrowser: vi.fn(async () => {}) };
let shell: InProcessShell;
let caches: string;
beforeEach(() => {
  // The mocks outlive a single test, so their recorded calls are cleared before the next.
  vi.clearAllMocks();
  shell = connectInProcessShell({ desktop });
  caches = appFileSystem.CachesDirectoryPath;
});
afterEach(() => shell.dispose());

describe('appFileSystem', () => {
  it('writes into new folders and reads in every encoding', async () => {
    const file = `${caches}/new/a #1.txt`;
    // Appending creates no folder, whereas `writeFile` below makes "new" on its way. The "#" and
    // the blank in the name check that a file address is decoded before use.
    await expect(appFileSystem.appendFile(file, 'x')).rejects.toMatchObject({ code: 'ENOENT' });
    await appFileSystem.writeFile(toFileUrl(file), 'w6k=', 'base64');
    await appFileSystem.appendFile(file, '!');
    // The file holds the bytes C3 A9 21. Reading as ASCII drops each top bit: C3 becomes 43, which
    // is "C", and A9 becomes 29, which is ")".
    const encodings = [undefined, 'latin1', 'base64', 'ascii'];
    expect(await Promise.all(encodings.map((name) => appFileSystem.readFile(file, name)))).toEqual([
      'é!',
      'é!',
      'w6kh',
      'C)!',
    ]);
  });

  it('copies, moves, lists and removes', async () => {
    await appFileSystem.writeFile(`${caches}/a`, 'abc');
    await appFileSystem.copyFile(`${caches}/a`, `${caches}/x/b`);
    await appFileSystem.moveFile(`${caches}/a`, `${caches}/x/y/c`);
    const entries = (await appFileSystem.readDir(`${caches}/x`)).map((entry) => [entry.path, entry.isFile()]);
    expect(entries.sort()).toEqual([
      [`${caches}/x/b`, true],
      [`${caches}/x/y`, false],
    ]);
    const address = toFileUrl(`${caches}/x/y/c`);
    expect(await appFileSystem.stat(address)).toMatchObject({ name: 'c', size: 3, originalFilepath: address });

    await appFileSystem.unlink(`${caches}/x`);
    // Removing "x" takes its contents along, and "a" was moved out earlier, so nothing is left in
    // the caches folder.
    expect([await appFileSystem.readDir(caches), await appFileSystem.exists(address)]).toEqual([[], false]);
    await expect(appFileSystem.unlink(`${caches}/x`)).rejects.toMatchObject({ code: 'ENOENT' });
  });

  it.runIf(fs.existsSync('/dev/shm'))('moves a file to another volume', async () => {
    const volume = fs.mkdtempSync('/dev/shm/kelvora-');
    onTestFinished(() => fs.rmSync(volume, { recursive: true }));
    await appFileSystem.writeFile(`${caches}/a`, 'abc');
    // A plain rename cannot cross volumes, so the move has to work by other means and still leave
    // no source behind.
    await appFileSystem.moveFile(`${caches}/a`, `${volume}/b`);
    expect([await appFileSystem.readFile(`${volume}/b`), await appFileSystem.exists(`${caches}/a`)]).toEqual([
      'abc',
      false,
    ]);
  });
});

it('saves a file where the person says, and tells cancelling from failing', async () => {
  const [sourcePath, target] = [`${caches}/invoice.pdf`, `${shell.folder}/saved.pdf`];
  await appFileSystem.writeFile(sourcePath, 'pdf');
  desktop.chooseSavePath.mockResolvedValueOnce(null).mockResolvedValue(target);

  expect(await desktopBridge.saveFile({ sourcePath })).toEqual({ saved: false });
  expect(await desktopBridge.saveFile({ sourcePath, defaultName: '../A/1.pdf' })).toEqual({
    saved: true,
    path: target,
  });
  await expect(desktopBridge.saveFile({ sourcePath: `${caches}/missing` })).rejects.toMatchObject({ code: 'ENOENT' });
  // The slashes of the suggested name become dashes, so it cannot point to another folder.
  // "missing" is listed because the person is asked before the absent source makes the call fail.
  expect(desktop.chooseSavePath.mock.calls.map(([name]) => name)).toEqual(['invoice.pdf', '..-A-1.pdf', 'missing']);
  expect([fs.readFileSync(target, 'utf8'), desktop.reveal.mock.calls]).toEqual(['pdf', [[target]]]);
});

it('opens web addresses only', async () => {
  for (const address of ['file:///a', 'mailto:a@b.c', '-x http://a', 'HTTPS://a'])
    await desktopBridge.openExternal(address);
  expect(desktop.openInBrowser.mock.calls).toEqual([['HTTPS://a']]);
});

it('appends webhook entries in call order, whatever they hold', async () => {
  const circle: Record<string, unknown> = {};
  circle.self = circle;
  void webhookLogger.warn('x'.repeat(3e6));
  void webhookLogger.info('sent', circle, new Error('late'), function retry() {});
  // Awaiting the last entry is enough, since it is written behind the earlier ones, even behind
  // three million characters. JSON has no form for `1n`, hence the placeholder text.
  await webhookLogger.error({ amount: 1n });
  const text = await appFileSystem.readFile(`${appFileSystem.DocumentDirectoryPath}/webhookLog.txt`);
  expect(text.replace(/x+/, 'x').split(/\d{4}-\d\d-\d\d \d\d:\d\d:\d\d /)).toEqual([
    '',
    'WARN : x \n',
    'INFO : sent \n{\n  "self": "[Circular Reference]"\n}\nlate [function retry()] \n',
    'ERROR : \n[[Unserializable Value]]\n\n',
  ]);
});

it('writes crash reports into the log', () => {
  for (const error of ['boom', { code: 7 }, new Error('thrown')]) logSyncError(error, { task: 'items' });
  expect(shell.readLog()).toMatch(
    /sentry: boom \{"task":"items"\}\n.*sentry: \{"code":7\} .*\n.*\[error\] sentry: Error: thrown\n +at /,
  );
});
