/*
 * Runs amounts in minor units through the money functions and compares the exact texts that come
 * out. `formatMoney`, `toUnitString` and `getCurrencySymbol` read the company settings, which are
 * module state, while `formatMoneyIn` takes its settings as an argument. The settings found at
 * load are therefore put back after each test.
 */
import { afterEach, expect, onTestFinished, test } from 'vitest';
import { type Notice, onNotice } from '../notices';
import {
  currencyNumber,
  formatMoney,
  formatMoneyAmount,
  formatMoneyIn,
  formatMoneyWithSymbol,
  getCurrencySymbol,
  getMoneySettings,
  moneySettingsFor,
  onMoneySettingsChange,
  parseMoneyCents,
  setMoneySettings,
  toUnitString,
} from '.';

const atStart = getMoneySettings();
afterEach(() => setMoneySettings(atStart));

// Only the language `cn` selects zh-CN; `tw` and `ms` end up with en-US. An unknown code such as
// QQQ is kept and gets two minor digits.
test.each([
  [null, 'en', { currency: 'SGD', precision: 2, locale: 'en-US' }],
  ['IDR', 'tw', { currency: 'IDR', precision: 0, locale: 'en-US' }],
  ['jpy ', 'cn', { currency: 'JPY', precision: 0, locale: 'zh-CN' }],
  ['KWD', 'ms', { currency: 'KWD', precision: 3, locale: 'en-US' }],
  ['idr', 'en', { currency: 'IDR', precision: 0, locale: 'en-US' }],
  ['QQQ', 'en', { currency: 'QQQ', precision: 2, locale: 'en-US' }],
])('settings for %s in %s', (currency, language, settings) => {
  expect(moneySettingsFor(currency, language)).toEqual(settings);
});

test('numeric currency codes', () => {
  expect(['MYR', 'aud', 'QQQ'].map(currencyNumber)).toEqual([458, 36, 0]);
});

// An exact half rounds towards positive infinity: 12.5 becomes 13, but -12.5 becomes -12. `RM` is
// not three letters, so its text has no currency sign.
test.each([
  [123450, undefined, '$1,234.50'],
  [12.5, undefined, '$0.13'],
  [-12.5, undefined, '-$0.12'],
  [-0.4, undefined, '$0.00'],
  [123456, 'IDR', 'IDR\u00a0123,456'],
  [1234, 'KWD', 'KWD\u00a01.234'],
  [1234, 'QQQ', 'QQQ\u00a012.34'],
  [123456, 'MYR ', 'MYR\u00a01,234.56'],
  [123456, 'idr', 'IDR\u00a0123,456'],
  [-123456, 'RM', '-1,234.56'],
])('formatMoney(%d, %s)', (amount, currency, text) => {
  expect(formatMoney(amount, currency)).toBe(text);
});

// Reading back drops everything but digits and hyphens, so it relies on each text showing all
// minor digits: 5 in KWD is shown as 0.005, read as 0005, and is 5 again.
test('every display text reads back as its amount', () => {
  const amounts = [0, 5, -5, 100, -123450, 99_999_999_999_999];
  for (const currency of ['MYR', 'IDR', 'JPY', 'KWD', 'CNY', 'XOF', 'HUF']) {
    for (const language of ['en', 'cn']) {
      const settings = moneySettingsFor(currency, language);
      expect(amounts.map((amount) => parseMoneyCents(formatMoneyIn(settings, amount)))).toEqual(amounts);
    }
  }
});

test('texts follow the company currency, and listeners hear of real changes only', () => {
  let changes = 0;
  onTestFinished(onMoneySettingsChange(() => changes++));
  expect([toUnitString(-5), toUnitString(123450), getCurrencySymbol()]).toEqual(['-0.05', '1234.50', '$']);

  setMoneySettings(moneySettingsFor('IDR', 'en'));
  // Both languages give en-US, so no field differs and the count stays at 1.
  setMoneySettings(moneySettingsFor('IDR', 'ms'));
  expect([toUnitString(1250), getCurrencySymbol(), changes]).toEqual(['1250', 'IDR', 1]);
});

test('a failure shows a banner and gives a neutral value', () => {
  const notices: Notice[] = [];
  onTestFinished(onNotice((notice) => notices.push(notice)));
  // `formatMoney` rounds fractions away, so it takes NaN to make it fail; `toUnitString` does not
  // round, and 1.5 is enough.
  expect([formatMoney(Number.NaN), toUnitString(1.5)]).toEqual(['', '']);
  expect(notices).toHaveLength(2);
  expect(notices[0]).toEqual({ title: 'Money error: You must provide an integer.', alertType: 'error' });
});

test.each([
  [-123450, 'MYR', '-RM1,234.50', '-1,234.50'],
  [1234567, 'IDR', 'Rp1,234,567', '1,234,567'],
  [1234567, ' idr', 'Rp1,234,567', '1,234,567'],
  [1234567, 'JPY', '¥1,234,567', '1,234,567'],
  [12.6, 'SGD', '$0.13', '0.13'],
  [undefined, 'USD', '$0.00', '0.00'],
  [100, 'QQQ', '1.00', '1.00'],
  [100, '', '1.00', '1.00'],
])('%s in %s with and without its own symbol', (amount, currency, withSymbol, alone) => {
  expect([formatMoneyWithSymbol(amount, currency), formatMoneyAmount(amount, currency)]).toEqual([withSymbol, alone]);
});
