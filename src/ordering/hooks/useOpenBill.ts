import { transItemsOf, useCount, useQuery, useRecord } from '@/core/database';
import { useAppSelector } from '@/core/store';
import { unpaidLinesOf } from '@/sales/operations/bills';
import { totalQuantity } from '../rules/cartRows';

const useOpenBillId = () => useAppSelector((state) => state.openTrans.transactionId);

export const useOpenBill = () => useRecord('TransactionV2', useOpenBillId());

/** The open bill's lines: those still in the cart, and those sent but not paid. */
export function useOpenLines() {
  const billId = useOpenBillId();
  const cart = useAppSelector((state) => state.cartList.cartItems);
  const sent = useQuery((db) => unpaidLinesOf(db, billId));
  return { cart, sent };
}

export function useOpenQuantity(): number {
  const { cart, sent } = useOpenLines();
  return totalQuantity([...cart, ...sent]);
}

export function useHasOpenLines(): boolean {
  const billId = useOpenBillId();
  const hasCart = useAppSelector((state) => state.cartList.cartItems.length > 0);
  return useCount((db) => unpaidLinesOf(db, billId)) > 0 || hasCart;
}

/** Nothing was ever ordered on it, by staff or by guests, and nothing waits in the cart. */
export function useIsUntouched(): boolean {
  const billId = useOpenBillId();
  const hasCart = useAppSelector((state) => state.cartList.cartItems.length > 0);
  return useCount((db) => transItemsOf(db, billId)) === 0 && !hasCart;
}
