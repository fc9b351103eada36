import { AppIcon, type IconName } from '@/resources/icons';
import { classNames } from '../classNames';
import { filledWith } from '../filledWith';
import type { Choice } from './choice';
import styles from './choices.module.css';

interface ChipProps {
  label: string;
  onPress: () => void;
  /** Left out for a chip that only acts, such as a link to another bill. */
  selected?: boolean;
  icon?: IconName;
  /** The fill while selected, in place of the accent. */
  color?: string;
  disabled?: boolean;
}

export function Chip({ label, onPress, selected, icon, color, disabled }: ChipProps) {
  return (
    <button
      type="button"
      aria-pressed={selected}
      disabled={disabled}
      className={styles.chip}
      style={selected ? filledWith(color) : undefined}
      onClick={() => onPress()}
    >
      {icon && <AppIcon icon={icon} />}
      <span className={styles.line}>{label}</span>
    </button>
  );
}

interface ChipGroupProps<Value> {
  /** What a screen reader calls the group. */
  label: string;
  options: readonly Choice<Value>[];
  /** The chosen value, several, or none. */
  value: Value | readonly Value[] | undefined;
  /** Also for a chip that is selected already: the caller decides whether that takes it off. */
  onPress: (value: Value) => void;
  className?: string;
}

/** Chips that wrap onto as many lines as they need. */
export function ChipGroup<Value extends string | number>(props: ChipGroupProps<Value>) {
  const { label, options, value, onPress, className } = props;
  const chosen: readonly unknown[] = Array.isArray(value) ? value : [value];
  return (
    <fieldset aria-label={label} className={classNames(styles.chips, className)}>
      {options.map(({ value: own, ...chip }) => (
        <Chip key={own} {...chip} selected={chosen.includes(own)} onPress={() => onPress(own)} />
      ))}
    </fieldset>
  );
}
