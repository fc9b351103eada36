import { useTranslation } from 'react-i18next';
import { AppIcon } from '@/resources/icons';
import { Button } from '../buttons';
import styles from './dialogs.module.css';
import { Modal, ModalDescription, ModalTitle } from './Modal';

interface ConfirmationModalProps {
  isOpen: boolean;
  setIsOpen: (isOpen: boolean) => void;
  confirmationHeader: string;
  confirmationDesc: string;
  onAccept?: () => void;
  onClose?: () => void;
}

export function ConfirmationModal(props: ConfirmationModalProps) {
  const { isOpen, setIsOpen, confirmationHeader, confirmationDesc, onAccept, onClose } = props;
  const { t } = useTranslation();
  const answer = (callback?: () => void) => () => {
    callback?.();
    setIsOpen(false);
  };
  return (
    <Modal isOpen={isOpen} onRequestClose={answer(onClose)} className={styles.confirmation}>
      <AppIcon icon="CircleAlert" size={64} strokeWidth={1.5} />
      <ModalTitle className={styles.headline}>{confirmationHeader}</ModalTitle>
      <ModalDescription className={styles.explanation}>{confirmationDesc}</ModalDescription>
      <div className={styles.choices}>
        <Button large onClick={answer(onAccept)}>
          {t('actions.confirm')}
        </Button>
        <Button large variant="outline" onClick={answer(onClose)}>
          {t('actions.cancel')}
        </Button>
      </div>
    </Modal>
  );
}
