import { sleep } from '../timers';

export type Fetch = typeof fetch;
type FetchInput = Parameters<Fetch>[0];

/** Sets one request's time limit in milliseconds. It is read here and never sent. */
export const REQUEST_TIMEOUT_HEADER = 'x-request-timeout-ms';

const DEFAULT_TIMEOUT_MS = 30_000;
const MAX_ATTEMPTS = 3;
const MAX_RETRY_AFTER_MS = 10_000;
const RETRYABLE_STATUSES = new Set([408, 429, 500, 502, 504]);

export function addressOf(input: FetchInput): string {
  return input instanceof Request ? input.url : String(input);
}

export function retryDelayMs(attempt: number, retryAfter: string | null): number {
  const seconds = retryAfter ? Number(retryAfter) : Number.NaN;
  if (Number.isFinite(seconds) && seconds >= 0) return Math.min(1000 * seconds, MAX_RETRY_AFTER_MS);
  const half = 500 * 2 ** (attempt - 1);
  return half + Math.random() * half;
}

/** Gives each step of a request the whole limit, and aborts the request when one overruns it. */
function stepLimit(limitMs: number, request: AbortController) {
  return <Result>(step: Promise<Result>) =>
    new Promise<Result>((resolve, reject) => {
      const timer = setTimeout(() => {
        const timeout = new Error(`Request timed out after ${Math.round(limitMs / 1000)}s`);
        timeout.name = 'AbortError';
        reject(timeout);
        request.abort();
      }, limitMs);
      step.then(resolve, reject).finally(() => clearTimeout(timer));
    });
}

/**
 * Sends once and resolves with the headers. The limit starts anew with every piece of the body: a stalled answer ends,
 * while a large one on a slow line still arrives.
 */
async function fetchOnceWithTimeout(send: Fetch, input: FetchInput, init?: RequestInit) {
  const headers = new Headers(init?.headers);
  const limitMs = Number(headers.get(REQUEST_TIMEOUT_HEADER)) || DEFAULT_TIMEOUT_MS;
  headers.delete(REQUEST_TIMEOUT_HEADER);

  const request = new AbortController();
  const signal = init?.signal ? AbortSignal.any([init.signal, request.signal]) : request.signal;
  const withinLimit = stepLimit(limitMs, request);
  const head = await withinLimit(send(input, { ...init, headers, signal }));

  async function readToEnd(): Promise<Response> {
    const reader = head.body?.getReader();
    if (!reader) return head;
    const pieces: BlobPart[] = [];
    for (let next = await withinLimit(reader.read()); !next.done; next = await withinLimit(reader.read())) {
      pieces.push(next.value);
    }
    const body = pieces.length > 0 ? new Blob(pieces) : null;
    return new Response(body, { status: head.status, statusText: head.statusText, headers: head.headers });
  }
  return { head, readToEnd };
}

/** Resolves once the whole answer is here. Only table reads are repeated: a write may have been stored. */
export async function fetchWithTimeoutAndRetry(send: Fetch, input: FetchInput, init?: RequestInit): Promise<Response> {
  const method = (init?.method ?? 'GET').toUpperCase();
  const isTableRead = (method === 'GET' || method === 'HEAD') && addressOf(input).includes('/rest/v1/');

  for (let attempt = 1; ; attempt++) {
    const { head, readToEnd } = await fetchOnceWithTimeout(send, input, init);
    if (!isTableRead || attempt === MAX_ATTEMPTS || !RETRYABLE_STATUSES.has(head.status)) return readToEnd();
    // Reading the refusal frees its connection.
    await readToEnd().catch(() => undefined);
    await sleep(retryDelayMs(attempt, head.headers.get('Retry-After')));
  }
}
