import { useMemo } from 'react';
import { useQuery } from '@/core/database';
import { useAppSelector } from '@/core/store';
import { unpaidLinesOf } from '@/sales/operations/bills';
import { quantitiesByItem } from '../rules/itemPress';

/** By item id: what is in the cart, plus what is sent and unpaid. */
export function useOrderedQuantities(): ReadonlyMap<string, number> {
  const billId = useAppSelector((state) => state.openTrans.transactionId);
  const cart = useAppSelector((state) => state.cartList.cartItems);
  const sent = useQuery((db) => unpaidLinesOf(db, billId).select(['itemId', 'qty']));
  return useMemo(() => quantitiesByItem([...sent, ...cart]), [sent, cart]);
}
