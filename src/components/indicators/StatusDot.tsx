/*
 * Draws a dot in the caller's colour; only its width is set inline.
 */
import styles from './indicators.module.css';

export function StatusDot({ color, size = 10 }: { color: string; size?: number }) {
  return <span className={styles.dot} style={{ width: size, background: color }} />;
}
