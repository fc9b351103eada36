/*
 * Pins down the country lookups, the conversion of onboarding answers into a stored record, and
 * the order in which the registration form is judged. The country cases run against the real
 * table, so a changed row there can break several of them at once.
 */
import { expect, test } from 'vitest';
import { toggled } from '@/core/lists';
import { countryCodeToFlagEmoji, detectDefaultCountry, findCountry, searchCountries } from './countries';
import { COUNTRIES } from './countryTable';
import { startingAnswers, toOnboardingInfo } from './onboardingAnswers';
import { flawOf } from './registration';

test('the table holds each country once, by name, and finds it by its exact code', () => {
  const names = COUNTRIES.map(({ name }) => name);
  expect(new Set(COUNTRIES.map(({ code }) => code)).size).toBe(197);
  // `toSorted` copies, so the names are compared with their sorted form and not with themselves.
  expect(names).toEqual(names.toSorted((a, b) => a.localeCompare(b, 'en')));
  expect(COUNTRIES.filter(({ dial, currency }) => !/^\+\d{1,4} [A-Z]{3}$/.test(`${dial} ${currency}`))).toEqual([]);
  // The lookup is case-sensitive, and "XK" stands for a code that the table lacks.
  expect(['MY', 'my', 'XK', 'JM'].map((code) => findCountry(code)?.dial)).toEqual([
    '+60',
    undefined,
    undefined,
    '+1876',
  ]);
  expect(countryCodeToFlagEmoji('my')).toBe('\u{1F1F2}\u{1F1FE}');
});

// Dial codes match anywhere in their digits, so "60" finds +60, +960 and +260.
test.each([
  ['myr', 'MY'],
  ['+60', 'MY MV ZM'],
  ['60', 'MY MV ZM'],
  [' United ', 'AE GB US'],
  ['my', 'MY MM'],
])('the search for "%s" lists %s', (query, codes) => {
  expect(searchCountries(query).map(({ code }) => code)).toEqual(codes.split(' '));
});

test('the first country is that of the locale, or else Malaysia', () => {
  // "de" has no region and "419" is not two letters, so both fall back, as does the unlisted "XK".
  const locales = ['en-US', 'zh-Hant_tw', 'de', 'es-419', 'sq-XK'];
  expect(locales.map((locale) => detectDefaultCountry(locale))).toEqual(['US', 'TW', 'MY', 'MY', 'MY']);
});

test('answers are stored trimmed, and a dial code only with a number', () => {
  const stored = (changes: object) =>
    toOnboardingInfo(
      { userId: 'u', storeName: 'Kopi' },
      { ...startingAnswers(' Kopi ', 'MY'), ...changes },
      new Date(),
    );
  expect(stored({ phoneNumber: '  ', referralCode: ' ' })).toMatchObject({
    businessName: 'Kopi',
    businessPhone: '',
    countryCurrency: 'MYR',
    referralCode: '',
  });
  // For an unlisted country the dial code falls back to Malaysia's, but the currency becomes the
  // code itself.
  expect(stored({ phoneNumber: ' 012 3 ', phoneCountry: 'XK', countryCode: 'XK' })).toMatchObject({
    businessPhone: '+60 012 3',
    countryCurrency: 'XK',
  });
  // The first "payments" removes the ticked entry and the second appends it, hence its last place.
  expect(['gift', 'staff', 'payments', 'payments'].reduce(toggled, ['payments'])).toEqual([
    'gift',
    'staff',
    'payments',
  ]);
});

test.each([
  [' ', '', '', 'x', 'noName'],
  ['Kopi', ' ', '', 'x', 'noEmail'],
  ['Kopi', 'a@b', '', 'x', 'noPassword'],
  ['Kopi', 'a@b', 'secret', 'secret ', 'mismatch'],
  ['Kopi', 'a@b', ' ', ' ', undefined],
])('the form "%s", "%s", "%s", "%s" has the flaw %s', (name, email, password, confirmation, flaw) => {
  expect(flawOf({ name, email, password }, confirmation)).toBe(flaw);
});
