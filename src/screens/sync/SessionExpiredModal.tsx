import { useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { Button, PrimaryButton } from '@/components/buttons';
import { Dialog } from '@/components/dialogs';
import { TextField } from '@/components/fields';

interface PromptProps {
  email: string;
  /** Gives the text of a refusal, or null. */
  onSignIn(password: string): Promise<string | null>;
  onLater(): void;
}

function Prompt({ email, onSignIn, onLater }: PromptProps) {
  const { t } = useTranslation();
  const field = useRef<HTMLInputElement>(null);
  const [password, setPassword] = useState('');
  const [error, setError] = useState<string | null>(null);
  const [isTrying, setTrying] = useState(false);

  async function submit() {
    if (password === '' || isTrying) return;
    setTrying(true);
    setError(await onSignIn(password));
    setTrying(false);
  }

  const actions = (
    <>
      <Button variant="tinted" onClick={() => onLater()}>
        {t('sessionExpired.later')}
      </Button>
      <PrimaryButton buttonText={t('authBody.login')} busy={isTrying} disabled={password === ''} />
    </>
  );
  return (
    // It may open under a finger that is busy selling; as a form, it is not dismissed unread by that tap.
    <Dialog
      isOpen
      size="small"
      title={t('sessionExpired.title')}
      description={t('sessionExpired.message', { email })}
      initialFocus={field}
      actions={actions}
      onSubmit={submit}
      onClose={onLater}
    >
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
    </Dialog>
  );
}

/** The password lives only as long as the prompt shows. */
export function SessionExpiredModal({ isOpen, ...prompt }: PromptProps & { isOpen: boolean }) {
  return isOpen && <Prompt {...prompt} />;
}
