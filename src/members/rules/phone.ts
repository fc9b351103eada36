import type { CountryCode } from 'libphonenumber-js/min';

/** Handed in, since it is loaded only when somebody first types a number. */
export type PhoneLibrary = typeof import('libphonenumber-js/min');

export interface PhoneEntry {
  country: CountryCode;
  /** As it stands in the field. */
  text: string;
}

export const EMPTY_PHONE: PhoneEntry = { country: 'MY', text: '' };

/** Members are found by this exact text: the calling code and the digits, without a leading 0. Empty without digits. */
export function readPhone(library: PhoneLibrary, { country, text }: PhoneEntry): { phone: string; isValid: boolean } {
  const parsed = library.parsePhoneNumberFromString(text, country);
  if (parsed) return { phone: parsed.number, isValid: parsed.isValid() };
  const digits = library.parseDigits(text);
  return { phone: digits && `+${library.getCountryCallingCode(country)}${digits}`, isValid: false };
}

/** Digits are grouped only while they are added at the end: elsewhere the caret would jump. */
export function editPhoneText(library: PhoneLibrary, { country, text }: PhoneEntry, edited: string): string {
  return edited.startsWith(text) ? new library.AsYouType(country).input(edited) : edited;
}

export function countryOptions(library: PhoneLibrary, locale: string) {
  const names = new Intl.DisplayNames([locale], { type: 'region' });
  return library
    .getCountries()
    .map((value) => ({ value, label: `${names.of(value)} +${library.getCountryCallingCode(value)}` }))
    .sort((a, b) => a.label.localeCompare(b.label, locale));
}
