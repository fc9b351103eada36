/*
 * Looks for printers through the SDK and by scanning a range of addresses. A full search does both
 * at once and joins the results, while a typed range is only scanned. Printers show up in state as
 * the scan meets them, and the final list then takes their place. One `signal` object is shared
 * with the running scans; it is set to cancelled when the screen goes, and the full search checks
 * it before it gives a notice.
 */
import { useEffect, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { showNotice } from '@/core/notices';
import type { SavedPrinter } from '@/core/store';
import { useTerminal } from '@/core/terminal';
import { devicesOf } from '../operations/devices';
import { resolveScanRange } from '../operations/probing';
import { scanSubnetForPrinters } from '../operations/scanning';
import { searchLocalNetwork } from '../operations/sdkPrinters';
import { isIpv4Prefix } from '../rules/discovery';
import { draftOf, printerOf, printersBeyond } from '../rules/printerForm';
import { showSetupFailure } from './setupNotices';

export interface PrinterScanStatus {
  /** As "192.168.1.x"; "" before the first scan, and on a terminal without an address. */
  range: string;
  done: number;
  total: number;
  skipped: number;
  running: boolean;
  found: number;
}

const NO_SCAN: PrinterScanStatus = { range: '', done: 0, total: 0, skipped: 0, running: false, found: 0 };

/**
 * Goes through the form's draft and back, so that a found printer has the shape of one that was
 * typed in. The roles are emptied, whatever the finder reported.
 */
const withoutRoles = (found: Partial<SavedPrinter>) => printerOf({ ...draftOf(found), roles: [] });

/** Searches the network for printers. A search ends with the screen that started it, and says nothing more. */
export function usePrinterSearch() {
  const { t } = useTranslation();
  const terminal = useTerminal();
  const [found, setFound] = useState<SavedPrinter[]>([]);
  const [scanned, setScanned] = useState<SavedPrinter[]>([]);
  const [status, setStatus] = useState(NO_SCAN);
  const [isSearching, setSearching] = useState(false);
  // One object for the whole life of the hook. Running scans hold it by reference, so a new object
  // on a later render would not tell them of the unmount.
  const signal = useRef({ cancelled: false }).current;

  useEffect(() => {
    // React's strict mode runs the cleanup and then the effect again on the same ref. Without this
    // line the signal would stay cancelled on a screen that is still there.
    signal.cancelled = false;
    return () => {
      signal.cancelled = true;
    };
  }, [signal]);

  async function scanPrinterRange(prefix?: string): Promise<SavedPrinter[]> {
    // Merges into the latest status, so that reports arriving before the next render do not undo
    // each other.
    const report = (change: Partial<PrinterScanStatus>) => setStatus((before) => ({ ...before, ...change }));
    setStatus({ ...NO_SCAN, total: 254, running: true });
    setScanned([]);
    report({ range: await resolveScanRange(prefix) });
    const results = await scanSubnetForPrinters({
      prefix,
      signal,
      onFound: (printer) => setScanned((before) => [...before, withoutRoles(printer)]),
      onProgress: (done, total, skipped) => report({ done, total, skipped }),
    });
    const printers = results.map(withoutRoles);
    // Replaces what `onFound` gathered, so the list and the count in `found` come from the same
    // results.
    setScanned(printers);
    report({ running: false, found: printers.length });
    return printers;
  }

  async function searchFoundPrinters() {
    setSearching(true);
    try {
      // If either search rejects, the whole one counts as failed, and `found` keeps the printers
      // of the search before it.
      const [ofSdk, ofScan] = await Promise.all([searchLocalNetwork(devicesOf(terminal).sdk), scanPrinterRange()]);
      if (signal.cancelled) return;
      const printers = [...ofSdk.map(withoutRoles), ...printersBeyond(ofScan, ofSdk)];
      setFound(printers);
      if (printers.length > 0) showNotice({ title: t('printingNotifier.foundPrinters'), alertType: 'success' });
      else showNotice({ title: t('printingNotifier.noPrintersFound'), alertType: 'warn' });
    } catch (error) {
      if (!signal.cancelled) showSetupFailure('printingNotifier.failedToFindPrinters', error);
    } finally {
      setSearching(false);
    }
  }

  function searchRange(prefix: string) {
    // Not awaited, since the screen follows the scan through `status` and `scanned`.
    if (isIpv4Prefix(prefix)) void scanPrinterRange(prefix);
    else showNotice({ title: t('printScan.invalidRange'), alertType: 'warn' });
  }

  return {
    /** Of the last completed search of the terminal's own network. */
    found,
    /** With what the latest scan has met so far. */
    shown: [...found, ...printersBeyond(scanned, found)],
    status,
    isBusy: isSearching || status.running,
    searchFoundPrinters,
    searchRange,
  };
}

export type PrinterSearch = ReturnType<typeof usePrinterSearch>;
