/*
 * Checks which network entry supplies the address and the MAC, then what the device answers
 * without a shell and with one.
 */
import { connectInProcessShell } from '@app/inProcessShell';
import { expect, it, onTestFinished } from 'vitest';
import { deviceInfo, ipAddressOf, macAddressOf } from './deviceInfo';
import type { NetworkInterface } from './shellInterface';

const entry = (address: string, mac: string, internal = false): NetworkInterface => ({
  name: 'eth',
  address,
  netmask: '',
  family: address.includes(':') ? 'IPv6' : 'IPv4',
  mac,
  internal,
});

it('passes over the loopback, IPv6 addresses and tunnels without hardware', () => {
  // The second entry is not internal: its family rules it out as the address, and its zero MAC as
  // the hardware.
  const interfaces = [entry('127.0.0.1', 'aa', true), entry('fd00::1', '00:00:00:00:00:00'), entry('10.0.0.7', 'bb')];
  expect([ipAddressOf(interfaces), macAddressOf(interfaces)]).toEqual(['10.0.0.7', 'bb']);
});

it('answers without a shell, and with the address that the start names', async () => {
  // Without a shell the host name is empty, so the id starts with the dash.
  expect([await deviceInfo.getIpAddress(), await deviceInfo.getUniqueId()]).toEqual(['0.0.0.0', '-02:00:00:00:00:00']);
  // The configured address wins over those of the machine's interfaces.
  onTestFinished(connectInProcessShell({ config: { OWN_IPV4: '127.0.7.1' } }).dispose);
  expect(await deviceInfo.getIpAddress()).toBe('127.0.7.1');
  expect(deviceInfo.getTotalMemorySync()).toBeGreaterThan(await deviceInfo.getUsedMemory());
});
