import { parseJson } from '@/core/json';
import type { RootState } from '@/core/store';
import type { Terminal } from '@/core/terminal';
import { EinvoiceApiError } from '../rules/einvoiceStatus';

export type EinvoiceCaller = Pick<Terminal, 'backend' | 'config' | 'fetch'>;

const TIME_LIMIT_MS = 15_000;

export const companyKeyOf = ({ outletAuth }: RootState) => outletAuth.companyShortId || outletAuth.companyId;

/** "/companies/…" with each name encoded. */
export const companyPath = (...names: string[]) => `/companies/${names.map(encodeURIComponent).join('/')}`;

const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

/** Gives the reply's JSON object. Any other reply is a failure: a hotspot's login page comes with status 200, too. */
export async function einvoiceRequest(
  { backend, config, fetch }: EinvoiceCaller,
  path: string,
  { method = 'GET', body }: { method?: string; body?: unknown } = {},
): Promise<Record<string, unknown>> {
  const token = await backend.accessToken();
  if (!token) throw new EinvoiceApiError(401, 'not_signed_in');
  const address = (config.EINVOICE_URL || config.REALTIME_URL).replace(/\/+$/, '').replace(/^ws/, 'http');
  const limit = new AbortController();
  const timer = setTimeout(() => limit.abort(), TIME_LIMIT_MS);
  try {
    const response = await fetch(`${address}/einvoice/v1${path}`, {
      method,
      headers: { Authorization: `Bearer ${token}`, ...(body !== undefined && { 'Content-Type': 'application/json' }) },
      body: JSON.stringify(body),
      signal: limit.signal,
    });
    const reply = parseJson(await response.text());
    if (response.ok && isRecord(reply)) return reply;
    const code = isRecord(reply) && typeof reply.error === 'string' ? reply.error : undefined;
    throw new EinvoiceApiError(response.status, code || undefined);
  } finally {
    clearTimeout(timer);
  }
}
