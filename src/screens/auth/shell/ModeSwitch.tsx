import { AppIcon, type IconName } from '@/resources/icons';
import styles from './ModeSwitch.module.css';

interface Side<Mode> {
  name: Mode;
  title: string;
  icon: IconName;
}

interface ModeSwitchProps<Mode> {
  sides: readonly [Side<Mode>, Side<Mode>];
  mode: Mode;
  /** Also called for the side that is chosen already. */
  onChange(mode: Mode): void;
}

/** Two equal buttons over an indicator that slides to the chosen one. */
export function ModeSwitch<Mode extends string>({ sides, mode, onChange }: ModeSwitchProps<Mode>) {
  return (
    <div role="tablist" className={styles.modes} data-second={mode === sides[1].name}>
      {sides.map(({ name, title, icon }) => (
        <button key={name} type="button" role="tab" aria-selected={name === mode} onClick={() => onChange(name)}>
          <AppIcon icon={icon} size={17} />
          {title}
        </button>
      ))}
    </div>
  );
}
