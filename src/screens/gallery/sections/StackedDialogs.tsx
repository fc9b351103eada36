/*
 * Lets a form, a confirmation, a dropdown, a notice and a kitchen overlay be open together, to
 * show which lies above which. The form is the starting point: its buttons raise the banners and
 * ask the question, and accepting the question closes the form. Each layer has its own open state,
 * so closing one leaves the others as they are.
 */
import { useRef, useState } from 'react';
import { Button } from '@/components/buttons';
import { ConfirmationModal, Modal, ModalCloseButton, ModalTitle } from '@/components/dialogs';
import { TextField } from '@/components/fields';
import { Overlay } from '@/components/overlay';
import { showNotice } from '@/core/notices';
import styles from '../gallery.module.css';
import { Specimen } from '../Specimen';
import { useSampleText } from '../sampleTexts';
import { TerminalDropdown } from './Fields';

/** Everything that floats, on top of one another. */
export function StackedDialogs() {
  const sample = useSampleText();
  const [isEditing, setEditing] = useState(false);
  // The confirmation is a sibling written before the form, not a child of it, although it is
  // opened from a button inside the form.
  const [isAsking, setAsking] = useState(false);
  // Independent of the form, so the banner outlasts it and goes only when it is pressed.
  const [hasKitchenBanner, setKitchenBanner] = useState(false);
  const [name, setName] = useState('');
  // Given both to the field and to the modal as initialFocus, so that the name field takes the
  // focus on opening.
  const nameField = useRef<HTMLInputElement>(null);
  // Shared by the modal, its close button and the confirmation's accept. The name is not cleared,
  // so it is there again when the form reopens.
  const close = () => setEditing(false);

  function raiseBanners() {
    setKitchenBanner(true);
    showNotice({ title: sample('notifier.syncFailed'), alertType: 'error', duration: 60_000 });
  }

  return (
    <Specimen title="Modal, and the order of layers">
      <Button onClick={() => setEditing(true)}>Form</Button>
      <ConfirmationModal
        isOpen={isAsking}
        onClose={() => setAsking(false)}
        title={sample('checkout.cancelConfirmation')}
        description={sample('connectivitySettings.resetDataDescription')}
        onConfirm={close}
      />
      <Modal isOpen={isEditing} onClose={close} initialFocus={nameField} className={styles.form}>
        <ModalTitle className={styles.formTitle}>{sample('generalsSettings.deviceDetails')}</ModalTitle>
        <TextField ref={nameField} label={sample('outletAuth.name')} value={name} onChangeText={setName} />
        <TerminalDropdown label={sample('userAuth.posIdLabel')} />
        <Button variant="tinted" onClick={raiseBanners}>
          Raise banners
        </Button>
        <Button variant="danger" onClick={() => setAsking(true)}>
          {sample('actions.delete')}
        </Button>
        <ModalCloseButton onClose={close} />
      </Modal>
      {hasKitchenBanner && (
        <Overlay isOfKitchen>
          <Button variant="danger" className={styles.kitchenBanner} onClick={() => setKitchenBanner(false)}>
            Of the kitchen
          </Button>
        </Overlay>
      )}
    </Specimen>
  );
}
