/** Joins a base address and the parts of a path. Whatever a part holds, it stays one part. */
export function addressBelow(base: string, ...parts: string[]): string {
  // These lead elsewhere however they are encoded.
  if (parts.some((part) => part === '.' || part === '..')) throw new Error('Not a part of a path');
  return [base.replace(/\/+$/, ''), ...parts.map(encodeURIComponent)].join('/');
}

/** Whether a password sent there stays out of other people's sight. */
export function isPrivateLine(address: string): boolean {
  if (!URL.canParse(address)) return false;
  const { protocol, hostname } = new URL(address);
  return protocol === 'https:' || (protocol === 'http:' && /^(localhost|127(\.\d+){3}|\[::1\])$/.test(hostname));
}

export const isWebAddress = (address: string) => /^https?:\/\//i.test(address);

/** For logs: without the login and the query, where services put their keys. */
export const withoutKeys = (address: string) => address.replace(/[?#].*/s, '').replace(/\/\/[^/]*@/, '//');

/** A request takes no address with a login in it, so that goes along as a header. */
export function withoutLogin(address: string): { address: string; headers: Record<string, string> } {
  const url = new URL(address);
  if (!url.username && !url.password) return { address, headers: {} };
  const login = new TextEncoder().encode([url.username, url.password].map(decodeURIComponent).join(':'));
  url.username = '';
  url.password = '';
  return { address: url.href, headers: { Authorization: `Basic ${btoa(String.fromCharCode(...login))}` } };
}
