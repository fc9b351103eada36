/*
 * Asks before the outlet's account is logged out, then shows a loading modal for as long as the
 * logout runs.
 */
import { useTranslation } from 'react-i18next';
import { Button } from '@/components/buttons';
import { LoadingModal, useSmallConfirmationModal } from '@/components/dialogs';
import { useOutletLogout } from '@/session/hooks/outletSession';
import styles from './operatorLogin.module.css';

export function OutletLogoutButton() {
  const { t } = useTranslation();
  // Without a `warning`, the filter drops its two empty parts, and the description is just the
  // text about setting up again.
  const { logoutOutlet, isLoading, warning } = useOutletLogout();
  const { SmallConfirmationModal, showSmallConfirmationModal, hideSmallConfirmationModal } =
    useSmallConfirmationModal();
  return (
    <>
      <Button variant="plain" icon="LogOut" className={styles.logout} onClick={showSmallConfirmationModal}>
        {t('userScreen.logout')}
      </Button>
      <SmallConfirmationModal
        title={t('outletAuth.logoutWarning')}
        isDestructive
        description={[warning?.title, warning?.description, t('outletAuth.setUpAgain')].filter(Boolean).join('\n')}
        onClose={hideSmallConfirmationModal}
        onConfirm={() => {
          // Closed first, so that the question does not stay open beside the loading modal.
          hideSmallConfirmationModal();
          void logoutOutlet();
        }}
      />
      <LoadingModal isOpen={isLoading} />
    </>
  );
}
