const UNKNOWN_FAILURE = 'Something went wrong. Please try again.';
const TEXT_PROPERTIES = ['message', 'error_description', 'msg', 'details', 'hint', 'error'];

const isFilled = (value: unknown): value is string => typeof value === 'string' && value.trim() !== '';

function describeRecord(record: object): string {
  const text = TEXT_PROPERTIES.map((name): unknown => Reflect.get(record, name)).find((value) => value != null);
  const code: unknown = Reflect.get(record, 'code');
  if (isFilled(text)) return isFilled(code) ? `${text} (${code})` : text;
  const json = JSON.stringify(record);
  return json && json !== '{}' ? json : UNKNOWN_FAILURE;
}

/** Whatever a failed operation threw or returned, as the one line that a person reads. Never throws. */
export function formatErrorMessage(value: unknown): string {
  if (!value) return '';
  if (typeof value === 'string') return value;
  if (value instanceof Error && value.message) return value.message;
  try {
    return typeof value === 'object' ? describeRecord(value) : UNKNOWN_FAILURE;
  } catch {
    return UNKNOWN_FAILURE;
  }
}

/** Whether one of these codes lies behind a failure, however often that was wrapped. */
function hasCode(error: unknown, codes: readonly string[]): boolean {
  if (!(error instanceof Error)) return false;
  if ('code' in error && codes.includes(String(error.code))) return true;
  return (error instanceof AggregateError ? error.errors : [error.cause]).some((cause) => hasCode(cause, codes));
}

export const isDiskFull = (error: unknown) => hasCode(error, ['ENOSPC', 'EDQUOT']);

/** Whether another program, such as a virus scanner or a backup, keeps a file from being read or written. */
export const isHeld = (error: unknown) => hasCode(error, ['EPERM', 'EBUSY', 'EACCES']);
