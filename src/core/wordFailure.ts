import { i18n, type TextKey } from '@/resources/texts';
import { formatErrorMessage, isDiskFull } from './errors';

const isKeyRefused = (error: unknown) => /invalid api key/i.test(formatErrorMessage(error));

const isUnconfigured = (error: unknown) => /no back-end address is configured/i.test(formatErrorMessage(error));

/** What people can mend themselves. The engine's or the server's own words would not tell them how. */
const CAUSES: [isBehind: (error: unknown) => boolean, text: TextKey][] = [
  [isDiskFull, 'failure.diskFull'],
  [isUnconfigured, 'failure.noBackend'],
  [isKeyRefused, 'failure.keyRefused'],
];

/** A failure as people read it. */
export function wordFailure(error: unknown): string {
  const cause = CAUSES.find(([isBehind]) => isBehind(error));
  return cause ? i18n.t(cause[1]) : formatErrorMessage(error);
}

/** What to tell of a run with these failures, each worded as above: the cause behind them, else `otherwise`. */
export function causeAmong(failures: string, otherwise: string): string {
  return CAUSES.map(([, text]) => i18n.t(text)).find((text) => failures.includes(text)) ?? otherwise;
}
