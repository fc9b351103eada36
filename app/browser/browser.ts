import { type ChildProcess, spawn } from 'node:child_process';
import path from 'node:path';
import type { Readable, Writable } from 'node:stream';
import { connectPipe } from './pipe';
import { createProfile, FLAGS, removeProfile } from './profile';
import type { Debuggee } from './protocol';

export interface BrowserSource {
  program: string;
  profilesFolder: string;
}

/** One browser process with its one page. */
export interface Browser {
  root: Debuggee;
  page: Debuggee;
  /** Also the id of the page's main frame. */
  pageId: string;
  /** Settles when the browser and all its processes have ended, whatever the reason. */
  ended: Promise<void>;
  /** Closes the page first, so that it has its last word. */
  close(): Promise<void>;
}

const CLOSE_LIMIT_MS = 5000;
const HAS_PROCESS_GROUPS = process.platform !== 'win32';

const SANDBOX_COMPLAINT = /No usable sandbox|SUID sandbox helper|Failed to move to new namespace/;
const NO_SANDBOX =
  "The browser's sandbox cannot start for this user: install the package chromium-sandbox (Debian), " +
  'or install Google Chrome and name its program file in KELVORA_BROWSER.';

export const isDeveloperTools = (url: string) => url.startsWith('devtools://');

function killWithChildren(child: ChildProcess): void {
  try {
    if (HAS_PROCESS_GROUPS && child.pid) process.kill(-child.pid, 'SIGKILL');
    else child.kill();
  } catch {
    // None is left.
  }
}

/** The first page is the one; any that opens later is closed. */
function onlyPage(root: Debuggee): Promise<string> {
  return new Promise((resolve, reject) => {
    let hasPage = false;
    root.on('Target.targetCreated', ({ targetInfo: { targetId, type, url } }) => {
      if (type !== 'page' || isDeveloperTools(url)) return;
      if (hasPage) root.tell('Target.closeTarget', { targetId });
      hasPage = true;
      resolve(targetId);
    });
    root.send('Target.setDiscoverTargets', { discover: true }).catch(reject);
  });
}

export async function startBrowser({ program, profilesFolder }: BrowserSource, flags: string[]): Promise<Browser> {
  const profile = createProfile(profilesFolder);
  // In a group of its own, so that Ctrl+C reaches the shell alone. It ends by itself when its pipe closes.
  const child = spawn(program, [`--user-data-dir=${profile}`, ...FLAGS, ...flags], {
    stdio: ['ignore', 'ignore', 'pipe', 'pipe', 'pipe'],
    detached: HAS_PROCESS_GROUPS,
    // F5 ends the page by a crash, whose dump would leave the page's memory among the user's own crash reports.
    env: { ...process.env, BREAKPAD_DUMP_LOCATION: path.join(profile, 'crashes') },
  });
  let lastWords = '';
  let lacksSandbox = false;
  child.stderr?.on('data', (text) => {
    lacksSandbox ||= SANDBOX_COMPLAINT.test(`${lastWords}${text}`);
    lastWords = `${lastWords}${text}`.slice(-600);
  });
  const ended = new Promise<void>((resolve) => {
    child.once('exit', resolve).once('error', (error) => {
      lastWords = error.message;
      resolve();
    });
  }).then(() => {
    killWithChildren(child);
    return removeProfile(profile);
  });

  const debuggeeOf = connectPipe(child.stdio[3] as Writable, child.stdio[4] as Readable);
  const root = debuggeeOf();
  const attach = async () => {
    const pageId = await onlyPage(root);
    const { sessionId } = await root.ask('Target.attachToTarget', { targetId: pageId, flatten: true });
    return { pageId, page: debuggeeOf(sessionId) };
  };
  const attached = await Promise.race([attach().catch(() => killWithChildren(child)), ended]);
  if (!attached) {
    await ended;
    if (lacksSandbox) throw new Error(NO_SANDBOX, { cause: lastWords.trim() });
    throw new Error(`The browser ${program} did not start.\n${lastWords.trim()}`);
  }

  const endWithinLimit = () => {
    const limit = setTimeout(() => killWithChildren(child), CLOSE_LIMIT_MS);
    return ended.finally(() => clearTimeout(limit));
  };
  // On macOS, and with the developer tools open, the browser outlives its window.
  root.on('Target.targetDestroyed', ({ targetId }) => {
    if (targetId !== attached.pageId) return;
    root.tell('Browser.close');
    void endWithinLimit();
  });
  return {
    root,
    ...attached,
    ended,
    close() {
      root.tell('Target.closeTarget', { targetId: attached.pageId });
      return endWithinLimit();
    },
  };
}
