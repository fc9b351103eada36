/*
 * Lets staff switch between logging in and the time clock; the caller holds the mode and gets each
 * choice through `onChange`.
 */
import { useTranslation } from 'react-i18next';
import { ModeSwitch } from '../shell/ModeSwitch';

export type LoginMode = 'login' | 'clock';

export function LoginModeSwitch(props: { mode: LoginMode; onChange: (mode: LoginMode) => void }) {
  const { t } = useTranslation();
  return (
    <ModeSwitch
      {...props}
      sides={[
        { name: 'login', title: t('attendance.modeLogin'), icon: 'User' },
        { name: 'clock', title: t('attendance.modeClock'), icon: 'Clock' },
      ]}
    />
  );
}
