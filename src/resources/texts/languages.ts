/**
 * In the order in which every language picker lists them. The codes are our own and are stored as they are; the
 * dashboard's invoices have a code of their own.
 */
export const TRANSLATION_LANGUAGES = [
  { code: 'en', label: 'English', documentLanguage: 'en', dateLocale: 'en', invoiceCode: 'en' },
  { code: 'cn', label: '简体中文', documentLanguage: 'zh-Hans', dateLocale: 'zh-cn', invoiceCode: 'cn' },
  { code: 'tw', label: '繁體中文', documentLanguage: 'zh-Hant', dateLocale: 'zh-tw', invoiceCode: 'zh-TW' },
  { code: 'ms', label: 'Bahasa Melayu', documentLanguage: 'ms', dateLocale: 'ms', invoiceCode: 'ms' },
] as const;

export type Language = (typeof TRANSLATION_LANGUAGES)[number]['code'];

/** Whether a reader of it is served with the Chinese names of dishes, modifiers and reasons. */
export const isChinese = (code: string) => languageOf(code).documentLanguage.startsWith('zh');

/** The language that a stored code stands for: English when the code is unknown. */
export function languageOf(code: string): (typeof TRANSLATION_LANGUAGES)[number] {
  return TRANSLATION_LANGUAGES.find((language) => language.code === code) ?? TRANSLATION_LANGUAGES[0];
}
