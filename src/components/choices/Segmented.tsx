/*
 * Draws a row of segments on top of native radio inputs, one per option. The browser thus handles
 * arrow keys and focus, while the chosen `value` stays with the caller: a press only reports
 * through `onChange`, and the selection moves once the new value comes back.
 */
import { useId } from 'react';
import { AppIcon } from '@/resources/icons';
import { classNames } from '../classNames';
import type { Choice } from './choice';
import styles from './choices.module.css';

interface SegmentedProps<Value> {
  /** What a screen reader calls the group. */
  label: string;
  options: readonly Choice<Value>[];
  value: Value;
  onChange: (value: Value) => void;
  className?: string;
}

/** One of two to four views or modes, in segments of equal width. */
export function Segmented<Value extends string | number>(props: SegmentedProps<Value>) {
  const { label, options, value, onChange, className } = props;
  // Radios of one name exclude each other, so each instance needs its own, or two controls on a
  // page would act as one group.
  const name = useId();
  return (
    <div role="radiogroup" aria-label={label} className={classNames(styles.segments, className)}>
      {options.map((option) => (
        <label key={option.value} className={styles.segment}>
          <input
            type="radio"
            name={name}
            checked={option.value === value}
            disabled={option.disabled}
            className={styles.input}
            onChange={() => onChange(option.value)}
          />
          {option.icon && <AppIcon icon={option.icon} size={18} />}
          <span className={styles.line}>{option.label}</span>
        </label>
      ))}
    </div>
  );
}
