/*
 * Follows staff punches from the local table StaffTimePunchV2 to the back end. A punch leaves the
 * table only once it has been taken there, so the tests compare the names still waiting with those
 * that have arrived. Punches come in by PIN through clockPunch, straight through storeStaffPunch,
 * or from the store, and go up by a sync, a push or the worker that startPunchUpload starts.
 * Refused rows, lost answers, missing sessions and a network that is down are the cases in
 * between.
 */
import { type Company, SHARED_SCHEMA } from '@standins/index';
import { addOperator } from '@tests/support/operators';
import { createTestTerminal, signIn, startTestStandins } from '@tests/support/terminal';
import { expect, onTestFinished, test, vi } from 'vitest';
import { ADD_PUNCH } from '@/core/store';
import { pushStaffPunches, syncStaffPunches } from '@/sync/operations/punches/punchUpload';
import type { StaffPunchRecord } from '../rules/staffPunches';
import { clockPunch, startPunchUpload, storeStaffPunch } from './timeClock';

const PATH = '/rest/v1/staff_time_punches';
const MORNING = new Date('2026-03-02T08:00:00Z');

async function setUp(schema?: string) {
  const world = await startTestStandins();
  const company = world.addCompany({ schema });
  const terminal = await createTestTerminal({ world, now: () => MORNING });
  await signIn(terminal, company);
  const waiting = () =>
    terminal.db
      .query('StaffTimePunchV2')
      .all()
      .map(({ operatorName }) => operatorName);
  const arrived = () => world.rows(company, 'staff_time_punches').map(({ operator_name }) => operator_name);
  return { world, company, terminal, waiting, arrived };
}

/**
 * Each call makes a new id, and a punch keeps it however often it is sent. The values come last,
 * so a test can blank the schema or the owner.
 */
const punchOf = (company: Company, operatorName: string, values?: Partial<StaffPunchRecord>): StaffPunchRecord => ({
  id: crypto.randomUUID(),
  companySchema: company.schema,
  ownedUserId: company.userId,
  operatorId: '',
  operatorName,
  outletId: company.outletId,
  punchType: 'in',
  punchedAt: MORNING.toISOString(),
  posId: '',
  ...values,
});

test.each([undefined, SHARED_SCHEMA])('a punch reaches the back end and leaves the terminal (%s)', async (schema) => {
  const { world, company, terminal, waiting } = await setUp(schema);
  // An operator who is there for attendance only must be able to punch as well.
  const cook = addOperator(terminal.db, { operatorName: 'Ravi', pin: '4444', isAttendanceOnly: true });

  expect(clockPunch(terminal, '9999', 'in')).toEqual({ ok: false, reason: 'notFound' });
  // An "out" is accepted without an "in" before it.
  expect(clockPunch(terminal, '4444', 'out').ok).toBe(true);

  // No upload is called for here, so the punch has to go up by itself in the background, which is
  // why this polls.
  await expect.poll(waiting).toEqual([]);
  const rows = world.rows(company, 'staff_time_punches');
  expect(rows).toMatchObject([
    { operator_id: cook.id, outlet_id: company.outletId, pos_id: company.posId, punch_type: 'out', source: 'pos' },
  ]);
  // Compared as moments and not as text, since the same time can be written in more than one way.
  expect(new Date(rows[0]!.punched_at!)).toEqual(MORNING);
});

test('a refused punch holds back no other, and the push says that one failed', async () => {
  const { world, company, terminal, waiting, arrived } = await setUp();
  for (const name of ['Ann', 'Bad', 'Cem']) storeStaffPunch(terminal.db, punchOf(company, name));
  // The refused row lies between two good ones, so both an earlier and a later punch are shown to
  // get through.
  world.addFault({ path: PATH, kind: 'refuseRow', where: { operator_name: 'Bad' } });

  await expect(pushStaffPunches(terminal)).rejects.toThrow('staff_time_punches');

  expect([arrived(), waiting()]).toEqual([['Ann', 'Cem'], ['Bad']]);
});

