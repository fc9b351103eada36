import { useTranslation } from 'react-i18next';
import { CONFIRM_LOTTIE_DARK, CONFIRM_LOTTIE_LIGHT } from '@/resources/animations';
import { AnimationView } from '../animation';
import { Button } from '../buttons';
import styles from './dialogs.module.css';
import { Modal, ModalDescription, ModalTitle } from './Modal';

interface ConfirmationModalProps {
  isOpen: boolean;
  setIsOpen: (isOpen: boolean) => void;
  confirmationHeader: string;
  confirmationDesc: string;
  isDestructive?: boolean;
  onAccept?: () => void;
  onClose?: () => void;
}

export function ConfirmationModal(props: ConfirmationModalProps) {
  const { isOpen, setIsOpen, confirmationHeader, confirmationDesc, isDestructive, onAccept, onClose } = props;
  const { t } = useTranslation();
  const answer = (callback?: () => void) => () => {
    callback?.();
    setIsOpen(false);
  };
  return (
    <Modal isOpen={isOpen} onRequestClose={answer(onClose)} className={styles.confirmation}>
      <AnimationView
        source={CONFIRM_LOTTIE_LIGHT}
        darkSource={CONFIRM_LOTTIE_DARK}
        style={{ width: 100, height: 100 }}
        autoPlay
        loop
      />
      <ModalTitle className={styles.headline}>{confirmationHeader}</ModalTitle>
      <ModalDescription className={styles.explanation}>{confirmationDesc}</ModalDescription>
      <div className={styles.choices}>
        <Button large variant={isDestructive ? 'danger' : 'accent'} onClick={answer(onAccept)}>
          {t('actions.confirm')}
        </Button>
        <Button large variant="outline" onClick={answer(onClose)}>
          {t('actions.cancel')}
        </Button>
      </div>
    </Modal>
  );
}
