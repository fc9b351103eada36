import { deleteTransItem, updateTransItem, updateTransItemStatus } from '../operations/orderLines';
import { useOperations } from './useOperations';

const OPERATIONS = { updateTransItem, deleteTransItem, updateTransItemStatus };

export function useTransItem() {
  return useOperations(OPERATIONS);
}
