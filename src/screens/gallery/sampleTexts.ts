import { createContext, use } from 'react';
import { useTranslation } from 'react-i18next';
import type { TextKey } from '@/resources/texts';

export const LongTextsContext = createContext(false);

/** Real texts of the catalogue in the chosen language, said four times over while "long texts" is on. */
export function useSampleText(): (key: TextKey) => string {
  const { t } = useTranslation();
  const times = use(LongTextsContext) ? 4 : 1;
  return (key) => Array<string>(times).fill(t(key)).join(' ');
}
