/*
 * Lays out the printing settings page, from the built-in printer down to a sample receipt. The
 * search and the saved printers are each obtained once, in Printers, and shared by the three
 * sections there, so that they work from the same lists. The remaining sections fetch what they
 * need themselves.
 */
import { useNavigation } from '@react-navigation/core';
import { useDeferredValue } from 'react';
import { useTranslation } from 'react-i18next';
import { SettingButtonRow } from '@/components/rows';
import { SettingsPage, SettingsSection } from '@/components/settings';
import { Card } from '@/components/surfaces';
import { useAddedPrinters } from '@/printing/hooks/useAddedPrinters';
import { usePrinterSearch } from '@/printing/hooks/usePrinterSearch';
import { AddedPrinterList } from './AddedPrinterList';
import { EmbeddedPrinterSection } from './EmbeddedPrinterSection';
import { FoundPrinterList } from './FoundPrinterList';
import { OtherPrinterActions } from './OtherPrinterActions';
import { PrintingOptions } from './PrintingOptions';
import { ReceiptSamplePreview } from './ReceiptSamplePreview';

/** What needs the search stands apart from the rest of the page, which a scan's progress then does not render. */
function Printers() {
  const search = usePrinterSearch();
  // One instance serves all three sections: the found list marks what is already added, and the
  // bulk actions work out what is still to add.
  const added = useAddedPrinters();
  return (
    <>
      <FoundPrinterList search={search} added={added.printers} />
      <AddedPrinterList added={added} />
      <OtherPrinterActions found={search.found} added={added} />
    </>
  );
}

export function PrintingSettingScreen() {
  const { t } = useTranslation();
  const navigation = useNavigation();
  // The sample lies far below, so the page's first frame does not wait for it.
  const isSampleShown = useDeferredValue(true, false);
  // isSampleShown is false in the first render, and React then renders again in the background
  // with true. The card and its title are there from the start, so only its content arrives later.
  // The button for a manual entry passes a mode but no printer, unlike the one in the list of
  // found printers.
  return (
    <SettingsPage title={t('printingSettings.title')} description={t('printingSettings.description')}>
      <EmbeddedPrinterSection />
      <SettingsSection>
        <SettingButtonRow
          faIcon="CirclePlus"
          title={t('printingSettings.manualAddPrinterIp')}
          variant="tinted"
          buttonText={t('actions.add')}
          onPress={() => navigation.navigate('AddPrinterScreen', { mode: 'add' })}
        />
      </SettingsSection>
      <Printers />
      <PrintingOptions />
      <Card title={t('printingSettings.receiptSample')}>{isSampleShown && <ReceiptSamplePreview />}</Card>
    </SettingsPage>
  );
}
