/*
 * Builds its query from two selections in the store, the outlet and the open bill, so that opening
 * another bill rerenders the caller and changes which one is left out.
 */
import { type TransactionV2, useQuery } from '@/core/database';
import { useAppSelector } from '@/core/store';

/** The outlet's unpaid bills but the open one, newest first, live. */
export function useOtherOpenOrders(): readonly TransactionV2[] {
  const outletId = useAppSelector((state) => state.generalSetting.selectedOutlet_id);
  const openBillId = useAppSelector((state) => state.openTrans.transactionId);
  return useQuery((db) =>
    db
      .query('TransactionV2')
      .where('status == $0 AND outletId == $1 AND id != $2', 'Unpaid', outletId, openBillId)
      .sort('startDatetime', 'desc'),
  );
}
