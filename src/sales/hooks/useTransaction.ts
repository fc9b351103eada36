/*
 * Binds the operations on whole bills, from creation through payment to table moves and deletion,
 * to the terminal. They come from several modules but reach components as one object.
 */
import { useOperations } from '@/core/useOperations';
import {
  deleteTransaction,
  preSettlementPresave,
  updateCurrentTransaction,
  updateTransactionPayment,
  updateTransactionRemark,
  updateTransactionRemarks,
} from '../operations/billCorrections';
import { createTransaction } from '../operations/billCreation';
import { updateTransactionStatus } from '../operations/billReversal';
import { completeTransaction } from '../operations/completion';
import { completeTransaction_grabfood } from '../operations/grabFood';
import { startLinkedOrder } from '../operations/linkedOrders';
import { completeSplitTransaction } from '../operations/paidParts';
import { mergeTransactionTable, updateTransactionTable } from '../operations/tableMoves';

/**
 * The keys are the names that callers use. Unlike `useOpenTrans`, nothing here adds banners or log
 * titles, so a component that wants a refusal shown has to do it itself, for example by calling
 * within `attempt`.
 */
const OPERATIONS = {
  createTransaction,
  completeTransaction,
  completeTransaction_grabfood,
  completeSplitTransaction,
  updateCurrentTransaction,
  preSettlementPresave,
  updateTransactionStatus,
  updateTransactionTable,
  mergeTransactionTable,
  updateTransactionRemark,
  updateTransactionRemarks,
  updateTransactionPayment,
  deleteTransaction,
  startLinkedOrder,
};

export function useTransaction() {
  return useOperations(OPERATIONS);
}
