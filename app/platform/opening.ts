/*
 * Builds the command that opens an address or shows a file in its folder, for each platform;
 * running it is left to the caller.
 */
import path from 'node:path';
import type { CommandLine } from './system';

export function openAddressCommand(platform: string, address: string): CommandLine {
  // Parsing throws on a relative address and percent-encodes spaces and quotes in the path.
  const { href } = new URL(address);
  if (platform === 'win32') return { program: 'rundll32.exe', args: ['url.dll,FileProtocolHandler', href] };
  return { program: platform === 'darwin' ? 'open' : 'xdg-open', args: [href] };
}

export function revealFileCommand(platform: string, file: string): CommandLine {
  // Explorer wants the quotes around the path alone; no Windows path can hold one.
  if (platform === 'win32') return { program: 'explorer.exe', args: [`/select,"${file}"`], verbatim: true };
  if (platform === 'darwin') return { program: 'open', args: ['-R', file] };
  // xdg-open cannot select a file, so its folder opens: /a b for /a b/c.pdf.
  return { program: 'xdg-open', args: [path.posix.dirname(file)] };
}
