import { showNotice } from '@/core/notices';
import { useOperations } from '@/core/useOperations';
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
import { wordRefusal } from '../rules/wordRefusal';

const TABLE_FAILURE = 'Open table error:';
const ORDER_FAILURE = 'Open order error:';

function withFailureNotice<Result>(title: string, work: () => Result): Result {
  try {
    return work();
  } catch (error) {
    showNotice({ title: `${title} ${wordRefusal(error, i18n.t)}`, alertType: 'error' });
    throw error;
  }
}

function withNotices(failureTitle: string, open: () => OpenedBill): string {
  const { billId, clearedCart } = withFailureNotice(failureTitle, open);
  if (clearedCart) showNotice({ title: i18n.t('notifier.clearedCart'), alertType: 'warn' });
  return billId;
}

const OPERATIONS = {
  openTrans: (terminal: Seller, table: BillTable) => withNotices(TABLE_FAILURE, () => openTrans(terminal, table)),
  openQuickBill: (terminal: Seller) => withNotices(ORDER_FAILURE, () => openQuickBill(terminal)),
  switchOpenTrans: (terminal: Seller, billId: string) =>
    withNotices(ORDER_FAILURE, () => switchOpenTrans(terminal, billId)),
  clearOpenTrans: leaveBill,
  resetEmptyQuickDraft,
  isEmptyQuickHold(terminal: Seller, billId: string) {
    const isEmpty = isEmptyQuickHold(terminal, billId);
    if (isEmpty) showNotice({ title: i18n.t('quickService.nothingToHold'), alertType: 'warn' });
    return isEmpty;
  },
};

const LOG_TITLES = { openTrans: TABLE_FAILURE, openQuickBill: 'Open quick bill error:' };

/** Opening and leaving bills, with the banners that go with it. */
export function useOpenTrans() {
  return useOperations(OPERATIONS, LOG_TITLES);
}
