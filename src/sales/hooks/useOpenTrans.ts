/*
 * Wraps the operations that open and leave bills, so that whatever they did to unsent dishes is
 * told in a banner. An opening goes through `withNotices`, which words a failure and throws it on,
 * or else reports the dropped dishes and returns just the bill's ID. Leaving a closed bill and
 * holding an empty one report from their results in the same way.
 */
import { showNotice } from '@/core/notices';
import { useOperations } from '@/core/useOperations';
import { i18n, type TextKey } from '@/resources/texts';
import { wordBillPlace } from '@/tables/operations/billPlace';
import type { BillTable } from '../operations/billCreation';
import type { Seller } from '../operations/bills';
import {
  isEmptyQuickHold,
  leaveBill,
  leaveClosedBill,
  type OpenedBill,
  openQuickBill,
  openTrans,
  resetEmptyQuickDraft,
  switchOpenTrans,
  type UnsentDishes,
} from '../operations/openBill';
import { wordLines } from '../rules/wordLines';
import { wordRefusal } from '../rules/wordRefusal';

function withFailureNotice<Result>(title: TextKey, work: () => Result): Result {
  try {
    return work();
  } catch (error) {
    showNotice({ title: `${i18n.t(title)} ${wordRefusal(error, i18n.t)}`, alertType: 'error' });
    // Thrown on after the banner, so that the caller stops there instead of going on without a
    // bill ID.
    throw error;
  }
}

/**
 * `titleKey` says what happened to the bill and `fate` what became of its dishes. Both texts get
 * the same facts, so either may name the table or the items.
 */
function tellOfUnsent(
  terminal: Seller,
  { bill, lines }: UnsentDishes,
  titleKey: 'closedElsewhere' | 'clearedCart',
  fate: 'stillInCart' | 'notOrdered',
): void {
  const facts = { table: wordBillPlace(terminal, bill), items: wordLines(lines) };
  const [title, description] = [i18n.t(`notifier.${titleKey}`, facts), i18n.t(`notifier.${fate}`, facts)];
  showNotice({ title, description, alertType: 'warn', stopsTaps: true });
}

function withNotices(terminal: Seller, failureTitle: TextKey, open: () => OpenedBill): string {
  const { billId, dropped } = withFailureNotice(failureTitle, open);
  // Outside the failure wrapper: by now the bill is open, and this banner tells of dishes left
  // behind on the one before it.
  if (dropped) tellOfUnsent(terminal, dropped, 'clearedCart', 'notOrdered');
  return billId;
}

const OPERATIONS = {
  openTrans: (terminal: Seller, table: BillTable) =>
    withNotices(terminal, 'notifier.openTableError', () => openTrans(terminal, table)),
  openQuickBill: (terminal: Seller) => withNotices(terminal, 'notifier.openOrderError', () => openQuickBill(terminal)),
  switchOpenTrans: (terminal: Seller, billId: string) =>
    withNotices(terminal, 'notifier.openOrderError', () => switchOpenTrans(terminal, billId)),
  clearOpenTrans: leaveBill,
  leaveClosedBill(terminal: Seller): void {
    // This calls the imported operation, not itself, since a method's name is not in scope in its
    // own body. The three results are checked independently, and `closed` is worded without any
    // dishes.
    const { kept, dropped, closed } = leaveClosedBill(terminal);
    if (kept) tellOfUnsent(terminal, kept, 'closedElsewhere', 'stillInCart');
    if (dropped) tellOfUnsent(terminal, dropped, 'closedElsewhere', 'notOrdered');
    if (closed) {
      const title = i18n.t('notifier.closedElsewhere', { table: wordBillPlace(terminal, closed) });
      showNotice({ title, alertType: 'warn', stopsTaps: true });
    }
  },
  resetEmptyQuickDraft,
  isEmptyQuickHold(terminal: Seller, billId: string) {
    const isEmpty = isEmptyQuickHold(terminal, billId);
    if (isEmpty) showNotice({ title: i18n.t('quickService.nothingToHold'), alertType: 'warn' });
    return isEmpty;
  },
};

/**
 * Console titles for failures, in fixed English, whereas the banners above are translated.
 */
const LOG_TITLES = { openTrans: 'Open table error:', openQuickBill: 'Open quick bill error:' };

/** Opening and leaving bills, with the banners that go with it. */
export function useOpenTrans() {
  return useOperations(OPERATIONS, LOG_TITLES);
}
