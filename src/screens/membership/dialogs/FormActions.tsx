/*
 * Supplies the cancel and submit buttons of a dialog; the second has no click handler and relies
 * on the form's submit to do the work.
 */
import { useTranslation } from 'react-i18next';
import { Button } from '@/components/buttons';

interface FormActionsProps {
  submitText: string;
  busy?: boolean;
  onCancel(): void;
}

export function FormActions({ submitText, busy, onCancel }: FormActionsProps) {
  const { t } = useTranslation();
  return (
    <>
      <Button variant="tinted" onClick={() => onCancel()}>
        {t('actions.cancel')}
      </Button>
      <Button type="submit" busy={busy}>
        {submitText}
      </Button>
    </>
  );
}
