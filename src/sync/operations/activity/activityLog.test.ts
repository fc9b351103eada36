import type { Standins } from '@standins/index';
import { openSignedInTerminal, startTestStandins, type TestTerminal } from '@tests/support/terminal';
import { beforeEach, expect, it, onTestFinished } from 'vitest';
import { SET_OUTLET, SET_POSID } from '@/core/store';
import { DEFAULT_ACTIVITY_SURFACE } from '../../rules/activityRows';
import { logErrorActivity, resetActivitySession, startActivityLog, startActivitySession } from './activityLog';

let world: Standins;
let terminal: TestTerminal;

beforeEach(async () => {
  world = await startTestStandins();
  terminal = await openSignedInTerminal(world);
});

const sessions = () => world.rows(world.demo, 'app_sessions');
const events = () => world.rows(world.demo, 'activity_logs');
/**
 * The blanks are deliberate: the user is stored trimmed, and a blank surface gives way to the
 * default.
 */
const start = (operatorId?: string) =>
  startActivitySession(terminal, { authUserId: ' user ', operatorId, surface: ' ' });

it('has one session and one start for each context, and logs into the latest', async () => {
  // The first two calls overlap and share one request; the third finds the finished session in
  // memory.
  const started = [...(await Promise.all([start(), start()])), await start()];
  expect(sessions()).toMatchObject([{ auth_user_id: 'user', outlet_id: null, surface: DEFAULT_ACTIVITY_SURFACE }]);
  expect(started).toEqual(Array(3).fill({ sessionId: sessions()[0]?.id, error: null }));

  // Another operator makes another context, hence a second session, which the error logged next
  // belongs to.
  await start('Ben');
  await logErrorActivity(terminal, { message: 'Out of paper' });
  const [first, second] = sessions().map(({ id }) => id);
  expect(events()).toMatchObject([
    { session_id: first, event_action: 'app_started', severity: 'info' },
    { session_id: second, event_action: 'app_started', operator_id: 'Ben' },
    { session_id: second, event_action: 'error_logged', severity: 'error', error_code: '' },
  ]);
});

it('returns failures, and repeats only the start event that failed', async () => {
  expect((await startActivitySession(terminal, { authUserId: ' ' })).error).toEqual(new Error('AUTH_USER_ID_REQUIRED'));
  // Only the event is lost here. The session row exists by then, so the second start finds it in
  // memory and sends just the event, which leaves one row of each.
  world.addFault({ path: '/rest/v1/activity_logs', kind: 'drop', times: 1 });
  expect((await start()).error).toBeTruthy();
  expect((await start()).error).toBeNull();
  expect([sessions().length, events().length]).toEqual([1, 1]);
});

it('forgets its session at sign-out, also one that is still being made', async () => {
  // The row is stored while its answer is held back, so the sign-out falls between the two.
  world.addFault({ path: '/rest/v1/app_sessions', kind: 'hold', times: 1 });
  const late = start();
  await expect.poll(sessions).toHaveLength(1);
  resetActivitySession(terminal);
  world.releaseAnswers();
  await late;
  await logErrorActivity(terminal, { message: 'Nobody here' });
  await start();
  // The first event belongs to the late start. The second has no session, as the late answer must
  // not fill the new memory, and the last start therefore makes a second row.
  expect([events()[1]?.session_id, sessions().length]).toEqual([null, 2]);
});

it('starts a session by itself for each outlet that the terminal works in', async () => {
  onTestFinished(startActivityLog(terminal));
  await expect.poll(events).toHaveLength(1);
  terminal.store.dispatch(SET_OUTLET({ selectedOutlet_id: 'kiosk', selectedOutlet_name: 'Kiosk' }));
  // Dispatched right after the outlet, with no await between, so that the new session names both
  // the outlet and POS2.
  terminal.store.dispatch(SET_POSID({ isSelected_POSID: 'POS2', isSelected_POSTitle: 'Bar' }));
  await expect.poll(events).toHaveLength(2);
  expect(sessions()).toMatchObject([
    { outlet_id: world.demo.outletId, surface: 'app', network_info: { isOnline: true } },
    { outlet_id: 'kiosk', metadata: { outletName: 'Kiosk', posId: 'POS2' } },
  ]);
});
