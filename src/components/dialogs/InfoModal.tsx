import type { ReactNode } from 'react';
import styles from './dialogs.module.css';
import { Modal, ModalCloseButton, ModalDescription, ModalTitle } from './Modal';

interface InfoModalProps {
  text_Title: string;
  text_Description?: ReactNode | (() => ReactNode);
  isOpen: boolean;
  setIsOpen: (isOpen: boolean) => void;
}

function Body({ content }: { content: InfoModalProps['text_Description'] }) {
  if (typeof content === 'string') return <ModalDescription>{content}</ModalDescription>;
  if (typeof content === 'function') return content();
  return typeof content === 'object' ? content : null;
}

export function InfoModal({ text_Title, text_Description, isOpen, setIsOpen }: InfoModalProps) {
  const close = () => setIsOpen(false);
  return (
    <Modal isOpen={isOpen} onRequestClose={close} className={styles.info}>
      <ModalCloseButton onClose={close} />
      <ModalTitle className={styles.infoTitle}>{text_Title}</ModalTitle>
      <Body content={text_Description} />
    </Modal>
  );
}
