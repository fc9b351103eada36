/*
 * Asks a yes-or-no question in a modal. Confirming runs `onConfirm` and then `onClose`;
 * cancelling, Escape and a tap outside run `onClose` alone. The caller therefore closes the dialog
 * in one place and learns of a refusal only by `onConfirm` not having been called.
 */
import { useTranslation } from 'react-i18next';
import { CONFIRM_LOTTIE_DARK, CONFIRM_LOTTIE_LIGHT } from '@/resources/animations';
import { AnimationView } from '../animation';
import { Button } from '../buttons';
import styles from './dialogs.module.css';
import { Modal, ModalDescription, ModalTitle } from './Modal';

interface ConfirmationModalProps {
  isOpen: boolean;
  /** After either answer. */
  onClose: () => void;
  title: string;
  description: string;
  isDestructive?: boolean;
  onConfirm?: () => void;
}

export function ConfirmationModal(props: ConfirmationModalProps) {
  const { isOpen, onClose, title, description, isDestructive, onConfirm } = props;
  const { t } = useTranslation();
  // The action comes first, so it still sees the state that `onClose` may clear. It is not
  // awaited: a promise it returns is still pending when the dialog closes, and if it throws,
  // `onClose` is not reached.
  const confirm = () => {
    onConfirm?.();
    onClose();
  };
  return (
    <Modal isOpen={isOpen} onClose={onClose} className={styles.confirmation}>
      <AnimationView
        source={CONFIRM_LOTTIE_LIGHT}
        darkSource={CONFIRM_LOTTIE_DARK}
        style={{ width: 100, height: 100 }}
        autoPlay
        loop
      />
      <ModalTitle className={styles.headline}>{title}</ModalTitle>
      <ModalDescription className={styles.explanation}>{description}</ModalDescription>
      <div className={styles.choices}>
        <Button large variant={isDestructive ? 'danger' : 'accent'} onClick={confirm}>
          {t('actions.confirm')}
        </Button>
        <Button large variant="outline" onClick={() => onClose()}>
          {t('actions.cancel')}
        </Button>
      </div>
    </Modal>
  );
}
