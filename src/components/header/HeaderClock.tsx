/*
 * Shows the time of day in the header, read anew through `useEverySecond`.
 */
import dayjs from 'dayjs';
import { useTranslation } from 'react-i18next';
import { Amount } from '../amounts';
import { useEverySecond } from '../useEverySecond';
import styles from './AppHeader.module.css';

export function HeaderClock() {
  // The form of the time follows the language.
  useTranslation();
  // `LT` is the locale's short time without seconds, such as 8:05 PM.
  const time = useEverySecond(() => dayjs().format('LT'));
  return (
    <time className={styles.clock}>
      <Amount>{time}</Amount>
    </time>
  );
}
