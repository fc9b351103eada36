/*
 * Opens saving stores over an in-process shell, dispatches to them, lets them write, and opens
 * further stores on the same storage to see what a restart brings back. `shell` is made anew for
 * each test and holds the files. `open` takes its storage from there and lists the store in
 * `running`, so that the cleanup can close it before the shell goes. Single storage calls are
 * swapped to play a busy, full or slow disk, and the secret box to play another terminal or a
 * locked key store.
 */
import { createInProcessShell, type InProcessShell } from '@app/inProcessShell';
import { createSecretBox } from '@app/secretBox';
import type { Action } from '@reduxjs/toolkit';
import { cartLine, destination, printer, webhook } from '@tests/support/storeRecords';
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import type { KeyValueStorage } from '@/core/desktop';
import * as app from '.';

const initial = app.createAppStore().getState();
const signIn = (outletName: string) => app.LOGIN_OUTLET({ outletName, outletToken: 'u1' });

let shell: InProcessShell;
const running: app.PersistedStore[] = [];
beforeEach(() => {
  shell = createInProcessShell();
});
afterEach(async () => {
  // Closing flushes, so it needs the shell's storage and must come before `dispose`. A store that
  // still cannot write here rejects and fails its test.
  await Promise.all(running.splice(0).map(({ close }) => close()));
  await shell.dispose();
  vi.useRealTimers();
  vi.restoreAllMocks();
});

/**
 * Methods passed in `storage` replace the shell's one by one. The default for the second parameter
 * is read at each call, so it is the current test's shell.
 */
async function open(storage: Partial<KeyValueStorage> = {}, { secretBox } = shell) {
  const opened = await app.openAppStore({ storage: { ...shell.storage, ...storage }, secretBox });
  running.push(opened);
  return opened;
}

/**
 * The stores opened earlier are not closed first, so nothing reaches the new one except what they
 * have already written, as after a kill.
 */
const afterRestart = async () => (await open()).store.getState();
const loggedErrors = () => vi.spyOn(console, 'error').mockImplementation(() => {});

test('after a kill, settings, printers, pairings and the cart are back, and no sync is running', async () => {
  const { store } = await open();
  expect(store.getState()).toEqual(initial);
  for (const action of [
    signIn('kedai'),
    app.SET_LANGUAGE({ language: 'cn' }),
    app.SET_ACTIVE_TABLE_WORDING({ table: 'room' }),
    app.SET_RESORT_ITEMS_LIST({ categoryNo: 3, items: [{ id: 'kopi' }] }),
    app.ADD_SAVED_PRINTER(printer('10.0.0.5')),
    app.ADD_CART_ITEM(cartLine('a')),
    app.ENSURE_KDS_IDENTITY(),
    app.UPSERT_KDS_DESTINATION(destination('grill')),
    app.SET_KDS_STATION({ bumpBar: true }),
    app.SET_IS_SYNCING(true),
  ]) {
    store.dispatch(action);
  }

  // Nobody flushes here: the store's own timer has to do the writing, so the restart is repeated
  // until it shows. `syncingSlice` is among the slices that are not stored and comes back as
  // initial.
  await expect
    .poll(afterRestart, { timeout: 10_000 })
    .toEqual({ ...store.getState(), syncingSlice: { isSyncing: false } });
});

test('only slices whose content changed are written, each once for a burst of actions', async () => {
  const setItem = vi.fn(shell.storage.setItem);
  const { store, flush } = await open({ setItem });
  for (const id of ['a', 'b', 'c']) store.dispatch(app.ADD_CART_ITEM(cartLine(id)));
  store.dispatch(app.SET_PRICE_SUMMARY({ ...initial.priceSummary }));
  // The second flush waits for the first and then finds nothing unsaved, so three added lines and
  // two flushes still make one `setItem`.
  await Promise.all([flush(), flush()]);
  expect(setItem.mock.calls.map(([key]) => key)).toEqual(['store:cartList']);
});

test('a null in a list is dropped alone and told once, since it would break every start', async () => {
  loggedErrors();
  // Inner lists are gone through before outer ones: line b loses the null among its modifiers and
  // stays, then the cart loses its own null entry.
  const cart = { cartItems: [null, cartLine('a'), { ...cartLine('b'), modifiers: [null] }], transactionId: 't' };
  await shell.storage.setItem('store:cartList', JSON.stringify(cart));

  const { store, hasDamagedSlices, flush } = await open();
  // A slice with gaps is not counted as being on disk, so this flush writes it without the nulls
  // although no action was dispatched. That is why the next start reports no damage.
  await flush();

  const expected = { cartItems: [cartLine('a'), cartLine('b')], transactionId: 't' };
  expect([store.getState().cartList, hasDamagedSlices]).toEqual([expected, true]);
  expect((await open()).hasDamagedSlices).toBe(false);
});

