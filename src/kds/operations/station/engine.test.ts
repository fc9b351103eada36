/*
 * Runs a whole kitchen screen in each test: a signed-in terminal is switched to screen mode and
 * its bridge started, then scripted tills connect over TCP or send through the relay. Tests check
 * both what the sender is told and what the screen's database holds, since an answer alone does
 * not prove that a ticket was kept. Pairing comes first wherever tickets are to be accepted,
 * because the token and the till's identity stem from it. Time is moved by an offset on the
 * terminal's clock, except for the pairing lock, which follows performance.now.
 */
import { asObject, type JsonObject } from '@standins/http';
import { connectScriptedTerminal } from '@standins/kitchen/scriptedTerminal';
import { sampleCompany } from '@tests/support/sampleRecords';
import { realtimeClient } from '@tests/support/standinClients';
import { openSignedInTerminal, startTestStandins } from '@tests/support/terminal';
import { expect, onTestFinished, test, vi } from 'vitest';
import { connectShell } from '@/core/desktop/connection';
import { SET_KDS_DEVICE_MODE, SET_KDS_STATION } from '@/core/store';
import { startKdsBridge } from '../bridge';
import { kdsStationEngine } from './engine';
import { housekeep } from './heldTickets';
import { fetchRemoteSettings } from './remoteSettings';
import { uploadFinished } from './reportUpload';

// A kitchen screen over real sockets, against a terminal that shares no code with it.

const HOUR = 3_600_000;

/**
 * Changes replace whole top-level fields: passing an order with only a label drops its
 * transactionId and type.
 */
const ticket = (ticketId: string, changes: JsonObject = {}): JsonObject => ({
  ticketId,
  rev: 1,
  order: { transactionId: 'T1', label: '7', type: 'dine_in' },
  items: [{ lineId: 'L1', itemId: 'rice', name: '炒饭', qty: 2 }],
  ...changes,
});

async function openScreen() {
  const world = await startTestStandins();
  const ip = `${world.printerRange}.2`;
  // Shifts only what terminal.now() returns; Date.now() and the timers run on as usual.
  const clock = { aheadMs: 0 };
  const opened = await openSignedInTerminal(world, world.demo, { now: () => new Date(Date.now() + clock.aheadMs) });
  const terminal = { ...opened, config: { ...opened.config, OWN_IPV4: ip } };
  connectShell(terminal.shell.shell);
  terminal.db.write((tx) => tx.create('Company', sampleCompany({ is_enabled_kds: true })));
  terminal.store.dispatch(SET_KDS_DEVICE_MODE('kds'));
  onTestFinished(startKdsBridge(terminal));
  const engine = kdsStationEngine(terminal);
  // Both paths must be up before a test goes on, or a till could dial before the screen listens
  // and relay messages sent during the join would be lost.
  await expect.poll(() => engine.diagnostics()).toMatchObject({ listening: true, cloud: 'joined' });

  // Reads the store anew at each call, so that a test sees the present code and settings and not
  // those from the start.
  const slice = () => terminal.store.getState().kds;
  async function connect() {
    const till = await connectScriptedTerminal(ip);
    onTestFinished(till.close);
    return till;
  }
  async function pair() {
    const till = await connect();
    const token = `${asObject((await till.hello({ pairCode: slice().pairCode })).body).token}`;
    async function deliver(body: JsonObject, more?: JsonObject) {
      till.send('ticket.upsert', body, more);
      let answer = await till.next();
      // Status messages can arrive ahead of the acknowledgement, so they are skipped here. A test
      // that wants to see one reads from the till itself.
      while (answer.type === 'ticket.status') answer = await till.next();
      return answer.body;
    }
    return { till, token, deliver };
  }
  const held = (ticketId: string) => terminal.db.get('KdsTicketV2', ticketId);
  return { world, terminal, engine, clock, slice, connect, pair, held };
}

