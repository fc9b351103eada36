import { createInProcessShell, type InProcessShell } from '@app/inProcessShell';
import { type Fault, type Standins, startStandins } from '@standins/index';
import { afterEach, beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest';
import { type Notice, onNotice } from '@/core/notices';
import { wordFailure } from '@/core/wordFailure';
import { type Backend, type BackendOptions, createBackend, REQUEST_TIMEOUT_HEADER, SupabaseRequestError } from '.';
import { retryDelayMs } from './timedFetch';

const OUTLETS = '/rest/v1/outlets';
const TOKEN = '/auth/v1/token';
const HEALTH = '/auth/v1/health';
/**
 * For polls that wait on real network traffic, where the runner's default limit could be too
 * short.
 */
const PATIENT = { timeout: 15_000 };

let world: Standins;
let shell: InProcessShell;
let running: Backend[];

beforeEach(async () => {
  world = await startStandins();
  shell = createInProcessShell();
  running = [];
});

// Real timers come back first, since the shutdowns below may need them. The backends stop before
// the shell and the servers that they talk to.
afterEach(async () => {
  vi.useRealTimers();
  vi.restoreAllMocks();
  for (const backend of running) backend.stop();
  await shell.dispose();
  await world.stop();
});

function start(options: Partial<BackendOptions> = {}, config: Partial<BackendOptions['config']> = {}): Backend {
  const backend = createBackend({
    config: {
      supabaseUrl: world.backend,
      supabaseAnonKey: world.anonKey,
      remoteConfigUrl: '',
      realtimeUrl: '',
      realtimeSecret: world.realtimeSecret,
      ...config,
    },
    fetch: shell.fetch,
    storage: shell.storage,
    secretBox: shell.secretBox,
    // With an account signed in, a data request that carries just the anonymous key is answered
    // 401 locally, which the lost-session test relies on.
    isAccountSignedIn: () => true,
    ...options,
  });
  running.push(backend);
  return backend;
}

async function signedIn(options?: Partial<BackendOptions>): Promise<Backend> {
  const backend = start(options);
  const { error } = await backend.supabaseClient.auth.signInWithPassword(world.demo);
  expect(error).toBeNull();
  // The sign-in itself asks the token address; without this, counts of `TOKEN` requests would
  // start at one.
  world.forgetTraffic();
  return backend;
}

const outlets = (backend: Backend) => backend.supabaseClient.schema(world.demo.schema).from('outlets');
const readOutlets = (backend: Backend) => outlets(backend).select('id');

describe('requests', () => {
  // Two refusals with 502 leave the third attempt to succeed. Five with 429 outnumber the three
  // attempts, so the refusal is what the caller gets. A 503 is handed back at once, even though a
  // second attempt would have succeeded.
  it.each([
    { status: 502, times: 2, attempts: 3, final: 200 },
    { status: 429, times: 5, attempts: 3, final: 429 },
    { status: 503, times: 1, attempts: 1, final: 503 },
  ])('a read refused $times times with $status takes $attempts attempts', async ({ attempts, final, ...fault }) => {
    const backend = await signedIn();
    world.addFault({ path: OUTLETS, kind: 'status', retryAfter: '0', ...fault });
    expect((await readOutlets(backend)).status).toBe(final);
    expect(world.requests(OUTLETS)).toHaveLength(attempts);
  });

  // The read above is repeated after a 502, but a write that was answered with an error may
  // already have taken effect.
  it('never repeats a write', async () => {
    const backend = await signedIn();
    world.addFault({ path: OUTLETS, kind: 'status', status: 500, retryAfter: '0' });
    expect((await outlets(backend).update({ name: 'New' }).eq('id', world.demo.outletId)).status).toBe(500);
    expect(world.requests(OUTLETS)).toHaveLength(1);
  });

  // A wait of 3 seconds is kept exactly and 30 is cut to 10. The date form is not used: the wait
  // falls in the default range, which doubles from 500-1000 ms after the first attempt to
  // 1000-2000 ms after the second.
  it.each([
    [1, '3', 3000, 3000],
    [1, '30', 10_000, 10_000],
    [1, 'Wed, 21 Oct 2026 07:28:00 GMT', 500, 1000],
    [2, null, 1000, 2000],
  ])('after attempt %i with Retry-After %s waits %i to %i ms', (attempt, retryAfter, least, most) => {
    expect(retryDelayMs(attempt, retryAfter)).toSatisfy((wait: number) => wait >= least && wait <= most);
  });

  it.each([
    ['hold', 'timeout'],
    ['stall', 'timeout'],
    ['drop', 'network'],
  ] as const)('ends a "%s" as a %s failure, without a second attempt', async (kind, reason) => {
    const backend = await signedIn();
    world.addFault({ path: OUTLETS, kind } satisfies Fault);
    // The header sets the limit for this one request, which keeps the test short. It also shows up
    // in the message, as 1000 ms becoming "1s".
    const { error, status } = await readOutlets(backend).setHeader(REQUEST_TIMEOUT_HEADER, '1000');
    expect(new SupabaseRequestError('outlets', error, status).reason).toBe(reason);
    if (reason === 'timeout') expect(error?.message).toBe('AbortError: Request timed out after 1s');
    expect(world.requests(OUTLETS)).toHaveLength(1);
  });

  // Twelve pieces 150 ms apart take about 1800 ms, longer than the 1500 ms limit, yet no single
  // gap comes near it. The limit therefore measures silence, not total time.
  it('lets a slow body outlast the limit while its pieces keep coming', async () => {
    const backend = await signedIn();
    world.addFault({ path: OUTLETS, kind: 'slowBody', pieces: 12, pauseMs: 150 });
    const { data } = await readOutlets(backend).setHeader(REQUEST_TIMEOUT_HEADER, '1500');
    expect(data).toContainEqual({ id: world.demo.outletId });
  });

  // Neither address has a scheme, so the connection gets a fetch that always rejects. Loading the
  // configuration does not help: there is no remote file, no stored copy, and the build's values
  // are invalid.
  it.each(['', 'back-end.example'])('answers with errors when the address is "%s"', async (supabaseUrl) => {
    const backend = start({}, { supabaseUrl });
    await backend.loadAppConfig();
    const { error } = await readOutlets(backend);
    expect(error?.message).toContain('No back-end address is configured');
    expect(wordFailure(error)).toContain('PUBLIC_SUPABASE_URL must begin with https://');
  });
});

describe('the session', () => {
  // Reads every stored entry whatever its key, so a session left under an unexpected name would be
  // noticed as well.
  const storedTexts = async () => Promise.all((await shell.storage.getAllKeys()).map(shell.storage.getItem));

  it('is stored sealed and is back after a restart', async () => {
    const first = await signedIn();
    const { session } = (await first.supabaseClient.auth.getSession()).data;
    // Stopping cuts the client off from the stored session without deleting it, so the next
    // `start` finds it in the shared storage.
    first.stop();
    expect(await storedTexts()).toEqual([expect.not.stringContaining(session!.refresh_token)]);
    expect((await readOutlets(start())).data).toContainEqual({ id: world.demo.outletId });
  });

  it('is refreshed once for two requests that meet an expired token', async () => {
    const backend = await signedIn();
    world.expireTokens();
    // The delay keeps the first refresh under way until the second request has met its own 401 and
    // can join it. An instant answer might let a second refresh begin.
    world.addFault({ path: TOKEN, kind: 'delay', ms: 300 });
    const answers = await Promise.all([readOutlets(backend), readOutlets(backend)]);
    expect(answers.map(({ status }) => status)).toEqual([200, 200]);
    expect(world.requests(TOKEN)).toHaveLength(1);
  });

  it('once lost, makes reads fail rather than come back empty', async () => {
    const backend = await signedIn();
    const events: string[] = [];
    // The listener awaits the client before it records anything, so an event arrives in `events`
    // only if listeners may call the client without blocking.
    backend.onAuthEvent(async (event) => {
      await backend.supabaseClient.auth.getSession();
      events.push(event);
    });
    world.expireTokens();
    world.endSessions();
    // The first read reaches the server, and its 401 is returned because the renewal fails. By the
    // second the session is gone and the library offers the anonymous key, so the 401 is made
    // locally. That is why the server sees one request for two failures.
    for (const _ of ['refused by the server', 'refused here']) {
      expect(await readOutlets(backend)).toMatchObject({ status: 401, data: null, error: { code: 'PGRST303' } });
    }
    expect(world.requests(OUTLETS)).toHaveLength(1);
    await expect.poll(() => events, PATIENT).toContain('SIGNED_OUT');
  });

  // The transient sign-in gives the same user a second session. Signing out takes the count from 2
  // to 1, so the other one survives, and the replaced client accepts a new sign-in.
  it('ends on this terminal only, and a new one can begin', async () => {
    const backend = await signedIn();
    await backend.createTransientClient().auth.signInWithPassword(world.demo);
    expect(world.sessionCount(world.demo.userId)).toBe(2);

    await backend.signOut();
    expect(world.sessionCount(world.demo.userId)).toBe(1);
    expect(await storedTexts()).toEqual([]);

    await backend.supabaseClient.auth.signInWithPassword(world.demo);
    expect((await readOutlets(backend)).status).toBe(200);
  });

  // The stored session is deleted before the server is told anything, so a failing request cannot
  // keep it alive.
  it('is dropped at sign-out although the back end is out of reach', async () => {
    const backend = await signedIn();
    world.setNetwork('down');
    await backend.signOut();
    expect(await storedTexts()).toEqual([]);
    expect((await backend.supabaseClient.auth.getSession()).data.session).toBeNull();
  });

  it('is not brought back by a refresh that is answered after the sign-out', async () => {
    const backend = await signedIn();
    world.addFault({ path: TOKEN, kind: 'hold' });
    const refresh = backend.refreshBackendSession();
    // The refresh must have reached the server before the sign-out starts; otherwise there would
    // be no late answer to test.
    await expect.poll(() => world.requests(TOKEN), PATIENT).toHaveLength(1);
    await backend.signOut();
    // Lets the held answer through. The old connection has given up its vault by then, so the
    // renewed session has nowhere to be written.
    world.clearFaults();
    await refresh;
    expect(await storedTexts()).toEqual([]);
  });

  // The transient client is opened without `keep`. Signing in as another account therefore changes
  // neither the stored texts nor the user of the main client.
  it('is left alone by a client that stores nothing', async () => {
    const backend = await signedIn();
    const before = await storedTexts();
    await backend.createTransientClient().auth.signInWithPassword(world.addAccount());
    expect(await storedTexts()).toEqual(before);
    expect((await backend.supabaseClient.auth.getSession()).data.session?.user.id).toBe(world.demo.userId);
  });
});

describe('the remote configuration', () => {
  const MOVED = 'https://moved.example';
  const GONE = 'http://127.0.0.1:1';

  /** The stand-in under the https name that the configuration file gives it. */
  const startMoved = () =>
    start(
      { fetch: (input, init) => shell.fetch(String(input).replace(MOVED, world.backend), init) },
      { supabaseUrl: GONE, remoteConfigUrl: `${MOVED}/app.json` },
    );

  it('moves the client and the probe to the address it names', async () => {
    world.setRemoteConfig({ supabase: { url: MOVED, anonKey: world.anonKey } });
    const backend = startMoved();
    // Taken before the move and used after it: the same object must forward to whichever
    // connection is current.
    const { supabaseClient } = backend;
    expect(await backend.checkNetwork()).toBe(false);

    await backend.loadAppConfig();
    expect(await backend.checkNetwork()).toBe(true);
    expect((await supabaseClient.auth.signInWithPassword(world.demo)).error).toBeNull();
  });

  it.each([
    ['an error status', () => world.addFault({ path: '/app.json', kind: 'status', status: 500 })],
    ['no network', () => world.setNetwork('down')],
    ['an http address', () => world.setRemoteConfig({ supabase: { url: 'http://other.example', anonKey: 'key' } })],
    ['a blank key', () => world.setRemoteConfig({ supabase: { url: 'https://other.example', anonKey: ' ' } })],
  ])('falls back on its stored copy after %s', async (_, spoil) => {
    world.setRemoteConfig({ supabase: { url: MOVED, anonKey: world.anonKey } });
    // This first start stores the valid copy. The second one shares the storage and meets the
    // spoiled source, so `MOVED` can come from nowhere but that copy; without it the address would
    // stay `GONE`.
    await startMoved().loadAppConfig();
    spoil();
    const backend = startMoved();
    await backend.loadAppConfig();
    expect(backend.activeBackendUrl()).toBe(MOVED);
  });
});

describe('network status', () => {
  it('counts 404 as online and 503 as offline, and warns whoever needs the network', async () => {
    const notices: Notice[] = [];
    onTestFinished(onNotice((notice) => notices.push(notice)));
    // In place before `start`, so that the very first probe meets the 404.
    world.addFault({ path: HEALTH, kind: 'status', status: 404 });
    const backend = start();
    const changes: boolean[] = [];
    backend.onOnlineChange((isOnline) => changes.push(isOnline));
    // The entries are evaluated in order: the first is read before any probe has been answered,
    // when the state is not yet known and counts as online.
    expect([backend.isAppOnline(), await backend.checkNetwork(), backend.requireOnline()]).toEqual([true, true, true]);

    world.clearFaults();
    world.addFault({ path: HEALTH, kind: 'status', status: 503 });
    expect([await backend.checkNetwork(), backend.requireOnline('No network')]).toEqual([false, false]);
    // One entry, although several probes ran: listeners hear of changes, not of each result.
    expect(changes).toEqual([false]);
    expect(notices).toEqual([{ title: 'No network', alertType: 'warn' }]);
  });

  // The page comes with status 200, so the status alone would pass for online; what gives it away
  // is that it is HTML.
  it('counts as offline while a login page answers for the back end', async () => {
    const page = () =>
      new Response('<html>Welcome</html>', { headers: { 'content-type': 'text/html; charset=utf-8' } });
    const backend = start({ fetch: async () => page() });
    expect(await backend.checkNetwork()).toBe(false);
  });

  it('probes every minute, gives a probe 15 s, and then asks every 5 s', async () => {
    vi.useFakeTimers();
    // The fake clock does not drive the platform's own `AbortSignal.timeout`, so the limit is
    // rebuilt on `setTimeout`, which it does drive.
    vi.spyOn(AbortSignal, 'timeout').mockImplementation((ms) => {
      const limit = new AbortController();
      setTimeout(() => limit.abort(), ms);
      return limit.signal;
    });
    let isAnswering = true;
    const probedAt: number[] = [];
    const began = Date.now();
    const backend = start({
      fetch: (_, init) =>
        new Promise((resolve, reject) => {
          probedAt.push((Date.now() - began) / 1000);
          if (isAnswering) resolve(new Response(null));
          init?.signal?.addEventListener('abort', reject);
        }),
    });
    // The probe at 0 s was made inside `start` and has been answered, so silence begins with the
    // one at 60 s.
    isAnswering = false;
    await vi.advanceTimersByTimeAsync(76_000);
    expect(backend.isAppOnline()).toBe(false);
    isAnswering = true;
    await vi.advanceTimersByTimeAsync(5000);
    // The probe at 60 s is given up at 75 s, and the next follows 5 s later, at 80 s. Advancing 76
    // s and then 5 s ends at 81 s, just after that probe has been answered.
    expect([backend.isAppOnline(), probedAt]).toEqual([true, [0, 60, 80]]);
  });
});

// A second "connect" event shows that the socket reconnects by itself, since the test makes no
// call to reopen it.
it('brings the realtime socket back after it was cut', async () => {
  const { realtimeSocket } = start({}, { realtimeUrl: world.realtime });
  const ids: unknown[] = [];
  realtimeSocket.on('connect', () => ids.push(realtimeSocket.id));
  await expect.poll(() => ids, PATIENT).toHaveLength(1);
  world.cutRealtime();
  await expect.poll(() => ids, PATIENT).toHaveLength(2);
});

describe("a user's company schema", () => {
  const USER_COMPANIES = '/rest/v1/user_companies';

  it('is asked for once, however many want it, and again after a failure', async () => {
    const { schemas } = await signedIn();
    const resolve = () => schemas.resolveCompanySchemaForUser(world.demo.userId);
    // This 503 is spent on the first call, and it must not be remembered as the user's answer.
    world.addFault({ path: USER_COMPANIES, kind: 'status', status: 503, times: 1 });
    await expect(resolve()).rejects.toMatchObject({ table: 'user_companies', status: 503 });

    // Ten calls at once share one request and the eleventh is served from what they found. With
    // the failed one before, that makes the two requests counted below.
    const answers = [...(await Promise.all(Array.from({ length: 10 }, resolve))), await resolve()];
    expect(new Set(answers)).toEqual(new Set([world.demo.schema]));
    expect(world.requests(USER_COMPANIES)).toHaveLength(2);
  });

  // A blank id counts as no user at all, while a newly added account is a real user for whom no
  // company is found; the two messages keep these cases apart.
  it('fails without a user, and for a user without a company', async () => {
    const { schemas } = await signedIn();
    await expect(schemas.resolveCompanySchemaForUser(' ')).rejects.toThrow('Missing user context for company schema.');
    await expect(schemas.resolveCompanySchemaForUser(world.addAccount().userId)).rejects.toThrow(
      'Invalid schema data.',
    );
  });
});
