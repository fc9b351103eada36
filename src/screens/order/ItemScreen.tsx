/*
 * Shows the menu beside the cart and lets go of a bill once it is no longer unpaid. The menu
 * stands outside `BillScope` and so keeps its state from one bill to the next, while the cart
 * starts afresh.
 */
import { useIsFocused } from '@react-navigation/core';
import { useLayoutEffect } from 'react';
import { useRecord } from '@/core/database';
import { useAppSelector } from '@/core/store';
import { useIsLandscape } from '@/resources/theme';
import { useOpenTrans } from '@/sales/hooks/useOpenTrans';
import { BillScope } from './BillScope';
import { CartVariant } from './cart';
import styles from './ItemScreen.module.css';
import { ItemMenu } from './menu/ItemMenu';

/** Not while another screen is in front: the checkout still shows the bill that it has just closed. */
function useLeavingClosedBill() {
  const { leaveClosedBill } = useOpenTrans();
  const isFocused = useIsFocused();
  const billId = useAppSelector((state) => state.openTrans.transactionId);
  // A bill whose record isn't found has no status and so counts as closed too.
  const isUnpaid = useRecord('TransactionV2', billId, ['status'])?.status === 'Unpaid';
  // A layout effect runs before the browser paints, so the cart of a closed bill doesn't flash up.
  // Focus is a dependency, so coming back to this screen repeats the check.
  useLayoutEffect(() => {
    if (isFocused && billId && !isUnpaid) leaveClosedBill();
  }, [leaveClosedBill, isFocused, billId, isUnpaid]);
}

export function ItemScreenBody() {
  useLeavingClosedBill();
  return (
    <div className={styles.screen} data-landscape={useIsLandscape()}>
      <ItemMenu />
      <BillScope>
        <CartVariant />
      </BillScope>
    </div>
  );
}
