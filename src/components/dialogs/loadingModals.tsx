import { type Ref, useImperativeHandle, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { Spinner } from '../indicators';
import styles from './dialogs.module.css';
import { Modal, ModalTitle } from './Modal';
import { useOwnedModal } from './useOwnedModal';

interface LoadingCardProps {
  isOpen: boolean;
  text: string;
  onRequestClose: () => void;
}

function LoadingCard({ isOpen, text, onRequestClose }: LoadingCardProps) {
  return (
    <Modal isOpen={isOpen} onRequestClose={onRequestClose} ignoresBackdrop className={styles.loading}>
      <Spinner size={48} />
      <ModalTitle>{text}</ModalTitle>
    </Modal>
  );
}

function useOwnedLoadingCard() {
  return useOwnedModal((_props, { isOpen, hide }) => (
    <LoadingCard isOpen={isOpen} text="Loading..." onRequestClose={hide} />
  ));
}

export function useSmallLoadingModal() {
  const { OwnedModal, show, hide } = useOwnedLoadingCard();
  return { SmallLoadingModal: OwnedModal, showSmallLoadingModal: show, hideSmallLoadingModal: hide };
}

export function useLoginLoadingModal() {
  const { OwnedModal, show, hide } = useOwnedLoadingCard();
  return { LoginLoadingModal: OwnedModal, showLoginLoadingModal: show, hideLoginLoadingModal: hide };
}

export interface LoadingModalHandle {
  show(): void;
  hide(): void;
}

/** Follows `visible` when that is given, and its handle otherwise. */
export function LoadingModal({ visible, ref }: { visible?: boolean; ref?: Ref<LoadingModalHandle> }) {
  const { t } = useTranslation();
  const [isShown, setShown] = useState(false);
  const isControlled = visible !== undefined;
  useImperativeHandle(ref, () => ({ show: () => setShown(!isControlled), hide: () => setShown(false) }), [
    isControlled,
  ]);
  return <LoadingCard isOpen={visible ?? isShown} text={t('network.loading')} onRequestClose={() => setShown(false)} />;
}
