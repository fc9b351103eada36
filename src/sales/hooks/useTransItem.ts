/*
 * Gives components the order line operations with the terminal bound, from one constant object
 * shared by all renders.
 */
import { useOperations } from '@/core/useOperations';
import {
  deleteTransItem,
  deleteTransItemByTransId,
  updateTransItem,
  updateTransItemStatus,
} from '../operations/orderLines';

const OPERATIONS = { updateTransItem, deleteTransItem, deleteTransItemByTransId, updateTransItemStatus };

export function useTransItem() {
  return useOperations(OPERATIONS);
}
