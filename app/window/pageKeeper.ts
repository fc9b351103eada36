import type { Log } from '../log';

const YOUNG_MS = 10_000;
const LONGEST_PAUSE_MS = 30_000;
/** How long a page may be without its link: while it loads, and after it lost it, as it can when the machine sleeps. */
const LINK_LIMIT_MS = { loading: 60_000, lost: 3000 };

export interface PageProcess {
  load(): void;
  /** Its end is reported like any other. */
  end(): void;
}

export interface PageKeeper {
  load(): void;
  reloadInFreshProcess(): void;
  processEnded(termination: { reason: string; exitCode: number }): void;
  linkChanged(isConnected: boolean): void;
  stop(): void;
}

/** Keeps a working page in the window: decides when its process is ended and when it is loaded again. */
export function createPageKeeper(process: PageProcess, log: Log, firstPauseMs: number): PageKeeper {
  let state: 'gone' | 'running' | 'reloading' | 'stopped' = 'gone';
  let loadedAt = 0;
  let pauseMs = firstPauseMs;
  let timer: NodeJS.Timeout | undefined;

  const after = (delayMs: number, action: () => void) => {
    clearTimeout(timer);
    timer = setTimeout(action, delayMs);
  };
  const expectLink = (withinMs: number) =>
    after(withinMs, () => {
      log('error', 'renderer without link');
      reloadInFreshProcess();
    });

  function load() {
    if (state === 'stopped') return;
    state = 'running';
    loadedAt = performance.now();
    expectLink(LINK_LIMIT_MS.loading);
    process.load();
  }

  function reloadInFreshProcess() {
    if (state !== 'running') return;
    state = 'reloading';
    clearTimeout(timer);
    process.end();
  }

  return {
    load,
    reloadInFreshProcess,
    processEnded(termination) {
      if (state === 'reloading') return load();
      if (state !== 'running') return;
      state = 'gone';
      clearTimeout(timer);
      log('error', 'renderer gone', termination);
      if (termination.reason === 'normal') return;
      if (performance.now() - loadedAt >= YOUNG_MS) {
        pauseMs = firstPauseMs;
        return load();
      }
      after(pauseMs, load);
      pauseMs = Math.min(pauseMs * 2, LONGEST_PAUSE_MS);
    },
    linkChanged(isConnected) {
      if (state !== 'running') return;
      if (isConnected) clearTimeout(timer);
      else expectLink(LINK_LIMIT_MS.lost);
    },
    stop() {
      state = 'stopped';
      clearTimeout(timer);
    },
  };
}
