/*
 * Shows the journal of one member in a tall dialog.
 */
import { useTranslation } from 'react-i18next';
import { Button } from '@/components/buttons';
import { Dialog } from '@/components/dialogs';
import { MemberJournal } from '../journal/MemberJournal';
import styles from './dialogs.module.css';

/** Mount it while it is open. */
export function MemberHistoryModal({ memberId, onClose }: { memberId: string; onClose(): void }) {
  const { t } = useTranslation();
  const close = (
    <Button variant="tinted" onClick={() => onClose()}>
      {t('checkoutMembership.close')}
    </Button>
  );
  // The journal gets onClose as its onOpen, so opening an entry also closes this dialog and does
  // not leave it lying over what was opened.
  return (
    <Dialog
      isOpen
      title={t('membershipSettings.transactionHistory')}
      className={styles.tall}
      actions={close}
      onClose={onClose}
    >
      <MemberJournal memberId={memberId} emptyText={t('member.noEntries')} onOpen={onClose} />
    </Dialog>
  );
}
