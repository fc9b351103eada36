import { formatErrorMessage } from '@/core/errors';
import { showNotice } from '@/core/notices';
import { i18n } from '@/resources/texts';
import type { BillTable } from '../operations/billCreation';
import type { Seller } from '../operations/bills';
import {
  isEmptyQuickHold,
  leaveBill,
  type OpenedBill,
  openQuickBill,
  openTrans,
  resetEmptyQuickDraft,
  switchOpenTrans,
} from '../operations/openBill';
import { useOperations } from './useOperations';

function withNotices(failureTitle: string, open: () => OpenedBill): string {
  try {
    const { billId, clearedCart } = open();
    if (clearedCart) showNotice({ title: i18n.t('notifier.clearedCart'), alertType: 'warn' });
    return billId;
  } catch (error) {
    console.error(failureTitle, error);
    showNotice({ title: `${failureTitle} ${formatErrorMessage(error)}`, alertType: 'error' });
    throw error;
  }
}

const OPERATIONS = {
  openTrans: (terminal: Seller, table: BillTable) => withNotices('Open table error:', () => openTrans(terminal, table)),
  openQuickBill: (terminal: Seller) => withNotices('Open order error:', () => openQuickBill(terminal)),
  switchOpenTrans: (terminal: Seller, billId: string) =>
    withNotices('Open order error:', () => switchOpenTrans(terminal, billId)),
  clearOpenTrans: leaveBill,
  resetEmptyQuickDraft,
  isEmptyQuickHold(terminal: Seller, billId: string) {
    const isEmpty = isEmptyQuickHold(terminal, billId);
    if (isEmpty) showNotice({ title: i18n.t('quickService.nothingToHold'), alertType: 'warn' });
    return isEmpty;
  },
};

/** Opening and leaving bills, with the banners that go with it. */
export function useOpenTrans() {
  return useOperations(OPERATIONS);
}
