import { COUNTRIES, type Country } from './countryTable';

export const DEFAULT_COUNTRY_CODE = 'MY';

const REGIONAL_INDICATOR_OFFSET = 127397;

export const findCountry = (code: string): Country | undefined => COUNTRIES.find((country) => country.code === code);

export const countryOrDefault = (code: string) => (findCountry(code) ?? findCountry(DEFAULT_COUNTRY_CODE)) as Country;

export function countryCodeToFlagEmoji(code: string): string {
  return String.fromCodePoint(
    ...[...code.toUpperCase()].map((letter) => REGIONAL_INDICATOR_OFFSET + letter.charCodeAt(0)),
  );
}

/** The countries whose name, currency, code or dial code contains the text. */
export function searchCountries(text: string): Country[] {
  const query = text.trim().toLowerCase();
  const digits = query.replace('+', '');
  return COUNTRIES.filter(
    ({ name, currency, code, dial }) =>
      [name, currency, code].some((word) => word.toLowerCase().includes(query)) || dial.slice(1).includes(digits),
  );
}

/** The country that a locale such as "en-US" ends in, by default the machine's. */
export function detectDefaultCountry(locale = Intl.DateTimeFormat().resolvedOptions().locale): string {
  return countryOrDefault(/[-_]([a-z]{2})$/i.exec(locale)?.[1]?.toUpperCase() ?? '').code;
}
