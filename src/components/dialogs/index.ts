export { ConfirmationModal } from './ConfirmationModal';
export { BottomSheet, Dialog } from './Dialog';
export { hasOpenDialog } from './dialogStack';
export { InfoModal } from './InfoModal';
export { LoadingModal, type LoadingModalHandle, useLoginLoadingModal, useSmallLoadingModal } from './loadingModals';
export { Modal, ModalCloseButton, ModalDescription, ModalTitle } from './Modal';
export { SyncProgressModal, type SyncProgressModalProps } from './SyncProgressModal';
export { useOwnedModal } from './useOwnedModal';
export { useSmallConfirmationModal } from './useSmallConfirmationModal';
