/*
 * Lists the printers that a network search has found and lets staff search another address range.
 * The search object comes from the caller and drives everything here: its results fill the card,
 * its busy flag holds back both search buttons, and its status feeds the notice above the range
 * field. Adding a printer saves nothing here; it opens AddPrinterScreen with the found entry
 * filled in.
 */
import { useNavigation } from '@react-navigation/core';
import { type FormEvent, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { Button } from '@/components/buttons';
import { TextField } from '@/components/fields';
import { Badge } from '@/components/indicators';
import { Notice } from '@/components/surfaces';
import type { SavedPrinter } from '@/core/store';
import type { PrinterScanStatus, PrinterSearch } from '@/printing/hooks/usePrinterSearch';
import { keepDigitsAndDots } from '@/printing/rules/printerForm';
import { PrinterListCard } from './PrinterListCard';
import styles from './printing.module.css';

/**
 * While the scan runs, the notice counts progress, for example 40 of 254; afterwards it gives the
 * number found instead. Skipped addresses are mentioned only once the scan has ended and only if
 * there were some. Without a range there is nothing to report, so no notice shows.
 */
function ScanStatus({ range, done, total, skipped, running, found }: PrinterScanStatus) {
  const { t } = useTranslation();
  if (!range) return null;
  return (
    <Notice tone="neutral" icon="Search">
      <p>{running ? t('printScan.searching', { range, done, total }) : t('printScan.done', { range, count: found })}</p>
      {!running && skipped > 0 && <p className={styles.hint}>{t('printScan.skipped', { count: skipped })}</p>}
    </Notice>
  );
}

function ScanBox({ search }: { search: PrinterSearch }) {
  const { t } = useTranslation();
  const [prefix, setPrefix] = useState('');

  function submit(event: FormEvent) {
    // Without this the browser would carry out its own form submission and reload the page.
    event.preventDefault();
    search.searchRange(prefix);
  }

  return (
    <form className={styles.scanBox} onSubmit={submit}>
      <ScanStatus {...search.status} />
      <div className={styles.range}>
        <TextField
          label={t('printScan.otherRange')}
          placeholder="192.168.100"
          inputMode="decimal"
          value={prefix}
          onChangeText={(text) => setPrefix(keepDigitsAndDots(text))}
        />
        <Button type="submit" variant="tinted" disabled={search.isBusy}>
          {t('printScan.search')}
        </Button>
      </div>
      <p className={styles.hint}>{t('printScan.otherRangeHint')}</p>
    </form>
  );
}

export function FoundPrinterList({ search, added }: { search: PrinterSearch; added: readonly SavedPrinter[] }) {
  const { t } = useTranslation();
  const navigation = useNavigation();

  function actionsOf(printer: SavedPrinter) {
    // The address alone decides, so a found printer counts as added even if its saved entry has
    // another port. The button stays usable in that case and only looks less prominent.
    const isAdded = added.some(({ address }) => address === printer.address);
    return (
      <>
        {isAdded && (
          <Badge tone="success" icon="Check">
            {t('printingSettings.isAdded')}
          </Badge>
        )}
        <Button
          variant={isAdded ? 'tinted' : 'accent'}
          icon="CirclePlus"
          onClick={() => navigation.navigate('AddPrinterScreen', { printer, mode: 'add' })}
        >
          {t('actions.add')}
        </Button>
      </>
    );
  }

  return (
    <PrinterListCard
      title={t('printingSettings.foundPrinterIP')}
      data={search.shown}
      onPressRefresh={search.searchFoundPrinters}
      refreshButtonLoading={search.isBusy}
      leadsOn={search.shown.length === 0}
      actionsOf={actionsOf}
    >
      <ScanBox search={search} />
    </PrinterListCard>
  );
}
