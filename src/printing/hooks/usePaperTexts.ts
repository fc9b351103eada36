import { useTranslation } from 'react-i18next';
import { useAppSelector } from '@/core/store';

/** Receipts and reports may speak another language than the screen. Where they do not, `paperT` is `t`. */
export function usePaperTexts() {
  const { t, i18n } = useTranslation();
  const lng = useAppSelector(({ generalSetting }) => generalSetting.printingLanguage);
  const paper = useTranslation(undefined, { lng });
  return { t, paperT: lng === i18n.language ? t : paper.t };
}
