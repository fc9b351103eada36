import { demoId, type Standins } from '@standins/index';
import { order, pay } from '@tests/support/cafe';
import {
  createTestTerminal,
  openSignedInTerminal,
  startTestStandins,
  type TestTerminal,
} from '@tests/support/terminal';
import { BILLS_PATH, LINES_PATH, openTwoTerminals } from '@tests/support/twoTerminals';
import { beforeEach, describe, expect, it } from 'vitest';
import { OfflineGuardError } from '@/core/backend';
import { UNSENT_TYPES } from '@/core/database';
import { LOGOUT_OUTLET, SET_OUTLET } from '@/core/store';
import { isReconcileDue } from '../foundations/syncCursors';
import { createFirstSync, NO_FIRST_SYNC } from './firstSync';
import { handleBootstrapAuthSyncSupabase, handleSyncDataSupabase, NO_RUN, placeOf } from './fullPull';
import { hasUnsentData, PUSH_STEPS, pushUnsyncedDataSupabase } from './fullPush';

/** Collects what a screen would show. */
function screen<State extends object>(initial: State) {
  const states = [initial];
  // Runs report only the fields that changed. Laying each change over the last state keeps every
  // entry a full state, so the history can be checked as well as the end.
  const onState = (changes: Partial<State>) => void states.push({ ...states.at(-1)!, ...changes });
  return { states, onState, last: () => states.at(-1)! };
}

describe('pulling', () => {
  let world: Standins;
  let terminal: TestTerminal;
  const count = (type: 'ItemV2' | 'OperatorV2' | 'PosDetailsV2' | 'PromoCodeV2') => terminal.db.query(type).count();
  // Lets `after` requests through and then refuses a single one, so a later run in the same test
  // meets no fault.
  const refuse = (table: string, after = 0) =>
    world.addFault({ path: `/rest/v1/${table}`, kind: 'status', status: 403, after, times: 1 });

  beforeEach(async () => {
    world = await startTestStandins();
    terminal = await openSignedInTerminal(world);
  });

  it('goes on past a failed task, names it, and neither shows 100 nor counts as a reconcile', async () => {
    refuse('tax');
    const { onState, last, states } = screen(NO_RUN);
    expect(await handleSyncDataSupabase(terminal, { onState, keepModalOpenOnResult: true })).toBe(false);
    // 99 although every task has ended: `percentOf` stops there, and 100 is left for a run without
    // failures.
    expect(last()).toMatchObject({ isLoadingSync: true, hasErrorSync: true, percentLoadingSync: 99 });
    // The first `tax` is the task name that `runPhases` puts before the failure, the second
    // belongs to the wording itself. The pattern allows no further line, so no other task may have
    // failed.
    expect(last().errorMsgSync).toMatch(/^Sync failed\.\ntax: tax: [^\n]+$/);
    expect(count('PromoCodeV2')).toBeGreaterThan(0);
    const percents = states.map((state) => state.percentLoadingSync);
    // The percentage must never fall. The comparison function matters, since a plain sort goes by
    // text and would put 100 before 99.
    expect(percents).toEqual(percents.toSorted((a, b) => a - b));
    expect(await isReconcileDue(terminal, placeOf(terminal))).toBe(true);

    // The fault is used up by now, so this run meets no refusal. It still must not count as a
    // reconcile, because it reads recent transactions only.
    await handleSyncDataSupabase(terminal, { recentTransactionsOnly: true });
    expect(await isReconcileDue(terminal, placeOf(terminal))).toBe(true);
    await handleSyncDataSupabase(terminal, { onState });
    expect(last()).toEqual({ ...NO_RUN, percentLoadingSync: 100 });
    expect(await isReconcileDue(terminal, placeOf(terminal))).toBe(false);
  });

  it('reads lines before bills, and renews an expired token once', async () => {
    // Several tasks of a phase run at once and may all meet the expired token. `createTaskRule`
    // has them share one refresh, hence the single token request below.
    world.expireTokens();
    world.forgetTraffic();
    expect(await handleSyncDataSupabase(terminal)).toBe(true);
    const paths = world.requests().map(({ path }) => path);
    expect(paths.filter((path) => [BILLS_PATH, LINES_PATH, '/auth/v1/token'].includes(path))).toEqual([
      '/auth/v1/token',
      LINES_PATH,
      BILLS_PATH,
    ]);
  });

  it('ends at a sign-out, without another request', async () => {
    world.addFault({ path: '/rest/v1/companies', kind: 'hold' });
    const run = handleSyncDataSupabase(terminal);
    // Waits until the request is under way, so that the sign-out falls in the middle of the run.
    // It also has to come before the answer is released, or the run could go on to its next
    // request.
    await expect.poll(() => world.requests('/rest/v1/')).toHaveLength(1);
    terminal.store.dispatch(LOGOUT_OUTLET());
    world.releaseAnswers();
    expect([await run, world.requests('/rest/v1/').length]).toEqual([false, 1]);
  });

  it('stops the bootstrap pull at its first failure', async () => {
    refuse('outlets');
    const { onState, last } = screen(NO_RUN);
    expect(await handleBootstrapAuthSyncSupabase(terminal, { onState })).toBe(false);
    // Here the message starts with the failed task, without the "Sync failed." line of the full
    // pull.
    expect(last()).toMatchObject({ percentLoadingSync: 50, errorMsgSync: expect.stringMatching(/^outlets: /) });
    expect(count('PosDetailsV2')).toBe(0);
  });

  it('finishes the bootstrap pull although the login screen selects an outlet meanwhile', async () => {
    // Keeps the pull open at this table, so that the change of outlet surely happens during the
    // run. Unlike the sign-out above, it must not end it.
    world.addFault({ path: '/rest/v1/pos_details', kind: 'hold', times: 1 });
    const run = handleBootstrapAuthSyncSupabase(terminal);
    await expect.poll(() => world.requests('/rest/v1/pos_details')).toHaveLength(1);
    terminal.store.dispatch(
      SET_OUTLET({ selectedOutlet_id: demoId('outlet', 'Sentral Kiosk'), selectedOutlet_name: '' }),
    );
    world.releaseAnswers();
    expect([await run, count('PosDetailsV2'), count('OperatorV2')]).toEqual([true, 3, 5]);
  });

  it('goes on with an interrupted first sync after a restart, and then forgets the position', async () => {
    const allItems = world.rows(world.demo, 'items');
    // Two pages of 25 rows arrive and the third is refused, so the position is left at 50.
    refuse('items', 2);
    await createFirstSync(terminal, () => {})();
    await terminal.close();

    // The same folder gives the new terminal the stored rows and the position of the closed one.
    terminal = await createTestTerminal({ world, folder: terminal.shell.folder });
    world.forgetTraffic();
    const { onState, last } = screen(NO_FIRST_SYNC);
    const attempt = createFirstSync(terminal, onState);
    // Attempts made at the same time have to share one run, and one made after the end must not
    // read the items again. The request count below would show either.
    await Promise.all([attempt(), attempt()]);
    await attempt();
    // Counts only what was still to be read. With 60 items it would be ceil(10 / 25) + 1 = 2
    // requests, where a start from the beginning would need more.
    expect(world.requests('/rest/v1/items')).toHaveLength(Math.ceil((allItems.length - 50) / 25) + 1);
    expect(last()).toMatchObject({ percentLoadingSync: 100, rowCounts: { items: allItems.length } });
    expect(count('ItemV2')).toBe(allItems.length);
    expect((await terminal.storage.getAllKeys()).filter((key) => key.startsWith('sync:first'))).toEqual([]);
  });
});

