/*
 * Runs the TCP sockets and servers of this folder against real local connections, through a shell
 * that lives in the test's own process. Most tests record events as strings and wait until the
 * list or a counter has the expected value. The order of events matters as much as their content:
 * an error comes before "close", and nothing follows "close".
 */
import { connectInProcessShell } from '@app/inProcessShell';
import { closedPort, serveTcp } from '@tests/support/localServers';
import { beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { type TcpSocket, TcpSocketModule } from '.';
import { shell } from './connection';

const host = '127.0.0.1';
const until = (check: () => void) => vi.waitFor(check, 15_000);

// Vitest runs the returned `dispose` after the test, so each test has a shell of its own.
beforeEach(() => connectInProcessShell().dispose);

function eventsOf(socket: TcpSocket): string[] {
  const events: string[] = [];
  for (const name of ['connect', 'timeout', 'close'] as const) socket.on(name, () => events.push(name));
  // A byte array prints as decimal numbers with commas, so "é" in UTF-8 is recorded as "data
  // 195,169".
  socket.on('error', ({ message }) => events.push(message)).on('data', (bytes) => events.push(`data ${bytes}`));
  return events;
}

it.each([
  ['a closed port', closedPort, 'ECONNREFUSED'],
  ['a port that is no number', async () => 'lpt1', 'port'],
])('fails and then closes for %s', async (_, portOf, word) => {
  // Listeners may be added after `connect` returns, because a failure arrives through a promise
  // and never during the call. "lpt1" becomes NaN on its way to the shell, which must refuse it.
  const events = eventsOf(TcpSocketModule.connect({ host, port: await portOf() }));
  await until(() => expect(events).toEqual([expect.stringContaining(word), 'close']));
});

it('bears 254 probes at once, none of which listens for errors', async () => {
  const [port, closed] = [await closedPort(), vi.fn()];
  for (let probe = 0; probe < 254; probe++) TcpSocketModule.connect({ host, port }).on('close', closed);
  await until(() => expect(closed).toHaveBeenCalledTimes(254));
});

it('stays open after an idle time-out', async () => {
  const socket = TcpSocketModule.connect({ host, port: await serveTcp((peer) => peer.pipe(peer)) }, () =>
    socket.setTimeout(20),
  );
  // The handler switches the timer off before it writes. The echo then proves that the socket
  // still works, and the exact list rules out a second "timeout" or a "close".
  const events = eventsOf(socket.once('timeout', () => socket.setTimeout(0).write('é')));
  await until(() => expect(events).toEqual(['connect', 'timeout', 'data 195,169']));
});

it('brings the last bytes to a slow printer that keeps talking', async () => {
  const length = 4 << 20;
  let [received, ending] = [0, ''];
  const port = await serveTcp((printer) => {
    printer.on('data', (bytes) => {
      received += bytes.length;
      // The printer stops reading at each piece, answers, and resumes a millisecond later. Status
      // bytes thus keep coming while the 4 MiB are still on their way and the page has already let
      // go of the socket.
      printer.pause().write('status', () => setTimeout(() => printer.resume(), 1));
    });
    // An orderly close leaves "end" here, a reset leaves the error's message.
    printer.on('end', () => (ending = 'end')).on('error', (error) => (ending = error.message));
  });
  const socket = TcpSocketModule.connect({ host, port }, () =>
    socket.write(new Uint8Array(length), () => socket.destroy()),
  );
  await until(() => expect(ending).not.toBe(''));
  expect([received, ending]).toEqual([length, 'end']);
});

it('reads no further while the page is busy, and then all at once', async () => {
  const port = await serveTcp(async (peer) => {
    // The timer between writes sends the 50 bytes one by one instead of in a single piece.
    for (let piece = 0; piece < 50; piece++) await new Promise((written) => peer.write('x', () => setTimeout(written)));
    peer.end();
  });
  const events: string[] = [];
  let busy: ReturnType<typeof setTimeout> | undefined;
  onTestFinished(() => clearTimeout(busy));
  // Listens to the shell directly, since a `TcpSocket` would send "tcp:read-on" as soon as its
  // data handlers return. Here the permission comes 500 ms late, and the bytes of that time must
  // arrive in one piece.
  shell.listen('tcp', 'busy', (event) => {
    events.push(event.type === 'data' ? `${event.bytes.length}` : event.type);
    if (event.type === 'data') busy = setTimeout(() => shell.call('tcp:read-on', 'busy'), 500);
  });
  await shell.call('tcp:connect', 'busy', { host, port });
  await until(() => expect(events.at(-1)).toBe('close'));
  // How the 50 bytes split is a matter of timing, perhaps 1 and 49, so only the number of pieces
  // is checked.
  expect(events).toEqual(['connect', expect.any(String), expect.any(String), 'close']);
});

it('does not call a write done that the peer cut off', async () => {
  const done = vi.fn();
  const port = await serveTcp((peer) => peer.once('data', () => peer.resetAndDestroy()));
  // Writes without waiting for "connect". At 32 MiB the write is still under way when the peer
  // resets the connection at its first data.
  TcpSocketModule.connect({ host, port }).write(new Uint8Array(32 << 20), done);
  await until(() => expect(done).toHaveBeenCalledWith(expect.any(Error)));
});

it('serves connections, reports a port in use and frees its own', async () => {
  const server = TcpSocketModule.createServer((peer) =>
    peer.on('data', () => peer.write(`${peer.remoteAddress}`.slice(-1))),
  );
  // Port 0 lets the system choose a free one, which `address()` knows only once the server
  // listens.
  await new Promise<void>((resolve) => server.listen({ host, port: 0 }, resolve));
  const { port } = server.address()!;
  const failure = await new Promise((resolve) =>
    TcpSocketModule.createServer().on('error', resolve).listen({ host, port }),
  );
  expect(failure).toMatchObject({ code: 'EADDRINUSE' });

  const client = TcpSocketModule.connect({ host, port }, () => client.write('hello'));
  // `destroy` runs before the recording listener, yet "close" is recorded last because it is
  // emitted in a microtask. The 49 is the character "1", the end of 127.0.0.1.
  const events = eventsOf(client.on('data', () => client.destroy()));
  await until(() => expect(events).toEqual(['connect', 'data 49', 'close']));
  await new Promise<void>((resolve) => server.close(resolve));
  // Listening again on the same port succeeds only if `close` has freed it.
  await new Promise<void>((resolve) => server.listen({ host, port }, resolve));
});

it('hears of 20 connections a second from one address, however many it opens', async () => {
  const [accepted, closed] = [vi.fn(), vi.fn()];
  const server = TcpSocketModule.createServer(accepted);
  await new Promise<void>((resolve) => server.listen({ host, port: 0 }, resolve));
  const { port } = server.address()!;
  for (let count = 0; count < 50; count++) TcpSocketModule.connect({ host, port }).on('close', closed);
  // Nobody closes the 20 accepted connections, so exactly the other 50 - 20 = 30 report "close".
  await until(() => expect(closed).toHaveBeenCalledTimes(30));
  expect(accepted).toHaveBeenCalledTimes(20);
});
