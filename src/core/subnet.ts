/** The other addresses of the /24 network around this one, ascending: where printers and kitchen screens are searched. */
export function listSubnetHosts(ip: string): string[] {
  const groups = ip.split('.');
  if (groups.length !== 4) return [];
  const prefix = groups.slice(0, 3).join('.');
  return Array.from({ length: 254 }, (_, index) => `${prefix}.${index + 1}`).filter((host) => host !== ip);
}

/** Four groups of digits, each 255 at most. */
export function isIpv4Address(text: string): boolean {
  return /^\d{1,3}(\.\d{1,3}){3}$/.test(text) && text.split('.').every((group) => Number(group) <= 255);
}
