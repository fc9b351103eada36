import {
  deleteTransItem,
  deleteTransItemByTransId,
  updateTransItem,
  updateTransItemStatus,
} from '../operations/orderLines';
import { useOperations } from './useOperations';

const OPERATIONS = { updateTransItem, deleteTransItem, deleteTransItemByTransId, updateTransItemStatus };

export function useTransItem() {
  return useOperations(OPERATIONS);
}
