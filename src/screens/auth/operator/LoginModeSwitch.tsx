import { useTranslation } from 'react-i18next';
import { AppIcon } from '@/resources/icons';
import styles from './operatorLogin.module.css';

const MODES = [
  { name: 'login', title: 'attendance.modeLogin', icon: 'User' },
  { name: 'clock', title: 'attendance.modeClock', icon: 'Clock' },
] as const;

export type LoginMode = (typeof MODES)[number]['name'];

export function LoginModeSwitch({ mode, onChange }: { mode: LoginMode; onChange: (mode: LoginMode) => void }) {
  const { t } = useTranslation();
  return (
    <div role="tablist" className={styles.modes} data-mode={mode}>
      {MODES.map(({ name, title, icon }) => (
        <button key={name} type="button" role="tab" aria-selected={name === mode} onClick={() => onChange(name)}>
          <AppIcon icon={icon} size={17} />
          {t(title)}
        </button>
      ))}
    </div>
  );
}
