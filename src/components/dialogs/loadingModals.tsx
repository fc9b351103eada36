/*
 * Shows a card with a looping animation and the loading text, which a tap on the backdrop doesn't
 * close. One card serves two ways of control: a hook whose component keeps its own visibility, and
 * a modal steered by a prop or a ref handle. In both, a request to close, such as Escape, ends in
 * `onClose`, which resets the state kept here.
 */
import { type ReactNode, type Ref, useImperativeHandle, useState } from 'react';
import { useTranslation } from 'react-i18next';
import {
  CUBE_LOADING_LOTTIE_DARK,
  CUBE_LOADING_LOTTIE_LIGHT,
  LOADING_LOTTIE_DARK,
  LOADING_LOTTIE_LIGHT,
} from '@/resources/animations';
import { AnimationView } from '../animation';
import styles from './dialogs.module.css';
import { Modal, ModalTitle } from './Modal';
import { useOwnedModal } from './useOwnedModal';

const ANIMATIONS = {
  dishes: { source: LOADING_LOTTIE_LIGHT, darkSource: LOADING_LOTTIE_DARK },
  cube: { source: CUBE_LOADING_LOTTIE_LIGHT, darkSource: CUBE_LOADING_LOTTIE_DARK },
};

interface LoadingCardProps {
  animation: keyof typeof ANIMATIONS;
  isOpen: boolean;
  onClose: () => void;
  children?: ReactNode;
}

export function LoadingCard({ animation, isOpen, onClose, children }: LoadingCardProps) {
  const { t } = useTranslation();
  return (
    <Modal isOpen={isOpen} onClose={onClose} ignoresBackdrop className={styles.loading}>
      <AnimationView {...ANIMATIONS[animation]} style={{ width: 80, height: 80 }} autoPlay loop />
      <ModalTitle>{t('network.loading')}</ModalTitle>
      {children}
    </Modal>
  );
}

/**
 * Showing the card doesn't render the owner, as the visibility lives in the owned modal. The
 * render function takes nothing from the owner, so its being read only once loses nothing.
 */
export function useSmallLoadingModal() {
  const { OwnedModal, show, hide } = useOwnedModal((_props, { isOpen, hide }) => (
    <LoadingCard animation="dishes" isOpen={isOpen} onClose={hide} />
  ));
  return { SmallLoadingModal: OwnedModal, showSmallLoadingModal: show, hideSmallLoadingModal: hide };
}

export interface LoadingModalHandle {
  show(): void;
  hide(): void;
}

/** Follows `isOpen` when that is given, and its handle otherwise. */
export function LoadingModal({ isOpen, ref }: { isOpen?: boolean; ref?: Ref<LoadingModalHandle> }) {
  const [isShown, setShown] = useState(false);
  // `false` counts as given: it keeps the modal closed whatever the handle does.
  const isControlled = isOpen !== undefined;
  // Under control, `show` stores false, so no forgotten call opens the modal once `isOpen` is
  // dropped. The handle must be rebuilt when `isControlled` changes, or `show` would go by the old
  // value.
  useImperativeHandle(ref, () => ({ show: () => setShown(!isControlled), hide: () => setShown(false) }), [
    isControlled,
  ]);
  return <LoadingCard animation="cube" isOpen={isOpen ?? isShown} onClose={() => setShown(false)} />;
}
