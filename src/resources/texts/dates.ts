import dayjs, { type ConfigType } from 'dayjs';
import { languageOf } from './languages';

/** What English and Malay write by the pattern on the left, and how Chinese writes the same. */
const IN_CHINESE = {
  'h:mm A': 'HH:mm',
  'D MMM, h:mm A': 'M月D日 HH:mm',
  'D MMM YYYY, h:mm A': 'YYYY年M月D日 HH:mm',
  'DD MMM YYYY, h:mm A': 'YYYY年M月D日 HH:mm',
  'DD MMM YY': 'YYYY年M月D日',
  'DD MMM YYYY': 'YYYY年M月D日',
  'MMM D, YYYY': 'YYYY年M月D日',
  'MMMM D, YYYY': 'YYYY年M月D日',
  'MMMM YYYY': 'YYYY年M月',
  'ddd, D MMM YYYY': 'YYYY年M月D日 ddd',
  'D MMM YYYY, ddd': 'YYYY年M月D日 ddd',
  // On paper, where each character counts.
  'DD/MM/YY hh:mmA': 'YYYY/MM/DD HH:mm',
  'YYYY/MM/DD hh:mma': 'YYYY/MM/DD HH:mm',
  'DD/MM/YYYY, HH:mm': 'YYYY/MM/DD HH:mm',
  'DD/MM/YYYY, HH:mm:ss': 'YYYY/MM/DD HH:mm:ss',
};

export type DatePattern = keyof typeof IN_CHINESE;

/** Writes a time as its reader's language does: the screen's, when none is given. */
export function dateText(time: ConfigType, pattern: DatePattern, language?: string): string {
  const locale = language === undefined ? dayjs.locale() : languageOf(language).dateLocale;
  const isChinese = locale.startsWith('zh');
  return dayjs(time)
    .locale(locale)
    .format(isChinese ? IN_CHINESE[pattern] : pattern);
}
