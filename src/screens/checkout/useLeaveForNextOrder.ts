import { useNavigation } from '@react-navigation/core';
import { useOpenTrans } from '@/sales/hooks/useOpenTrans';

/** Leaves the open bill as it is, and the payment screens with it. */
export function useLeaveForNextOrder(): () => void {
  const navigation = useNavigation();
  const { clearOpenTrans } = useOpenTrans();
  return () => {
    clearOpenTrans();
    navigation.navigate('BottomTabNavigator', { screen: 'Order' });
  };
}
