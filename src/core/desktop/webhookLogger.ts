/*
 * Appends timestamped entries to a text file, one logger function for each level. The parts of a
 * call become one string straight away, and the writing then queues behind the entries before it.
 */
import dayjs from 'dayjs';
import { appFileSystem } from './appFileSystem';

function indentedJson(value: unknown): string {
  // Holds every object met so far, so one that is merely shared is also written out once and
  // marked after that.
  const seen = new WeakSet<object>();
  const markRepeats = (_key: string, member: unknown) => {
    if (typeof member !== 'object' || member === null) return member;
    if (seen.has(member)) return '[Circular Reference]';
    seen.add(member);
    return member;
  };
  try {
    // Still throws for a BigInt, for example, hence the fallback.
    return JSON.stringify(value, markRepeats, 2);
  } catch {
    return '[[Unserializable Value]]';
  }
}

function formatPart(part: unknown): string {
  if (typeof part === 'string') return `${part} `;
  if (typeof part === 'function') return `[function ${part.name}()] `;
  // An Error would come out of JSON as `{}`, so its message is taken.
  return part instanceof Error ? `${part.message} ` : `\n${indentedJson(part)}\n`;
}

export const webhookLogPath = () => `${appFileSystem.DocumentDirectoryPath}/webhookLog.txt`;

/**
 * Shared by all levels, which keeps the entries in the order of the calls.
 */
let lastAppend = Promise.resolve();

function loggerOf(level: string) {
  /** Resolves when the entry is written or given up. */
  return (...parts: unknown[]): Promise<void> => {
    const entry = `${dayjs().format('YYYY-MM-DD HH:mm:ss')} ${level} : ${parts.map(formatPart).join('')}\n`;
    // The catch sits inside the chain: a failed append is reported, and later entries still get
    // their turn.
    lastAppend = lastAppend
      .then(() => appFileSystem.appendFile(webhookLogPath(), entry))
      .catch((error) => console.error('The webhook log cannot be written', error));
    return lastAppend;
  };
}

export const webhookLogger = {
  debug: loggerOf('DEBUG'),
  info: loggerOf('INFO'),
  warn: loggerOf('WARN'),
  error: loggerOf('ERROR'),
};
