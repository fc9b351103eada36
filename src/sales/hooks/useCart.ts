/*
 * Hands the cart operations to components with the terminal already bound. Both sets are module
 * constants, so each render passes `useOperations` the same object and `useAddToCart` can return a
 * stable function.
 */
import { useOperations } from '@/core/useOperations';
import { addToCart, deleteAllCartItems, deleteCartListItem, submitCart, updateCartListItem } from '../operations/cart';

const ORDERING = { addToCart, submitCart };
const EDITING = { updateCartListItem, deleteCartListItem, deleteAllCartItems };

export function useAddToCart() {
  return useOperations(ORDERING).addToCart;
}

/** @public */
export function useSubmitCart() {
  return useOperations(ORDERING).submitCart;
}

export function useCartListItem() {
  return useOperations(EDITING);
}
