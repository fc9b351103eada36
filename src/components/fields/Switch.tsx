import { Switch as BaseSwitch } from '@base-ui/react/switch';
import styles from './fields.module.css';

interface SwitchProps {
  /** What a screen reader says; the text beside the switch is the caller's. */
  label: string;
  isOn: boolean;
  onToggle: (isOn: boolean) => void;
  disabled?: boolean;
}

export function Switch({ label, isOn, onToggle, disabled }: SwitchProps) {
  return (
    <BaseSwitch.Root
      aria-label={label}
      checked={isOn}
      onCheckedChange={(checked) => onToggle(checked)}
      disabled={disabled}
      className={styles.switch}
    >
      <BaseSwitch.Thumb className={styles.thumb} />
    </BaseSwitch.Root>
  );
}
