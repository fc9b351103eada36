/*
 * Tests the platform modules for Windows, macOS and Linux on one machine, mostly by passing a
 * platform name or a System and comparing the paths and commands that come back. The dialog cases
 * go further and run a fake program found through PATH, and the lock cases take real locks on
 * temporary folders.
 */
import fs from 'node:fs';
import path from 'node:path';
import { temporaryFolder } from '@tests/support/temporaryFolder';
import { describe, expect, it, onTestFinished, vi } from 'vitest';
import { readSettings } from '../settings';
import { browserPlaces } from './browserLocation';
import { applicationDataFolder } from './dataLocation';
import { lockAddress, takeLock } from './lock';
import { openAddressCommand, revealFileCommand } from './opening';
import { chooseSavePath, saveDialogCommands } from './saveDialog';

const WINDOWS = {
  platform: 'win32',
  home: 'C:\\Users\\a',
  env: { APPDATA: 'C:\\Users\\a\\AppData\\Roaming', 'ProgramFiles(x86)': 'C:\\Program Files (x86)' },
};
const MAC = { platform: 'darwin', home: '/Users/a', env: {} };
/**
 * The empty entry at the front of PATH must give no place: the first browser expected is in
 * /usr/bin.
 */
const LINUX = { platform: 'linux', home: '/home/a', env: { PATH: ':/usr/bin' } };

it.each([
  [
    WINDOWS,
    'C:\\Users\\a\\AppData\\Roaming\\Kelvora',
    'C:\\Program Files (x86)\\Microsoft\\Edge\\Application\\msedge.exe',
  ],
  [MAC, '/Users/a/Library/Application Support/Kelvora', '/Applications/Google Chrome.app/Contents/MacOS/Google Chrome'],
  [LINUX, '/home/a/.config/Kelvora', '/usr/bin/chromium'],
])('knows the places of $platform', (system, dataFolder, browser) => {
  expect([applicationDataFolder(system, 'Kelvora'), browserPlaces(system)[0]]).toEqual([dataFolder, browser]);
});

it("keeps a development run and the demo away from the terminal's data", () => {
  const real = readSettings({ APP_CONFIG: 'production' }).dataFolder;
  expect(readSettings({ APP_CONFIG: 'development' }).dataFolder).toBe(`${real} (dev)`);
  expect(readSettings({}, 'demo').dataFolder).toBe(`${real} (demo)`);
});

it.each([
  [
    'win32',
    ['rundll32.exe', 'url.dll,FileProtocolHandler'],
    'C:\\a b\\c.pdf',
    ['explorer.exe', '/select,"C:\\a b\\c.pdf"'],
  ],
  ['darwin', ['open'], '/a b/c.pdf', ['open', '-R', '/a b/c.pdf']],
  ['linux', ['xdg-open'], '/a b/c.pdf', ['xdg-open', '/a b']],
])('opens addresses and reveals files on %s', (platform, opener, file, revealing) => {
  // The address shows what parsing changes: the scheme becomes lower case, the space and quotes
  // are escaped, and the & stays, as no command interpreter reads it.
  const commands = [openAddressCommand(platform, 'HTTPS://x.example/a "b"?c=1&d'), revealFileCommand(platform, file)];
  expect(commands.map(({ program, args }) => [program, ...args])).toEqual([
    [...opener, 'https://x.example/a%20%22b%22?c=1&d'],
    revealing,
  ]);
});

