import { createListeners } from '../listeners';
import { showNotice } from '../notices';
import { currencyPrecision, type MoneySettings, moneySettingsFor } from './currencies';
import { currencySymbolIn, formatMoneyIn, toUnitStringIn } from './texts';

let settings = moneySettingsFor('USD', 'en');
const listeners = createListeners();

/** The same object until the currency or the locale changes. */
export function getMoneySettings(): MoneySettings {
  return settings;
}

export function setMoneySettings(next: MoneySettings): void {
  const { currency, precision, locale } = settings;
  if (next.currency === currency && next.precision === precision && next.locale === locale) return;
  settings = next;
  listeners.tell();
}

/** Returns the function that stops listening. */
export const onMoneySettingsChange = listeners.add;

/** A bad amount must not take a screen down: the failure goes to a banner and `neutral` takes the result's place. */
export function withMoneyFallback<T>(neutral: T, calculate: () => T): T {
  try {
    return calculate();
  } catch (error) {
    showNotice({ title: `Money error: ${error instanceof Error ? error.message : error}`, alertType: 'error' });
    return neutral;
  }
}

/** The display text in the company's currency, or in the one given. */
export function formatMoney(amount: number, currency?: string): string {
  return withMoneyFallback('', () =>
    formatMoneyIn(currency ? { ...settings, currency, precision: currencyPrecision(currency) } : settings, amount),
  );
}

/**
 * The minor units that a display text shows, whatever its currency and locale; 0 for a text without digits.
 * @public
 */
export function parseMoneyCents(text: string): number {
  return withMoneyFallback(0, () => Number.parseInt(text.replace(/[^\d-]/g, ''), 10) || 0);
}

export function toUnitString(amount: number): string {
  return withMoneyFallback('', () => toUnitStringIn(settings, amount));
}

export function getMoneyPrecision(): number {
  return settings.precision;
}

export function getCurrencySymbol(): string {
  return withMoneyFallback('', () => currencySymbolIn(settings));
}
