export { type TextKey, TRANSLATIONS_BY_LANGUAGE, type Translate } from './catalogue';
export { type Language, languageOf, TRANSLATION_LANGUAGES } from './languages';
export { hasText, i18n, i18nRef } from './translator';
