/*
 * Gathers the actions that concern several printers at once: a cash drawer test, adding all found
 * printers, and removing or disconnecting the SDK printers. Which rows appear depends on the two
 * props: the add row needs found printers that are not yet saved, and the last two need
 * added.hasSdk. The component holds no state, so the rows follow the caller's search and saved
 * list on each render.
 */
import { useNavigation } from '@react-navigation/core';
import { useTranslation } from 'react-i18next';
import { SettingButtonRow } from '@/components/rows';
import { SettingsSection } from '@/components/settings';
import { showNotice } from '@/core/notices';
import type { SavedPrinter } from '@/core/store';
import type { AddedPrinters } from '@/printing/hooks/useAddedPrinters';
import { useEthernetPrinter } from '@/printing/hooks/useEthernetPrinter';
import { printersBeyond } from '@/printing/rules/printerForm';

export function OtherPrinterActions({ found, added }: { found: readonly SavedPrinter[]; added: AddedPrinters }) {
  const { t } = useTranslation();
  const navigation = useNavigation();
  const { openCashDrawers } = useEthernetPrinter();
  // This same list decides whether the row shows and is what AddPrinterScreen receives, so that
  // screen is never opened from here with an empty list. It goes under the key printers, whereas
  // adding a single printer uses printer and mode.
  const notYetAdded = printersBeyond(found, added.printers);

  function testCashDrawer() {
    // The call is not awaited, so the notice appears at once and tells that opening has begun, not
    // that a drawer did open.
    void openCashDrawers();
    showNotice({ title: t('printingSettings.openingCashDrawer'), alertType: 'success' });
  }

  return (
    <SettingsSection title={t('printingSettings.other')}>
      <SettingButtonRow
        faIcon="Store"
        title={t('printingSettings.testCashDrawer')}
        variant="tinted"
        buttonText={t('actions.confirm')}
        onPress={testCashDrawer}
      />
      {notYetAdded.length > 0 && (
        <SettingButtonRow
          faIcon="CirclePlus"
          title={t('printingSettings.addAllPrinters')}
          description={t('printingSettings.addAllPrintersDesc')}
          variant="accent"
          buttonText={t('actions.addAll')}
          onPress={() => navigation.navigate('AddPrinterScreen', { printers: notYetAdded })}
        />
      )}
      {added.hasSdk && (
        <>
          <SettingButtonRow
            faIcon="CircleX"
            title={t('printingSettings.removeAllPrinters')}
            description={t('printingSettings.removeAllPrintersDesc')}
            variant="dangerTinted"
            buttonText={t('actions.remove')}
            onPress={added.removeAllSdkPrinters}
          />
          <SettingButtonRow
            faIcon="Unlink"
            title={t('printingSettings.disconnectPrinters')}
            description={t('printingSettings.disconnectPrintersDesc')}
            variant="tinted"
            buttonText={t('actions.disconnect')}
            onPress={added.disconnectSdkPrinters}
          />
        </>
      )}
    </SettingsSection>
  );
}
