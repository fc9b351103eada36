/*
 * Turns an instant into the date and time texts of an invoice. English, and a language for which
 * the list yields no locale, is put together from the single parts that wallTimeInZone reads; the
 * other languages leave order and wording to their locale.
 */
import { TRANSLATION_LANGUAGES } from '@/resources/texts/languages';
import { normalizeInvoiceLanguage } from '../invoiceTexts';

/**
 * With h12 the hours run 12, 1 to 11, so midnight reads 12 and not 00.
 */
const TWO_DIGIT_TIME = { hour: '2-digit', minute: '2-digit', hourCycle: 'h12' } as const;

/** The calendar and clock of a zone at that instant, as English texts. Without a zone, the terminal's own. */
export function wallTimeInZone(instant: string, timeZone: string | undefined, month: 'short' | '2-digit' = '2-digit') {
  const format = new Intl.DateTimeFormat('en-US', {
    timeZone,
    year: 'numeric',
    month,
    day: '2-digit',
    ...TWO_DIGIT_TIME,
  });
  // An instant that Date cannot parse makes this throw a RangeError.
  const parts = format.formatToParts(new Date(instant));
  const part = (name: Intl.DateTimeFormatPartTypes) => parts.find(({ type }) => type === name)?.value ?? '';
  const time = `${part('hour')}:${part('minute')} ${part('dayPeriod')}`;
  return { year: part('year'), month: part('month'), day: part('day'), time };
}

export function formatInvoiceDateTime(
  instant: string,
  language: string,
  timeZone?: string,
): { date: string; time: string } {
  const code = normalizeInvoiceLanguage(language);
  const locale = TRANSLATION_LANGUAGES.find(({ invoiceCode }) => invoiceCode === code)?.documentLanguage;
  if (!locale || code === 'en') {
    const { year, month, day, time } = wallTimeInZone(instant, timeZone, 'short');
    // Day first, where en-US by itself would begin with the month.
    return { date: `${day} ${month} ${year}`, time };
  }
  const month = code === 'ms' ? 'short' : 'long';
  return {
    date: new Date(instant).toLocaleDateString(locale, { timeZone, year: 'numeric', month, day: '2-digit' }),
    time: new Date(instant).toLocaleTimeString(locale, { timeZone, ...TWO_DIGIT_TIME }),
  };
}
