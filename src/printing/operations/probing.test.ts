import { once } from 'node:events';
import net, { type AddressInfo } from 'node:net';
import { connectInProcessShell } from '@app/inProcessShell';
import { expect, onTestFinished, test, vi } from 'vitest';
import { probeTcpPort, resolveScanRange } from './probing';

function connectShell(OWN_IPV4 = '127.0.0.1') {
  onTestFinished(connectInProcessShell({ config: { OWN_IPV4 } }).dispose);
}

async function listen() {
  const server = net.createServer().listen(0, '127.0.0.1');
  onTestFinished(() => void server.close());
  await once(server, 'listening');
  return { server, port: (server.address() as AddressInfo).port };
}

test.each([
  [' 10.0.0 ', '192.168.5.23', '10.0.0.x'],
  ['010.000.001', '0.0.0.0', '010.000.001.x'],
  ['10.0.0.', '192.168.5.23', '192.168.5.x'],
  ['10.0.256', '192.168.5.23', '192.168.5.x'],
  ['192.168', '192.168.5.23', '192.168.5.x'],
  ['10.0.0.5', '192.168.5.23', '192.168.5.x'],
  [undefined, '0.0.0.0', ''],
  [undefined, 'fe80::1', ''],
])('the range for the prefix %j on a terminal at %s is %j', async (prefix, ownAddress, range) => {
  connectShell(ownAddress);
  expect(await resolveScanRange(prefix)).toBe(range);
});

test('an open port is found and hung up on; a closed one does not wait for the time-out', async () => {
  connectShell();
  const { server, port } = await listen();
  const hungUp = once(server, 'connection').then(([socket]) => once(socket.resume(), 'close'));
  expect(await probeTcpPort('127.0.0.1', port, 600_000)).toBe(true);
  await hungUp;

  await once(server.close(), 'close');
  expect(await probeTcpPort('127.0.0.1', port, 600_000)).toBe(false);
});

test('a connection that is not made in time counts as closed', async () => {
  connectShell();
  const { port } = await listen();
  vi.useFakeTimers({ toFake: ['setTimeout'] });
  const probe = probeTcpPort('127.0.0.1', port, 900);
  vi.advanceTimersByTime(900).useRealTimers();
  expect(await probe).toBe(false);
});
