/*
 * Draws one mark per step, reached up to the current one: step 1 of 4 marks places 0 and 1 as
 * reached and place 1 as current.
 */
import styles from './controls.module.css';

/** `step` counts from 0. */
export function StepProgressBar({ step, total }: { step: number; total: number }) {
  return (
    <div aria-hidden className={styles.progress}>
      {Array.from({ length: total }, (_, place) => place).map((place) => (
        <span key={place} data-reached={place <= step} data-current={place === step} />
      ))}
    </div>
  );
}
