import { timingSafeEqual } from 'node:crypto';
import type { IncomingHttpHeaders } from 'node:http';

/** What a browser needs in order to be let in. */
export interface PageAccess {
  origin: string;
  cookie: { name: string; value: string };
}

function carriesSecret(header: string, { name, value }: PageAccess['cookie']): boolean {
  const expected = Buffer.from(`${name}=${value}`);
  return header.split(/;\s*/).some((pair) => {
    const given = Buffer.from(pair);
    return given.length === expected.length && timingSafeEqual(given, expected);
  });
}

/** Only the application's own page gets an answer: no other web page, no other program. */
export function isAdmitted(headers: IncomingHttpHeaders, access: PageAccess, kind: 'request' | 'webSocket'): boolean {
  // A GET of the page itself names no origin, but neither does a picture that a foreign page asks for.
  const isOwnGet = headers.origin === undefined && !/^(same|cross)-site$/.test(headers['sec-fetch-site'] ?? '');
  return (
    `http://${headers.host}` === access.origin &&
    (headers.origin === access.origin || (kind === 'request' && isOwnGet)) &&
    carriesSecret(headers.cookie ?? '', access.cookie)
  );
}
