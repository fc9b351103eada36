import { useLayoutEffect, useRef } from 'react';
import { useAppSelector } from '@/core/store';
import { useTerminal } from '@/core/terminal';
import { startDailyDraftReset } from '@/ordering/operations/openBillUpkeep';
import { useOpenTrans } from '@/sales/hooks/useOpenTrans';

/** Keeps an order open for the next guest. */
export function QuickServiceAutoBill() {
  const terminal = useTerminal();
  const { openQuickBill } = useOpenTrans();
  const billId = useAppSelector((state) => state.openTrans.transactionId);
  const outletId = useAppSelector((state) => state.generalSetting.selectedOutlet_id);
  const posId = useAppSelector((state) => state.generalSetting.isSelected_POSID);
  const hasFailed = useRef(false);

  // A layout effect rests while the tab is covered, and so never takes a bill from under the checkout.
  useLayoutEffect(() => startDailyDraftReset(terminal), [terminal]);

  // `billId` says when to look; the store may be further by then.
  useLayoutEffect(() => {
    if (terminal.store.getState().openTrans.transactionId) hasFailed.current = false;
    else if (outletId && posId && !hasFailed.current) {
      try {
        openQuickBill();
      } catch {
        // It has shown its banner, which must not come again and again.
        hasFailed.current = true;
      }
    }
  }, [terminal, openQuickBill, billId, outletId, posId]);

  return null;
}
