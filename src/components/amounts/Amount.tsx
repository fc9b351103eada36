import { classNames } from '../classNames';
import styles from './amounts.module.css';

interface AmountProps {
  /** Already formatted: money, a count, a running time. */
  children: string | number;
  className?: string;
}

/** A figure in the font around it, with digits of one width. Lexend has no tabular digits, so each gets a box. */
export function Amount({ children, className }: AmountProps) {
  const text = String(children);
  return (
    // Named as a whole, or a screen reader would spell the boxes out one by one.
    <span role="math" aria-label={text} className={classNames(styles.amount, className)}>
      {text.split(/(\d)/).map((piece, place) =>
        place % 2 === 0 ? (
          piece
        ) : (
          <span key={place} className={styles.digit}>
            {piece}
          </span>
        ),
      )}
    </span>
  );
}
