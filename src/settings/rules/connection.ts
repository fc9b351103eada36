import type { NetworkInterface } from '@/core/desktop';

export interface Connection {
  type: 'wifi' | 'ethernet' | 'cellular' | 'none' | 'unknown';
  /** Address and subnet, as far as they are known. */
  address: string;
}

/** Only its name tells what an interface is. That of a Mac, "en0", may be either wired or wireless. */
const TYPES_BY_NAME: [RegExp, Connection['type']][] = [
  [/^(wl|wi-?fi|wireless)/i, 'wifi'],
  [/^(eth|en[opsx]|以太网|乙太網路)/i, 'ethernet'],
  [/^(ww|cellular)/i, 'cellular'],
];

/** The connection that bears this terminal's address, which is "" when it has none. */
export function connectionOf(interfaces: readonly NetworkInterface[], ownAddress: string): Connection {
  const own = interfaces.find(({ address }) => address === ownAddress);
  const isUnplugged = !ownAddress && interfaces.length > 0 && interfaces.every(({ internal }) => internal);
  const type = TYPES_BY_NAME.find(([name]) => own && name.test(own.name))?.[1] ?? (isUnplugged ? 'none' : 'unknown');
  return { type, address: [ownAddress, own?.netmask].filter(Boolean).join(' : ') };
}
