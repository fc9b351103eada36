import { minorUnits, toFiniteNumber } from './arithmetic';
import { currencyPrecision, knownCurrency, type MoneySettings, tidyCurrency } from './currencies';

// Making a format costs far more than using it, and every amount on every screen comes through here.
const formats = new Map<string, Intl.NumberFormat>();

function cachedFormat(key: string, locale: string, options: () => Intl.NumberFormatOptions): Intl.NumberFormat {
  let format = formats.get(key);
  if (!format) {
    format = new Intl.NumberFormat(locale, options());
    formats.set(key, format);
  }
  return format;
}

const fractionDigits = (digits: number) => ({ minimumFractionDigits: digits, maximumFractionDigits: digits });

/** An amount without its sign beats none, and `Intl` throws at a currency that is not three letters. */
function signOf(currency: string): Intl.NumberFormatOptions {
  const code = tidyCurrency(currency);
  return /^[A-Z]{3}$/.test(code) ? { style: 'currency', currency: code } : {};
}

/** The display text, always with all minor digits, so that `parseMoneyCents` reads the same amount back. */
export function formatMoneyIn({ currency, precision, locale }: MoneySettings, amount: number): string {
  const options = () => ({ ...signOf(currency), ...fractionDigits(precision) });
  const format = cachedFormat(`display ${locale} ${currency} ${precision}`, locale, options);
  return format.format(minorUnits(Math.round(amount)) / 10 ** precision);
}

/** A plain decimal without symbol or grouping: "1234.50". */
export function toUnitStringIn({ precision }: Pick<MoneySettings, 'precision'>, amount: number): string {
  return (minorUnits(amount) / 10 ** precision).toFixed(precision);
}

/** The currency's sign as the display text shows it. */
export function currencySymbolIn(settings: MoneySettings): string {
  return formatMoneyIn(settings, 0).replace(/[\d.,\s]/g, '');
}

/** The sign used at home: "RM", where the display text says "MYR". */
function localSymbol(text: string): string {
  const currency = knownCurrency(text);
  if (!currency) return '';
  const options = { style: 'currency', currency, currencyDisplay: 'narrowSymbol' } as const;
  const parts = cachedFormat(`symbol ${currency}`, 'en-US', () => options).formatToParts(0);
  return parts.find(({ type }) => type === 'currency')?.value ?? '';
}

function signedText(amount: unknown, currency: string, symbol: string): string {
  const whole = Math.round(toFiniteNumber(amount));
  const precision = currencyPrecision(currency);
  const format = cachedFormat(`amount ${currency}`, 'en-US', () => fractionDigits(precision));
  const digits = format.format(Math.abs(whole) / 10 ** precision);
  return `${whole < 0 ? '-' : ''}${symbol}${digits}`;
}

/** The amount alone, in any currency: "-1,234.50". A missing amount is 0. */
export function formatMoneyAmount(amount: number | null | undefined, currency: string): string {
  return signedText(amount, currency, '');
}

/** The amount behind the currency's own symbol, in any currency: "-RM1,234.50". A missing amount is 0. */
export function formatMoneyWithSymbol(amount: number | null | undefined, currency: string): string {
  return signedText(amount, currency, localSymbol(currency));
}
