import { get } from 'node:https';
import { json } from 'node:stream/consumers';
import { signedInClient } from '@tests/support/standinClients';
import { startTestStandins } from '@tests/support/terminal';
import { describe, expect, it } from 'vitest';
import type { Fault } from '../index';

/**
 * Faults below take this as a shorthand property, so the constant has to bear the name of the
 * fault's own field.
 */
const path = '/rest/v1/transactions';
const HEALTH = '/auth/v1/health';

async function withFault(fault: Fault) {
  const standins = await startTestStandins();
  // Signing in comes before the fault is added, so the requests of the sign-in can neither be hit
  // by it nor use up its `times`.
  const db = (await signedInClient(standins)).schema(standins.demo.schema);
  standins.addFault(fault);
  return {
    standins,
    db,
    read: () => db.from('transactions').select('transaction_id, pax').order('transaction_id'),
    write: (...ids: string[]) => db.from('transactions').insert(ids.map((transaction_id) => ({ transaction_id }))),
    // Looks straight into the store and not through HTTP, so it tells whether a write took effect
    // even when its answer was lost.
    stored: () => standins.rows(standins.demo, 'transactions').length,
    health: () => fetch(standins.backend + HEALTH),
  };
}

describe('faults', () => {
  // Each list holds the statuses of four reads in a row, with 0 for a request that got no answer.
  // With `after: 1, times: 2` the first read passes, the next two fail and the fourth passes
  // again. The last case shows that a path which is merely the beginning of a longer name does not
  // match.
  it.each<[Fault, number[]]>([
    [{ path, kind: 'statuses', statuses: [502, 200, 502] }, [502, 200, 502, 200]],
    [{ path, kind: 'status', status: 503 }, [503, 503, 503, 503]],
    [{ path, kind: 'status', status: 500, after: 1, times: 2 }, [200, 500, 500, 200]],
    [{ path: '/rest/v1/', kind: 'drop', times: 1 }, [0, 200, 200, 200]],
    [{ path, method: 'POST', kind: 'drop' }, [200, 200, 200, 200]],
    [{ path: '/rest/v1/transaction', kind: 'drop' }, [200, 200, 200, 200]],
  ])('%j answers reads with %j', async (fault, expected) => {
    const { standins, read } = await withFault(fault);
    for (const status of expected) expect((await read()).status).toBe(status);
    standins.clearFaults();
    expect((await read()).status).toBe(200);
    // Four reads under the fault and one after clearing it. Dropped requests are in the count, and
    // a client that retried by itself would raise it.
    expect(standins.requests(path)).toHaveLength(5);
  });

  it('asks to retry later', async () => {
    const { health } = await withFault({ path: HEALTH, kind: 'status', status: 429, retryAfter: '3' });
    const { status, headers } = await health();
    expect([status, headers.get('retry-after')]).toEqual([429, '3']);
  });

  it.each([
    ['drop', 0],
    ['loseAnswer', 1],
  ] as const)('%s fails a write and leaves %i rows', async (kind, rows) => {
    const { write, stored } = await withFault({ path, kind });
    // The elements are evaluated in order, so the rows are counted after the write has settled. A
    // dropped write leaves none, while a lost answer leaves the row behind.
    expect([(await write('a')).status, stored()]).toEqual([0, rows]);
  });

  it('holds an answer back until it is released', async () => {
    const { standins, write, stored, health } = await withFault({ path, kind: 'hold' });
    // The client's query is sent only once `then` is called on it, so this call is what starts the
    // write without waiting for it.
    const answer = write('a').then(({ status }) => status);
    // The row is stored before the answer is held, so its arrival shows that the request has
    // reached the hold.
    await expect.poll(stored).toBe(1);
    // The health request is not under the fault; its full round trip gives a wrongly released
    // answer time to win the race.
    expect(await Promise.race([answer, health().then(() => 'still held')])).toBe('still held');
    standins.releaseAnswers();
    expect(await answer).toBe(201);
  });

  it.each<Fault>([
    { path: HEALTH, kind: 'delay', ms: 150 },
    { path: HEALTH, kind: 'slowBody', pieces: 3, pauseMs: 50 },
  ])('$kind makes an answer late but whole', async (fault) => {
    const { health } = await withFault(fault);
    const started = performance.now();
    expect(await (await health()).json()).toEqual({ name: 'stand-in' });
    // Both cases wait 150 ms in total, once 150 or three times 50. The lower bound leaves room for
    // imprecise timers.
    expect(performance.now() - started).toBeGreaterThan(130);
  });

  it('stalls in the body until the network goes down, and serves again when it is up', async () => {
    const { standins, health, write, stored } = await withFault({ path: HEALTH, kind: 'stall', times: 1 });
    const stalled = await health();
    // `fetch` resolves as soon as the head is in, so the status is good although the body will not
    // be completed.
    expect(stalled.status).toBe(200);
    standins.setNetwork('down');
    await expect(stalled.text()).rejects.toThrow();
    expect([(await write('a')).status, stored()]).toEqual([0, 0]);
    standins.setNetwork('up');
    expect((await write('a')).status).toBe(201);
  });

  it('refuses every write that holds one bad row, and spoils one row of a read', async () => {
    const { standins, read, write, stored } = await withFault({
      path,
      kind: 'refuseRow',
      where: { transaction_id: 'x' },
    });
    // The insert is refused as a whole: row `a` is not stored either.
    expect([(await write('a', 'x')).status, stored()]).toEqual([400, 0]);
    await write('a', 'b');
    standins.addFault({ path, kind: 'badRow', where: { transaction_id: 'b' }, values: { pax: 'many' } });
    // Only the answer is altered for `b`. Row `a` was written without `pax`, which has no default,
    // and so reads as null.
    expect((await read()).data?.map(({ pax }) => pax)).toEqual([null, 'many']);
  });
});

it('fails the request and its own stop when the time limit header arrives', async () => {
  const standins = await startTestStandins();
  const read = (await signedInClient(standins)).from('companies').select().setHeader('x-request-timeout-ms', '60000');
  expect((await read).status).toBe(400);
  // The complaint noted for the request comes back here, so a test cannot pass unnoticed after
  // sending this header.
  await expect(standins.stop()).rejects.toThrow('GET /rest/v1/companies: "x-request-timeout-ms"');
});

it('serves the remote configuration over https to those who trust its certificate', async () => {
  const standins = await startTestStandins();
  const { backend, remoteConfig, certificate } = await standins.secure();
  const read = (url: string, ca?: string) =>
    new Promise((resolve, reject) => get(url, { ca }, (response) => resolve(json(response))).on('error', reject));

  expect(await read(remoteConfig, certificate)).toEqual({ supabase: { url: backend, anonKey: standins.anonKey } });
  expect(await read(backend + HEALTH, certificate)).toEqual({ name: 'stand-in' });
  // Without the `ca` option the certificate is checked against the default authorities, which do
  // not include it.
  await expect(read(remoteConfig)).rejects.toThrow('self-signed');
  standins.setRemoteConfig({ supabase: null });
  expect(await (await fetch(`${standins.backend}/app.json`)).json()).toEqual({ supabase: null });
});
