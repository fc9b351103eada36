import { useOperations } from '@/core/useOperations';
import {
  printKpReceipt,
  reprintKitchenDocket,
  setKPDocket,
  withVoidedTableDocket,
} from '../operations/kitchenPrinting';
import { dismissDockets } from '../operations/waitingDockets';

const OPERATIONS = { printKpReceipt, setKPDocket, reprintKitchenDocket, withVoidedTableDocket, dismissDockets };

export function useKitchenPrinting() {
  return useOperations(OPERATIONS);
}
