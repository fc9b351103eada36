/*
 * Draws a labelled text area that hands its owner the text instead of the change event; the owner
 * keeps the value.
 */
import { type ComponentProps, useId } from 'react';
import { classNames } from '../classNames';
import styles from './fields.module.css';

/**
 * `id` and `onChange` are barred because the remaining props are spread last and would replace the
 * ones set here, breaking the label or `onChangeText`.
 */
interface TextAreaProps extends Omit<ComponentProps<'textarea'>, 'id' | 'value' | 'onChange'> {
  label: string;
  value: string;
  onChangeText: (text: string) => void;
}

/** For notes and remarks. It grows with its text. */
export function TextArea({ label, onChangeText, className, ...area }: TextAreaProps) {
  const id = useId();
  return (
    <div className={classNames(styles.field, className)}>
      <label htmlFor={id} className={styles.label}>
        {label}
      </label>
      <textarea
        id={id}
        spellCheck={false}
        className={styles.area}
        onChange={(event) => onChangeText(event.target.value)}
        {...area}
      />
    </div>
  );
}
