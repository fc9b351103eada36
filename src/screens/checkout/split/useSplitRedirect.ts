import { useIsFocused, useNavigation } from '@react-navigation/core';
import { useEffect } from 'react';
import { useSplitState } from '@/afterSale/hooks/useSplit';
import { useDatabase } from '@/core/database';
import { useAppSelector } from '@/core/store';
import { chargeFor } from '@/gateways/operations/gatewayPayment';

/** A bill with paid parts is paid in the split screen only, also when another terminal pays one at this moment. */
export function useSplitRedirect(): void {
  const navigation = useNavigation();
  const db = useDatabase();
  const billId = useAppSelector((state) => state.openTrans.transactionId);
  const { isOpen, paidParts } = useSplitState(billId);
  const isDue = useIsFocused() && isOpen && paidParts > 0;
  useEffect(() => {
    if (isDue) navigation.navigate('SplitScreen');
  }, [isDue, navigation]);

  // So is a part that a gateway has charged. Only on opening: after a cancel, that money stands on the whole bill.
  useEffect(() => {
    if (chargeFor(db, billId)?.isSplit) navigation.navigate('SplitScreen');
  }, [db, billId, navigation]);
}
