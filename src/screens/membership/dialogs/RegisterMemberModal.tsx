/*
 * Wraps the shared registration form in a dialog for the checkout: the hook supplies the fields,
 * the element to focus first and the submit handler, and this component adds the frame and
 * buttons.
 */
import { useTranslation } from 'react-i18next';
import { Dialog } from '@/components/dialogs';
import { showNotice } from '@/core/notices';
import { useRegistrationForm } from '../forms/useRegistrationForm';
import { FormActions } from './FormActions';

/** Mount it while it is open. The new member is not logged in. */
export function RegisterMemberModal({ onClose }: { onClose(): void }) {
  const { t } = useTranslation();
  // The callback runs after a successful submit, so a refused one leaves the dialog open with its
  // input.
  const { fields, firstField, submit, isLoading } = useRegistrationForm('checkout', () => {
    showNotice({ title: t('membershipSettings.registerSuccess'), alertType: 'success' });
    onClose();
  });
  return (
    <Dialog
      isOpen
      title={t('membershipSettings.registerMember')}
      initialFocus={firstField}
      onClose={onClose}
      onSubmit={submit}
      actions={
        <FormActions submitText={t('membershipSettings.registerMemberButton')} busy={isLoading} onCancel={onClose} />
      }
    >
      {fields}
    </Dialog>
  );
}
