import { useTranslation } from 'react-i18next';
import { AppIcon } from '@/resources/icons';
import { Button } from '../buttons';
import styles from './dialogs.module.css';
import { Modal, ModalDescription, ModalTitle } from './Modal';
import { useOwnedModal } from './useOwnedModal';

interface SmallConfirmationProps {
  /** The user declined. The dialog never hides itself: both callbacks call `hideSmallConfirmationModal` when they want. */
  setIsVisible: () => void;
  confirmationText: string;
  /** What to know before answering. */
  note?: string;
  isDestructive?: boolean;
  confirmFunction: () => void;
}

function SmallConfirmation(props: SmallConfirmationProps & { isOpen: boolean }) {
  const { isOpen, setIsVisible, confirmationText, note, isDestructive, confirmFunction } = props;
  const { t } = useTranslation();
  return (
    <Modal isOpen={isOpen} onRequestClose={setIsVisible} className={styles.small}>
      <AppIcon icon="CircleAlert" size={30} />
      <ModalTitle className={styles.question}>{confirmationText}</ModalTitle>
      {note && <ModalDescription className={styles.explanation}>{note}</ModalDescription>}
      <div className={styles.pair}>
        <Button large variant="tinted" onClick={() => setIsVisible()}>
          {t('actions.cancel')}
        </Button>
        <Button large variant={isDestructive ? 'danger' : 'accent'} onClick={() => confirmFunction()}>
          {t('actions.confirm')}
        </Button>
      </div>
    </Modal>
  );
}

export function useSmallConfirmationModal() {
  const { OwnedModal, show, hide } = useOwnedModal((props: SmallConfirmationProps, { isOpen }) => (
    <SmallConfirmation {...props} isOpen={isOpen} />
  ));
  return { SmallConfirmationModal: OwnedModal, showSmallConfirmationModal: show, hideSmallConfirmationModal: hide };
}
