import type { ParseKeys, TFunction } from 'i18next';
import { TRANSLATION_CN } from './cn';
import { TRANSLATION_EN } from './en';
import type { Language } from './languages';
import { TRANSLATION_MS } from './ms';
import { TRANSLATION_TW } from './tw';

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

/** Every text of the English catalogue, except the plural forms that only English needs. */
type Translation<Group> = {
  [Name in keyof Group as Exclude<Name, `${string}_plural`>]: Group[Name] extends string
    ? string
    : Translation<Group[Name]>;
};

/** The texts as they are shipped; what an outlet rewords at run time does not show here. */
export const TRANSLATIONS_BY_LANGUAGE: Record<Language, Translation<typeof TRANSLATION_EN>> = {
  en: TRANSLATION_EN,
  cn: TRANSLATION_CN,
  tw: TRANSLATION_TW,
  ms: TRANSLATION_MS,
};

export interface TextGroup {
  [name: string]: string | TextGroup;
}

/** The texts of a catalogue by their full keys. */
export function flattenTexts(group: TextGroup, prefix = ''): [key: string, text: string][] {
  return Object.entries(group).flatMap(([name, entry]) =>
    typeof entry === 'string' ? [[prefix + name, entry]] : flattenTexts(entry, `${prefix}${name}.`),
  );
}
