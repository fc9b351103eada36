/*
 * Describes the machine in the terms of a phone's device information. Names and sizes come from
 * the facts the shell holds and can be read at once, while addresses and used memory are asked for
 * anew on each call. Questions that make sense only on phones get fixed answers.
 */
import { APP_INFO, APP_NAME } from './appInfo';
import { BUILD_CONFIG, PATHS, shell } from './connection';
import type { MachineFacts, NetworkInterface } from './shellInterface';

function system() {
  if (PATHS.platform === 'win32') return { name: 'Windows', model: 'Windows PC', manufacturer: 'Windows PC' };
  if (PATHS.platform === 'darwin') return { name: 'macOS', model: 'Mac', manufacturer: 'Apple' };
  // Any other platform ends here, also the empty one that `PATHS` has before a shell is connected.
  return { name: 'Linux', model: 'Linux PC', manufacturer: 'Linux PC' };
}

/** Addresses and free memory change while the page runs. Without an answer, the facts of its start will do. */
const currentFacts = (): Promise<MachineFacts> => shell.call('machine:facts').catch(() => shell.facts.machine);

/**
 * The first entry in list order that is neither internal nor all zeros wins. If there is none, a
 * fixed address keeps the result a string.
 */
export function macAddressOf(interfaces: NetworkInterface[]): string {
  return interfaces.find(({ internal, mac }) => !internal && mac !== '00:00:00:00:00:00')?.mac ?? '02:00:00:00:00:00';
}

export function ipAddressOf(interfaces: NetworkInterface[]): string {
  return interfaces.find(({ internal, family }) => !internal && family === 'IPv4')?.address ?? '0.0.0.0';
}

const getManufacturerSync = () => system().manufacturer;
/**
 * Read at the time of the call, so it follows whichever shell is connected.
 */
const getDeviceNameSync = () => shell.facts.machine.hostName;
const getTotalMemorySync = () => shell.facts.machine.totalMemory;
const getVersion = () => APP_INFO.version;
const getNetworkInterfaces = async () => (await currentFacts()).interfaces;
const getMacAddress = async () => macAddressOf(await getNetworkInterfaces());

export const deviceInfo = {
  isTablet: () => true,
  getModel: () => system().model,
  getBrand: () => 'Desktop',
  getDeviceType: () => 'Desktop',
  getManufacturerSync,
  getManufacturer: async () => getManufacturerSync(),
  getDeviceNameSync,
  getDeviceName: async () => getDeviceNameSync(),
  getSystemName: () => system().name,
  getSystemVersion: () => shell.facts.machine.kernelRelease,
  getTotalMemorySync,
  getTotalMemory: async () => getTotalMemorySync(),
  async getUsedMemory() {
    // Both numbers come from one answer, so the difference never mixes two moments.
    const { totalMemory, freeMemory } = await currentFacts();
    return totalMemory - freeMemory;
  },
  isLowRamDevice: () => false,
  isEmulatorSync: () => false,
  isEmulator: async () => false,
  hasNotch: () => false,
  getVersion,
  getReadableVersion: getVersion,
  getBuildNumber: getVersion,
  getApplicationName: () => APP_NAME,
  getBundleId: () => 'com.kelvora.desktop',
  isLandscapeSync: () => true,
  isLandscape: async () => true,
  getNetworkInterfaces,
  getMacAddress,
  // `||` lets an empty setting fall through to the interfaces, which are then not asked for
  // needlessly when one is set.
  getIpAddress: async () => BUILD_CONFIG.OWN_IPV4 || ipAddressOf(await getNetworkInterfaces()),
  // Host name 'till' and MAC 'bb' give 'till-bb'. The id changes when either part does, also when
  // another interface comes first.
  getUniqueId: async () => `${getDeviceNameSync()}-${await getMacAddress()}`,
};
