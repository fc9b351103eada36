/*
 * Gives the login, register and forgotten-password forms one frame: heading, fields, first error,
 * submit button and links. Sending goes through `submit`, which stops at a flaw, shows the loading
 * modal and then runs the form's own request. The small parts that the forms have in common are
 * here too.
 */
import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { Button, PrimaryButton } from '@/components/buttons';
import { useSmallLoadingModal } from '@/components/dialogs';
import { showNotice } from '@/core/notices';
import { i18n } from '@/resources/texts';
import { REGISTRATION_NOTICES, type RegistrationRefusal } from '@/session/rules/registration';
import { AuthHeading } from '../shell/AuthShell';
import { AuthTextField } from '../shell/AuthTextField';
import { ErrorLine } from './ErrorLine';
import styles from './outletAuth.module.css';

export type Mode = 'login' | 'register' | 'forgot';

/** What the three forms share. All else that was typed goes with its form. */
export interface ModeProps {
  email: string;
  setEmail(email: string): void;
  password: string;
  setPassword(password: string): void;
  setMode(mode: Mode): void;
  /** Back to an empty login form, but for the e-mail. */
  reset(): void;
}

/**
 * Called from event handlers, where hooks are not allowed, so it translates through `i18n` itself.
 */
export function showRefusal(refusal: RegistrationRefusal): void {
  const { title, alertType } = REGISTRATION_NOTICES[refusal];
  showNotice({ title: i18n.t(title), alertType });
}

interface AccountFormProps {
  title: string;
  description: string;
  buttonText: string;
  /**
   * Only the first error is shown, above the button.
   */
  request: { isLoading: boolean; error: string[] };
  /** Why the form cannot be sent as it is. */
  flaw: RegistrationRefusal | undefined;
  /** Runs under the loading modal. */
  onSubmit(): Promise<unknown>;
  /** Below the button. */
  links: ReactNode;
  children: ReactNode;
}

export function AccountForm({
  title,
  description,
  buttonText,
  request,
  flaw,
  onSubmit,
  links,
  children,
}: AccountFormProps) {
  const { SmallLoadingModal, showSmallLoadingModal, hideSmallLoadingModal } = useSmallLoadingModal();

  async function submit() {
    // A flaw ends it here with a notice: no modal opens and no request is sent.
    if (flaw) return showRefusal(flaw);
    // Comes before the loading check, so that submitting again after dismissing the modal brings
    // it back without a second request. The first call still hides it when its request ends.
    showSmallLoadingModal();
    // The modal can be dismissed while its request goes on.
    if (request.isLoading) return;
    await onSubmit();
    hideSmallLoadingModal();
  }

  return (
    <form
      className={styles.form}
      onSubmit={(event) => {
        // Otherwise the browser would submit the form itself and reload the page.
        event.preventDefault();
        void submit();
      }}
    >
      <AuthHeading title={title}>{description}</AuthHeading>
      {children}
      <div className={styles.actions}>
        <ErrorLine message={request.error[0]} />
        <PrimaryButton buttonText={buttonText} className={styles.submit} />
        {links}
      </div>
      <SmallLoadingModal />
    </form>
  );
}

/**
 * Bound to the shared e-mail, so an address typed in one mode is still there in the next.
 */
export function EmailField({ form, autoFocus }: { form: ModeProps; autoFocus?: boolean }) {
  const { t } = useTranslation();
  return (
    <AuthTextField
      label={t('authBody.username')}
      placeholder={t('authBody.username')}
      icon="Mail"
      inputMode="email"
      autoFocus={autoFocus}
      value={form.email}
      onChangeText={form.setEmail}
    />
  );
}

/**
 * Uses `reset` rather than `setMode`, so that only the e-mail is carried back.
 */
export function BackToLogin({ form }: { form: ModeProps }) {
  const { t } = useTranslation();
  return (
    <Button variant="plain" icon="ArrowLeft" onClick={form.reset}>
      {t('outletAuth.backToLogin')}
    </Button>
  );
}
