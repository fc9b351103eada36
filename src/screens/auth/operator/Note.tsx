/*
 * Draws a boxed row of icon and title, with any children, such as a retry button, below it.
 * `isTrouble` only sets the box's `data-trouble` attribute for styling.
 */
import type { ReactNode } from 'react';
import { InfoRow } from '@/components/rows';
import { AppIcon, type IconName } from '@/resources/icons';
import styles from './operatorLogin.module.css';

interface NoteProps {
  icon: IconName;
  title: string;
  isTrouble?: boolean;
  /** What can be done about it. */
  children?: ReactNode;
}

export function Note({ icon, title, isTrouble = false, children }: NoteProps) {
  return (
    <div className={styles.note} data-trouble={isTrouble}>
      <InfoRow title={title} faIcon={<AppIcon icon={icon} size={20} strokeWidth={2} />} />
      {children}
    </div>
  );
}
