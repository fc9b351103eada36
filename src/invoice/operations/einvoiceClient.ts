import { isRecord, parseJson } from '@/core/json';
import type { RootState } from '@/core/store';
import type { Terminal } from '@/core/terminal';
import { EinvoiceApiError } from '../rules/einvoiceStatus';

type EinvoiceCaller = Pick<Terminal, 'backend' | 'config' | 'fetch'>;

const TIME_LIMIT_MS = 15_000;

export const companyKeyOf = ({ outletAuth }: RootState) => outletAuth.companyShortId || outletAuth.companyId;

/** "/companies/…" with each name encoded. */
export const companyPath = (...names: string[]) => `/companies/${names.map(encodeURIComponent).join('/')}`;

/** The text of a successful reply; any other fails. */
async function callService(
  { backend, config, fetch }: EinvoiceCaller,
  path: string,
  method: 'GET' | 'POST',
): Promise<string> {
  const token = await backend.accessToken();
  if (!token) throw new EinvoiceApiError(401, 'not_signed_in');
  const address = (config.EINVOICE_URL || config.REALTIME_URL).replace(/\/+$/, '').replace(/^ws/, 'http');
  const response = await fetch(`${address}/einvoice/v1${path}`, {
    method,
    headers: { Authorization: `Bearer ${token}` },
    signal: AbortSignal.timeout(TIME_LIMIT_MS),
  });
  const text = await response.text();
  if (response.ok) return text;
  const reply = parseJson(text);
  const code = isRecord(reply) && typeof reply.error === 'string' ? reply.error : undefined;
  throw new EinvoiceApiError(response.status, code || undefined);
}

/** A hotspot's login page comes with status 200, too. */
const foreignReply = () => new EinvoiceApiError(200, 'not_the_service');

/** Gives the reply's JSON object. Any other reply is a failure. */
export async function einvoiceRequest(caller: EinvoiceCaller, path: string): Promise<Record<string, unknown>> {
  const reply = parseJson(await callService(caller, path, 'GET'));
  if (!isRecord(reply)) throw foreignReply();
  return reply;
}

/** The service promises no particular reply, so any success counts that is not a web page. */
export async function postChangeNotice(caller: EinvoiceCaller, companyKey: string, billId: string): Promise<void> {
  const reply = await callService(caller, companyPath(companyKey, 'transactions', billId, 'changed'), 'POST');
  if (reply.trimStart().startsWith('<')) throw foreignReply();
}
