import fs from 'node:fs';
import { parseEnv } from 'node:util';
import type { Environment } from './settings';

/**
 * Adds the file's settings to those that `env` lacks. Windows editors begin a file with a byte-order mark, which
 * Node's own loader takes for a part of the first name, and PowerShell writes UTF-16.
 */
export function loadEnvFile(file: string, env: Environment): void {
  if (!fs.existsSync(file)) return;
  const bytes = fs.readFileSync(file);
  const text = new TextDecoder(bytes[0] === 0xff && bytes[1] === 0xfe ? 'utf-16le' : 'utf-8').decode(bytes);
  for (const [name, value] of Object.entries(parseEnv(text))) env[name] ??= value;
}
