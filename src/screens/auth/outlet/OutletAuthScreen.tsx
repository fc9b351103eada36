/*
 * Keeps the mode, the typed e-mail and the password above the three forms, so that both texts
 * outlive a change from one form to another. The form for the current mode gets the values
 * together with their setters, and decides itself when to switch the mode or to reset.
 */
import { useState } from 'react';
import { AuthLanguagePicker } from '../shell/AuthLanguagePicker';
import { AuthShell } from '../shell/AuthShell';
import type { Mode } from './AccountForm';
import { AuthModeToggle } from './AuthModeToggle';
import { ForgotForm, LoginForm, RegisterForm } from './forms';
import styles from './outletAuth.module.css';

const FORMS = { login: LoginForm, register: RegisterForm, forgot: ForgotForm };

/** Signs the outlet's account in, registers a new one, or asks for the e-mail that resets its password. */
export function OutletAuthScreen() {
  const [mode, setMode] = useState<Mode>('login');
  const [email, setEmail] = useState('');
  const [password, setPassword] = useState('');
  const [resets, setResets] = useState(0);
  const Form = FORMS[mode];

  function reset() {
    setMode('login');
    setPassword('');
    // A new key mounts the form afresh even where the mode was login already, so its own state is
    // dropped. The e-mail stays.
    setResets((count) => count + 1);
  }

  return (
    <AuthShell formTopRight={<AuthLanguagePicker />}>
      <div className={styles.screen} data-mode={mode}>
        {mode !== 'forgot' && <AuthModeToggle mode={mode} onSignIn={reset} onSignUp={() => setMode('register')} />}
        <Form key={resets} {...{ email, setEmail, password, setPassword, setMode, reset }} />
      </div>
    </AuthShell>
  );
}
