/*
 * Switches between signing in and signing up, turning the chosen side into one of two callbacks.
 * The forgotten-password mode has no side here, so `mode` does not accept it.
 */
import { useTranslation } from 'react-i18next';
import { ModeSwitch } from '../shell/ModeSwitch';

interface AuthModeToggleProps {
  mode: 'login' | 'register';
  onSignIn(): void;
  onSignUp(): void;
}

export function AuthModeToggle({ mode, onSignIn, onSignUp }: AuthModeToggleProps) {
  const { t } = useTranslation();
  return (
    <ModeSwitch
      mode={mode}
      sides={[
        { name: 'login', title: t('outletAuth.signInTab'), icon: 'LogIn' },
        { name: 'register', title: t('outletAuth.signUpTab'), icon: 'UserPlus' },
      ]}
      onChange={(chosen) => (chosen === 'login' ? onSignIn() : onSignUp())}
    />
  );
}
