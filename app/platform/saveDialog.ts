/*
 * Asks the user where to save a file by running a dialog program of the system. chooseSavePath
 * goes through the platform's commands, ask runs one and turns its exit code and output into a
 * path, null or an error, and wasCancelled tells a user's cancel from a failure. Only when none of
 * the programs is installed does unusedPath choose a name without asking.
 */
import { execFile } from 'node:child_process';
import fs from 'node:fs';
import path from 'node:path';
import { hasCode } from '../durableFiles';
import type { CommandLine } from './system';

interface SaveDialog {
  folder: string;
  name: string;
  filters: { name: string; extensions: string[] }[];
}

/**
 * The first statement makes the printed path UTF-8 without a byte order mark, as execFile decodes
 * it. The topmost owner form keeps the dialog in front of other windows.
 */
const WINDOWS_SCRIPT = [
  '[Console]::OutputEncoding = New-Object Text.UTF8Encoding $false',
  'Add-Type -AssemblyName System.Windows.Forms',
  '$dialog = New-Object Windows.Forms.SaveFileDialog',
  '$dialog.InitialDirectory = $env:SAVE_FOLDER',
  '$dialog.FileName = $env:SAVE_NAME',
  '$dialog.Filter = $env:SAVE_FILTER',
  '$owner = New-Object Windows.Forms.Form -Property @{ TopMost = $true }',
  "if ($dialog.ShowDialog($owner) -eq 'OK') { [Console]::Write($dialog.FileName) }",
].join('; ');

const MAC_SCRIPT = `on run argv
activate
POSIX path of (choose file name default location (POSIX file (item 1 of argv)) default name (item 2 of argv))
end run`;

/** The programs that can show the dialog, in the order to try them. Each prints the chosen path. */
export function saveDialogCommands(platform: string, { folder, name, filters }: SaveDialog): CommandLine[] {
  const describe = (format: (name: string, patterns: string[]) => string) =>
    filters.map((filter) =>
      format(
        filter.name,
        filter.extensions.map((extension) => `*.${extension}`),
      ),
    );

  if (platform === 'win32') {
    const filter = describe((title, patterns) => `${title}|${patterns.join(';')}`).join('|');
    const env = { SAVE_FOLDER: folder, SAVE_NAME: name, SAVE_FILTER: filter };
    return [{ program: 'powershell.exe', args: ['-NoProfile', '-STA', '-Command', WINDOWS_SCRIPT], env }];
  }
  if (platform === 'darwin') return [{ program: 'osascript', args: ['-e', MAC_SCRIPT, folder, name] }];
  const suggested = path.posix.join(folder, name);
  // zenity takes one option for each filter, kdialog a single argument with one filter per line
  // and the title last: *.png *.jpg|Pictures.
  const gtkFilters = describe((title, patterns) => `--file-filter=${title} | ${patterns.join(' ')}`);
  const kdeFilter = describe((title, patterns) => `${patterns.join(' ')}|${title}`).join('\n');
  return [
    {
      program: 'zenity',
      args: ['--file-selection', '--save', '--confirm-overwrite', `--filename=${suggested}`, ...gtkFilters],
    },
    { program: 'kdialog', args: ['--getsavefilename', suggested, kdeFilter] },
  ];
}

/** How lines begin that toolkits and their libraries write, whether or not all is well. */
const LINUX_REMARK =
  /^($|\s|(\*\* )?\(.+:\d+\): |Gtk|Gdk|GLib|Fontconfig|MESA|WARNING|Icon theme|xkbcommon|lib|Q[A-Z]|qt\.|kf\.|org\.kde\.)/;

/** Whether a dialog that ended with 1 was cancelled. On Windows that is no error, and it ends with 0. */
function wasCancelled(platform: string, errorText: string): boolean {
  if (platform === 'win32') return false;
  if (platform === 'darwin') return errorText.includes('(-128)');
  // The display needs a check of its own, because GTK's message about it begins like a harmless
  // remark. A single line that is no remark makes it a failure; no text at all counts as
  // cancelled.
  return !errorText.includes('open display') && errorText.split('\n').every((line) => LINUX_REMARK.test(line));
}

function ask(platform: string, { program, args, env }: CommandLine, signal: AbortSignal): Promise<string | null> {
  // Laid over the current variables, not in their place: without PATH the program might not be
  // found.
  const options = { env: { ...process.env, ...env }, signal, windowsHide: true };
  return new Promise((resolve, reject) => {
    execFile(program, args, options, (error, output, errorText) => {
      // A program that could not start has a string such as ENOENT as its code, never 1, and so
      // rejects.
      if (error && !(error.code === 1 && wasCancelled(platform, errorText))) reject(error);
      else resolve(output.replace(/\r?\n$/, '') || null);
    });
  });
}

function unusedPath({ folder, name }: SaveDialog): string {
  fs.mkdirSync(folder, { recursive: true });
  const { name: stem, ext } = path.parse(name);
  for (let copy = 0; ; copy++) {
    // For a.pdf the names tried are a.pdf, a (1).pdf, a (2).pdf and so on.
    const file = path.join(folder, copy ? `${stem} (${copy})${ext}` : name);
    if (!fs.existsSync(file)) return file;
  }
}

/** Null when cancelled. A system without any dialog program gets a free name in the suggested folder. */
export async function chooseSavePath(
  dialog: SaveDialog,
  signal: AbortSignal,
  platform: string = process.platform,
): Promise<string | null> {
  for (const command of saveDialogCommands(platform, dialog)) {
    try {
      return await ask(platform, command, signal);
    } catch (error) {
      // Only a missing program hands over to the next; an abort or a real failure ends the search.
      if (!hasCode(error, 'ENOENT')) throw error;
    }
  }
  return unusedPath(dialog);
}
