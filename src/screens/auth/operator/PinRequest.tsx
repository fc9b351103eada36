import { useTranslation } from 'react-i18next';
import { Dialog } from '@/components/dialogs';
import { useLogoutUser } from '@/session/hooks/operatorSession';
import { usePinRequest } from '@/session/hooks/usePinRequest';
import { PinLogin } from './entries';
import styles from './operatorLogin.module.css';

/** Asks in place, so that a half-counted till in another tab is still there afterwards. */
export function PinRequest() {
  const { t } = useTranslation();
  const { logoutUser } = useLogoutUser();
  return (
    <Dialog
      isOpen={usePinRequest()}
      onClose={logoutUser}
      ignoresBackdrop
      size="small"
      title={t('userAuth.pinsInForce')}
      description={t('userAuth.pinsInForceDesc')}
    >
      <div className={styles.form}>
        <PinLogin />
      </div>
    </Dialog>
  );
}
