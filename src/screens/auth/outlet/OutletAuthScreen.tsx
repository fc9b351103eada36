import { type ReactNode, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { Button, PrimaryButton } from '@/components/buttons';
import { useLoginLoadingModal } from '@/components/dialogs';
import { showNotice } from '@/core/notices';
import { useOutletLogin, usePasswordReset } from '@/session/hooks/outletSession';
import { AuthLanguagePicker } from '../shell/AuthLanguagePicker';
import { AuthHeading, AuthShell } from '../shell/AuthShell';
import { AuthPasswordField, AuthTextField } from '../shell/AuthTextField';
import { ErrorLine } from './ErrorLine';
import styles from './outletAuth.module.css';

type Mode = 'login' | 'forgot';

/** What the forms share: the e-mail outlives a change of mode, all else goes with its form. */
interface ModeProps {
  email: string;
  setEmail(email: string): void;
  setMode(mode: Mode): void;
}

interface AccountFormProps extends Pick<ModeProps, 'email' | 'setEmail'> {
  title: string;
  description: string;
  isLoading: boolean;
  /** Runs under the loading modal, with the e-mail trimmed and not empty. */
  onSubmit(email: string): Promise<unknown>;
  children: ReactNode;
}

function AccountForm({ title, description, email, setEmail, isLoading, onSubmit, children }: AccountFormProps) {
  const { t } = useTranslation();
  const { LoginLoadingModal, showLoginLoadingModal, hideLoginLoadingModal } = useLoginLoadingModal();

  async function submit() {
    if (!email.trim()) return showNotice({ title: t('outletAuth.emailRequired'), alertType: 'warn' });
    showLoginLoadingModal();
    // The modal can be dismissed while its request goes on.
    if (isLoading) return;
    await onSubmit(email.trim());
    hideLoginLoadingModal();
  }

  return (
    <form
      className={styles.form}
      onSubmit={(event) => {
        event.preventDefault();
        void submit();
      }}
    >
      <AuthHeading title={title}>{description}</AuthHeading>
      <AuthTextField
        label={t('authBody.username')}
        placeholder={t('authBody.username')}
        icon="Mail"
        inputMode="email"
        autoFocus
        value={email}
        onChangeText={setEmail}
      />
      {children}
      <LoginLoadingModal />
    </form>
  );
}

function LoginForm({ setMode, ...emailField }: ModeProps) {
  const { t } = useTranslation();
  const { loginOutlet, isLoading, error } = useOutletLogin();
  const [password, setPassword] = useState('');
  return (
    <AccountForm
      {...emailField}
      title={t('outletAuth.title')}
      description={t('outletAuth.description')}
      isLoading={isLoading}
      onSubmit={(username) => loginOutlet({ username, password })}
    >
      <AuthPasswordField
        label={t('authBody.password')}
        placeholder={t('outletAuth.loginPasswordPlaceholder')}
        value={password}
        onChangeText={setPassword}
      />
      <div className={styles.actions}>
        <ErrorLine message={error[0]} />
        <PrimaryButton buttonText={t('authBody.login')} className={styles.submit} />
        <Button variant="plain" onClick={() => setMode('forgot')}>
          {t('authBody.forgotPass')}
        </Button>
      </div>
    </AccountForm>
  );
}

function ForgotForm({ setMode, ...emailField }: ModeProps) {
  const { t } = useTranslation();
  const { requestPasswordReset, isLoading, error } = usePasswordReset();

  async function send(email: string) {
    if (!(await requestPasswordReset(email))) return;
    showNotice({ title: t('outletAuth.resetPasswordSuccess'), alertType: 'success' });
    setMode('login');
  }

  return (
    <AccountForm
      {...emailField}
      title={t('outletAuth.forgotPasswordTitle')}
      description={t('outletAuth.forgotPasswordDescription')}
      isLoading={isLoading}
      onSubmit={send}
    >
      <div className={styles.actions}>
        <ErrorLine message={error[0]} />
        <PrimaryButton buttonText={t('outletAuth.resetPasswordButton')} className={styles.submit} />
        <Button variant="plain" icon="ArrowLeft" onClick={() => setMode('login')}>
          {t('outletAuth.backToLogin')}
        </Button>
      </div>
    </AccountForm>
  );
}

const FORMS = { login: LoginForm, forgot: ForgotForm };

/** Signs the outlet's account in, or asks for the e-mail that resets its password. */
export function OutletAuthScreen() {
  const [mode, setMode] = useState<Mode>('login');
  const [email, setEmail] = useState('');
  const Form = FORMS[mode];
  return (
    <AuthShell formTopRight={<AuthLanguagePicker />}>
      <Form email={email} setEmail={setEmail} setMode={setMode} />
    </AuthShell>
  );
}
