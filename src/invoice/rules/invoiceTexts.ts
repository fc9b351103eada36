// Not from the folder's index: `npm start` needs these words, and cannot load the screens' translator.
import { flattenTexts, TRANSLATIONS_BY_LANGUAGE } from '@/resources/texts/catalogue';
import { languageOf, TRANSLATION_LANGUAGES } from '@/resources/texts/languages';

export type InvoiceLanguage = (typeof TRANSLATION_LANGUAGES)[number]['invoiceCode'];
type InvoiceTexts = (typeof TRANSLATIONS_BY_LANGUAGE)['en']['invoicePaper'];
export type InvoiceTextKey = {
  [Group in keyof InvoiceTexts]: `${Group}.${keyof InvoiceTexts[Group] & string}`;
}[keyof InvoiceTexts];
export type InvoiceTranslate = (key: InvoiceTextKey) => string;

export const INVOICE_LANGUAGE_CODES = TRANSLATION_LANGUAGES.map(({ invoiceCode }) => invoiceCode);

/** The dashboard prints the same words, so an outlet's own wordings do not reach them. */
export const INVOICE_TRANSLATIONS = Object.fromEntries(
  TRANSLATION_LANGUAGES.map(({ code, invoiceCode }) => [
    invoiceCode,
    Object.fromEntries(flattenTexts(TRANSLATIONS_BY_LANGUAGE[code].invoicePaper)),
  ]),
) as Record<InvoiceLanguage, Record<InvoiceTextKey, string>>;

export function normalizeInvoiceLanguage(code: string | null | undefined): InvoiceLanguage {
  const listed = (wanted?: string | null) => INVOICE_LANGUAGE_CODES.find((language) => language === wanted);
  return listed(code) ?? listed(code?.split('-')[0]) ?? 'en';
}

export const toInvoiceLanguage = (appLanguage: string): InvoiceLanguage => languageOf(appLanguage).invoiceCode;

export function invoiceTextsFor(language: string): InvoiceTranslate {
  const texts = INVOICE_TRANSLATIONS[normalizeInvoiceLanguage(language)];
  return (key) => texts[key];
}

const isTextKey = (key: string): key is InvoiceTextKey => Object.hasOwn(INVOICE_TRANSLATIONS.en, key);

/** A status or a payment method in the invoice's language; one without a text keeps its own name. */
export function translateName(t: InvoiceTranslate, group: 'status' | 'report', name: string): string {
  const key = `${group}.${name.toLowerCase().replace(/\s/g, '')}`;
  return isTextKey(key) ? t(key) : name;
}
