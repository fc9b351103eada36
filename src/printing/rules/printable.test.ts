import { expect, test } from 'vitest';
import { flattenTexts, TRANSLATIONS_BY_LANGUAGE } from '@/resources/texts/catalogue';
import { printable } from './printable';

// Thermal printers get GBK. A language that it cannot write would print as "?????".
test.each(Object.entries(TRANSLATIONS_BY_LANGUAGE))('thermal printers can write "%s"', (_language, translation) => {
  const letters = new Set(flattenTexts(translation).flatMap(([, text]) => text.match(/\p{L}/gu) ?? []));
  expect([...letters].filter((letter) => printable(letter) === '?')).toEqual([]);
});
