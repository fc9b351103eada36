import { DEMO_STAFF, demoId, type Standins } from '@standins/index';
import { order, pay } from '@tests/support/cafe';
import { openSignedInTerminal, startTestStandins, type TestTerminal } from '@tests/support/terminal';
import { BILLS_PATH } from '@tests/support/twoTerminals';
import { beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest';
import { picturePiecesOf } from '@/core/database';
import { onNotice } from '@/core/notices';
import { LOGIN_OUTLET, LOGOUT_OUTLET, SET_NEW_LOGIN, SET_OUTLET } from '@/core/store';
import { NOTICE_PULLS } from '@/root/noticePulls';
import { isReconcileDue } from '../foundations/syncCursors';
import { startRealtimeListener } from '../realtime/startRealtimeListener';
import { handleSyncDataSupabase, placeOf } from './fullPull';
import { explainStuckSales } from './fullPush';
import { askIfSessionLost, dismissSessionPrompt, restoreSession, startSessionWatch } from './sessionExpiry';
import { startSyncManager } from './startSyncManager';
import { syncPromptsOf } from './syncPrompts';

const NASI_LEMAK = demoId('item', 'Nasi Lemak');
const KIOSK = { selectedOutlet_id: demoId('outlet', 'Sentral Kiosk'), selectedOutlet_name: 'Kiosk' };

let world: Standins;
let terminal: TestTerminal;
let clockAheadMs: number;

beforeEach(async () => {
  world = await startTestStandins();
  clockAheadMs = 0;
  // The terminal asks this function for the time, so raising `clockAheadMs` moves its clock at
  // once. Timers and `Date` itself stay as they are.
  terminal = await openSignedInTerminal(world, world.demo, { now: () => new Date(Date.now() + clockAheadMs) });
});

const prompts = () => syncPromptsOf(terminal).get();
const isSyncing = () => terminal.store.getState().syncingSlice.isSyncing;
/**
 * Works out the place at each call, so that a poll after a change of outlet asks about the new
 * one.
 */
const isDue = () => isReconcileDue(terminal, placeOf(terminal));
const itemCount = () => terminal.db.query('ItemV2').count();
const remoteStatuses = () => world.rows(world.demo, 'transactions').map(({ status }) => status);

/** Returns once the first run and the reconcile after it are over. */
async function startWorkers() {
  onTestFinished(startSessionWatch(terminal));
  onTestFinished(startSyncManager(terminal));
  // The reconcile comes last and only follows a run that pulled everything, so once it is no
  // longer due, both are over.
  await expect.poll(isDue).toBe(false);
  world.forgetTraffic();
}

async function setNetwork(state: 'up' | 'down') {
  world.setNetwork(state);
  // Makes the terminal notice the change now, and with it tell those who listen for it, instead of
  // at some later check.
  await terminal.backend.checkNetwork();
}

function sell() {
  order(terminal, 1, { itemId: NASI_LEMAK, qty: 1 });
  pay(terminal);
}

/** The clock still runs by itself, so that real requests go through. */
function useFastForward() {
  // Only timers made after this call can be advanced. A test that needs the push interval must
  // therefore call it before `startWorkers`, while one that needs just the timer of a later run
  // may call it afterwards.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval'], shouldAdvanceTime: true });
  onTestFinished(() => void vi.useRealTimers());
}

describe('the background sync', () => {
  it('fills the terminal at start, completes its company ids, and then reconciles the older bills', async () => {
    // Thirty days back, which is too old for the first run, as that reads recent transactions
    // only. The one bill found below can thus only come from the reconcile.
    const lastMonth = new Date(Date.now() - 30 * 86_400_000).toISOString();
    world.seed(world.demo, 'transactions', [{ outlet_id: world.demo.outletId, status: 'Paid', created_at: lastMonth }]);
    await startWorkers();
    expect([itemCount() > 0, terminal.db.query('TransactionV2').count(), isSyncing()]).toEqual([true, 1, false]);
    expect(terminal.store.getState().outletAuth.companyShortId).toBe('lantern');
  });

  it('at the start leaves the pictures to the end, and then brings also one that was replaced', async () => {
    const setPicture = (image_base64: string) =>
      world.update(world.demo, 'items', { id: NASI_LEMAK }, { image_base64 });
    setPicture('AAAA');
    // Stores the first picture on the terminal. The run at the start asks for new pictures only
    // and so leaves the replaced one alone; the item pull that follows it brings `BBBB`.
    await handleSyncDataSupabase(terminal);
    setPicture('BBBB');
    world.forgetTraffic();
    onTestFinished(startSyncManager(terminal));
    await expect.poll(() => [...picturePiecesOf(terminal.db, NASI_LEMAK)]).toEqual(['BBBB']);
    const reads = world.requests('/rest/v1/').map(({ path, query }) => `${path}?${query}`);
    // Gives -1 for a read that never happened. That is why `lastOfRun > 0` is checked too: any
    // position would be greater than -1.
    const firstOf = (start: string) => reads.findIndex((read) => read.startsWith(`/rest/v1/${start}`));
    const lastOfRun = firstOf('voucher_redemption');
    expect([lastOfRun > 0, firstOf('items?select=*') > lastOfRun]).toEqual([true, true]);
  });

  /** What the back office may do while no notice arrives, and what the terminal then has. */
  function changeBackOffice() {
    // An item hidden in the back office has to leave the terminal altogether, just like the
    // removed operator, and not merely be marked.
    world.update(world.demo, 'items', { id: NASI_LEMAK }, { isVisible: false });
    world.update(world.demo, 'tax', { id_int: 1 }, { tax_percentage: 8 });
    world.update(world.demo, 'payment_options', { name: 'E-Wallet' }, { isActive_pos: false });
    world.remove(world.demo, 'operators', { operatorName: DEMO_STAFF.cashier.name });
  }
  const followed = () => [
    terminal.db.get('ItemV2', NASI_LEMAK),
    terminal.db.get('TaxV2', 1)?.taxRate,
    terminal.db.query('PaymentMethodV2').where("titleName == 'E-Wallet'").exists(),
    terminal.db.query('OperatorV2').where('operatorName == $0', DEMO_STAFF.cashier.name).exists(),
  ];
  // In the order of `followed`: no item, the new tax rate, no payment method, no operator.
  const FOLLOWED = [undefined, 8, false, false];

  it('after a short outage sends what was paid meanwhile, and follows the back office', async () => {
    await startWorkers();
    await setNetwork('down');
    // The clock is not moved, so for the schedule this outage lasts only as long as these lines
    // take.
    sell();
    changeBackOffice();
    await setNetwork('up');
    // Polled as one list, since the sale must have gone out and the changes come in, whichever is
    // done first.
    await expect.poll(() => [remoteStatuses(), ...followed()]).toEqual([['Paid'], ...FOLLOWED]);
  });

  it('does so after an outage that only the socket noticed', async () => {
    onTestFinished(startRealtimeListener(terminal, NOTICE_PULLS));
    await startWorkers();
    // The socket must have joined before it is cut, or there would be no connection to lose.
    await expect.poll(() => world.joined(world.demo.outletId)).toBe(1);
    // Ordinary requests still work, so no change of network is reported. The catch-up hangs on the
    // `connect` event of the socket alone. Cutting before the changes keeps them from arriving as
    // notices.
    world.cutRealtime();
    changeBackOffice();
    await expect.poll(followed).toEqual(FOLLOWED);
  });

  it('pulls although the push fails, says when the pull failed, and pushes again every minute', async () => {
    useFastForward();
    await startWorkers();
    const notices: string[] = [];
    onTestFinished(onNotice(({ title }) => notices.push(title)));
    await setNetwork('down');
    sell();
    // Neither fault has a limit, so both last until `clearFaults`. With the push refused, the
    // notice about the pull shows that the pull was tried all the same.
    world.addFault({ path: BILLS_PATH, method: 'POST', kind: 'status', status: 403 });
    world.addFault({ path: '/rest/v1/tax', kind: 'status', status: 403 });
    // Makes the outage five minutes long by the terminal's clock. It has to be set between going
    // offline and coming back, as the schedule is given the time of both events.
    clockAheadMs = 300_000;
    await setNetwork('up');
    await expect.poll(() => notices).toContainEqual(expect.stringContaining("Couldn't get the latest data"));
    expect(notices.filter((title) => title === 'Sales are not going out')).toHaveLength(1);
    expect(prompts().isPushStuck).toBe(true);
    expect(remoteStatuses()).toEqual([]);
    // Empties the very array the listener writes to, so that the next check sees only what the
    // call below adds.
    notices.length = 0;
    await explainStuckSales(terminal);
    expect(notices).toEqual(['Sales are not going out']);

    world.clearFaults();
    // One full push interval. The sale is still unsent, so the minute leads to another push.
    vi.advanceTimersByTime(60_000);
    await expect.poll(remoteStatuses).toEqual(['Paid']);
    await expect.poll(() => prompts().isPushStuck).toBe(false);
  });

  it('names the full disk that stopped a pull, not the connection', async () => {
    await startWorkers();
    const notices: string[] = [];
    onTestFinished(onNotice(({ title }) => notices.push(title)));
    // Gives the next pull a changed row to write, so that it runs into the full disk.
    world.update(world.demo, 'items', { id: NASI_LEMAK }, { price: 1 });
    const full = vi.spyOn(terminal.shell.databaseFiles, 'write').mockImplementation(() => {
      throw Object.assign(new Error('ENOSPC: no space left on device'), { code: 'ENOSPC' });
    });
    terminal.store.dispatch(SET_OUTLET(KIOSK));
    // The list must hold this one notice and nothing else, which also rules out the one about the
    // connection.
    await expect.poll(() => notices).toEqual([expect.stringContaining('The disk is full')]);
    full.mockRestore();
  });

  it('names the refused key that stopped a pull, not the connection', async () => {
    await startWorkers();
    const notices: string[] = [];
    onTestFinished(onNotice(({ title }) => notices.push(title)));
    // Names no table, so it is not tied to one task. A refused key is no expired token and must
    // not end in the password prompt.
    world.addFault({ path: '/rest/v1/', kind: 'status', status: 401, body: { message: 'Invalid API key' } });
    terminal.store.dispatch(SET_OUTLET(KIOSK));
    await expect.poll(() => notices).toEqual([expect.stringContaining('Correct PUBLIC_SUPABASE_ANON_KEY')]);
  });

  it('keeps nobody from selling at the start, however long its run takes', async () => {
    useFastForward();
    const isKept: boolean[] = [];
    // Looks at every change of the store and of the prompts, so that even a block that is lifted
    // again at once would be found.
    const look = () => isKept.push(isSyncing() || prompts().isLoading);
    for (const stop of [terminal.store.subscribe(look), syncPromptsOf(terminal).subscribe(look)]) onTestFinished(stop);
    world.addFault({ path: '/rest/v1/items', kind: 'hold', times: 1 });
    onTestFinished(startSyncManager(terminal));
    await expect.poll(() => world.requests('/rest/v1/items')).toHaveLength(1);
    // As long as the limit after which a later run stops blocking, with the run still held at the
    // items.
    vi.advanceTimersByTime(10_000);
    world.releaseAnswers();
    await expect.poll(isDue).toBe(false);
    expect(isKept).not.toContain(true);
  });

  it('lets people sell after ten seconds of a later run', async () => {
    await startWorkers();
    // Must come before the change of outlet, because the timer that ends the block is set when
    // that run begins.
    useFastForward();
    world.addFault({ path: '/rest/v1/items', kind: 'hold', times: 1 });
    terminal.store.dispatch(SET_OUTLET(KIOSK));
    await expect.poll(isSyncing).toBe(true);
    // Two steps of 5 seconds make up the limit of 10. The check between them shows that the block
    // is not lifted early.
    vi.advanceTimersByTime(5000);
    expect(isSyncing()).toBe(true);
    vi.advanceTimersByTime(5000);
    expect(isSyncing()).toBe(false);
    world.clearFaults();
    await expect.poll(isDue).toBe(false);
  });

  it('pulls for another outlet, unless a first sync is going to', async () => {
    await startWorkers();
    terminal.store.dispatch(SET_OUTLET(KIOSK));
    await expect.poll(isSyncing).toBe(true);
    await expect.poll(async () => [await isDue(), isSyncing()]).toEqual([false, false]);

    terminal.store.dispatch(SET_OUTLET({ ...KIOSK, selectedOutlet_id: world.demo.outletId }));
    // The manager reads the account in a microtask after the first action, and by then this second
    // one has been applied too. If it read at once, it would start a pull beside the first sync.
    terminal.store.dispatch(SET_NEW_LOGIN({ newLogin: true }));
    // Lets that microtask run. A pull would set the syncing flag in the same step, so one look is
    // enough and no poll is needed.
    await Promise.resolve();
    expect(isSyncing()).toBe(false);
  });
});

describe('an expired session', () => {
  it('in the middle of a pull leaves the menu whole and asks; after "Later" the next run or a tap asks again', async () => {
    await startWorkers();
    const items = itemCount();
    world.addFault({ path: '/rest/v1/items', kind: 'hold', times: 1 });
    const run = handleSyncDataSupabase(terminal);
    await expect.poll(() => world.requests('/rest/v1/items')).toHaveLength(1);
    // Both are needed: with only the token expired it could be renewed, and with only the session
    // ended the old token would still pass.
    world.endSessions();
    world.expireTokens();
    world.releaseAnswers();
    // The refresh fails, so the task rule asks for the password while the run ends as failed. The
    // item count must not have dropped, since a failed read is no sign that items were removed.
    expect([await run, itemCount(), prompts().isSessionExpired]).toEqual([false, items, true]);

    dismissSessionPrompt(terminal);
    await explainStuckSales(terminal);
    expect(prompts().isSessionExpired).toBe(true);
    dismissSessionPrompt(terminal);
    // The run for the new outlet asks about the session before it pushes or pulls anything.
    terminal.store.dispatch(SET_OUTLET(KIOSK));
    await expect.poll(() => prompts().isSessionExpired).toBe(true);

    // Gives the restored session something to send. The last poll passes only if signing in again
    // sets off a push without further help.
    sell();
    expect(await restoreSession(terminal, 'guess')).toEqual({ reason: 'failed', message: 'Invalid login credentials' });
    expect(await restoreSession(terminal, world.demo.password)).toBeNull();
    expect(prompts().isSessionExpired).toBe(false);
    await expect.poll(remoteStatuses).toEqual(['Paid']);
  });

  it("never takes over another account's session", async () => {
    const stranger = world.addAccount();
    await terminal.backend.signOut();
    // Pairs the stranger's address with the user id of the demo account. The password is therefore
    // accepted, and only the comparison of ids can tell that it is the wrong account.
    terminal.store.dispatch(LOGIN_OUTLET({ outletName: stranger.email, outletToken: world.demo.userId }));
    expect(await restoreSession(terminal, stranger.password)).toEqual({ reason: 'wrongAccount' });
    // The terminal itself still has no session, and the one opened to try the password has been
    // closed again.
    expect([await askIfSessionLost(terminal), world.sessionCount(stranger.userId)]).toEqual([true, 0]);
  });

  it('is not assumed when an old token merely cannot be renewed', async () => {
    // The refresh below fetches a token that lasts one second, so that it soon needs renewing.
    world.setTokenSeconds(1);
    await terminal.backend.refreshBackendSession();
    // Only `Date` is faked here, because the library's waiting between its tries has to go on in
    // real time.
    vi.useFakeTimers({ toFake: ['Date'] });
    onTestFinished(() => void vi.useRealTimers());
    await setNetwork('down');
    // The library gives up renewing after half a minute.
    const hurry = setInterval(() => vi.setSystemTime(Date.now() + 60_000), 20);
    // Left running, it would go on moving `Date` during later tests.
    onTestFinished(() => clearInterval(hurry));
    // No session alone does not mean that it is lost. It comes with an error here, and that keeps
    // `askIfSessionLost` from asking.
    expect((await terminal.backend.supabaseClient.auth.getSession()).data.session).toBeNull();
    expect(await askIfSessionLost(terminal)).toBe(false);
  });

  it('is asked about only once the network is back', async () => {
    await setNetwork('down');
    await terminal.backend.signOut();
    onTestFinished(startSessionWatch(terminal));
    const asked: boolean[] = [];
    onTestFinished(syncPromptsOf(terminal).subscribe(() => asked.push(terminal.backend.isAppOnline())));
    // One more check without a network gives the watch time to finish its first one and to note
    // that it has to wait.
    await setNetwork('down');
    await setNetwork('up');
    await expect.poll(() => prompts().isSessionExpired).toBe(true);
    // One entry, and it is true: the prompt changed once, and not before the terminal was online.
    expect(asked).toEqual([true]);
  });

  it('is asked about when the client signs out, until the account is logged out', async () => {
    onTestFinished(startSessionWatch(terminal));
    await terminal.backend.signOut();
    // The watch lets a second pass after the sign-out before it checks, so the prompt cannot be
    // expected at once.
    await expect.poll(() => prompts().isSessionExpired).toBe(true);
    terminal.store.dispatch(LOGOUT_OUTLET());
    // The logout takes the prompt away within the dispatch, so no poll is needed. Without an
    // account there is also nobody to ask for.
    expect([prompts().isSessionExpired, await askIfSessionLost(terminal)]).toEqual([false, false]);
  });
});