test('a file that another program holds is waited for, never taken for a damaged one', async () => {
  await shell.storage.setItem('store:outletAuth', JSON.stringify({ ...initial.outletAuth, userId: 'old' }));
  // The second write turns the first into the previous version. Falling back to it after a busy
  // read would show as 'old'.
  await shell.storage.setItem('store:outletAuth', JSON.stringify({ ...initial.outletAuth, userId: 'new' }));
  const busy = Object.assign(new Error('EBUSY'), { code: 'EBUSY' });
  const getItem = vi.fn(shell.storage.getItem).mockRejectedValueOnce(busy).mockRejectedValueOnce(busy);
  expect((await open({ getItem })).store.getState().outletAuth.userId).toBe('new');
});

test('pairing tokens and webhook addresses are unreadable on disk, and to another terminal', async () => {
  const { store, close } = await open();
  store.dispatch(signIn('kedai'));
  store.dispatch(app.UPSERT_KDS_DESTINATION(destination('top-secret')));
  store.dispatch(app.ADD_WEBHOOK_ITEM(webhook('top-secret')));
  await close();

  const texts = await Promise.all((await shell.storage.getAllKeys()).map(shell.storage.getItem));
  // Outlet, kitchen link and webhooks. Slices without a file count as saved in their initial
  // state, so the untouched ones get none.
  expect(texts).toHaveLength(3);
  expect(texts.join()).not.toContain('top-secret');
  expect(await afterRestart()).toEqual(store.getState());

  loggedErrors();
  const stranger = createInProcessShell();
  onTestFinished(stranger.dispose);
  // The stranger reads the same files with its own key. The two sealed slices do not open and
  // start as initial, while the sign-in is stored as plain text and comes back.
  expect((await open({}, stranger)).store.getState()).toEqual({ ...initial, outletAuth: store.getState().outletAuth });
});

test.each(['{"outletName":"ke', '', 'null', '[]'])(
  'the damaged file %j gives way to the one before, and is mended',
  async (damaged) => {
    const errors = loggedErrors();
    await shell.storage.setItem('store:outletAuth', '{"outletName":"kedai"}');
    await shell.storage.setItem('store:outletAuth', damaged);

    expect((await afterRestart()).outletAuth.outletName).toBe('kedai');
    expect(errors).toHaveBeenCalledOnce();
    // The restored slice came from the previous version, so it counts as unsaved and is written
    // shortly after the start, with no action needed.
    await expect.poll(() => shell.storage.getItem('store:outletAuth'), { timeout: 10_000 }).toContain('"kedai"');
  },
);

test('files that cannot be read give the initial state and are not overwritten for it', async () => {
  loggedErrors();
  await shell.storage.setItem('store:outletAuth', '{"outletName":"kedai"}');
  const busy = () => Promise.reject(new Error('EBUSY'));
  const { store, close } = await open({ getItem: busy, getPreviousItem: busy });
  expect(store.getState()).toEqual(initial);
  // When neither version can be read, the initial slice is entered as what is on disk. Closing
  // therefore sees no change and leaves the real file alone.
  await close();
  expect((await afterRestart()).outletAuth.outletName).toBe('kedai');
});

test('slices of another release are completed field by field', async () => {
  // `peers` and `logicalNames` are of another kind than their initial values and fall back to
  // them. `sound` is a boolean either way, so its false is kept. The station is completed one
  // level down by the same rule.
  const kds = { deviceId: 'dev-1', peers: null, station: { name: 'Grill', sound: false, logicalNames: 'KP1' } };
  await shell.storage.setItem('store:kds', shell.secretBox.seal(JSON.stringify(kds)));
  await shell.storage.setItem('store:membership', '{"loggedInMemberId":"m1","pointsEarnRate":"2"}');
  // It was off at first, and whoever has tables by these numbers counts on that.
  await shell.storage.setItem('store:generalSetting', '{"isEnabled_autoTableDailySequence":false}');

  expect(await afterRestart()).toEqual({
    ...initial,
    kds: { ...initial.kds, deviceId: 'dev-1', station: { ...app.DEFAULT_KDS_STATION, name: 'Grill', sound: false } },
    membership: { ...initial.membership, loggedInMemberId: 'm1' },
    generalSetting: { ...initial.generalSetting, isEnabled_autoTableDailySequence: false },
  });
});

