/*
 * Words the time since a date and keeps it current through one ticker that all instances share.
 * The snapshot is the finished text, so a tick redraws only where the words have changed.
 */
import { useSyncExternalStore } from 'react';
import { useTranslation } from 'react-i18next';
import { MINUTE_MS } from '@/core/durations';
import type { Translate } from '@/resources/texts';
import { createTicker } from '../createTicker';
import styles from './TableButton.module.css';

const everyMinute = createTicker(MINUTE_MS);

function durationText(elapsedMs: number, t: Translate): string {
  // Negated, so that the NaN of an invalid date also ends here, like a start that lies in the
  // future.
  if (!(elapsedMs >= MINUTE_MS)) return t('time.justNow');
  const allMinutes = Math.floor(elapsedMs / MINUTE_MS);
  const [hours, minutes] = [Math.floor(allMinutes / 60), allMinutes % 60];
  // From a full day on only whole days are told: 1500 minutes are 25 hours and give "> 1" with the
  // word for days.
  if (hours >= 24) return `> ${Math.floor(hours / 24)}${t('time.days')}`;
  const hoursText = hours > 0 && `${hours}${t(hours === 1 ? 'time.hour' : 'time.hours')}`;
  // A part that is zero is left out: 125 minutes give 2 hours and 5 minutes, 120 give the hours
  // alone.
  return [hoursText, minutes > 0 && `${minutes}${t('time.minutes')}`].filter(Boolean).join(' ');
}

/** How long a bill has been open. */
export function HeldDuration({ startDatetime }: { startDatetime?: Date | null }) {
  const { t } = useTranslation();
  const text = useSyncExternalStore(everyMinute, () =>
    durationText(startDatetime ? Date.now() - startDatetime.getTime() : 0, t),
  );
  return <span className={styles.fact}>{text}</span>;
}
