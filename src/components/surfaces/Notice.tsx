import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { AppIcon, type IconName } from '@/resources/icons';
import { IconButton } from '../buttons';
import { classNames } from '../classNames';
import { type Tone, toneClass } from '../tones';
import styles from './surfaces.module.css';

const ICONS: Record<Tone, IconName> = {
  neutral: 'Info',
  info: 'Info',
  success: 'CircleCheck',
  warn: 'TriangleAlert',
  error: 'TriangleAlert',
};

interface NoticeProps {
  tone?: Tone;
  icon?: IconName;
  /** At the end: a button such as "Retry". */
  action?: ReactNode;
  onDismiss?: () => void;
  className?: string;
  children: ReactNode;
}

/** A remark that stays in the page for as long as it holds. What passes is a banner: `showNotice`. */
export function Notice({ tone = 'info', icon = ICONS[tone], action, onDismiss, className, children }: NoticeProps) {
  const { t } = useTranslation();
  return (
    <div role={tone === 'error' ? 'alert' : 'status'} className={classNames(styles.notice, toneClass(tone), className)}>
      <AppIcon icon={icon} size={20} strokeWidth={2.25} />
      <div className={styles.texts}>{children}</div>
      {action}
      {onDismiss && (
        <IconButton icon="X" label={t('actions.close')} className={styles.dismiss} onClick={() => onDismiss()} />
      )}
    </div>
  );
}
