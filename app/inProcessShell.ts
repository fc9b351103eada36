import fs from 'node:fs';
import os from 'node:os';
import path from 'node:path';
import { shell as connectedShell, connectShell } from '@/core/desktop/connection';
import { createLinkClient } from '@/core/desktop/link/client';
import { FrameKind } from '@/core/desktop/link/frames';
import { fetchOf } from '@/core/desktop/shellFetch';
import { type BuildConfig, EMPTY_BUILD_CONFIG, type Paths, type Shell } from '@/core/desktop/shellInterface';
import { databaseFilesOf, keyValueStorageOf, secretBoxOf } from '@/core/desktop/shellStorage';
import type { DatabaseFiles, KeyValueStorage, SecretBox } from '@/core/desktop/storage';
import { createDatabaseFiles } from './databaseFiles';
import { prepareDataFolder } from './dataFolder';
import { readTextIfPresent } from './durableFiles';
import { createLog, logFileIn } from './log';
import { createSecretBox } from './secretBox';
import { readMachineFacts } from './services/machine';
import { type Desktop, openSession } from './session';

interface InProcessShellOptions {
  /** The data folder of an earlier shell, for a restart. It is the caller's to remove. Default: a temporary one. */
  folder?: string;
  config?: Partial<BuildConfig>;
  /** Plays the window and the person: without an answer here, such a call fails. */
  desktop?: Partial<Desktop>;
}

export interface InProcessShell {
  folder: string;
  paths: Paths;
  shell: Shell;
  storage: KeyValueStorage;
  secretBox: SecretBox;
  databaseFiles: DatabaseFiles;
  fetch: typeof fetch;
  /** Sends a blocking frame as it is, and gives the answer's. */
  exchange(frame: Uint8Array): Uint8Array;
  /** The text of "desktop.log". */
  readLog(): string;
  dispose(): Promise<void>;
}

function needsWindow(): never {
  throw new Error('The in-process shell has no window: pass `desktop`, or start the real program');
}

const NO_DESKTOP: Desktop = {
  reload: needsWindow,
  toggleDeveloperTools: needsWindow,
  pathOfFile: needsWindow,
  chooseSavePath: needsWindow,
  reveal: needsWindow,
  openInBrowser: needsWindow,
  createWebViews: () => ({
    calls: { 'web-view:open': needsWindow, 'web-view:command': needsWindow, 'web-view:close': needsWindow },
    dispose() {},
  }),
};

/** The shell's services on a data folder, for tests and scripts: no window, the same frames. One for each terminal. */
export function createInProcessShell(options: InProcessShellOptions = {}): InProcessShell {
  const folder = options.folder ?? fs.mkdtempSync(path.join(os.tmpdir(), 'kelvora-'));
  const paths = prepareDataFolder(folder, true);
  const host = {
    paths,
    log: createLog(paths.logs),
    databaseFiles: createDatabaseFiles(paths.realm),
    secretBox: createSecretBox(folder, null),
    desktop: { ...NO_DESKTOP, ...options.desktop },
  };
  const config = { ...EMPTY_BUILD_CONFIG, OWN_IPV4: '127.0.0.1', ...options.config };

  let blockingAnswer = new Uint8Array();
  const session = openSession(host, (frame) => {
    if (frame[0] === FrameKind.blocking) blockingAnswer = frame;
    else void Promise.resolve(frame).then(client.receive);
  });
  const exchange = (frame: Uint8Array) => {
    session.receive(frame);
    return blockingAnswer;
  };
  const client = createLinkClient({ paths, config, machine: readMachineFacts() }, { send: session.receive, exchange });

  const { shell } = client;
  return {
    folder,
    paths,
    shell,
    storage: keyValueStorageOf(shell),
    secretBox: secretBoxOf(shell),
    databaseFiles: databaseFilesOf(shell),
    fetch: fetchOf(shell),
    exchange,
    readLog: () => readTextIfPresent(logFileIn(paths.logs)) ?? '',
    async dispose() {
      if (connectedShell.facts === shell.facts) connectShell();
      client.close();
      await session.dispose();
      if (!options.folder) await fs.promises.rm(folder, { recursive: true, force: true });
    },
  };
}

/**
 * Such a shell that also serves the process-wide exports of `@/core/desktop`, until it is disposed of.
 * @public
 */
export function connectInProcessShell(options?: InProcessShellOptions): InProcessShell {
  const inProcess = createInProcessShell(options);
  connectShell(inProcess.shell);
  return inProcess;
}