test('the handshake refuses with a reason and hangs up; five wrong codes lock pairing for a minute', async () => {
  const { slice, connect, pair } = await openScreen();
  const { token } = await pair();
  const { pairCode } = slice();
  // One digit longer than the real code, so it can never match by chance.
  const wrong = { pairCode: `${pairCode}0` };
  // The order matters. The four refusals before the wrong codes must not count as attempts, or the
  // lock would come before the fifth wrong code. After it even the right code is refused, while a
  // paired till still gets in by its token, whatever code it sends along.
  const cases: [proof: JsonObject, answer: string][] = [
    [{}, 'invalid'],
    [{ posDeviceId: '', pairCode }, 'invalid'],
    [{ protocol: { min: 2, max: 3 }, pairCode }, 'update_required'],
    [{ token: 'ab'.repeat(24), pairCode }, 'revoked'],
    ...Array(5).fill([wrong, 'wrong_code']),
    [{ pairCode }, 'too_many_attempts'],
    [{ token, ...wrong, protocol: { min: 0, max: 1 } }, 'welcome'],
  ];
  // Each case needs a connection of its own, because a refusal ends the one it came on.
  for (const [proof, expected] of cases) {
    const till = await connect();
    const { type, body } = await till.hello(proof);
    // A refusal carries a reason and is compared by it; a welcome has none, so its type stands in.
    expect(asObject(body).reason ?? type).toBe(expected);
    if (type === 'denied') await till.closed;
  }
  expect(token).toMatch(/^[0-9a-f]{48}$/);

  // Sixty seconds on, the lock has lifted. Moving the terminal's clock would not show this, since
  // the lock is tested against performance.now.
  const later = vi.spyOn(performance, 'now').mockReturnValue(performance.now() + 60_000);
  onTestFinished(() => later.mockRestore());
  expect((await (await connect()).hello({ pairCode })).type).toBe('welcome');
});

test('a till that proves itself tells no token, and nobody can speak in its place', async () => {
  const { connect, pair, held } = await openScreen();
  const { token } = await pair();
  const till = await connect();
  // The elements are awaited from left to right, so the welcome is read before the sync message
  // that follows it.
  const [answer, sync] = [await till.helloProven(token), await till.next()];
  expect([answer.type, sync.type, answer.mac]).toEqual(['welcome', 'sync.response', expect.stringMatching(/^\w{64}$/)]);
  till.send('ticket.upsert', ticket('A'));
  expect((await till.next()).body).toMatchObject({ ticketId: 'A', applied: true });
  // Whoever stands between the two cannot slip in a message of his own.
  till.sendBytes(0, 0, 0, 2, 0x7b, 0x7d);
  // The raw bytes carry no proof, and on a sealed connection that ends it. Ticket A stays as the
  // proven message left it.
  await till.closed;
  expect(held('A')?.rev).toBe(1);

  const thief = await connect();
  // The till's nonce is the same both times, so two different values can only come from the
  // screen. With a repeated one, a recorded proof would fit again.
  const nonces = new Set<unknown>();
  for (const _ of [1, 2]) {
    thief.send('probe', { posDeviceId: 'dev-till', nonce: 'same' });
    nonces.add(asObject((await thief.next()).body).nonce);
  }
  expect(nonces.size).toBe(2);
  // The proof has a plausible form but was not made with the token, and is answered like an
  // unknown token.
  expect((await thief.hello({ proof: 'ab'.repeat(32) })).body).toEqual({ reason: 'revoked' });
});

test('a stranger is told who is there, and nothing else it sends counts', async () => {
  const { slice, connect, held } = await openScreen();
  const stranger = await connect();
  stranger.send('ticket.upsert', ticket('A'));
  // This refusal does not hang up: the probe below is answered on the same connection.
  expect(await stranger.next()).toMatchObject({ type: 'denied', body: { reason: 'not_paired' } });
  stranger.send('probe', {});
  expect((await stranger.next()).body).toMatchObject({ kdsId: slice().deviceId, name: 'Kitchen', role: 'prep' });
  stranger.sendBytes(0, 8, 0, 1);
  await stranger.closed;
  const talker = await connect();
  talker.send('hello', { posName: 'x'.repeat(8192) });
  await talker.closed;
  // An oversized hello from a device that is not paired ends the connection without a single
  // answer.
  expect(talker.unread()).toEqual([]);
  const asker = await connect();
  for (let probe = 0; probe < 50; probe++) asker.send('probe', {});
  await asker.closed;
  // Fifty probes get fewer than ten answers before the screen hangs up, so a flood cannot keep it
  // busy.
  expect(asker.unread().length).toBeLessThan(10);
  expect(held('A')).toBeUndefined();
});

