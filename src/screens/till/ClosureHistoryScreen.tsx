/*
 * Lists the closed sessions of the till as buttons that open their reports. Each shows its opening
 * date, a description of the shift, its code and a badge for the cash variance. Sessions appear in
 * the order in which `useTill` supplies them, and a notice takes the place of an empty list.
 */
import { useNavigation } from '@react-navigation/core';
import { Badge } from '@/components/indicators';
import { Notice } from '@/components/surfaces';
import { AppIcon } from '@/resources/icons';
import { dateText } from '@/resources/texts';
import { useTill } from '@/till/hooks/useTill';
import { useTillFormat } from '@/till/hooks/useTillFormat';
import { describeShift, describeVariance } from '@/till/rules/tillFormat';
import { classifyVariance } from '@/till/rules/tillSummary';
import { TillScreenFrame, VARIANCE_TONES } from './parts';
import styles from './till.module.css';

export function ClosureHistoryScreen() {
  const navigation = useNavigation();
  const format = useTillFormat();
  // `format` is also kept whole, because the functions that describe shift and variance take it as
  // an argument.
  const { t } = format;
  const { context, closedSessions } = useTill();
  // Badge colour and badge text use this same tolerance, so they can't disagree. A session without
  // a variance counts as zero in both.
  const { tolerance } = context.settings;
  return (
    <TillScreenFrame title={t('till.closureHistory')} subtitle={t('till.menuHistoryHelp')}>
      {closedSessions.length === 0 && <Notice>{t('till.noClosures')}</Notice>}
      {closedSessions.map((session) => (
        <button
          key={session.id}
          type="button"
          className={styles.closure}
          onClick={() => navigation.navigate('TillReportScreen', { sessionId: session.id })}
        >
          <span>
            <strong>{dateText(session.openedAt, 'D MMM YYYY, ddd')}</strong>
            <span className={styles.muted}>{describeShift(session, format)}</span>
            <span className={styles.muted}>{session.sessionCode}</span>
          </span>
          <Badge tone={VARIANCE_TONES[classifyVariance(session.variance ?? 0, tolerance)]}>
            {describeVariance(session.variance ?? 0, tolerance, format)}
          </Badge>
          <AppIcon icon="ChevronRight" size={18} />
        </button>
      ))}
    </TillScreenFrame>
  );
}
