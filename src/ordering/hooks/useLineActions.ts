/*
 * Binds the line operations to the terminal, so that components call them without passing it.
 */
import { useOperations } from '@/core/useOperations';
import { discountLine, refreshRecentBills, removeLine, removeLineDiscount } from '../operations/lineActions';

const OPERATIONS = { discountLine, removeLineDiscount, removeLine, refreshRecentBills };

export function useLineActions() {
  return useOperations(OPERATIONS);
}
