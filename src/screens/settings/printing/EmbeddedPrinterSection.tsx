/*
 * Renders the settings block for a terminal's built-in printer: a status row with a test-print
 * button, then the switches for its roles. The roles are read from the store and each change is
 * dispatched back to it, so the section keeps no copy of its own. A test print's promise is handed
 * to followTestPrint, and testPrintModal, rendered at the end of the section, shows how it went.
 */
import { useTranslation } from 'react-i18next';
import { Button } from '@/components/buttons';
import { SettingRow } from '@/components/rows';
import { SettingsSection } from '@/components/settings';
import { SET_EMBEDDED_PRINTERS_LOGICAL_NAME, useAppDispatch, useAppSelector } from '@/core/store';
import { useTerminal } from '@/core/terminal';
import { useBuiltInPrinter } from '@/printing/hooks/useBuiltInPrinter';
import { testPrintEmbeddedPrinter } from '@/printing/operations/printerSetup';
import { RECEIPT_ROLE } from '@/printing/rules/printerRoles';
import { AppIcon } from '@/resources/icons';
import { RoleSwitches } from './RoleSwitches';
import { useTestPrint } from './useTestPrint';

/** Shows only on a terminal with a built-in printer. */
export function EmbeddedPrinterSection() {
  const { t } = useTranslation();
  const terminal = useTerminal();
  const dispatch = useAppDispatch();
  const roles = useAppSelector(({ savedPrinterSlice }) => savedPrinterSlice.embeddedPrinters_logicalName);
  const state = useBuiltInPrinter();
  const { followTestPrint, testPrintModal } = useTestPrint();
  // The return comes after all the hooks because React needs the same hooks in the same order on
  // every render, also when there is no printer to show.
  if (!state) return null;

  const { isReady, description } = state;
  return (
    <SettingsSection title={t('printingSettings.embeddedPrinter')}>
      <SettingRow faIcon="Printer" title={t('printingSettings.sunmiPrinterName')} description={description}>
        <AppIcon
          icon={isReady ? 'CircleCheck' : 'CircleX'}
          size={22}
          color={isReady ? 'var(--success)' : 'var(--error)'}
        />
        <Button
          variant="success"
          disabled={!isReady}
          onClick={() => followTestPrint(testPrintEmbeddedPrinter(terminal))}
        >
          {t('printingSettings.testPrint')}
        </Button>
      </SettingRow>
      <RoleSwitches
        fixed={[RECEIPT_ROLE]}
        roles={roles}
        onChange={(changed) => dispatch(SET_EMBEDDED_PRINTERS_LOGICAL_NAME(changed))}
      />
      {testPrintModal}
    </SettingsSection>
  );
}
