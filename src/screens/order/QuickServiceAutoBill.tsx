import { useLayoutEffect } from 'react';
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

  // A layout effect rests while the tab is covered, and so never takes a bill from under the checkout.
  useLayoutEffect(() => startDailyDraftReset(terminal), [terminal]);

  useLayoutEffect(() => {
    if (billId || !outletId || !posId) return;
    function open() {
      // The store may be further by now.
      if (terminal.store.getState().openTrans.transactionId) return;
      try {
        openQuickBill();
      } catch {
        // It has shown its banner, and the next tap tries again.
      }
    }
    open();
    window.addEventListener('pointerdown', open, { capture: true });
    return () => window.removeEventListener('pointerdown', open, { capture: true });
  }, [terminal, openQuickBill, billId, outletId, posId]);

  return null;
}
