import { i18n } from '@/resources/texts';
import { formatErrorMessage, isDiskFull } from './errors';

/** A failure as people read it. A full disk is named as such: the engine's own words would not help them. */
export const wordFailure = (error: unknown) =>
  isDiskFull(error) ? i18n.t('failure.diskFull') : formatErrorMessage(error);

/** What to tell of a run with these failures, each worded as above: the full disk behind them, else `otherwise`. */
export function causeAmong(failures: string, otherwise: string): string {
  const diskFull = i18n.t('failure.diskFull');
  return failures.includes(diskFull) ? diskFull : otherwise;
}
