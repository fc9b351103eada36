import dayjs from 'dayjs';
import { useTranslation } from 'react-i18next';
import { useEverySecond } from '@/components/useEverySecond';
import { dateText } from '@/resources/texts';
import { AuthHeading } from '../shell/AuthShell';
import styles from './operatorLogin.module.css';

export function ClockHeading() {
  const { t } = useTranslation();
  // Every second: people wait for the minute to turn before they clock out. Only a new minute is drawn.
  const now = useEverySecond(() => dayjs().startOf('minute').valueOf());
  return (
    <AuthHeading title={t('attendance.title')} aside={<time className={styles.time}>{dateText(now, 'h:mm A')}</time>}>
      {dateText(now, 'ddd, D MMM YYYY')} · {t('attendance.description')}
    </AuthHeading>
  );
}
