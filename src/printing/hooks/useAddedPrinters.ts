/*
 * Joins two sources of printers for the settings screen: those that the SDK reports, held in local
 * state, and the saved ones, read live from the store. The SDK's list is loaded on focus, on a
 * manual refresh and after each successful change. Failures end in a banner and are not thrown to
 * the caller.
 */
import { useFocusEffect } from '@react-navigation/core';
import { useCallback, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { type AlertType, showNotice } from '@/core/notices';
import { type SavedPrinter, useAppSelector } from '@/core/store';
import { useTerminal } from '@/core/terminal';
import type { TextKey } from '@/resources/texts';
import { ABSENT_PRINTER_SDK } from '../operations/absentDevices';
import { devicesOf } from '../operations/devices';
import { removeListedPrinter } from '../operations/printerSetup';
import { getAddedPrinter } from '../operations/sdkPrinters';
import { showSetupFailure } from './setupNotices';

/** The SDK's printers and the saved ones as one list. Every step says in a banner how it went. */
export function useAddedPrinters() {
  const { t } = useTranslation();
  const terminal = useTerminal();
  const { sdk } = devicesOf(terminal);
  const saved = useAppSelector(({ savedPrinterSlice }) => savedPrinterSlice.printers);
  const [ofSdk, setOfSdk] = useState<SavedPrinter[]>([]);
  const [isRefreshing, setRefreshing] = useState(false);

  /** Nothing when the list cannot be had. */
  const loadSdkPrinters = useCallback(async () => {
    try {
      const printers = await getAddedPrinter(sdk);
      setOfSdk(printers);
      // Returned as well as stored, because `ofSdk` in the running render still holds the old
      // list.
      return printers;
    } catch (error) {
      showSetupFailure('printingNotifier.failedToGetPrinters', error);
      return undefined;
    }
  }, [sdk]);

  // `void` drops the promise, since a focus effect may return nothing but a cleanup function.
  useFocusEffect(useCallback(() => void loadSdkPrinters(), [loadSdkPrinters]));

  async function refreshAddedPrinters() {
    setRefreshing(true);
    const listed = await loadSdkPrinters();
    setRefreshing(false);
    // The failure already has its banner; an empty list is not a failure and goes on.
    if (!listed) return;
    if (listed.length + saved.length === 0)
      showNotice({ title: t('printingNotifier.noPrinterAdded'), alertType: 'warn' });
    else showNotice({ title: t('printingNotifier.addedPrintersListed'), alertType: 'success' });
  }

  // Takes a step that is already under way, waits for it and reports the result. The list is
  // loaded again only after success. A failing reload shows its own banner and never the `failed`
  // text, as `loadSdkPrinters` catches its errors.
  async function change(step: Promise<void>, done: TextKey, failed: TextKey, alertType: AlertType = 'success') {
    try {
      await step;
      showNotice({ title: t(done), alertType });
      await loadSdkPrinters();
    } catch (error) {
      showSetupFailure(failed, error);
    }
  }

  // The SDK's printers come first, and a printer known to both sources would be listed twice.
  return {
    printers: [...ofSdk, ...saved],
    /** Without it, the steps for all of its printers can only fail. */
    hasSdk: sdk !== ABSENT_PRINTER_SDK,
    isRefreshing,
    refreshAddedPrinters,
    remove: (printer: SavedPrinter) =>
      change(
        removeListedPrinter(terminal, printer),
        'printingNotifier.printerRemovedSuccess',
        'printingNotifier.failedToRemovePrinter',
      ),
    removeAllSdkPrinters: () =>
      change(
        sdk.bixolonRemoveAllPrinters(),
        'printingNotifier.allPrintersRemovedSuccess',
        'printingNotifier.failedToRemoveAllPrinters',
      ),
    // Success is shown as a warning here, not in the default style.
    disconnectSdkPrinters: () =>
      change(
        sdk.bixolonDisconnect(),
        'printingNotifier.disconnectingPrinters',
        'printingNotifier.failedToDisconnectPrinter',
        'warn',
      ),
  };
}

export type AddedPrinters = ReturnType<typeof useAddedPrinters>;
