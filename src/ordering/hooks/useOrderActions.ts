/*
 * Offers the operations on the open order to components, which need not pass the terminal.
 */
import { useOperations } from '@/core/useOperations';
import { holdOrder, prepareCheckout, switchOrder, voidAllItems, voidTable } from '../operations/orderActions';

const OPERATIONS = { holdOrder, prepareCheckout, switchOrder, voidTable, voidAllItems };

export function useOrderActions() {
  return useOperations(OPERATIONS);
}
