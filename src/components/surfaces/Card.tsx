import { type ReactNode, useId } from 'react';
import { classNames } from '../classNames';
import styles from './surfaces.module.css';

interface CardProps {
  title?: string;
  description?: string;
  /** Beside the title: a button, a `Switch`, a `Badge`. */
  action?: ReactNode;
  /** For what is hidden behind the title, which goes on looking like any other. */
  onTitleTap?: () => void;
  className?: string;
  children?: ReactNode;
}

/** One section of a page. Its children stand one below the other, evenly apart. */
export function Card({ title, description, action, onTitleTap, className, children }: CardProps) {
  const id = useId();
  return (
    <section aria-labelledby={title ? id : undefined} className={classNames(styles.card, className)}>
      {title && (
        <div className={styles.head}>
          <div className={styles.texts}>
            <h3 id={id} className={styles.title} onPointerUp={onTitleTap}>
              {title}
            </h3>
            {description && <p className={styles.description}>{description}</p>}
          </div>
          {action}
        </div>
      )}
      {children}
    </section>
  );
}
