/*
 * Checks the host list and the address check, including incomplete input.
 */
import { expect, test } from 'vitest';
import { isIpv4Address, listSubnetHosts } from './subnet';

test('a subnet is every host but the own one', () => {
  const hosts = listSubnetHosts('127.3.4.1');
  // Hosts 1 to 254 make 254; without the own .1, 253 remain, from .2 on.
  expect([hosts.length, hosts[0], hosts.at(-1)]).toEqual([253, '127.3.4.2', '127.3.4.254']);
  expect([listSubnetHosts(''), listSubnetHosts('127.3.4')]).toEqual([[], []]);
});

test('an address has four groups that fit a byte', () => {
  expect(['10.0.0.255', '10.0.0', '10.0.0.256', 'kitchen', '10.0.0.1 '].filter(isIpv4Address)).toEqual(['10.0.0.255']);
});
