/*
 * Offers components the operations that print, reprint and dismiss kitchen dockets, by way of
 * `useOperations`.
 */
import { useOperations } from '@/core/useOperations';
import {
  printKpReceipt,
  reprintKitchenDocket,
  reprintMissedDockets,
  setKPDocket,
  withVoidedTableDocket,
} from '../operations/kitchenPrinting';
import { dismissDockets } from '../operations/waitingDockets';

/**
 * One constant object, so its identity does not change between renders.
 */
const OPERATIONS = {
  printKpReceipt,
  setKPDocket,
  reprintKitchenDocket,
  reprintMissedDockets,
  withVoidedTableDocket,
  dismissDockets,
};

export function useKitchenPrinting() {
  return useOperations(OPERATIONS);
}
