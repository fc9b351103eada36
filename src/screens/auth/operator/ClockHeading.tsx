import dayjs from 'dayjs';
import { useSyncExternalStore } from 'react';
import { useTranslation } from 'react-i18next';
import { createTicker } from '@/components/createTicker';
import { AuthHeading } from '../shell/AuthShell';
import styles from './operatorLogin.module.css';

/** Every second: people wait for the minute to turn before they clock out. Only a new minute is drawn. */
const everySecond = createTicker(1000);

export function ClockHeading() {
  const { t } = useTranslation();
  const now = dayjs(useSyncExternalStore(everySecond, () => dayjs().startOf('minute').valueOf()));
  return (
    <AuthHeading title={t('attendance.title')} aside={<time className={styles.time}>{now.format('h:mm A')}</time>}>
      {now.format('ddd, D MMM YYYY')} · {t('attendance.description')}
    </AuthHeading>
  );
}
