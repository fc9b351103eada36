import { useCallback } from 'react';
import { showNotice } from '@/core/notices';
import { i18n } from '@/resources/texts';
import { showSalesRefusal } from '@/sales/hooks/attempt';
import { useAddToCart } from '@/sales/hooks/useCart';
import type { ItemChoice } from '@/sales/operations/cart';

/** Adds to the cart. A refusal becomes a banner; success needs none, as the cart shows the line. */
export function useAddItem(): (choice: ItemChoice) => void {
  const addToCart = useAddToCart();
  return useCallback(
    (choice) => {
      try {
        // Only a quantity keypad that was confirmed empty gives 0.
        if (choice.qty === 0) showNotice({ title: i18n.t('notifier.noPricing'), alertType: 'error' });
        else addToCart(choice);
      } catch (error) {
        showSalesRefusal(error, 'notifier.failedAddingToCart');
      }
    },
    [addToCart],
  );
}
