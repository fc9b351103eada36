import { send } from './connection';

/** Appends a line to "desktop.log". Never fails. */
export function logToDesktop(level: string, message: string): void {
  send('desktop:log', level, message);
}

export function safeStringify(value: unknown): string {
  try {
    return JSON.stringify(value) ?? String(value);
  } catch {
    try {
      return String(value);
    } catch {
      return Object.prototype.toString.call(value);
    }
  }
}

export function stackOf(value: unknown): string | undefined {
  const stack = typeof value === 'object' && value !== null && 'stack' in value ? value.stack : undefined;
  return typeof stack === 'string' && stack !== '' ? stack : undefined;
}

/** A value as the log shows it: its stack, else itself when it is text, else its JSON text. */
export function describeForLog(value: unknown): string {
  return stackOf(value) ?? (typeof value === 'string' ? value : safeStringify(value));
}

/** The crash report of the desktop: a line in the log. It has no event id to return. */
export function logSyncError(error: unknown, context?: unknown): string {
  logToDesktop('error', `sentry: ${describeForLog(error)}${context == null ? '' : ` ${safeStringify(context)}`}`);
  return '';
}
