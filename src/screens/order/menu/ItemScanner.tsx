/*
 * Listens for barcodes while the menu is mounted and renders nothing itself. A code is looked up
 * in the database, and the result is either one more of that item in the order or an error notice.
 */
import { useTranslation } from 'react-i18next';
import { findItemIdByCode } from '@/catalogue/operations/itemLookUp';
import { useIsScreenInFront } from '@/components/dialogs';
import { useBarcodeScanner } from '@/components/keypads';
import { useDatabase } from '@/core/database';
import { showNotice } from '@/core/notices';
import { useAppSelector } from '@/core/store';
import { useAddItem } from '@/ordering/hooks/useAddItem';

/** A scanned item is added once, at its current price: no keypad asks for an open price or quantity. */
export function ItemScanner() {
  const { t } = useTranslation();
  const db = useDatabase();
  const addItem = useAddItem();
  const isInFront = useIsScreenInFront();
  // The scanner setting is read through a selector, so switching it takes effect without mounting
  // the menu again.
  const isEnabled = useAppSelector((state) => state.generalSetting.isEnabled_externalBarcodeScanner);

  useBarcodeScanner({
    isEnabled,
    isInFront,
    onCode(code) {
      const itemId = findItemIdByCode(db, code);
      if (itemId) addItem({ itemId, qty: 1 });
      else
        showNotice({
          title: `${t('notifier.failedAddingToCart')} - 📦 ${t('notifier.noItemFound')}`,
          alertType: 'error',
        });
    },
    // A refusal is decided inside useBarcodeScanner and does not reach onCode, so no look-up takes
    // place and the user just gets the notice.
    onRefused: () => showNotice({ title: t('notifier.scanRefused'), alertType: 'error' }),
  });
  return null;
}
