/*
 * Turns the translation languages into select options with upper-case labels.
 */
import { TRANSLATION_LANGUAGES } from '@/resources/texts';

export const LANGUAGE_OPTIONS = TRANSLATION_LANGUAGES.map(({ code, label }) => ({
  value: code,
  label: label.toUpperCase(),
}));
