import { useTranslation } from 'react-i18next';
import { useAppSelector } from '@/core/store';

/** Receipts and reports may speak another language than the screen. */
export function usePaperLanguage() {
  const lng = useAppSelector(({ generalSetting }) => generalSetting.printingLanguage);
  return useTranslation(undefined, { lng });
}
