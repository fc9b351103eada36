import { useEffect, useRef, useState, useSyncExternalStore } from 'react';
import { useTranslation } from 'react-i18next';
import { type AlertType, onNotice, onNoticeWithdrawn } from '@/core/notices';
import { AppIcon, type IconName } from '@/resources/icons';
import { Button } from '../buttons';
import { classNames } from '../classNames';
import { Dialog } from '../dialogs';
import { swallowSecondTap } from '../gestures';
import { Overlay } from '../overlay';
import { type Banner, createBannerQueue } from './bannerQueue';
import styles from './NotifierHost.module.css';

const MOST_AT_ONCE = 3;
const LEAVING_MS = 150;
const HALF_A_LINE = 8;

const KINDS: Record<AlertType, { icon: IconName; duration: number }> = {
  success: { icon: 'CircleCheck', duration: 3000 },
  info: { icon: 'Info', duration: 3000 },
  warn: { icon: 'TriangleAlert', duration: 4000 },
  error: { icon: 'CircleAlert', duration: 5000 },
};

// Listening starts when this file loads, so that what start-up has to say waits for the host.
const queue = createBannerQueue();
onNotice(queue.add);
onNoticeWithdrawn(queue.withdraw);

const durationOf = ({ alertType, duration = KINDS[alertType].duration }: Banner) => duration;

/** What is said for a moment is about that moment. What stays for long can give way, and comes back. */
function shownOf(banners: readonly Banner[]): Banner[] {
  const shown = banners.toSorted((a, b) => durationOf(a) - durationOf(b)).slice(0, MOST_AT_ONCE);
  return banners.filter((banner) => shown.includes(banner));
}

function BannerCard({ banner }: { banner: Banner }) {
  const { id, repeats, alertType } = banner;
  const duration = durationOf(banner);
  // Remembering at which repeat it began to leave brings the banner back when its notice comes once more.
  const [leftAt, setLeftAt] = useState<number>();
  const isLeaving = leftAt === repeats;
  const texts = useRef<HTMLSpanElement>(null);
  const [isWhole, setWhole] = useState(false);

  useEffect(() => {
    const timer = isLeaving
      ? setTimeout(() => queue.dismiss(id), LEAVING_MS)
      : setTimeout(() => setLeftAt(repeats), duration);
    return () => clearTimeout(timer);
  }, [id, repeats, duration, isLeaving, isWhole]);

  function press() {
    swallowSecondTap();
    const { scrollHeight = 0, clientHeight = 0 } = texts.current ?? {};
    if (!isWhole && scrollHeight > clientHeight + HALF_A_LINE) setWhole(true);
    else setLeftAt(repeats);
  }

  return (
    <div
      role={alertType === 'error' ? 'alert' : 'status'}
      className={classNames(styles.place, isLeaving && styles.leaving, isWhole && styles.whole)}
      style={{ transitionDuration: `${LEAVING_MS}ms` }}
    >
      <button type="button" className={classNames(styles.banner, styles[alertType])} onClick={press}>
        <span className={styles.badge}>
          <AppIcon key={repeats} icon={KINDS[alertType].icon} size={24} />
        </span>
        <span ref={texts} className={styles.texts}>
          <span className={styles.title}>{banner.title}</span>
          {banner.description && <span className={styles.description}>{banner.description}</span>}
        </span>
      </button>
    </div>
  );
}

/** A tap beside it, meant for what lay there before, must not close it unread. */
function NoticeDialog({ banner: { id, title, description } }: { banner: Banner }) {
  const { t } = useTranslation();
  const close = () => queue.dismiss(id);
  const answer = <Button onClick={close}>{t('actions.ok')}</Button>;
  return (
    <Dialog
      isOpen
      onClose={close}
      ignoresBackdrop
      size="small"
      title={title}
      description={description}
      actions={answer}
    />
  );
}

/**
 * Draws what `showNotice` says, above every dialog. A tap shows the rest of a long text, or dismisses the banner; further
 * ones wait for a free place.
 */
export function NotifierHost({ isKitchen }: { isKitchen?: boolean }) {
  const told = useSyncExternalStore(queue.subscribe, queue.banners);
  const notices = told.filter(({ isForKitchens }) => isForKitchens || !isKitchen);
  useEffect(() => {
    for (const { id } of told.filter((notice) => !notices.includes(notice))) queue.dismiss(id);
  });

  const banners = notices.filter(({ stopsTaps }) => !stopsTaps);
  const dialogs = notices.filter(({ stopsTaps }) => stopsTaps);
  return (
    <>
      <Overlay>
        <div className={styles.row}>
          {shownOf(banners).map((banner) => (
            <BannerCard key={banner.id} banner={banner} />
          ))}
        </div>
      </Overlay>
      {dialogs.map((banner) => (
        <NoticeDialog key={banner.id} banner={banner} />
      ))}
    </>
  );
}
