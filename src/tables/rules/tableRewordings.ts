/*
 * Turns a table wording into replacement texts, one for each override in each translation
 * language. For every language the wording first becomes a set of marker forms, which then fill
 * that language's templates. A wording that gives no forms still yields the full list, with null
 * as each text.
 */
import type { TableWording } from '@/core/store';
import type { Language, Rewording } from '@/resources/texts';
import { TRANSLATION_LANGUAGES } from '@/resources/texts/languages';
import { literalText } from '@/resources/texts/literalText';
import { TABLE_WORDING_PRESETS } from './wordingPresets';
import { TABLE_WORDING_OVERRIDES } from './wordingTemplates';

/** The word for each marker of a template. */
type WordForms = Record<string, string>;

function wordFormsOf({ table }: TableWording, language: Language): WordForms | undefined {
  if (!table) return undefined;
  if (typeof table !== 'string') {
    // A custom word is the same in every language and keeps its own case, even for '[t]', while
    // presets are lowercased there.
    const one = literalText(table.custom.one);
    return { '[T]': one, '[t]': one, '[ts]': literalText(table.custom.other) };
  }
  const preset = TABLE_WORDING_PRESETS.get(table);
  if (!preset) return undefined;
  const word = preset[language];
  // Only English has its own plural: for 'bay', '[ts]' becomes 'bays' in English but 'petak' in
  // ms.
  const plural = language === 'en' ? preset.enPlural : word;
  return { '[T]': word, '[t]': word.toLowerCase(), '[ts]': plural.toLowerCase() };
}

function fillTemplate(template: string, forms: WordForms): string {
  return template.replace(/\[(T|ts?)\]/g, (marker) => forms[marker] ?? marker);
}

/** Every text that names the table, in every language, as it reads under this wording. */
export function tableRewordings(wording: TableWording): Rewording[] {
  return TRANSLATION_LANGUAGES.flatMap(({ code: language }) => {
    const forms = wordFormsOf(wording, language);
    return TABLE_WORDING_OVERRIDES.map(({ key, [language]: template }) => ({
      language,
      key,
      text: forms && template ? fillTemplate(template, forms) : null,
    }));
  });
}
