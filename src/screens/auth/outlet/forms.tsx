/*
 * Builds the three forms of the outlet sign-in on one AccountForm, which gets the texts, the state
 * of the request, a flaw in the input and what to do on submit. E-mail, password and mode belong
 * to the parent and come in as props, while the name and the confirmation live in the register
 * form alone. Registering goes on to the onboarding screen, and a requested reset leads back to
 * the login form.
 */
import { useNavigation } from '@react-navigation/core';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { Button } from '@/components/buttons';
import { showNotice } from '@/core/notices';
import { useOutletLogin, usePasswordReset, useSignUp } from '@/session/hooks/outletSession';
import { flawOf } from '@/session/rules/registration';
import { AuthPasswordField, AuthTextField } from '../shell/AuthTextField';
import { AccountForm, BackToLogin, EmailField, type ModeProps, showRefusal } from './AccountForm';
import styles from './outletAuth.module.css';

export function LoginForm(form: ModeProps) {
  const { t } = useTranslation();
  // What the hook returns besides the function itself goes to AccountForm as the state of the
  // request.
  const { loginOutlet, ...request } = useOutletLogin();
  // The flaw and the request both use the trimmed text, so blanks alone count as no e-mail. The
  // password goes out as typed.
  const username = form.email.trim();
  return (
    <AccountForm
      title={t('outletAuth.title')}
      description={t('outletAuth.description')}
      buttonText={t('authBody.login')}
      request={request}
      flaw={username ? undefined : 'noEmail'}
      onSubmit={() => loginOutlet({ username, password: form.password })}
      links={
        <>
          <Button variant="plain" onClick={() => form.setMode('forgot')}>
            {t('authBody.forgotPass')}
          </Button>
          <p className={styles.prompt}>
            {t('outletAuth.newAccountPrompt')}
            <Button variant="plain" onClick={() => form.setMode('register')}>
              {t('outletAuth.registerCta')}
            </Button>
          </p>
        </>
      }
    >
      <EmailField form={form} autoFocus />
      <AuthPasswordField
        label={t('authBody.password')}
        placeholder={t('outletAuth.loginPasswordPlaceholder')}
        value={form.password}
        onChangeText={form.setPassword}
      />
    </AccountForm>
  );
}

export function RegisterForm(form: ModeProps) {
  const { t } = useTranslation();
  const navigation = useNavigation();
  const { signUp, ...request } = useSignUp();
  const [name, setName] = useState('');
  const [confirmation, setConfirmation] = useState('');
  // The check, the sign-up and the wizard share these values, so what was checked is what is sent.
  // Outer blanks go from the name and the e-mail, but stay in the password, where they count.
  const registration = { name: name.trim(), email: form.email.trim(), password: form.password };

  // Reads the registration of the render that submitted it, so typing while the request runs does
  // not change what the wizard gets. Without a userId the sign-up does not come here, but shows
  // the alreadyRegistered refusal and keeps the form.
  function openWizard(userId: string) {
    const { name: storeName, email, password } = registration;
    // In place of this screen, which goes with all that was typed into it.
    navigation.reset({ routes: [{ name: 'OnboardingScreen', params: { userId, storeName, email, password } }] });
  }

  return (
    <AccountForm
      title={t('outletAuth.registerTitle')}
      description={t('outletAuth.registerDescription')}
      buttonText={t('outletAuth.registerButton')}
      request={request}
      flaw={flawOf(registration, confirmation)}
      onSubmit={() =>
        signUp(registration, (userId) => (userId ? openWizard(userId) : showRefusal('alreadyRegistered')))
      }
      links={<BackToLogin form={form} />}
    >
      <AuthTextField
        label={t('outletAuth.name')}
        placeholder={t('outletAuth.name')}
        icon="Store"
        autoCapitalize="words"
        autoFocus
        value={name}
        onChangeText={setName}
      />
      <EmailField form={form} />
      <AuthPasswordField
        label={t('authBody.password')}
        placeholder={t('outletAuth.createPasswordPlaceholder')}
        value={form.password}
        onChangeText={form.setPassword}
      />
      <AuthPasswordField
        label={t('outletAuth.confirmPassword')}
        placeholder={t('outletAuth.confirmPassword')}
        value={confirmation}
        onChangeText={setConfirmation}
      />
    </AccountForm>
  );
}

export function ForgotForm(form: ModeProps) {
  const { t } = useTranslation();
  const { requestPasswordReset, ...request } = usePasswordReset();
  const email = form.email.trim();

  // A falsy result leaves the form and its e-mail in place for another try. After a success, the
  // parent's reset shows the login form with the password emptied and the e-mail still filled in.
  async function send() {
    if (!(await requestPasswordReset(email))) return;
    showNotice({ title: t('outletAuth.resetPasswordSuccess'), alertType: 'success' });
    form.reset();
  }

  return (
    <AccountForm
      title={t('outletAuth.forgotPasswordTitle')}
      description={t('outletAuth.forgotPasswordDescription')}
      buttonText={t('outletAuth.resetPasswordButton')}
      request={request}
      flaw={email ? undefined : 'noEmail'}
      onSubmit={send}
      links={<BackToLogin form={form} />}
    >
      <EmailField form={form} autoFocus />
    </AccountForm>
  );
}
