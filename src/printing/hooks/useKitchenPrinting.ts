import { useOperations } from '@/core/useOperations';
import {
  printKpReceipt,
  reprintKitchenDocket,
  setKPDocket,
  withVoidedTableDocket,
} from '../operations/kitchenPrinting';

const OPERATIONS = { printKpReceipt, setKPDocket, reprintKitchenDocket, withVoidedTableDocket };

export function useKitchenPrinting() {
  return useOperations(OPERATIONS);
}
