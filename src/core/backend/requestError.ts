import { memberOf } from '../json';

/** What a failed call carries: the client's plain error record, a thrown error, or only a text. */
export type RequestFailure =
  | string
  | { message?: string | null; code?: string | null; details?: string | null; hint?: string | null }
  | null
  | undefined;

const HTTP_STATUS_TEXT: Record<number, string> = {
  400: 'Bad Request',
  401: 'Unauthorized',
  403: 'Forbidden',
  404: 'Not Found',
  406: 'Not Acceptable',
  408: 'Request Timeout',
  409: 'Conflict',
  413: 'Payload Too Large',
  429: 'Too Many Requests',
  500: 'Internal Server Error',
  502: 'Bad Gateway',
  503: 'Service Unavailable',
  504: 'Gateway Timeout',
  520: 'Unknown Error',
};

export const JWT_EXPIRED_CODE = 'PGRST303';

/** A field of a failure as text; "" when the failure has no such text. */
function textOf(failure: unknown, field: 'message' | 'code' | 'details' | 'hint'): string {
  if (typeof failure === 'string') return field === 'message' ? failure : '';
  const value = memberOf(failure, field);
  return typeof value === 'string' ? value : '';
}

export function describeRequestError(failure: RequestFailure, status?: number): string {
  const message = textOf(failure, 'message').trim();
  const statusPart = status ? ['HTTP', status, HTTP_STATUS_TEXT[status]].filter(Boolean).join(' ') : '';
  if (!message) return statusPart ? `${statusPart} (empty response)` : 'Request failed with no message';
  const suffix = [statusPart, textOf(failure, 'code')].filter(Boolean).join(', ');
  return suffix ? `${message} (${suffix})` : message;
}

function reasonOf(failure: RequestFailure, status: number | undefined): string {
  if (status) return `http-${status}`;
  const code = textOf(failure, 'code');
  if (code) return code;
  if (status === 0) return textOf(failure, 'message').includes('AbortError') ? 'timeout' : 'network';
  return 'error';
}

export class SupabaseRequestError extends Error {
  override readonly name = 'SupabaseRequestError';
  /** The table, procedure or operation that failed. */
  readonly table: string;
  readonly status: number | undefined;
  readonly code: string | undefined;
  readonly details: string | undefined;
  readonly hint: string | undefined;
  /** "http-" and the status, else the error's code, else "timeout", "network" or "error". */
  readonly reason: string;

  constructor(table: string, failure: RequestFailure, status?: number) {
    // A thrown error never came from the server, whatever status stands beside it.
    const answered = failure instanceof Error ? undefined : status;
    super(`${table}: ${describeRequestError(failure, answered)}`);
    this.table = table;
    this.status = answered || undefined;
    this.code = textOf(failure, 'code') || undefined;
    this.details = textOf(failure, 'details') || undefined;
    this.hint = textOf(failure, 'hint') || undefined;
    this.reason = reasonOf(failure, answered);
  }
}

/** The data of a call's result, for callers that would rather throw than pass its error on. */
export function dataOrThrow<Data>(table: string, result: { data: Data; error: RequestFailure; status: number }): Data {
  if (result.error) throw new SupabaseRequestError(table, result.error, result.status);
  return result.data;
}

export function isJwtExpiredError(error: unknown): boolean {
  return textOf(error, 'code') === JWT_EXPIRED_CODE || /jwt expired/i.test(textOf(error, 'message'));
}

export async function retryOnLostBlob<Result>(request: () => PromiseLike<Result>): Promise<Result> {
  try {
    return await request();
  } catch (error) {
    const message = textOf(error, 'message');
    if (!/unable to resolve data for blob/i.test(message)) throw error;
    console.warn('[supabase] Response body lost before it was read, retrying once:', message);
    return request();
  }
}
