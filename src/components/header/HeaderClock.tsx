import dayjs from 'dayjs';
import { useSyncExternalStore } from 'react';
import { useTranslation } from 'react-i18next';
import { Amount } from '../amounts';
import { createTicker } from '../createTicker';
import styles from './AppHeader.module.css';

const everySecond = createTicker(1000);

export function HeaderClock() {
  // The form of the time follows the language.
  useTranslation();
  const time = useSyncExternalStore(everySecond, () => dayjs().format('LT'));
  return (
    <time className={styles.clock}>
      <Amount>{time}</Amount>
    </time>
  );
}
