import type { CountryCode } from 'libphonenumber-js/min';

/** Handed in, since it is loaded only when somebody first types a number. */
export type PhoneLibrary = typeof import('libphonenumber-js/min');

export interface PhoneEntry {
  country: CountryCode;
  /** As it stands in the field. */
  text: string;
}

export const EMPTY_PHONE: PhoneEntry = { country: 'MY', text: '' };

const CALLING_CODE = /^(1|7|2[07]|3[0-469]|4[013-9]|5[1-8]|6[0-6]|8[1246]|9[0-58]|\d{3})0*/;

/** What members' numbers are compared by. They are stored as typed, with a leading 0 and hyphens or without. */
export function dialled(phone: string): string {
  return phone.replace(/\D/g, '').replace(CALLING_CODE, '$1') || phone;
}

/** The number as all terminals store it: the calling code and what was typed, without blanks. Empty without digits. */
export function readPhone(library: PhoneLibrary, { country, text }: PhoneEntry): { phone: string; isValid: boolean } {
  if (library.parseDigits(text) === '') return { phone: '', isValid: false };
  const phone = `+${library.getCountryCallingCode(country)}${text.replace(/\s/g, '')}`;
  const parsed = library.parsePhoneNumberFromString(text, country);
  if (!parsed) return { phone, isValid: false };
  // Some type the calling code too, with a plus or without.
  const isWhole = dialled(phone) !== dialled(parsed.number);
  return { phone: isWhole ? parsed.number : phone, isValid: parsed.isValid() };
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
