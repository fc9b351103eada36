/*
 * Gathers the machine's facts afresh at each call; when the network interfaces cannot be listed,
 * that list is empty and the other facts still arrive.
 */
import os from 'node:os';
import type { MachineFacts, NetworkInterface } from '@/core/desktop/shellInterface';

function listInterfaces(): NetworkInterface[] {
  try {
    return Object.entries(os.networkInterfaces()).flatMap(([name, entries = []]) =>
      entries.map(({ address, netmask, family, mac, internal }) => ({ name, address, netmask, family, mac, internal })),
    );
  } catch {
    // Some sandboxes refuse the question.
    return [];
  }
}

/**
 * An argument of undefined also selects the system's own figure.
 */
export function readMachineFacts(totalMemory = os.totalmem()): MachineFacts {
  return {
    hostName: os.hostname(),
    kernelRelease: os.release(),
    totalMemory,
    freeMemory: os.freemem(),
    interfaces: listInterfaces(),
  };
}
