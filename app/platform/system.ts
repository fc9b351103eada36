import { spawn } from 'node:child_process';
import os from 'node:os';

/** What the files of this folder may depend on. It is passed in, so that every system's answers are tested anywhere. */
export interface System {
  platform: string;
  home: string;
  env: Record<string, string | undefined>;
}

/** Never run through a command interpreter: a value from outside is one argument or one variable, and stays that. */
export interface CommandLine {
  program: string;
  args: string[];
  env?: Record<string, string>;
  /** Windows only: the arguments are quoted already. */
  verbatim?: boolean;
}

export const currentSystem = (): System => ({ platform: process.platform, home: os.homedir(), env: process.env });

export function hasDisplay({ platform, env }: System): boolean {
  return platform !== 'linux' || Boolean(env.DISPLAY || env.WAYLAND_DISPLAY);
}

/** Starts a program that lives on by itself. */
export function launch({ program, args, verbatim }: CommandLine): Promise<void> {
  return new Promise((resolve, reject) => {
    spawn(program, args, { detached: true, stdio: 'ignore', windowsVerbatimArguments: verbatim })
      .once('spawn', resolve)
      .once('error', reject)
      .unref();
  });
}