describe('pushing', () => {
  it('says so when offline; else runs all its steps and then fails with what failed', async () => {
    const { world, a, remoteBills, remoteLines } = await openTwoTerminals();
    order(a, 1, { itemId: 'cake', qty: 1 });
    pay(a);
    world.setNetwork('down');
    // After the first step it knows, and waits for no further one.
    await expect(pushUnsyncedDataSupabase(a)).rejects.toThrow(/^stock: [^\n]+$/);
    await expect(pushUnsyncedDataSupabase(a)).rejects.toThrow(OfflineGuardError);

    world.setNetwork('up');
    await a.backend.checkNetwork();
    world.addFault({ path: '/rest/v1/rel_item_stock', kind: 'status', status: 403, times: 1 });
    await expect(pushUnsyncedDataSupabase(a)).rejects.toThrow(/^stock: rel_item_stock: [^\n]+$/);
    // The refused stock step comes first, yet the bill and its line have arrived: a failed step
    // does not hold back the later ones.
    expect([remoteBills(), remoteLines()]).toMatchObject([[{ status: 'Paid' }], [{ status: 'Paid' }]]);
    // The refused stock record still waits, so nothing was marked as sent by mistake. The next
    // push clears it.
    expect(hasUnsentData(a)).toBe(true);
    await pushUnsyncedDataSupabase(a);
    expect(hasUnsentData(a)).toBe(false);
  });
});

it('has a step for every type that waits for upload, but those with a way of their own', () => {
  const sent = PUSH_STEPS.flatMap(({ sends }) => sends);
  // A new type that waits for upload fails here until a step sends it or it is listed as having
  // its own way. The list keeps the order of `UNSENT_TYPES`.
  expect(UNSENT_TYPES.filter((type) => !sent.includes(type))).toEqual([
    'WaitingNotice',
    'EinvoiceChangeNotice',
    'GrabFoodRefundNotice',
    'TakenOverFile',
  ]);
});
