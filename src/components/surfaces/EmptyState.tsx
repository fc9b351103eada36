import type { ReactElement, ReactNode } from 'react';
import { AppIcon, type IconName } from '@/resources/icons';
import styles from './surfaces.module.css';

interface EmptyStateProps {
  /** A name, or an animation or a `Spinner`. */
  icon: IconName | ReactElement;
  title: string;
  description?: ReactNode;
  /** The button that leads on. */
  action?: ReactNode;
}

/** A large icon over one sentence, in the middle of the room it is given, where there is nothing else to show. */
export function EmptyState({ icon, title, description, action }: EmptyStateProps) {
  return (
    <div className={styles.empty}>
      <div className={styles.emptyIcon}>
        {typeof icon === 'string' ? <AppIcon icon={icon} size={72} strokeWidth={1.25} /> : icon}
      </div>
      <p className={styles.title}>{title}</p>
      {description && <p className={styles.description}>{description}</p>}
      {action && <div className={styles.emptyAction}>{action}</div>}
    </div>
  );
}
