import { deviceInfo } from './deviceInfo';

/** This terminal's address on the local network; "" when it has none. */
export async function getLocalIpv4(): Promise<string> {
  const address = await deviceInfo.getIpAddress().catch(() => '');
  return /^\d+(\.\d+){3}$/.test(address) && address !== '0.0.0.0' ? address : '';
}
