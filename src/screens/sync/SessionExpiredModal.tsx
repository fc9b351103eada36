import { type FormEvent, type RefObject, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { Button, PrimaryButton } from '@/components/buttons';
import { Modal, ModalDescription, ModalTitle } from '@/components/dialogs';
import { TextField } from '@/components/fields';
import { Spinner } from '@/components/indicators';
import styles from './sync.module.css';

interface SessionExpiredModalProps {
  isVisible: boolean;
  email: string;
  /** Gives the text of a refusal, or null. */
  onSignIn(password: string): Promise<string | null>;
  onLater(): void;
}

interface PasswordFormProps extends Pick<SessionExpiredModalProps, 'onSignIn'> {
  field: RefObject<HTMLInputElement | null>;
}

/** Lives only while the dialog is drawn, and the password with it. */
function PasswordForm({ onSignIn, field }: PasswordFormProps) {
  const { t } = useTranslation();
  const [password, setPassword] = useState('');
  const [error, setError] = useState<string | null>(null);
  const [isTrying, setTrying] = useState(false);
  const maySubmit = password !== '' && !isTrying;

  async function submit(event: FormEvent) {
    event.preventDefault();
    if (!maySubmit) return;
    setTrying(true);
    setError(await onSignIn(password));
    setTrying(false);
  }

  return (
    <form className={styles.form} onSubmit={submit}>
      <TextField
        ref={field}
        type="password"
        icon="Lock"
        autoCapitalize="none"
        label={t('authBody.password')}
        placeholder={t('authBody.password')}
        value={password}
        onChangeText={setPassword}
        error={error ?? undefined}
      />
      <PrimaryButton
        buttonText={t('authBody.login')}
        faIcon={isTrying && <Spinner size={18} />}
        disabled={!maySubmit}
      />
    </form>
  );
}

export function SessionExpiredModal({ isVisible, email, onSignIn, onLater }: SessionExpiredModalProps) {
  const { t } = useTranslation();
  const field = useRef<HTMLInputElement>(null);
  return (
    // It may open under a finger that is busy selling, and that tap must not dismiss it unread.
    <Modal isOpen={isVisible} onRequestClose={onLater} ignoresBackdrop initialFocus={field} className={styles.expired}>
      <ModalTitle className={styles.title}>{t('sessionExpired.title')}</ModalTitle>
      <ModalDescription className={styles.message}>{t('sessionExpired.message', { email })}</ModalDescription>
      <PasswordForm onSignIn={onSignIn} field={field} />
      <Button variant="plain" onClick={() => onLater()}>
        {t('sessionExpired.later')}
      </Button>
    </Modal>
  );
}
