import type { Log } from '../log';

const YOUNG_MS = 10_000;
const LONGEST_PAUSE_MS = 30_000;
/** A page whose process did not end when it was told to is loaded again all the same. */
const END_LIMIT_MS = 10_000;
/** How long a page may be without its link: while it loads, and after it lost it, as it can when the machine sleeps. */
const LINK_LIMIT_MS = { loading: 60_000, lost: 3000 };
/**
 * F5 is taken by the page, so one in an endless loop cannot be rescued by hand. The silence is counted in steps and
 * not read off a clock: a machine that slept has not been hanging.
 */
const SILENCE = { stepMs: 2000, limitMs: 20_000 };

interface PageProcess {
  load(): void;
  /** Its end is reported like any other. */
  end(): void;
  /** Asks for a sign of life, which is reported to `pageSpoke`. */
  poke(): void;
}

export interface PageKeeper {
  load(): void;
  reloadInFreshProcess(): void;
  processEnded(termination: { reason: string; exitCode: number }): void;
  linkChanged(isConnected: boolean): void;
  /** Any call counts too: a page in a long migration answers nothing, but reads and writes. */
  pageSpoke(): void;
  stop(): void;
}

/** Keeps a working page in the window: decides when its process is ended and when it is loaded again. */
export function createPageKeeper(page: PageProcess, log: Log, firstPauseMs: number): PageKeeper {
  let state: 'gone' | 'loading' | 'linked' | 'reloading' | 'stopped' = 'gone';
  let loadedAt = 0;
  let pauseMs = firstPauseMs;
  let silentMs = 0;
  let timer: NodeJS.Timeout | undefined;

  const isRunning = () => state === 'loading' || state === 'linked';
  const after = (delayMs: number, action: () => void) => {
    clearTimeout(timer);
    timer = setTimeout(action, delayMs);
  };
  const expectLink = (withinMs: number) =>
    after(withinMs, () => {
      log('error', 'renderer without link');
      reloadInFreshProcess();
    });

  function watchForHang() {
    if (silentMs >= SILENCE.limitMs) {
      log('error', 'renderer unresponsive');
      return reloadInFreshProcess();
    }
    silentMs += SILENCE.stepMs;
    after(SILENCE.stepMs, watchForHang);
    page.poke();
  }

  function load() {
    if (state === 'stopped') return;
    state = 'loading';
    loadedAt = performance.now();
    expectLink(LINK_LIMIT_MS.loading);
    page.load();
  }

  function reloadInFreshProcess() {
    if (!isRunning()) return;
    state = 'reloading';
    after(END_LIMIT_MS, load);
    page.end();
  }

  return {
    load,
    reloadInFreshProcess,
    processEnded(termination) {
      if (state === 'reloading') return load();
      if (!isRunning()) return;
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
      // While a page loads, a link that closes is its predecessor's.
      if (state === 'linked' && !isConnected) expectLink(LINK_LIMIT_MS.lost);
      if (!isRunning() || !isConnected) return;
      state = 'linked';
      silentMs = 0;
      watchForHang();
    },
    pageSpoke() {
      silentMs = 0;
    },
    stop() {
      state = 'stopped';
      clearTimeout(timer);
    },
  };
}
