/*
 * Shows a title and an optional explanation in a modal that has only a cross to press; every way
 * out leads to `onClose`.
 */
import type { ReactNode } from 'react';
import styles from './dialogs.module.css';
import { Modal, ModalCloseButton, ModalDescription, ModalTitle } from './Modal';

interface InfoModalProps {
  title: string;
  description?: ReactNode | (() => ReactNode);
  isOpen: boolean;
  onClose: () => void;
}

/**
 * Plain text becomes the modal's description, while elements and the result of a function are
 * rendered as they are. A bare number or boolean shows nothing.
 */
function Body({ content }: { content: InfoModalProps['description'] }) {
  if (typeof content === 'string') return <ModalDescription>{content}</ModalDescription>;
  if (typeof content === 'function') return content();
  return typeof content === 'object' ? content : null;
}

export function InfoModal({ title, description, isOpen, onClose }: InfoModalProps) {
  return (
    <Modal isOpen={isOpen} onClose={onClose} className={styles.info}>
      <ModalCloseButton onClose={onClose} />
      <ModalTitle className={styles.infoTitle}>{title}</ModalTitle>
      <Body content={description} />
    </Modal>
  );
}
