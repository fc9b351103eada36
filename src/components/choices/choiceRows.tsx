/*
 * Draws options as full rows, either single check boxes or a group of radios. Both kinds pass
 * through `ChoiceRow`, which wraps a native input in its label, so a press on the text counts as
 * well. The state stays with the caller: rows only report what was chosen.
 */
import { type ComponentProps, type ReactNode, useId } from 'react';
import { AppIcon } from '@/resources/icons';
import { classNames } from '../classNames';
import styles from './choices.module.css';

interface RowContent {
  label: string;
  description?: string;
  /** At the end of the row: a price, a `Badge`. Nothing that is pressed. */
  trailing?: ReactNode;
  disabled?: boolean;
}

type ChoiceRowProps = RowContent & Pick<ComponentProps<'input'>, 'type' | 'name' | 'checked' | 'onChange'>;

/**
 * `input` carries whatever is not drawn as text, `disabled` included, straight to the native
 * element. The span after it is the visible mark: a tick is rendered for a checked box, while a
 * radio's look is left to its style.
 */
function ChoiceRow({ label, description, trailing, ...input }: ChoiceRowProps) {
  const isRadio = input.type === 'radio';
  return (
    <label className={styles.row}>
      <input className={styles.input} {...input} />
      <span className={isRadio ? styles.radio : styles.check}>
        {!isRadio && input.checked && <AppIcon icon="Check" strokeWidth={3.5} />}
      </span>
      <span className={styles.texts}>
        {label}
        {description && <span className={styles.description}>{description}</span>}
      </span>
      {trailing}
    </label>
  );
}

interface CheckRowProps extends RowContent {
  checked: boolean;
  onChange: (checked: boolean) => void;
}

/**
 * Reports the state that the press asks for, not the current one; the box keeps showing `checked`
 * until the caller changes it.
 */
export function CheckRow({ onChange, ...row }: CheckRowProps) {
  return <ChoiceRow {...row} type="checkbox" onChange={(event) => onChange(event.target.checked)} />;
}

interface RadioRowsProps<Value> {
  /** What a screen reader calls the group. */
  label: string;
  options: readonly (RowContent & { value: Value })[];
  /**
   * While undefined, no row is selected.
   */
  value: Value | undefined;
  /** The arrow keys choose too, so this is not the place to close a dialog. */
  onChange: (value: Value) => void;
  className?: string;
}

export function RadioRows<Value extends string | number>(props: RadioRowsProps<Value>) {
  const { label, options, value, onChange, className } = props;
  const name = useId();
  return (
    <div role="radiogroup" aria-label={label} className={classNames(styles.rows, className)}>
      {options.map(({ value: own, ...row }) => (
        <ChoiceRow key={own} {...row} type="radio" name={name} checked={own === value} onChange={() => onChange(own)} />
      ))}
    </div>
  );
}