test('only what the screen holds is acknowledged, and a till that comes back learns what that is', async () => {
  const { terminal, engine, connect, pair, held } = await openScreen();
  const { till, token, deliver } = await pair();
  expect(await deliver(ticket('A'), { queuedMs: 3 * HOUR })).toMatchObject({ ticketId: 'A', rev: 1, applied: true });
  // The time in the sender's queue is counted back from the arrival, but with a ceiling: three
  // hours are claimed and two are counted.
  expect(Math.round((Date.now() - held('A')!.receivedAt.getTime()) / HOUR)).toBe(2);
  // The same revision again changes nothing, yet it is acknowledged, so the till can stop sending
  // it.
  expect(await deliver(ticket('A'))).toMatchObject({ applied: false });

  engine.bump('A', 'one_step');
  expect((await till.next()).body).toMatchObject({ status: 'ready', srev: 1, items: [{ lineId: 'L1', at: null }] });
  // A new label alone leaves a finished ticket finished. The voided order in revision 3 brings it
  // back to work and clears readyAt.
  await deliver(ticket('A', { rev: 2, order: { label: '8' } }));
  expect(held('A')?.status).toBe('ready');
  await deliver(ticket('A', { rev: 3, ext: { orderVoided: true } }));
  expect(held('A')).toMatchObject({ status: 'in_progress', readyAt: null });

  // Optional fields may arrive as null instead of being left out, and the ticket must still be
  // accepted.
  const blank = { secondaryName: null, note: null, modifiers: null, kpNo: null };
  const items = [{ lineId: 'L2', itemId: null, name: '茶', qty: 1, ...blank }];
  const order = { transactionId: 'T1', label: null, headCount: null, remark: null };
  const sparse = ticket('N', { items, order, ext: { role: null }, flags: null });
  expect(await deliver(sparse)).toMatchObject({ ticketId: 'N', applied: true });

  const back = await connect();
  await back.hello({ token, posDeviceId: 'somebody-else' });
  // The token decides who the till is, not the id it gives: the answer goes to dev-till. It lists
  // the held revisions of both tickets, but a status only for A, the one that was worked on.
  expect(await back.next()).toMatchObject({
    to: 'dev-till',
    body: { revs: { A: 3, N: 1 }, statuses: [{ ticketId: 'A' }] },
  });

  till.send('ticket.upsert', ticket('B', { items: [null] }));
  terminal.db.close();
  till.send('ticket.upsert', ticket('C'));
  till.send('ping', { pingId: '1' });
  // The pong is the first thing to arrive, so neither the malformed ticket B nor C, which the
  // closed database could not take, was acknowledged, and the connection survived both.
  expect(await till.next()).toMatchObject({ type: 'pong', body: { pingId: '1' } });
});

test("through the relay only paired tills count, and the dashboard's test tickets", async () => {
  const { world, terminal, slice, pair } = await openScreen();
  await pair();
  const { companyId, outletId } = world.demo;
  const accessToken = await terminal.backend.accessToken();
  // Sender id, kind and test flag; the position in the list becomes the ticket id. Only 3, a test
  // ticket from the dashboard, and 4, from the paired till, may pass.
  const senders = [
    ['dev-stranger', 'pos', true],
    ['dev-till', 'kds', true],
    ['office', 'dashboard', false],
    ['office', 'dashboard', true],
    ['dev-till', 'pos', false],
  ] as const;
  const acks: unknown[] = [];
  for (const [index, [deviceId, kind, isTest]] of senders.entries()) {
    const socket = realtimeClient(world).on('kds:msg', ({ body }) => acks.push(body.ticketId));
    await socket.emitWithAck('kds:join', { companyId, outletId, deviceId, kind, accessToken });
    // Every sender claims to be the paired till, so the screen must go by the identity with which
    // it joined the relay.
    const claim = { deviceId: 'dev-till', kind: 'pos' };
    const body = ticket(`${index}`, { flags: { isTest } });
    await socket.emitWithAck('kds:msg', { type: 'ticket.upsert', to: slice().deviceId, from: claim, body });
  }
  // A set, because several joined sockets may hear the same acknowledgement.
  await expect.poll(() => new Set(acks)).toEqual(new Set(['3', '4']));
  expect(terminal.db.query('KdsTicketV2').keys()).toEqual(['3', '4']);
});

