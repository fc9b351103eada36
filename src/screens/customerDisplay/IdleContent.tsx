/*
 * Fills the display's stage while no payment is shown. Picture or video settings lead to the
 * media, and missing settings or a failed load lead to the clock. The media is keyed by type and
 * address, so a new setting mounts it afresh and an earlier failure is forgotten.
 */
import { memo, useState } from 'react';
import { useEverySecond } from '@/components/useEverySecond';
import { toPageUrl, VideoView } from '@/core/desktop';
import { useAppSelector } from '@/core/store';
import styles from './customerDisplay.module.css';

const DATE = new Intl.DateTimeFormat(undefined, { weekday: 'short', day: 'numeric', month: 'short', year: 'numeric' });
const TIME = new Intl.DateTimeFormat(undefined, { hour: '2-digit', minute: '2-digit' });
const FILLING = { position: 'absolute', inset: 0 } as const;

function CustomerDisplayClock() {
  // `format` can be passed on without its object, because Intl gives it out already bound to its
  // formatter.
  const date = useEverySecond(DATE.format);
  const time = useEverySecond(TIME.format);
  return (
    <time className={styles.clock}>
      {date}
      <span>{time}</span>
    </time>
  );
}

function Media({ uri, type }: { uri: string; type: 'image' | 'video' }) {
  const [hasFailed, setFailed] = useState(false);

  // The default stands in for pictures, whose error event carries no message, and for videos that
  // report none.
  function fail(cause = 'not a picture') {
    console.error('External display media failed to load', uri, cause);
    setFailed(true);
  }

  if (hasFailed) return <CustomerDisplayClock />;
  if (type === 'image') return <img src={toPageUrl(uri)} alt="" className={styles.picture} onError={() => fail()} />;
  return (
    <VideoView
      source={uri}
      style={FILLING}
      resizeMode="contain"
      muted
      repeat
      onError={({ currentTarget }) => fail(currentTarget.error?.message)}
    />
  );
}

/** The picture or video of the display settings, or else the clock. */
export const IdleContent = memo(function IdleContent() {
  // Trimmed, so that a setting of nothing but spaces counts as no media.
  const uri = useAppSelector((state) => state.displaySettings.externalDisplayMediaUri.trim());
  const type = useAppSelector((state) => state.displaySettings.externalDisplayMediaType);
  return uri && type ? <Media key={`${type} ${uri}`} uri={uri} type={type} /> : <CustomerDisplayClock />;
});
