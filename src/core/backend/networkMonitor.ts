import { createListeners } from '../listeners';
import type { Fetch } from './timedFetch';

/** Null stands for "not yet known". */
interface NetworkState {
  isConnected: boolean | null;
  isInternetReachable: boolean | null;
}

interface NetworkMonitor {
  isOnline(): boolean;
  onChange(listener: (isOnline: boolean) => void): () => void;
  /** Probes this back end from now on; null when there is none to ask. */
  watch(backendUrl: string | null): void;
  probe(): Promise<boolean>;
  /** A request got no answer: probes at once, unless the back end counts as lost or is being asked already. */
  doubt(): void;
  stop(): void;
}

const PROBE_LIMIT_MS = 15_000;
const PAUSE_WHILE_REACHABLE_MS = 60_000;
const PAUSE_WHILE_UNREACHABLE_MS = 5000;
const LINK_EVENTS = ['online', 'offline'];
const THIS_MACHINE = new Set(['localhost', '127.0.0.1', '[::1]']);

export function isOnlineNetworkState({ isConnected, isInternetReachable }: NetworkState): boolean {
  return isConnected !== false && isInternetReachable !== false;
}

async function isReachable(fetch: Fetch, healthUrl: URL, cancelled: AbortSignal): Promise<boolean> {
  try {
    const response = await fetch(healthUrl.href, {
      signal: AbortSignal.any([cancelled, AbortSignal.timeout(PROBE_LIMIT_MS)]),
    });
    await response.arrayBuffer();
    // A hotel's or a shop's network answers for the back end, with its login page.
    const isLoginPage = response.ok && response.headers.get('content-type')?.includes('text/html');
    return response.status >= 200 && response.status < 500 && !isLoginPage;
  } catch {
    return false;
  }
}

export function startNetworkMonitor(fetch: Fetch): NetworkMonitor {
  const listeners = createListeners<[isOnline: boolean]>();
  let healthUrl: URL | null = null;
  let isInternetReachable: boolean | null = null;
  let reported: NetworkState | undefined;
  let running: AbortController | undefined;
  let latestProbe = Promise.resolve();
  let nextProbe: ReturnType<typeof setTimeout> | undefined;

  const isOnline = () => !reported || isOnlineNetworkState(reported);

  function report() {
    // A back end on this machine, as in the demo, needs no cable.
    const needsLink = !healthUrl || !THIS_MACHINE.has(healthUrl.hostname);
    const state = { isConnected: needsLink ? (globalThis.navigator?.onLine ?? null) : true, isInternetReachable };
    if (JSON.stringify(state) === JSON.stringify(reported)) return;
    const online = isOnlineNetworkState(state);
    const hasChanged = online !== isOnline();
    console.log(`[network] ${online ? 'ONLINE' : 'OFFLINE'}${hasChanged || !reported ? ' (changed)' : ''}`, state);
    reported = state;
    if (hasChanged) listeners.tell(online);
  }

  function cancelProbe() {
    running?.abort();
    clearTimeout(nextProbe);
  }

  async function runProbe(): Promise<void> {
    cancelProbe();
    if (!healthUrl) return;
    running = new AbortController();
    const { signal } = running;
    const reachable = await isReachable(fetch, healthUrl, signal);
    // A newer probe took over, and its answer counts.
    if (signal.aborted) return latestProbe;
    running = undefined;
    isInternetReachable = reachable;
    nextProbe = setTimeout(startProbe, reachable ? PAUSE_WHILE_REACHABLE_MS : PAUSE_WHILE_UNREACHABLE_MS);
    report();
  }

  function startProbe() {
    latestProbe = runProbe();
  }

  function reconsider() {
    report();
    startProbe();
  }

  for (const event of LINK_EVENTS) globalThis.addEventListener?.(event, reconsider);

  return {
    isOnline,
    onChange: listeners.add,
    watch(backendUrl) {
      healthUrl = backendUrl === null ? null : new URL(`${backendUrl.trim().replace(/\/+$/, '')}/auth/v1/health`);
      isInternetReachable = null;
      reconsider();
    },
    async probe() {
      startProbe();
      await latestProbe;
      return isOnline();
    },
    doubt() {
      if (isOnline() && !running) startProbe();
    },
    stop() {
      for (const event of LINK_EVENTS) globalThis.removeEventListener?.(event, reconsider);
      listeners.clear();
      healthUrl = null;
      latestProbe = Promise.resolve();
      cancelProbe();
    },
  };
}
