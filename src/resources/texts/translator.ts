import dayjs from 'dayjs';
import malay from 'dayjs/locale/ms';
import 'dayjs/locale/zh-cn';
import 'dayjs/locale/zh-tw';
import advancedFormat from 'dayjs/plugin/advancedFormat';
import localizedFormat from 'dayjs/plugin/localizedFormat';
import { createInstance } from 'i18next';
import { initReactI18next } from 'react-i18next';
import { flattenTexts, type TextGroup, type TextKey, TRANSLATIONS_BY_LANGUAGE } from './catalogue';
import { type Language, languageOf } from './languages';
import { LITERAL_CHARACTERS } from './literalText';

dayjs.extend(localizedFormat);
// The Chinese day patterns hold "Do".
dayjs.extend(advancedFormat);

// Its own forms would write the same evening as 22.33 in one place and as 10:33 PM in the next.
dayjs.locale(
  { ...malay, formats: { ...malay.formats, LT: 'h:mm A', LTS: 'h:mm:ss A', LLL: 'D MMMM YYYY h:mm A' } },
  undefined,
  true,
);

export const i18n = createInstance();
/** @public */
export const i18nRef = { i18n };

// Registered before any component listens, so a screen redraws with its dates already in the new language.
i18n.on('languageChanged', (code) => {
  const { dateLocale, documentLanguage } = languageOf(code);
  dayjs.locale(dateLocale);
  // The browser picks Simplified or Traditional glyph forms by this attribute.
  if (typeof document !== 'undefined') document.documentElement.lang = documentLanguage;
});

/** A copy for the translator to own and write into. It knows a plural by the suffix `_other` only. */
function toResource(group: TextGroup): TextGroup {
  const resource: TextGroup = {};
  for (const [name, entry] of Object.entries(group)) {
    resource[name] = typeof entry === 'string' ? entry : toResource(entry);
    if (name.endsWith('_plural')) resource[name.replace(/_plural$/, '_other')] = entry;
  }
  return resource;
}

void i18n.use(initReactI18next).init({
  resources: Object.fromEntries(
    Object.entries(TRANSLATIONS_BY_LANGUAGE).map(([code, texts]) => [code, { translation: toResource(texts) }]),
  ),
  lng: 'en',
  fallbackLng: 'en',
  initAsync: false,
  nsSeparator: false,
  interpolation: { escapeValue: false, defaultVariables: LITERAL_CHARACTERS },
});

/** Whether a key that was put together from data has a text, in the current language or in English. */
export function hasText(key: string): key is TextKey {
  return i18n.exists(key, { returnObjects: false });
}

/** Renders every component that translates once more. */
export function redrawTexts(): void {
  void i18n.changeLanguage(i18n.language);
}

export interface Rewording {
  language: Language;
  key: TextKey;
  /** Null puts the shipped text back. */
  text: string | null;
}

const shippedTexts = new Map(flattenTexts(TRANSLATIONS_BY_LANGUAGE));

/** Replaces texts for every translator, fixed ones too. Screens redraw once, and only when a text has changed. */
export function rewordTexts(rewordings: readonly Rewording[]): void {
  let hasChanged = false;
  for (const { language, key, text } of rewordings) {
    const wanted = text ?? shippedTexts.get(`${language}.${key}`);
    if (wanted === undefined || wanted === i18n.getResource(language, 'translation', key)) continue;
    i18n.addResource(language, 'translation', key, wanted);
    hasChanged = true;
  }
  if (hasChanged) redrawTexts();
}