test('a sign-out stays one after a restart', async () => {
  const { store, flush } = await open();
  store.dispatch(signIn('kedai'));
  await flush();
  store.dispatch(app.RESET_REDUX());
  await flush();
  // The kitchen link is compared with the running store, since the reset is followed at once by a
  // new identity that differs from the initial slice.
  expect(await afterRestart()).toEqual({ ...initial, kds: store.getState().kds });
});

test('a blocking flush holds against a write that is still under way', async () => {
  let answer = () => {};
  const answered = new Promise<void>((resolve) => {
    answer = resolve;
  });
  // The text lands at once but the promise stays open until `answer` is called, which keeps the
  // first save under way.
  const setItem = vi.fn((key: string, text: string) => shell.storage.setItem(key, text).then(() => answered));
  const { store, flush, flushSync } = await open({ setItem });
  store.dispatch(signIn('first'));
  const underWay = flush();
  await vi.waitFor(() => expect(setItem).toHaveBeenCalled());

  store.dispatch(app.RESET_REDUX());
  // A save takes its slice out of `onDisk` before it starts. Otherwise the reset state would equal
  // the version noted at the start, nothing would be written here, and 'first' would return after
  // a restart.
  flushSync();
  expect(await afterRestart()).toEqual(store.getState());

  // Same content as the write under way. When that one ends it must not note itself as being on
  // disk, because the blocking write has replaced it; if it did, the last flush would skip this
  // sign-in.
  store.dispatch(signIn('first'));
  answer();
  await underWay;
  await flush();
  expect((await afterRestart()).outletAuth.outletName).toBe('first');
});

test('a failed write is reported, holds up no other slice and is tried again by itself', async () => {
  let isFull = true;
  const { store, flush } = await open({
    setItem: (key, text) =>
      isFull && key === 'store:outletAuth' ? Promise.reject(new Error('ENOSPC')) : shell.storage.setItem(key, text),
  });
  const errors = loggedErrors();
  // The fakes must be in place before the first dispatch, as that starts the save timer.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  store.dispatch(signIn('kedai'));
  store.dispatch(app.SET_LANGUAGE({ language: 'ms' }));
  await expect(flush()).rejects.toThrow('ENOSPC');
  expect(await shell.storage.getAllKeys()).toEqual(['store:generalSetting']);
  // The save timer fires at 50 ms, fails and logs the one error. The retry is due 5000 ms after
  // the first failure, so it has not run yet.
  await vi.advanceTimersByTimeAsync(1000);
  expect(errors).toHaveBeenCalledOnce();

  isFull = false;
  await vi.advanceTimersByTimeAsync(5000);
  expect(await shell.storage.getItem('store:outletAuth')).toContain('"kedai"');
});

/** Storage on a disk that can be filled: writes fail then, reading and removing do not. */
function fillableDisk() {
  // `setItem` is async so that a full disk rejects there and throws in `setItemSync`. `isFull` is
  // read at each write and can be switched while a store is open.
  const disk = { isFull: true, setItem: async (key: string, text: string) => setItemSync(key, text), setItemSync };
  function setItemSync(key: string, text: string) {
    if (disk.isFull) throw new Error('ENOSPC');
    shell.storage.setItemSync(key, text);
  }
  return disk;
}

test('failing writes are announced once, and again only after one has succeeded', async () => {
  const [disk, onSaveFailure] = [fillableDisk(), vi.fn()];
  const { store, flush, close } = await app.openAppStore({
    ...shell,
    storage: { ...shell.storage, ...disk },
    onSaveFailure,
  });
  const announced = [];
  for (const [index, isFull] of [true, true, false, true, false].entries()) {
    disk.isFull = isFull;
    store.dispatch(signIn(`kedai ${index}`));
    await flush().catch(() => {});
    announced.push(onSaveFailure.mock.calls.length);
  }
  await close();
  // The second failure is silent because saving was failing already. The success in the third
  // round ends that, so the fourth is announced again.
  expect(announced).toEqual([1, 1, 1, 2, 2]);
});