test('finished tickets go to the report past a refused one, again after a recall, and are then cleared away', async () => {
  const { world, terminal, engine, clock, pair } = await openScreen();
  const { deliver } = await pair();
  for (const id of ['A', 'B', 'open']) await deliver(ticket(id));
  engine.clearReady(['A', 'B']);
  world.addFault({ path: '/rest/v1/kds_ticket_log', kind: 'refuseRow', where: { ticket_id: 'A' } });
  // A is refused and B still goes up: one bad row does not hold back the rest.
  expect(await uploadFinished(terminal)).toEqual({ uploaded: 1, error: expect.stringMatching(/./) });

  world.clearFaults();
  clock.aheadMs = HOUR;
  // The recall makes B due for upload a second time, now with a ready time an hour later.
  engine.restore('B');
  engine.bump('B', 'one_step');
  clock.aheadMs = 25 * HOUR;
  housekeep(terminal);
  // A day later the unfinished ticket is gone, but A and B stay because their latest state has not
  // been uploaded.
  expect(terminal.db.query('KdsTicketV2').keys()).toEqual(['A', 'B']);
  expect(await uploadFinished(terminal)).toEqual({ uploaded: 2, error: '' });
  const [b] = world.rows(world.demo, 'kds_ticket_log', { ticket_id: 'B' });
  // item_count adds up quantities: one line with a quantity of 2 gives 2.
  expect(b).toMatchObject({ label: '7', item_count: 2, items: [{ item_id: 'rice', name: '炒饭', qty: 2 }] });
  expect(b?.prep_seconds).toBeGreaterThanOrEqual(3600);
  housekeep(terminal);
  expect(terminal.db.query('KdsTicketV2').count()).toBe(0);
});

test("settings go up after a change here, and the back office's come down without going up again", async () => {
  const { world, terminal, slice } = await openScreen();
  const pushes = () => world.requests('/rest/v1/kds_station_settings').filter(({ method }) => method === 'POST');
  terminal.store.dispatch(SET_KDS_STATION({ name: 'Wok' }));
  await expect.poll(() => slice().remoteSettingsAt).not.toBe('');
  await expect.poll(() => world.events('kds:announce').at(-1)?.payload).toMatchObject({ name: 'Wok' });
  // A new name is announced over the existing connection and causes no second join.
  expect(world.events('kds:join')).toHaveLength(1);

  // Stamps the row relative to the last version this screen knows: 0 ms later is the same version
  // and is ignored, 1 ms later is newer and is taken.
  const change = (settings: JsonObject, laterMs: number) => {
    const updated_at = new Date(Date.parse(slice().remoteSettingsAt) + laterMs).toISOString();
    world.update(world.demo, 'kds_station_settings', {}, { settings, updated_at });
    return fetchRemoteSettings(terminal);
  };
  await change({ name: 'Old' }, 0);
  await change({ columns: 4, logicalNames: null, lateMinutes: 5, unheardOf: 1 }, 1);
  // The name was not sent and stays, and null empties the list. A lateMinutes of 5 brings
  // warnMinutes to 4, so the warning still comes before the ticket is late.
  expect(slice().station).toMatchObject({ name: 'Wok', columns: 4, logicalNames: [], warnMinutes: 4, lateMinutes: 5 });

  // A push that waited would have made the screen ignore this.
  await change({ name: 'Grill' }, 1);
  // The single push is the one for "Wok"; settings that came down caused none.
  expect([slice().station.name, pushes().length]).toEqual(['Grill', 1]);
});
