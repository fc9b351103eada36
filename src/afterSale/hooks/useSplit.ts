import { useEffect, useMemo, useState } from 'react';
import { useDatabase, useQuery, useRecord } from '@/core/database';
import { useTerminal } from '@/core/terminal';
import { useOperations } from '@/core/useOperations';
import { attempt } from '@/sales/hooks/attempt';
import type { Seller } from '@/sales/operations/bills';
import { syncTransactionsSupa_byId } from '@/sync/operations/bills/billPull';
import {
  beginPart,
  cancelSplit,
  chooseUnits,
  dropMissingParts,
  enterSplit,
  followBill,
  followLateParts,
  prepareSplit,
  readSplit,
  type SplitState,
} from '../operations/split';
import { carryOut } from './refusals';

const PULL_AGAIN_MS = 5000;
const PULLS_BEFORE_GIVING_UP = 12;

const OPERATIONS = {
  prepareSplit,
  beginPart,
  chooseUnits,
  dropMissingParts,
  /** Says whether it was done. If not, a banner has said why. */
  cancelSplit: (terminal: Seller, billId: string) => carryOut(() => cancelSplit(terminal, billId)),
};

export function useSplitActions() {
  return useOperations(OPERATIONS);
}

/** Read again whenever the bill, a part or a line of either changes. */
export function useSplitState(billId: string): SplitState {
  const db = useDatabase();
  const bill = useRecord('TransactionV2', billId, ['status', 'paidSplitTransIds']);
  const partIds = bill?.paidSplitTransIds ?? [];
  const parts = useQuery(() => db.query('TransactionV2').where('id IN $0', partIds).select(['status']));
  const lines = useQuery(() => db.query('TransItemV2').where('transactionId IN $0', [billId, ...partIds]));
  return useMemo(() => readSplit(db, billId), [db, billId, bill, parts, lines]);
}

/** Asks the back end for these parts until they are no longer missing. Says whether that has been in vain for long. */
function usePartPull(partIds: readonly string[]): boolean {
  const terminal = useTerminal();
  const [pulls, setPulls] = useState(0);
  const wanted = partIds.join();
  useEffect(() => {
    setPulls(0);
    if (!wanted) return;
    let isWanted = true;
    let timer: ReturnType<typeof setTimeout> | undefined;
    async function pull() {
      try {
        for (const id of wanted.split(',')) await syncTransactionsSupa_byId(terminal, id);
      } catch (error) {
        console.warn('A split part could not be pulled:', error);
      }
      if (!isWanted) return;
      setPulls((count) => count + 1);
      timer = setTimeout(pull, PULL_AGAIN_MS);
    }
    void pull();
    return () => {
      isWanted = false;
      clearTimeout(timer);
    };
  }, [terminal, wanted]);
  return pulls >= PULLS_BEFORE_GIVING_UP;
}

/** One stay at the split screen, for the bill that was open when it began. */
export function useSplit(): SplitState & { billId: string; isPartOverdue: boolean } {
  const terminal = useTerminal();
  const [billId] = useState(() => terminal.store.getState().openTrans.transactionId);
  const split = useSplitState(billId);
  useEffect(() => enterSplit(terminal, billId), [terminal, billId]);
  useEffect(() => attempt(() => followBill(terminal, billId)), [terminal, billId, split]);
  useEffect(() => followLateParts(terminal, billId), [terminal, billId]);
  const isPartOverdue = usePartPull(split.missingPartIds);
  return { ...split, billId, isPartOverdue };
}
