/*
 * Tests the storage, database, secret and network services through a shell in the same process,
 * with small HTTP servers as the far end. Each test starts with a fresh shell. In the network
 * tests the server stays silent, stops halfway or drops the connection where needed, and the
 * checks look at what the caller of `shellFetch` or `fetchBlob` gets.
 */
import fs from 'node:fs';
import type http from 'node:http';
import path from 'node:path';
import { connectInProcessShell, createInProcessShell, type InProcessShell } from '@app/inProcessShell';
import { serveHttp } from '@tests/support/localServers';
import { afterEach, beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest';
import { databaseFiles, fetchBlob, keyValueStorage, PATHS, secretBox, shellFetch } from '.';

let shell: InProcessShell;
beforeEach(() => {
  shell = connectInProcessShell();
});
afterEach(() => shell.dispose());

/**
 * Returns the request's body and repeats two of its headers under other names, so a test can read
 * from the response what reached the server.
 */
const echo: http.RequestListener = (request, response) => {
  response.writeHead(201, {
    'x-type': request.headers['content-type'] ?? '',
    'x-origin': request.headers.origin ?? '',
  });
  request.pipe(response);
};

describe('key-value storage', () => {
  it('keeps any key apart from all others and inside its folder', async () => {
    // These are names that files could confuse: "kds" and "KDS" differ only in case, "../up" would
    // leave the folder, and "%41" already looks like an escape.
    const keys = ['kds', 'KDS', 'sync:cursor:a/b', '../up', '菜单', 'a.value', '%41'];
    for (const key of keys) await keyValueStorage.setItem(key, `of ${key}`);
    expect((await keyValueStorage.getAllKeys()).sort()).toEqual(keys.toSorted());
    for (const key of keys) expect(await keyValueStorage.getItem(key)).toBe(`of ${key}`);
  });

  it('lands a blocking write behind the earlier ones and remembers the text before it', async () => {
    const earlier = keyValueStorage.setItem('cart', 'first');
    // The earlier write has not been awaited. Were the blocking one to overtake it, "first" would
    // end up as the current text.
    keyValueStorage.setItemSync('cart', 'second');
    await earlier;
    const both = () => Promise.all([keyValueStorage.getItem('cart'), keyValueStorage.getPreviousItem('cart')]);
    expect(await both()).toEqual(['second', 'first']);
    await keyValueStorage.removeItem('cart');
    expect(await both()).toEqual([null, null]);
  });
});

it('carries the bytes and the failures of the database file', () => {
  const handle = databaseFiles.open('a.db', true)!;
  // Each run is a view that starts one byte into its buffer, giving [0, 255] and [4, 255]; the 9
  // in front must not be carried along.
  const runs = [0, 4].map((offset) => ({ offset, bytes: Uint8Array.of(9, offset, 255).subarray(1) }));
  databaseFiles.write(handle, runs, 6);
  // Blocks come back in the order asked for. Offset 4 gives 4, 255 and a zero past the written
  // bytes; offset 0 gives 0, 255 and the zero of the gap.
  expect([...databaseFiles.read(handle, [4, 0], 3)]).toEqual([4, 255, 0, 0, 255, 0]);
  // Opening the file again takes it from the first handle, whose next write then fails.
  const successor = databaseFiles.open('a.db', false)!;
  expect(() => databaseFiles.write(handle, runs, 6)).toThrow('no longer held');
  databaseFiles.close(successor);
});

it("does not open another terminal's secrets", async () => {
  const other = createInProcessShell();
  const sealed = secretBox.seal('token');
  expect([secretBox.open(sealed), other.secretBox.open(sealed)]).toEqual(['token', null]);
  await other.dispose();
});

describe('shellFetch', () => {
  it('sends bodies and headers and gives the real status', async () => {
    const url = await serveHttp(echo);
    const response = await shellFetch(url, {
      method: 'POST',
      headers: { origin: 'x' },
      body: new URLSearchParams('a=é'),
    });
    expect([response.status, response.url, await response.text()]).toEqual([201, `${url}/`, 'a=%C3%A9']);
    expect(response.headers.get('x-type')).toContain('x-www-form-urlencoded');
    // A page's own `fetch` does not let a script set "origin"; here the header reaches the server
    // as given.
    expect(response.headers.get('x-origin')).toBe('x');
    expect(await (await shellFetch(new Request(url, { method: 'PUT', body: 'b' }))).text()).toBe('b');
  });

  it.each([204, 304])('gives status %i without a body', async (status) => {
    const response = await shellFetch(await serveHttp((_, answer) => answer.writeHead(status).end()));
    // The `Response` constructor refuses a body for these statuses, even an empty one, so it has
    // to be null.
    expect([response.status, response.body]).toEqual([status, null]);
  });

  it('hands over pieces as they come, and an abort ends the connection', async () => {
    const closed = vi.fn();
    const url = await serveHttp((_, response) => response.on('close', closed).write('first'));
    const controller = new AbortController();
    const reader = (await shellFetch(url, { signal: controller.signal })).body!.getReader();
    expect(new TextDecoder().decode((await reader.read()).value)).toBe('first');
    controller.abort();
    await expect(reader.read()).rejects.toMatchObject({ name: 'AbortError' });
    await vi.waitFor(() => expect(closed).toHaveBeenCalled(), 5000);
  });

  it("waits for an answer beyond Node's own limit", async () => {
    const answers: http.ServerResponse[] = [];
    const url = await serveHttp((_, response) => answers.push(response));
    // Node makes its dispatcher on first use. One that gives up at once stands for its five minutes.
    await fetch('data:,');
    const name = Symbol.for('undici.globalDispatcher.1');
    const standard = Reflect.get(globalThis, name);
    Reflect.set(globalThis, name, new standard.constructor({ headersTimeout: 1 }));
    onTestFinished(() => void Reflect.set(globalThis, name, standard));

    const patient = shellFetch(url);
    // The first request must have arrived before the second is made, so that `answers[0]` belongs
    // to the patient one.
    await vi.waitUntil(() => answers.length === 1, 30_000);
    // The plain `fetch` fails, which shows that the short limit is in force while `shellFetch`
    // keeps waiting.
    await expect(fetch(url)).rejects.toMatchObject({ cause: { code: 'UND_ERR_HEADERS_TIMEOUT' } });
    answers[0]!.end('approved');
    expect(await (await patient).text()).toBe('approved');
  });

  it('fails like fetch: with the reason of an abort, else with a TypeError', async () => {
    const silent = await serveHttp(() => {});
    await expect(shellFetch(silent, { signal: AbortSignal.timeout(20) })).rejects.toMatchObject({
      name: 'TimeoutError',
    });
    await expect(shellFetch(await serveHttp((request) => request.socket.destroy()))).rejects.toThrow(TypeError);
    // The connection breaks after part of the body was written, so the error may surface only
    // while the body is read.
    const cut = await serveHttp((_, response) => response.write('half', () => response.destroy()));
    await expect(shellFetch(cut).then((response) => response.text())).rejects.toThrow(TypeError);
  });
});

describe('fetchBlob', () => {
  it('saves simultaneous downloads under different names, also for an error status', async () => {
    const url = await serveHttp((_, response) => response.writeHead(404).end('gone'));
    const download = () => fetchBlob({ fileCache: true, appendExt: 'png' }, 'GET', url);
    // Both names may carry the same millisecond; the task number behind it keeps them apart.
    const [first, second] = await Promise.all([download(), download()]);
    expect(first.data).toMatch(/\/caches\/blob-\d+-\d+\.png$/);
    expect([first.respInfo.status, await first.readFile('base64')]).toEqual([404, btoa('gone')]);
    await first.flush();
    expect(fs.readdirSync(PATHS.caches)).toEqual([path.basename(second.path()!)]);
  });

  it('sends a list as a form and gives the body as Base64', async () => {
    const result = await fetchBlob({}, 'POST', await serveHttp(echo), {}, [{ name: 'note', data: 'no ice' }]);
    expect(result.respInfo.headers['x-type']).toContain('multipart/form-data; boundary=');
    expect(atob(result.data)).toMatch(/name="note"\s+no ice/);
  });

  it('ends a stalled body at the time-out, or when cancelled', async () => {
    const url = await serveHttp((_, response) => response.write('half'));
    // The body never ends, so the timer is still running when its time is up. It aborts without
    // giving a reason, hence "AbortError" and not "TimeoutError".
    await expect(fetchBlob({ timeout: 100 }, 'GET', url)).rejects.toMatchObject({ name: 'AbortError' });
    const task = fetchBlob({}, 'GET', url).progress();
    task.cancel();
    await expect(task).rejects.toMatchObject({ name: 'AbortError' });
  });
});
