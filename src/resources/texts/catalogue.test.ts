/*
 * Holds every other language to the English catalogue: the same keys, the same shape of text, a
 * loaded calendar and no sentence left in English. Both sides are flattened to full keys first, so
 * a difference is reported by its key. The last test looks at the English files themselves.
 */
import dayjs from 'dayjs';
import { describe, expect, test } from 'vitest';
import { TRANSLATION_LANGUAGES } from '.';
import { flattenTexts, TRANSLATIONS_BY_LANGUAGE } from './catalogue';

/**
 * The other catalogues carry no `_plural` forms, so these would count as missing keys.
 */
const english = new Map(flattenTexts(TRANSLATIONS_BY_LANGUAGE.en).filter(([key]) => !key.endsWith('_plural')));

/** What callers rely on in a text, whatever its language. */
function shapeOf(text: string) {
  return {
    placeholders: text.match(/\{\{.*?\}\}/g)?.sort(),
    lines: text.split('\n').length,
    trailingBlanks: text.length - text.trimEnd().length,
    empty: text.trim() === '',
  };
}

const others = TRANSLATION_LANGUAGES.filter(({ code }) => code !== 'en');

describe.each(others)('$code', ({ code: language, dateLocale }) => {
  const texts = new Map(flattenTexts(TRANSLATIONS_BY_LANGUAGE[language]));

  test('has the keys that English has, and no others', () => {
    expect([...texts.keys()].sort()).toEqual([...english.keys()].sort());
  });

  test('keeps the placeholders, line breaks and trailing blanks of the English text', () => {
    // A missing text is compared as an empty one, and the soft check goes on to list every key
    // that differs.
    for (const [key, text] of english) expect.soft(shapeOf(texts.get(key) ?? ''), key).toEqual(shapeOf(text));
  });

  test('has its calendar', () => {
    // Day.js keeps its current locale when asked for one that is not loaded, so the name would
    // differ.
    expect(dayjs().locale(dateLocale).locale()).toBe(dateLocale);
  });

  test('leaves no English sentence untranslated', () => {
    // Needs a whole lower-case word between two others: "Tap to pay" counts, "Sign in" does not.
    const isSentence = (text: string) => /[a-z] [a-z]+ [a-z]/.test(text);
    expect([...english].filter(([key, text]) => isSentence(text) && texts.get(key) === text)).toEqual([]);
  });
});

test('no group stands in two files, where one would hide the other', () => {
  const groups = Object.values(import.meta.glob<object>('./en/*.json', { eager: true, import: 'default' })).flatMap(
    Object.keys,
  );
  // A group found in two files is listed twice on the left but only once on the right.
  expect(groups.sort()).toEqual(Object.keys(TRANSLATIONS_BY_LANGUAGE.en).sort());
});
