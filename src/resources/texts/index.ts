export type { TextKey, Translate } from './catalogue';
export { type DatePattern, dateText } from './dates';
export { isChinese, type Language, languageOf, TRANSLATION_LANGUAGES } from './languages';
export { printedStatusWord } from './printedStatusWord';
export { hasText, i18n, type Rewording, redrawTexts, rewordTexts } from './translator';