test('after a lost answer the punches are sent again and stand once', async () => {
  const { world, company, terminal, waiting, arrived } = await setUp();
  for (const name of ['Ann', 'Ben']) storeStaffPunch(terminal.db, punchOf(company, name));
  // The back end stores the rows, but the terminal never hears of it.
  world.addFault({ path: PATH, kind: 'loseAnswer', times: 1 });

  // The first run counts 0 although both rows have arrived, so the punches stay in the table. The
  // second sends them under the same ids and counts 2.
  expect([await syncStaffPunches(terminal), await syncStaffPunches(terminal)]).toEqual([0, 2]);

  expect([arrived(), waiting()]).toEqual([['Ann', 'Ben'], []]);
});

test("another account's punches and those without a schema wait", async () => {
  const { world, company, terminal, waiting, arrived } = await setUp(SHARED_SCHEMA);
  // This company has the same schema, so the owner's id alone must hold the punch back.
  storeStaffPunch(terminal.db, punchOf(world.addCompany({ schema: SHARED_SCHEMA }), 'Foreign'));
  storeStaffPunch(terminal.db, punchOf(company, 'Homeless', { companySchema: '' }));
  // Without an owner the schema is enough, and the punch goes up with the account that is signed
  // in.
  storeStaffPunch(terminal.db, punchOf(company, 'Ownerless', { ownedUserId: '' }));

  await pushStaffPunches(terminal);

  expect([arrived(), waiting()]).toEqual([['Ownerless'], ['Foreign', 'Homeless']]);
});

test('the push also sends what came during a running upload, and fails without a session', async () => {
  const { company, terminal, arrived } = await setUp();
  storeStaffPunch(terminal.db, punchOf(company, 'Ann'));
  // Deliberately not awaited, so that Ben's punch is stored while this run is still under way.
  void syncStaffPunches(terminal);
  storeStaffPunch(terminal.db, punchOf(company, 'Ben'));
  // A sync during a running one sends nothing itself and returns 0. A push may not stop at that:
  // it has to see Ben's punch off too.
  expect(await syncStaffPunches(terminal)).toBe(0);

  await pushStaffPunches(terminal);
  expect(arrived()).toEqual(['Ann', 'Ben']);

  storeStaffPunch(terminal.db, punchOf(company, 'Cem'));
  await terminal.backend.signOut();
  // Without a session the push must fail loudly, as a quiet return would look as if all had been
  // sent.
  await expect(pushStaffPunches(terminal)).rejects.toThrow('No session');
});

test("the worker takes over the store's punches offline and sends them once online", async () => {
  const { world, company, terminal, waiting, arrived } = await setUp();
  const stored = punchOf(company, 'Ann');
  storeStaffPunch(terminal.db, stored);
  // Ann's punch is now both in the table and in the store, with the same id, and must come out of
  // the takeover once.
  for (const punch of [stored, punchOf(company, 'Ben')]) terminal.store.dispatch(ADD_PUNCH(punch));
  world.setNetwork('down');
  // The terminal has to know that it is offline before the worker starts, or the punches could
  // leave before they are looked at.
  await terminal.backend.checkNetwork();

  onTestFinished(startPunchUpload(terminal));
  // The takeover is done by the time startPunchUpload returns: the table holds both punches and
  // the store's list is empty.
  expect([waiting(), terminal.store.getState().attendance.pending]).toEqual([['Ann', 'Ben'], []]);

  world.setNetwork('up');
  // Noticing the network again is what sets off the upload; no minute has to pass.
  await terminal.backend.checkNetwork();
  await expect.poll(waiting).toEqual([]);
  expect(arrived()).toEqual(['Ann', 'Ben']);
});

test('the worker tries again every minute', async () => {
  const { world, company, terminal, waiting, arrived } = await setUp();
  // Has to come before the worker starts, so that its interval is the fake one. Other timers stay
  // real, which lets requests and polling go on.
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
  onTestFinished(() => void vi.useRealTimers());
  // No number of times is given, so the fault lasts until clearFaults.
  world.addFault({ path: PATH, kind: 'status', status: 503 });
  onTestFinished(startPunchUpload(terminal));
  storeStaffPunch(terminal.db, punchOf(company, 'Ann'));
  // The failed push leaves the punch in the table, and only the worker's next round can send it.
  await expect(pushStaffPunches(terminal)).rejects.toThrow('503');
  world.clearFaults();

  // One full interval of the worker, without a real minute of waiting.
  await vi.advanceTimersByTimeAsync(60_000);

  await expect.poll(waiting).toEqual([]);
  expect(arrived()).toEqual(['Ann']);
});
