import { Fragment, type ReactNode } from 'react';
import { useAppSelector } from '@/core/store';

/**
 * What stands in here starts afresh with each open bill, so a dialog closes with the bill it was opened on. Else a
 * "Void Table" meant for an order that was closed elsewhere would hit the one that quick service has opened since.
 */
export function BillScope({ children }: { children: ReactNode }) {
  const billId = useAppSelector((state) => state.openTrans.transactionId);
  return <Fragment key={billId}>{children}</Fragment>;
}
