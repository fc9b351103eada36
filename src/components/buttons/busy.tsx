import type { MouseEvent, MouseEventHandler } from 'react';
import { Spinner } from '../indicators';
import styles from './buttons.module.css';

const refuse = (event: MouseEvent) => event.preventDefault();

/** A busy button is not `disabled`, which would drop the focus; it only refuses presses, also that of its form's Enter. */
export function pressUnlessBusy(busy: boolean | undefined, onClick?: MouseEventHandler<HTMLButtonElement>) {
  return busy ? { 'aria-busy': true, 'aria-disabled': true, onClick: refuse } : { onClick };
}

export function BusyMark() {
  return (
    <span aria-hidden className={styles.busyMark}>
      <Spinner size={22} color="inherit" />
    </span>
  );
}
