import { type ReactNode, useId } from 'react';
import { classNames } from '../classNames';
import styles from './surfaces.module.css';

interface CardProps {
  title?: string;
  description?: string;
  /** Beside the title: a button, a `Switch`, a `Badge`. */
  action?: ReactNode;
  className?: string;
  children?: ReactNode;
}

/** One section of a page. Its children stand one below the other, evenly apart. */
export function Card({ title, description, action, className, children }: CardProps) {
  const id = useId();
  return (
    <section aria-labelledby={title ? id : undefined} className={classNames(styles.card, className)}>
      {title && (
        <div className={styles.head}>
          <div className={styles.texts}>
            <h3 id={id} className={styles.title}>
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
