// A kitchen screen beside the demo is a second copy of the program, with data of its own, on the demo's stand-ins.
import { execFile } from 'node:child_process';
import fs from 'node:fs';
import path from 'node:path';
import { promisify } from 'node:util';
import { readTextIfPresent } from '@app/durableFiles';
import type { Settings } from '@app/settings';
import type { BuildConfig } from '@/core/desktop';

const addressesFile = ({ dataFolder }: Settings) => path.join(dataFolder, 'standins', 'addresses.json');

/** The stand-ins have new ports at every start. */
export function leaveDemoAddresses(demo: Settings): void {
  fs.writeFileSync(addressesFile(demo), JSON.stringify(demo.config), { mode: 0o600 });
}

export const NO_DEMO = `"npm run kitchen" opens a kitchen screen of the demo, and here a back end of your own is set.
For a kitchen screen of yours, start Kelvora on the kitchen's computer with "npm start", sign in as another terminal, and
choose Settings → Kitchen Display → "Use as kitchen screen".`;

/** The settings of the kitchen screen with this number, from 1. */
export async function kitchenScreenSettings(demo: Settings, number: number): Promise<Settings> {
  const config: BuildConfig = { ...demo.config, ...JSON.parse(readTextIfPresent(addressesFile(demo)) ?? '{}') };
  const isRunning = await fetch(`${config.PUBLIC_SUPABASE_URL}/auth/v1/health`).catch(() => false);
  if (!isRunning) throw new Error('The kitchen screen needs the demo beside it: run "npm start" first.');
  // macOS has one loopback address only, and with it room for one screen.
  const OWN_IPV4 = process.platform === 'darwin' ? '127.0.0.1' : `127.0.0.${1 + number}`;
  return {
    ...demo,
    config: { ...config, OWN_IPV4 },
    dataFolder: `${demo.dataFolder} kitchen ${number}`,
    // Its sign-in is written before the shell runs, by what knows the key file alone.
    useKeyStore: false,
  };
}

/** The sign-in runs in a process of its own, which keeps the page's code out of the bundle that every start loads. */
export async function signInKitchenScreen({ config, dataFolder }: Settings, number: number): Promise<void> {
  console.log('Signing the kitchen screen in. Its window opens when it has the menu.');
  const env = { ...process.env, ...config, KELVORA_DATA: dataFolder };
  const script = ['--import', 'tsx', 'scripts/demo/kitchenSignIn.ts', String(number)];
  await promisify(execFile)(process.execPath, script, { env });
  console.log('Pair it in the demo: Settings → Kitchen Display → Add kitchen screen. Its own settings show the code.');
}
