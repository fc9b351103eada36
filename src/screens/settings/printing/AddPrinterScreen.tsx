/*
 * Shows one form per printer draft and submits them all with a single button. The drafts, their
 * state and the purpose come from usePrinterForms, which also receives the way back to the
 * previous screen. The purpose selects the title and button text, and lets the address be typed
 * only for 'manual' and 'edit'.
 */
import { type RouteProp, useNavigation, useRoute } from '@react-navigation/core';
import { useTranslation } from 'react-i18next';
import { PrimaryButton } from '@/components/buttons';
import { SettingsPage } from '@/components/settings';
import type { RouteParams } from '@/core/navigation';
import { usePrinterForms } from '@/printing/hooks/usePrinterForms';
import { PrinterDetailsForm } from './PrinterDetailsForm';

const BUTTON_TEXTS = {
  manual: 'printingSettings.addPrinter',
  found: 'printingSettings.addPrinter',
  bulk: 'printingSettings.addPrinters',
  edit: 'actions.save',
} as const;

export function AddPrinterScreen() {
  const { t } = useTranslation();
  const navigation = useNavigation();
  const { params = {} } = useRoute<RouteProp<{ page: RouteParams['AddPrinterScreen'] }>>();
  const { purpose, drafts, state, twinOf, canSubmit, change, submit } = usePrinterForms(params, () =>
    navigation.goBack(),
  );
  // Only the first draft without roles is marked, and only in the 'roleMissing' state. With 1, 0
  // and 0 roles the result is 1, so the second form is marked; otherwise -1 matches no form.
  const firstWithoutRole = state === 'roleMissing' ? drafts.findIndex(({ roles }) => roles.length === 0) : -1;

  return (
    <SettingsPage
      hasBackButton
      title={t(purpose === 'edit' ? 'printingSettings.editPrinter' : 'printingSettings.addPrinter')}
      footer={
        <PrimaryButton
          buttonText={t(BUTTON_TEXTS[purpose])}
          buttonAction={submit}
          disabled={!canSubmit}
          busy={state === 'saving'}
        />
      }
    >
      {drafts.map((draft, index) => (
        <PrinterDetailsForm
          key={index}
          draft={draft}
          twin={twinOf(draft)}
          isAddressTyped={purpose === 'manual' || purpose === 'edit'}
          needsRole={index === firstWithoutRole}
          onChange={(changed) => change(index, changed)}
        />
      ))}
    </SettingsPage>
  );
}
