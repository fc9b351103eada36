import { transItemsOf, useCount, useQuery } from '@/core/database';
import { type RootState, useAppSelector } from '@/core/store';
import { operatorsWithAccess } from '../operations/operatorByPin';
import { useActiveOperator } from './useActiveOperator';

/** Quick service always has an order open. */
const isBetweenOrders = ({ openTrans, cartList, generalSetting }: RootState) =>
  !openTrans.transactionId || (generalSetting.isEnabled_quickServiceMode && cartList.cartItems.length === 0);

/**
 * True when the outlet has come to use PINs while somebody without one was logged in, nothing is in hand, and there is a
 * PIN that lets staff go on.
 */
export function usePinRequest(): boolean {
  const { selectedOutlet, isOperatorEnabledForOutlet, operatorInUse } = useActiveOperator();
  const operators = useQuery((db) => db.query('OperatorV2'));
  const isIdle = useAppSelector(isBetweenOrders);
  const billId = useAppSelector((state) => state.openTrans.transactionId);
  const sentLines = useCount((db) => transItemsOf(db, billId));
  if (!selectedOutlet || !isOperatorEnabledForOutlet || operatorInUse) return false;
  return isIdle && sentLines === 0 && operatorsWithAccess(operators, selectedOutlet.id).length > 0;
}