describe('the save dialog', () => {
  // Holds both kinds of quotes, a semicolon and a command substitution, which would break out of a
  // script that had the name pasted in.
  const name = `'; $(run) "it".pdf`;
  const dialog = { folder: '/Downloads', name, filters: [{ name: 'Pictures', extensions: ['png', 'jpg'] }] };

  it('gets its values beside the script, never inside it', () => {
    const [windows] = saveDialogCommands('win32', dialog);
    expect(windows?.env).toEqual({ SAVE_FOLDER: '/Downloads', SAVE_NAME: name, SAVE_FILTER: 'Pictures|*.png;*.jpg' });
    expect(windows?.args.join()).not.toContain('$(run)');
    expect(saveDialogCommands('darwin', dialog)[0]?.args).toEqual([
      '-e',
      expect.not.stringContaining('$(run)'),
      '/Downloads',
      name,
    ]);
  });

  it('speaks to both Linux desktops', () => {
    expect(saveDialogCommands('linux', dialog).map(({ program, args }) => [program, ...args.slice(-2)])).toEqual([
      ['zenity', `--filename=/Downloads/${name}`, '--file-filter=Pictures | *.png *.jpg'],
      ['kdialog', `/Downloads/${name}`, '*.png *.jpg|Pictures'],
    ]);
  });

  // GTK puts a line break before its warning, so the text starts with a blank line that must count
  // as a remark too.
  const GTK = '\n(zenity:7): Gtk-WARNING **: 11:39:32.044: ';
  // Cancelling and failing can share exit code 1, so the error text decides. On macOS the number
  // -128 counts, whatever the language of the message; on Linux a complaint about the display
  // means failure even behind a GTK warning's prefix.
  it.each([
    ['win32', 'powershell.exe', 0, '', 'cancelled'],
    ['win32', 'powershell.exe', 1, 'New-Object : Cannot create type.', 'failed'],
    ['darwin', 'osascript', 1, '69:133: execution error: Vom Benutzer abgebrochen. (-128)', 'cancelled'],
    ['darwin', 'osascript', 1, '69:133: execution error: No user interaction allowed. (-1713)', 'failed'],
    ['linux', 'zenity', 1, '', 'cancelled'],
    ['linux', 'zenity', 1, `${GTK}Locale not supported by C library.\n\tUsing the fallback 'C' locale.`, 'cancelled'],
    ['linux', 'zenity', 1, `${GTK}cannot open display: :7`, 'failed'],
    ['linux', 'zenity', 1, 'Failed to open display', 'failed'],
    ['linux', 'kdialog', 1, 'Icon theme "breeze" not found.\nxkbcommon: ERROR: no Compose file', 'cancelled'],
    ['linux', 'kdialog', 1, "QStandardPaths: XDG_RUNTIME_DIR not set, defaulting to '/tmp/a'", 'cancelled'],
    ['linux', 'kdialog', 1, "Unknown option 'getsavefilename'.", 'failed'],
  ])('on %s tells from %s, which ends with %i and "%s", that it was %s', async (platform, program, code, text, end) => {
    const folder = temporaryFolder();
    fs.writeFileSync(path.join(folder, program), `#!/bin/sh\necho "$ERROR_TEXT" >&2\nexit ${code}\n`, { mode: 0o755 });
    // Nothing but the fake program can be found now. In the kdialog cases zenity is therefore
    // missing, and chooseSavePath has to move on to the second command.
    vi.stubEnv('PATH', folder);
    vi.stubEnv('ERROR_TEXT', text);
    onTestFinished(() => void vi.unstubAllEnvs());
    const answer = chooseSavePath(dialog, new AbortController().signal, platform);
    // execFile puts the program's error output into its error message, which is how the text gets
    // into the rejection.
    await (end === 'failed' ? expect(answer).rejects.toThrow(text) : expect(answer).resolves.toBeNull());
  });
});

describe('the lock', () => {
  it('is a pipe on Windows and a file with a short path on macOS', () => {
    expect(lockAddress('win32', 'C:\\a')).toMatch(/^\\\\\.\\pipe\\kelvora-\w+$/);
    // Each repeated character takes 3 bytes, so the 40 make 120 and the folder's path alone
    // exceeds the limit. The hashed address has 45: 5 for /tmp/, 8 for the prefix and 32 digits.
    const [one, other] = ['a', 'b'].map((name) => lockAddress('darwin', `/Users/${'陳'.repeat(40)}/${name}`));
    expect(Buffer.byteLength(one!)).toBeLessThanOrEqual(103);
    expect(one).not.toBe(other);
  });

  it('has one holder for each folder, who hears of the others', async () => {
    const [folder, knocked] = [temporaryFolder(), vi.fn()];
    const [first, elsewhere] = [await takeLock(folder), await takeLock(temporaryFolder())];
    first!.onKnock(knocked);
    // Another spelling of the same folder: takeLock resolves it first, so both get one address.
    expect(await takeLock(`${folder}/./`)).toBeNull();
    // The connection event may reach the holder only after takeLock has returned, hence the wait.
    await vi.waitFor(() => expect(knocked).toHaveBeenCalledOnce(), 5000);
    for (const lock of [first, elsewhere]) lock!.release();
    // Succeeds only if release has freed the address.
    (await takeLock(folder))!.release();
  });
});