test.each(['flush', 'flushSync'] as const)(
  'a logout that %s cannot store does not come back as a login',
  async (save) => {
    loggedErrors();
    // Leaves Owner as the previous version and Manager as the current one; neither may return.
    for (const userName of ['Owner', 'Manager'])
      await shell.storage.setItem('store:userAuth', JSON.stringify({ userName, userToken: '1' }));
    const disk = fillableDisk();
    const opened = await open(disk);
    opened.store.dispatch(app.LOGOUT_USER());
    // The async wrapper turns what `flushSync` throws into a rejection, so both ways are checked
    // alike.
    await expect(async () => opened[save]()).rejects.toThrow('ENOSPC');
    expect((await afterRestart()).userAuth).toEqual(initial.userAuth);
    // The logout is still unsaved, and the cleanup's `close` has to be able to write it.
    disk.isFull = false;
  },
);

test('nor does a logout whose file is damaged', async () => {
  loggedErrors();
  for (const text of ['{"userName":"Manager","userToken":"1"}', ''])
    await shell.storage.setItem('store:userAuth', text);
  expect((await afterRestart()).userAuth).toEqual(initial.userAuth);
});

// Each row: the action taken while locked, the screens paired afterwards, and whether the stored
// webhooks survive (1) or not (0).
test.each([
  ['nothing that happens by itself', app.APPLY_REMOTE_KDS_STATION({ settings: {}, updatedAt: 'now' }), ['grill'], 1],
  ['no setting that is no pairing', app.SET_KDS_DEVICE_MODE('kds'), ['grill'], 1],
  ['a new pairing', app.UPSERT_KDS_DESTINATION(destination('bar')), ['bar'], 1],
  ['a logout', app.RESET_REDUX(), [], 0],
])('sealed files that a locked key store keeps shut are replaced by %s', async (_, action, screens, webhooks) => {
  loggedErrors();
  const withKey = (key: string | null) => ({ ...shell, secretBox: createSecretBox(shell.folder, key) });
  const run = async (key: string | null, ...actions: Action[]) => {
    const { store, close, shutSlices } = await open({}, withKey(key));
    expect(shutSlices.toSorted()).toEqual(key ? [] : ['kds', 'webHookData']);
    for (const each of [app.ENSURE_KDS_IDENTITY(), ...actions]) store.dispatch(each);
    await close();
    return store.getState();
  };
  const before = await run(
    'stored key',
    app.UPSERT_KDS_DESTINATION(destination('grill')),
    app.ADD_WEBHOOK_ITEM(webhook('a')),
  );
  await run(null, signIn('kedai'), action);

  const { kds, webHookData } = await run('stored key');
  expect(kds.destinations.map(({ kdsId }) => kdsId)).toEqual(screens);
  // The locked run makes an identity of its own, which reaches the disk only if the sealed file is
  // replaced. The old one thus survives exactly when 'grill' does.
  expect(kds.deviceId === before.kds.deviceId).toBe(screens[0] === 'grill');
  expect(webHookData).toEqual(webhooks ? before.webHookData : initial.webHookData);
});

test('webhooks added while the key store is locked join the stored ones, and none is there twice', async () => {
  loggedErrors();
  // Webhooks count as the same by trigger, type and link, so each name needs its own link.
  const hook = (name: string) => ({ ...webhook(name), urlLink: `https://${name}.example` });
  const run = async (key: string | null, ...actions: Action[]) => {
    const { store, close } = await open({}, { ...shell, secretBox: createSecretBox(shell.folder, key) });
    for (const each of actions) store.dispatch(each);
    await close();
    const { items, druvexKDSSettings } = store.getState().webHookData;
    return [items.map(({ titleName }) => titleName).join(), druvexKDSSettings.endpoint];
  };
  const add = (...names: string[]) => names.map((name) => app.ADD_WEBHOOK_ITEM(hook(name)));
  await run('stored key', ...add('a', 'b'), app.UPDATE_DRUVEXKDS_ENDPOINT('http://display'));
  await run(null, ...add('b', 'c'));
  expect(await run(null, ...add('d'))).toEqual(['b,c,d', '']);

  // The waiting a and b join b, c and d: b is there already, a goes to the end, and the endpoint
  // comes from the waiting file as the current slice has none.
  expect(await run('stored key')).toEqual(['b,c,d,a', 'http://display']);
  await run('stored key', app.REMOVE_WEBHOOK_ITEM(3));
  // Taking the webhooks back removed the waiting file, so a deleted one does not return.
  expect(await run('stored key')).toEqual(['b,c,d', 'http://display']);
});
