/*
 * Sends one signed-in POST to the web dashboard and turns each outcome into either `data` or an
 * `error` with a message, so callers need no try block.
 */
import { companyOf } from '@/core/database';
import { formatErrorMessage } from '@/core/errors';
import { isRecord, parseJson } from '@/core/json';
import type { Terminal } from '@/core/terminal';
import { isText, type Row } from '../../rules/columns';

type DashboardResult = { data: Row; error?: undefined } | { data?: undefined; error: { message: string } };

const LIMIT_MS = 15_000;

const failure = (message: string): DashboardResult => ({ error: { message } });

/** Posts to a path below the company's on the web dashboard. Never throws. */
export async function postDashboardApi(terminal: Terminal, path: string, body: Row): Promise<DashboardResult> {
  const { db, store, backend, config } = terminal;
  // The first company in the database stands in while the store has no id.
  const companyId = store.getState().outletAuth.companyId || companyOf(db).keys()[0];
  if (!companyId) return failure('No company');
  const address = config.DASHBOARD_WEB_URL.replace(/\/+$/, '');
  if (!address) return failure('No dashboard address');

  // The clock starts before the token is fetched: if that takes 10 seconds, 5 remain for the
  // request and its body.
  const signal = AbortSignal.timeout(LIMIT_MS);
  try {
    const token = await backend.accessToken();
    if (!token) return failure('Not signed in');
    // `path` is inserted as it is, so callers must encode the ids in it.
    const response = await terminal.fetch(`${address}/api/companies/${encodeURIComponent(companyId)}${path}`, {
      method: 'POST',
      headers: { 'Content-Type': 'application/json', Authorization: `Bearer ${token}` },
      body: JSON.stringify(body),
      // The token goes to the configured address and nowhere else.
      redirect: 'manual',
      signal,
    });
    const reply = parseJson(await response.text());
    // A successful status is not enough: a 200 whose body is no record ends as the failure "HTTP
    // 200".
    if (response.ok && isRecord(reply)) return { data: reply };
    return failure(isRecord(reply) && isText(reply.error) && reply.error ? reply.error : `HTTP ${response.status}`);
  } catch (error) {
    return failure(signal.aborted ? 'Timed out' : formatErrorMessage(error));
  }
}
