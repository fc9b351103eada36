import { type CSSProperties, startTransition, useCallback, useEffect, useMemo, useState } from 'react';
import { shallowEqual } from 'react-redux';
import { totalsStateOf } from '@/checkout/rules/totals';
import { runAfterFrames } from '@/core/idle';
import { useAppSelector } from '@/core/store';
import { useTerminal } from '@/core/terminal';
import { type ExternalDisplayUpdate, onUpdateExternalDisplay } from '@/gateways/operations/externalDisplay';
import { useOpenBill, useOpenLines } from '@/ordering/hooks/useOpenBill';
import { displayScale } from '@/settings/rules/displayScale';
import { BillPanel } from './BillPanel';
import styles from './customerDisplay.module.css';
import { IdleContent } from './IdleContent';
import { PaymentPanel } from './PaymentPanel';

/** The display shares the page's thread with staff's taps, so it draws a change only after their screen has. */
function useDeferredSale() {
  const hasBill = useAppSelector((state) => state.openTrans.transactionId !== '');
  const bill = useOpenBill();
  const { cart, sent } = useOpenLines();
  const totals = useAppSelector(totalsStateOf, shallowEqual);
  const sale = useMemo(
    () => (hasBill && cart.length + sent.length > 0 ? { bill, cart, sent, totals } : undefined),
    [hasBill, bill, cart, sent, totals],
  );
  // `useDeferredValue` would not do: its work often lands in the very frame that staff are waiting for.
  const [shown, setShown] = useState(sale);
  useEffect(() => void runAfterFrames(() => startTransition(() => setShown(sale))), [sale]);
  return shown;
}

function useScale() {
  const [scale, setScale] = useState(1);
  const measure = useCallback((area: HTMLElement | null) => {
    if (!area) return;
    const observer = new ResizeObserver(() => setScale(displayScale(area.clientWidth, area.clientHeight)));
    observer.observe(area);
    return () => observer.disconnect();
  }, []);
  return { scale, measure };
}

/** What the guest sees across the counter. It fills the element that it is started in. */
export function CustomerDisplayScreen() {
  const terminal = useTerminal();
  const sale = useDeferredSale();
  const { scale, measure } = useScale();
  const [payment, setPayment] = useState<ExternalDisplayUpdate>({});
  useEffect(() => onUpdateExternalDisplay(terminal, setPayment), [terminal]);

  const isPaying = sale && (payment.paymentQrCode || payment.paymentUrl);
  return (
    <div ref={measure} className={styles.display} style={{ '--scale': scale } as CSSProperties}>
      <div className={styles.stage}>{isPaying ? <PaymentPanel {...payment} /> : <IdleContent />}</div>
      {sale && <BillPanel {...sale} />}
    </div>
  );
}
