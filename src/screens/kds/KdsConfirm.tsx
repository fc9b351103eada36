/*
 * Asks for a yes or no in a small dialog, where cancelling closes it and the named action closes
 * it and then runs. The props this component does not use itself go straight through to the
 * dialog.
 */
import { useTranslation } from 'react-i18next';
import { Button } from '@/components/buttons';
import { Dialog } from '@/components/dialogs';

interface KdsConfirmProps {
  isOpen: boolean;
  onClose(): void;
  title: string;
  description: string;
  /** What the button says that goes ahead. */
  action: string;
  isDestructive?: boolean;
  onConfirm(): void;
  className?: string;
}

/** A question whose answer is named after what it does. */
export function KdsConfirm({ action, isDestructive, onConfirm, ...dialog }: KdsConfirmProps) {
  const { t } = useTranslation();
  // Closes first, so that an error in `onConfirm` cannot leave the question open.
  function confirm() {
    dialog.onClose();
    onConfirm();
  }
  const actions = (
    <>
      <Button variant="tinted" onClick={dialog.onClose}>
        {t('kds.common.cancel')}
      </Button>
      <Button variant={isDestructive ? 'danger' : 'accent'} onClick={confirm}>
        {action}
      </Button>
    </>
  );
  return <Dialog {...dialog} size="small" actions={actions} />;
}
