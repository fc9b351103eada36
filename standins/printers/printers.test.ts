import { once } from 'node:events';
import net from 'node:net';
import { setTimeout as sleep } from 'node:timers/promises';
import { expect, onTestFinished, test } from 'vitest';
import { startPrinters } from '.';

async function start(range?: string) {
  const printers = await startPrinters(range);
  onTestFinished(printers.stop);
  // Asks the controls again at each call, so that a mode switched in the meantime is seen.
  const find = (name: string) => printers.controls.printers().find((printer) => printer.name === name)!;
  const connect = async (name: string, port = find(name).port) => {
    const socket = net.connect(port, find(name).address);
    // Registered before the wait, so that a socket that never connects is destroyed too.
    onTestFinished(() => void socket.destroy());
    await once(socket, 'connect');
    return socket;
  };
  return { ...printers, find, connect };
}

test('a thermal printer answers the status request, which is no paper; an office printer has a second port', async () => {
  const { controls, connect, find } = await start();
  const socket = (await connect('Receipt')).end(Buffer.of(0x10, 0x04, 0x01));
  expect((await once(socket, 'data'))[0]).toHaveLength(1);
  // Only this connection leaves a paper: the expected list has one entry, so the status request
  // before it printed nothing.
  (await connect('Receipt')).end('\x1b@Hello\n\x1dVA\x10');
  await expect.poll(() => controls.papers('Receipt')).toEqual(['Hello\n[cut]']);
  await connect('Office', find('Office').officePort!);
});

test('one without power neither accepts nor refuses, and prints for whoever still calls when it is back', async () => {
  const { controls, find } = await start();
  await controls.switchPrinter('Kitchen', 'off');
  const { address, port } = find('Kitchen');
  // An "error" event without a listener would be thrown and end the test run.
  const socket = net.connect(port, address).on('error', () => {});
  onTestFinished(() => void socket.destroy());
  // Listens from the start, since the same pending call must get through once the power is back.
  const connected = once(socket, 'connect').then(() => 'connected');
  expect(await Promise.race([connected, sleep(500, 'no answer')])).toBe('no answer');
  await controls.switchPrinter('Kitchen', 'on');
  await connected;
  socket.end('Rice\n');
  await expect.poll(() => controls.papers('Kitchen')).toEqual(['Rice']);
});

test('one that takes a connection at a time refuses the next until it is free', async () => {
  const { controls, connect } = await start();
  await controls.switchPrinter('Bar', 'oneAtATime');
  const held = await connect('Bar');
  // Gives "accepted" or the error's code. An accepted knock hangs up at once, so that it does not
  // occupy the printer itself.
  const knock = () =>
    connect('Bar').then(
      (socket) => socket.end() && 'accepted',
      ({ code }) => code,
    );
  await expect.poll(knock).toBe('ECONNREFUSED');
  held.end();
  await expect.poll(knock).toBe('accepted');
});

test.skipIf(process.platform === 'darwin')('taken addresses do not stop the start', async () => {
  // The first set still holds the addresses of this range, so the second cannot have them and
  // reports its printer as off.
  const second = await start((await start()).range);
  expect(second.find('Kitchen').mode).toBe('off');
});

test('the page shows the papers, and its buttons switch a printer', async () => {
  const { connect, papersPage, find } = await start();
  (await connect('Kitchen')).end('\x1b@<\n');
  await expect.poll(async () => (await fetch(papersPage)).text()).toContain('<tspan x="6">&#60;</tspan>');
  await fetch(`${papersPage}?printer=Kitchen&mode=off`, { method: 'POST' });
  expect(find('Kitchen').mode).toBe('off');
});
