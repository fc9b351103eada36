import { useIsFocused, useNavigation } from '@react-navigation/core';
import { useEffect } from 'react';
import { useSplitState } from '@/afterSale/hooks/useSplit';
import { useAppSelector } from '@/core/store';

/** A bill with paid parts is paid in the split screen only, also when another terminal pays one at this moment. */
export function useSplitRedirect(): void {
  const navigation = useNavigation();
  const { isOpen, paidParts } = useSplitState(useAppSelector((state) => state.openTrans.transactionId));
  const isDue = useIsFocused() && isOpen && paidParts > 0;
  useEffect(() => {
    if (isDue) navigation.navigate('SplitScreen');
  }, [isDue, navigation]);
}
