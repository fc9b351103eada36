/*
 * Checks that terminals sharing one till agree on its sessions and entries despite lost answers,
 * refused rows and stalled requests. Most steps call the upload, the download or the combined sync
 * directly; only the first test also starts the background listeners. `world` plants faults and
 * lists requests, `sessions()` and `entries()` read what the back end holds, and `db` shows what
 * one terminal holds. A fault with `times: 1` is spent on the first request that fits it, so the
 * order of the lines within a test matters.
 */
import { closeShift, moveCash, openSessionOf, openShift } from '@tests/support/till';
import { PATIENT, shareTill } from '@tests/support/twoTerminals';
import { expect, it, onTestFinished, vi } from 'vitest';
import { unsentOf } from '@/core/database';
import { SET_POSID } from '@/core/store';
import { NOTICE_PULLS } from '@/root/noticePulls';
import { catchUpWithTill } from '@/shift/operations/preparation';
import { isTillLocked, readTillContext } from '@/till/operations/openSession';
import { startRealtimeListener } from '../realtime/startRealtimeListener';
import { pushUnsyncedDataSupabase } from '../runs/fullPush';
import { downloadTillData } from './tillDownload';
import { requestTillSync, startTillSync } from './tillSync';
import { uploadTillRecords } from './tillUpload';

const SETTINGS = '/rest/v1/till_settings';
const SESSIONS = '/rest/v1/till_sessions';
const ENTRIES = '/rest/v1/till_entries';

it.each([undefined, 'app_public'])('shares a till by itself, and lets the first close stand (%s)', async (schema) => {
  const { a, b, sessions, entries } = await shareTill(schema);
  for (const terminal of [a, b]) {
    onTestFinished(startRealtimeListener(terminal, NOTICE_PULLS));
    onTestFinished(startTillSync(terminal));
    await expect.poll(() => terminal.backend.realtimeSocket.connected, PATIENT).toBe(true);
    await requestTillSync(terminal);
  }
  const { id } = openShift(a, 20000);
  await expect.poll(() => isTillLocked(b), PATIENT).toBe(false);
  moveCash(a, 'cash_in', 100);
  moveCash(b, 'cash_in', 200);
  await expect.poll(entries, PATIENT).toHaveLength(2);

  await a.setNetwork('down');
  // Terminal b must know a's 100 before it counts: 20000 + 100 + 200 = 20300, which gives the
  // variance of 0 below.
  await requestTillSync(b);
  closeShift(b, 20300, 'Ben');
  await expect.poll(sessions, PATIENT).toMatchObject([{ status: 'closed', variance: 0 }]);
  // This closing is made offline and has to wait. When it goes out, Ben's already stands, so a
  // must take over Ben's closing and mark its own as rejected.
  closeShift(a, 20100, 'Aisha');
  await a.setNetwork('up');
  await expect
    .poll(() => a.db.get('TillSessionV2', id), PATIENT)
    .toMatchObject({ closeRejected: true, closedByName: 'Ben' });
  expect(sessions()).toMatchObject([{ closed_by_name: 'Ben', counted_cash: 20300 }]);
  expect([a, b].map(isTillLocked)).toEqual([true, true]);
});

