import { deviceInfo } from '@/core/desktop';
import { cartFormFor } from '@/ordering/rules/cartForm';
import { useIsLandscape } from '@/resources/theme';
import { CartBottomSheet } from './CartBottomSheet';
import { CompactCartBar } from './CompactCartBar';
import { SideCart } from './SideCart';

const FORMS = { side: SideCart, sheet: CartBottomSheet, bar: CompactCartBar };

/** The form of the cart that suits this screen and machine. */
export function CartVariant() {
  const Cart = FORMS[cartFormFor(useIsLandscape(), deviceInfo.getTotalMemorySync())];
  return <Cart />;
}
