import { useNavigation } from '@react-navigation/core';
import { useIsLandscape } from '@/resources/theme';
import { useOpenTrans } from '@/sales/hooks/useOpenTrans';
import { CheckoutCartSide } from './CheckoutCartSide';
import { CheckoutPaymentPanel } from './CheckoutPaymentPanel';
import styles from './checkout.module.css';

export function CheckoutScreen() {
  const navigation = useNavigation();
  const { clearOpenTrans } = useOpenTrans();
  const isLandscape = useIsLandscape();

  function goOnToNextOrder() {
    clearOpenTrans();
    navigation.navigate('BottomTabNavigator', { screen: 'Order' });
  }

  return (
    <div className={styles.screen}>
      {isLandscape && <CheckoutCartSide />}
      <CheckoutPaymentPanel onDone={goOnToNextOrder} />
    </div>
  );
}