it('ends with one closing and a closed till, whatever fails on the way', async () => {
  const { world, a, sessions, entries } = await shareTill();
  const { id } = openShift(a, 20000);
  // The upload comes before the download, so the opening still gets through when the settings
  // cannot be read. A failed read must not switch the till off either.
  world.addFault({ path: SETTINGS, kind: 'status', status: 400, times: 1 });
  expect(await requestTillSync(a)).toBe(false);
  expect(readTillContext(a).enabled).toBe(true);

  for (const reason of ['first', 'refused', 'third']) moveCash(a, 'cash_out', 100, reason);
  world.addFault({ path: ENTRIES, method: 'POST', kind: 'refuseRow', where: { reason: 'refused' } });
  world.addFault({ path: ENTRIES, method: 'GET', kind: 'hold', times: 1 });
  world.addFault({ path: SESSIONS, method: 'PATCH', kind: 'loseAnswer', times: 1 });
  const late = downloadTillData(a);
  // Waits until the download hangs on its held read, so that the close below happens while it is
  // under way.
  await expect.poll(() => world.requests(ENTRIES), PATIENT).toHaveLength(1);

  closeShift(a, 19700);
  // The batch of three is refused and sent again row by row, so two entries land. The closing is
  // lost only on its way back, which leaves `closed` at 0.
  expect(await uploadTillRecords(a)).toMatchObject({ entries: 2, closed: 0 });
  await a.backend.checkNetwork();
  // The repeated update finds no open row, but the row read back bears the same closing time, so
  // it counts as closed and not as rejected.
  expect(await uploadTillRecords(a)).toMatchObject({ closed: 1, rejected: [] });
  expect(
    entries()
      .map(({ reason }) => reason)
      .sort(),
  ).toEqual(['first', 'third']);
  await expect(pushUnsyncedDataSupabase(a)).rejects.toThrow('till');
  world.clearFaults();
  // The download began before the close and ends after it; it must not open the session again.
  expect(await late).toBe(true);
  expect(a.db.get('TillSessionV2', id)).toMatchObject({ status: 'closed', countedCash: 19700, closeRejected: false });
  expect(sessions()).toMatchObject([{ status: 'closed', variance: 0 }]);

  await pushUnsyncedDataSupabase(a);
  expect([entries().length, unsentOf(a.db, 'TillEntryV2').exists()]).toEqual([3, false]);
});

it('holds entries behind their opening, sends them in batches, and reads them in pages', async () => {
  const { world, a, b } = await shareTill();
  openShift(a, 0);
  a.db.write(() => Array.from({ length: 1050 }, () => moveCash(a, 'cash_in', 1)));
  world.addFault({ path: SESSIONS, method: 'POST', kind: 'status', status: 503, times: 1 });
  expect(await uploadTillRecords(a)).toMatchObject({ opened: 0, entries: 0 });
  // The first batch of 200 passes and the second fails, which ends the turn. The other 1050 - 200
  // = 850 follow in the next run.
  world.addFault({ path: ENTRIES, method: 'POST', kind: 'status', status: 503, after: 1, times: 1 });
  expect(await uploadTillRecords(a)).toMatchObject({ opened: 1, entries: 200 });
  expect(await uploadTillRecords(a)).toMatchObject({ entries: 850, failures: [] });
  await downloadTillData(b);
  expect(b.db.query('TillEntryV2').count()).toBe(1050);
});

it('keeps ten closings, learns of an older one, and wakes nobody with the same rows', async () => {
  const { a, b } = await shareTill();
  openShift(a, 0);
  await uploadTillRecords(a);
  await downloadTillData(b);
  for (let shift = 0; shift < 12; shift++) {
    openShift(a, 0);
    moveCash(a, 'no_sale', 0);
    closeShift(a, 0);
    await uploadTillRecords(a);
  }
  const [closed] = a.db.query('TillSessionV2').sort('openedAt', 'desc').all();
  await Promise.all([a, b].map(downloadTillData));
  expect([a.db.query('TillSessionV2').count(), a.db.query('TillEntryV2').count(), openSessionOf(b)]).toEqual([
    10,
    10,
    undefined,
  ]);
  // Compares identity, not content: a download of unchanged rows must leave the stored object in
  // place.
  expect(a.db.get('TillSessionV2', closed?.id)).toBe(closed);

  const wake = vi.fn();
  b.db.onChange('TillSessionV2', wake);
  b.db.query('TillSettingsV2').select(['settings']).watch(wake);
  // Forgets calls made while subscribing, so that only the download below can count.
  wake.mockClear();
  await downloadTillData(b);
  expect(wake).not.toHaveBeenCalled();
});

it('gives up waiting on a stalled network, and drops an answer for another POS', async () => {
  const { world, a, b } = await shareTill();
  openShift(a, 0);
  await uploadTillRecords(a);
  world.addFault({ path: ENTRIES, method: 'GET', kind: 'hold' });
  expect(await catchUpWithTill(b, 50)).toBe(false);
  await expect.poll(() => world.requests(ENTRIES), PATIENT).toHaveLength(1);
  // The held answer belongs to the former POS. Once released, it must not be stored under POS2.
  b.store.dispatch(SET_POSID({ isSelected_POSID: 'POS2', isSelected_POSTitle: 'POS2' }));
  world.clearFaults();
  expect(await catchUpWithTill(b)).toBe(true);
  expect(b.db.query('TillSessionV2').count()).toBe(0);
});
