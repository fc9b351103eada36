import { data } from 'currency-codes';

export interface MoneySettings {
  /** ISO 4217 code. */
  readonly currency: string;
  /** Number of minor digits. */
  readonly precision: number;
  readonly locale: 'en-US' | 'zh-CN';
}

const ISO_4217 = new Map(data.map((entry) => [entry.code, entry]));

/** The code that people meant: they type it with blanks and in any case. */
export const tidyCurrency = (currency: string) => currency.trim().toUpperCase();

const isoEntry = (currency: string) => ISO_4217.get(tidyCurrency(currency));

/** The ISO 4217 code in a text that people typed. */
export function knownCurrency(text: string | null | undefined): string | undefined {
  return isoEntry(text ?? '')?.code;
}

/** Rupiah are counted whole, although ISO 4217 gives them two minor digits. */
export function currencyPrecision(currency: string): number {
  const entry = isoEntry(currency);
  return entry?.code === 'IDR' ? 0 : (entry?.digits ?? 2);
}

/** The ISO 4217 numeric code; 0 for an unknown currency. */
export function currencyNumber(currency: string): number {
  return Number(isoEntry(currency)?.number ?? 0);
}

/** The settings for a company's currency and an interface language. */
export function moneySettingsFor(companyCurrency: string | null | undefined, language: string): MoneySettings {
  const currency = tidyCurrency(companyCurrency || 'SGD');
  return { currency, precision: currencyPrecision(currency), locale: language === 'cn' ? 'zh-CN' : 'en-US' };
}

/** For the labels of the membership settings, which write any other currency as its code. */
export const CURRENCY_SYMBOLS: Readonly<Record<string, string>> = { MYR: 'RM', USD: '$', SGD: 'S$' };
