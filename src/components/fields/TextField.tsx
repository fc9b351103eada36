import { type ComponentProps, type ReactNode, useId } from 'react';
import { AppIcon, type IconName } from '@/resources/icons';
import { classNames } from '../classNames';
import styles from './fields.module.css';

interface TextFieldProps extends Omit<ComponentProps<'input'>, 'id' | 'value' | 'onChange'> {
  label: string;
  value: string;
  onChangeText: (text: string) => void;
  icon?: IconName;
  /** At the end of the field: an `IconButton`, or a unit. */
  trailing?: ReactNode;
  /** What is wrong with the entry. */
  error?: string;
}

export function TextField({ label, onChangeText, icon, trailing, error, className, ...input }: TextFieldProps) {
  const id = useId();
  return (
    <div className={classNames(styles.field, className)}>
      <span id={`${id}-label`} className={styles.label}>
        {label}
      </span>
      {/* The whole box is the label, so that a touch anywhere on it focuses the input. */}
      <label htmlFor={id} className={styles.textBox}>
        {icon && <AppIcon icon={icon} size={20} strokeWidth={2} />}
        <input
          id={id}
          aria-labelledby={`${id}-label`}
          aria-invalid={Boolean(error)}
          aria-describedby={error ? `${id}-error` : undefined}
          autoComplete="off"
          spellCheck={false}
          className={styles.input}
          onChange={(event) => onChangeText(event.target.value)}
          {...input}
        />
        {trailing}
      </label>
      {error && (
        <p id={`${id}-error`} role="alert" className={styles.problem}>
          {error}
        </p>
      )}
    </div>
  );
}
