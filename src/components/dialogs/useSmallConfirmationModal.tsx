/*
 * Asks a question with a cancel and a confirm button, in a dialog that its owner opens and hides
 * through functions. The hook keeps the visibility outside the owner's state, while title, texts
 * and callbacks arrive as props on each render of the owner. Answering just calls back, so the
 * dialog stays open until the owner hides it.
 */
import { useTranslation } from 'react-i18next';
import { AppIcon } from '@/resources/icons';
import { Button } from '../buttons';
import buttons from '../buttons/buttons.module.css';
import { classNames } from '../classNames';
import styles from './dialogs.module.css';
import { Modal, ModalDescription, ModalTitle } from './Modal';
import { useOwnedModal } from './useOwnedModal';

interface SmallConfirmationProps {
  /** The user declined. The dialog never hides itself: both callbacks call `hideSmallConfirmationModal` when they want. */
  onClose: () => void;
  title: string;
  /** What to know before answering. */
  description?: string;
  /**
   * Gives the confirm button its danger look; the behaviour is the same.
   */
  isDestructive?: boolean;
  onConfirm: () => void;
}

/**
 * Escape and the cancel button both end in `onClose`, so the owner can't tell them apart. The
 * buttons call the callbacks without the click event.
 */
function SmallConfirmation(props: SmallConfirmationProps & { isOpen: boolean }) {
  const { isOpen, onClose, title, description, isDestructive, onConfirm } = props;
  const { t } = useTranslation();
  return (
    <Modal isOpen={isOpen} onClose={onClose} className={styles.small}>
      <AppIcon icon="CircleAlert" size={30} />
      <ModalTitle className={styles.question}>{title}</ModalTitle>
      {description && <ModalDescription className={styles.explanation}>{description}</ModalDescription>}
      <div className={classNames(buttons.answers, styles.pair)}>
        <Button large variant="tinted" onClick={() => onClose()}>
          {t('actions.cancel')}
        </Button>
        <Button large variant={isDestructive ? 'danger' : 'accent'} onClick={() => onConfirm()}>
          {t('actions.confirm')}
        </Button>
      </div>
    </Modal>
  );
}

export function useSmallConfirmationModal() {
  // `hide` isn't passed on, since hiding is left to the owner. `isOpen` comes after the spread, so
  // no prop can override the stored visibility. This function is read once: whatever changes must
  // come through `props`, not from the hook's surroundings.
  const { OwnedModal, show, hide } = useOwnedModal((props: SmallConfirmationProps, { isOpen }) => (
    <SmallConfirmation {...props} isOpen={isOpen} />
  ));
  return { SmallConfirmationModal: OwnedModal, showSmallConfirmationModal: show, hideSmallConfirmationModal: hide };
}
