/*
 * Draws the menu of the user area: the profile header, a card that leads to the about page, and a
 * logout button. The button itself only opens a confirmation dialog, and the logout runs from the
 * dialog's confirm handler.
 */
import { useTranslation } from 'react-i18next';
import { useSmallConfirmationModal } from '@/components/dialogs';
import { MenuCard } from '@/components/menu';
import { AppIcon } from '@/resources/icons';
import { useLogoutUser } from '@/session/hooks/operatorSession';
import { UserProfileHeader } from './UserProfileHeader';
import styles from './user.module.css';

function LogoutCard() {
  const { t } = useTranslation();
  const { logoutUser } = useLogoutUser();
  const { SmallConfirmationModal, showSmallConfirmationModal, hideSmallConfirmationModal } =
    useSmallConfirmationModal();
  return (
    <>
      <button type="button" className={styles.logout} onClick={showSmallConfirmationModal}>
        <span className={styles.tile}>
          <AppIcon icon="LogOut" size={20} />
        </span>
        {t('userScreen.logout')}
      </button>
      <SmallConfirmationModal
        title={t('userScreen.logoutConfirmation')}
        onClose={hideSmallConfirmationModal}
        onConfirm={() => {
          // The dialog can close before the outcome is known, because logoutUser returns nothing
          // to wait for: when the logout does not go through, the hook shows an error notice by
          // itself.
          hideSmallConfirmationModal();
          logoutUser();
        }}
      />
    </>
  );
}

export function UserMenu() {
  const { t } = useTranslation();
  const about = { title: t('userScreen.about'), description: t('aboutSettings.description') };
  return (
    <>
      <UserProfileHeader />
      <MenuCard item={{ ...about, route: 'AboutUserScreen', icon: 'Info' }} />
      <LogoutCard />
    </>
  );
}
