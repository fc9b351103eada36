import fs from 'node:fs/promises';
import path from 'node:path';
import {
  type AnswerMessage,
  type CallMessage,
  decodeFrame,
  encodeFrame,
  type Frame,
  FrameKind,
  toFailure,
} from '@/core/desktop/link/frames';
import { reusedBytes } from '@/core/desktop/link/reusedBytes';
import type { Emit, Paths, SaveFileRequest, SaveFileResult, ShellCalls } from '@/core/desktop/shellInterface';
import type { DatabaseFiles, SecretBox } from '@/core/desktop/storage';
import type { Log } from './log';
import { fileCalls } from './services/files';
import { createHttpService } from './services/http';
import { readMachineFacts } from './services/machine';
import type { PageService } from './services/service';
import { createStorageCalls } from './services/storage';
import { createTcpService } from './services/tcp';

/** All that takes a window or a person in front of it. */
export interface Desktop {
  reload(): void;
  toggleDeveloperTools(): Promise<void>;
  pathOfFile(globalName: string): Promise<string>;
  /** Null when the dialog was cancelled. */
  chooseSavePath(suggestedName: string, filters: NonNullable<SaveFileRequest['filters']>): Promise<string | null>;
  reveal(file: string): Promise<void>;
  openInBrowser(address: string): Promise<void>;
  createWebViews(emit: Emit): PageService<'web-view'>;
}

/** What outlives a page. */
export interface SessionHost {
  paths: Paths;
  log: Log;
  databaseFiles: DatabaseFiles;
  secretBox: SecretBox;
  desktop: Desktop;
}

interface Session {
  receive(frame: Uint8Array): void;
  /** Closes the page's sockets, requests and web views. */
  dispose(): Promise<void>;
}

export const isWebAddress = (address: string) => /^https?:\/\//i.test(address);

async function saveFile(desktop: Desktop, request: SaveFileRequest): Promise<SaveFileResult> {
  const { sourcePath, defaultName, filters = [] } = request;
  // A name made from a receipt number may hold a separator; it must not lead to another folder.
  const suggestedName = (defaultName || path.basename(sourcePath)).replace(/[\\/]/g, '-');
  const target = await desktop.chooseSavePath(suggestedName, filters);
  if (!target) return { saved: false };
  await fs.copyFile(sourcePath, target);
  // The file is saved, with or without a file manager to show it.
  await desktop.reveal(target).catch(() => {});
  return { saved: true, path: target };
}

function lastingCalls({ paths, log, databaseFiles, secretBox, desktop }: SessionHost) {
  return {
    'desktop:paths': () => paths,
    'desktop:log': log,
    'desktop:save-file': (request) => saveFile(desktop, request),
    'desktop:open-external': async (address) => (isWebAddress(address) ? desktop.openInBrowser(address) : undefined),
    'desktop:reload': desktop.reload,
    'window:toggle-developer-tools': desktop.toggleDeveloperTools,
    'window:path-of-file': desktop.pathOfFile,
    'machine:facts': readMachineFacts,
    'secret:seal': secretBox.seal,
    'secret:open': secretBox.open,
    'database:open': databaseFiles.open,
    'database:size': databaseFiles.size,
    'database:read': databaseFiles.read,
    'database:write': databaseFiles.write,
    'database:close': databaseFiles.close,
    'database:names': databaseFiles.names,
    'database:exists': databaseFiles.exists,
    'database:remove': databaseFiles.remove,
    'database:rename': databaseFiles.rename,
    ...createStorageCalls(path.join(paths.userData, 'storage')),
    ...fileCalls,
  } satisfies Partial<ShellCalls>;
}

/** The shell's end of the link to one page. A call that does not wait is answered before `receive` returns. */
export function openSession(host: SessionHost, send: (frame: Frame) => void): Session {
  const emit: Emit = (topic, id, event) => send(encodeFrame(FrameKind.ordinary, { topic, id, event }));
  const [http, tcp, webViews] = [createHttpService(), createTcpService(emit), host.desktop.createWebViews(emit)];
  const calls: ShellCalls = { ...lastingCalls(host), ...http.calls, ...tcp.calls, ...webViews.calls };
  // The page has taken one blocking answer before it can ask for the next.
  const blockingMemory = reusedBytes();

  return {
    receive(frame) {
      // No call has the number 0. A blocked page takes the answer all the same.
      let callId = 0;
      const kind = frame[0] === FrameKind.blocking ? FrameKind.blocking : FrameKind.ordinary;
      const allocate = kind === FrameKind.blocking ? blockingMemory : undefined;
      const answer = (outcome: Omit<AnswerMessage, 'callId'>) =>
        send(encodeFrame(kind, { callId, ...outcome }, allocate));
      const succeed = (result: unknown) => answer({ result });
      const fail = (error: unknown) => answer({ failure: toFailure(error) });
      try {
        const { name, args, ...call } = decodeFrame<CallMessage>(frame);
        callId = call.callId;
        if (!Object.hasOwn(calls, name)) throw new Error(`The shell has no call ${name}`);
        const result: unknown = Reflect.get(calls, name)(...args);
        if (result instanceof Promise) result.then(succeed).catch(fail);
        else succeed(result);
      } catch (error) {
        if (!callId) host.log('error', 'link', 'malformed frame:', String(error));
        fail(error);
      }
    },
    async dispose() {
      await Promise.all([http, tcp, webViews].map((service) => service.dispose()));
    },
  };
}
