import type { ParseKeys, TFunction } from 'i18next';
import { TRANSLATION_EN } from './en';

declare module 'i18next' {
  interface CustomTypeOptions {
    resources: { translation: typeof TRANSLATION_EN };
    nsSeparator: false;
  }
}

/** The key of any text, such as `'actions.cancel'`. */
export type TextKey = ParseKeys;

/** The `t` of `useTranslation`, or a fixed one from `i18n.getFixedT(language)`. */
export type Translate = TFunction;

export const TRANSLATIONS_BY_LANGUAGE = { en: TRANSLATION_EN };
