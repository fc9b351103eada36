import { useState } from 'react';
import { swallowSecondTap } from '@/components/gestures';
import type { TransactionV2 } from '@/core/database';
import { useTerminal } from '@/core/terminal';
import { useOpenTrans } from '@/sales/hooks/useOpenTrans';
import { nextOrderNumber } from '@/sales/operations/quickDrafts';
import { billPlaceOf, type TableChoice } from '@/tables/rules/tableGrid';

/** A table, or only the id of a new bill's: its number is worked out as late as can be. */
type Tapped = TableChoice | { tableId: string; titleName?: undefined };

/** What a tap on the grid or the floor plan does. While `asked` is set, a free table waits for its headcount. */
export function useTableTap(held: ReadonlyMap<string, TransactionV2>) {
  const terminal = useTerminal();
  const { openTrans, switchOpenTrans } = useOpenTrans();
  const [waiting, setWaiting] = useState<Tapped>();

  function billTableOf(tapped: Tapped) {
    const { tableId } = tapped;
    if (tapped.titleName === undefined) return { tableId, ...nextOrderNumber(terminal, { countsFixedTables: true }) };
    return billPlaceOf(tapped);
  }

  function enter(open: () => void) {
    // The second of two quick taps.
    if (terminal.store.getState().openTrans.transactionId) return;
    swallowSecondTap();
    try {
      open();
    } catch {
      // It has shown its banner, and the screen stays as it was.
    }
  }

  const openTable = (tapped: Tapped, headCount: number) =>
    enter(() => openTrans({ ...billTableOf(tapped), headCount }));

  function tapTable(tapped: Tapped) {
    const asks = terminal.store.getState().generalSetting.isEnabled_headcountSelection;
    if (asks && !held.has(tapped.tableId)) setWaiting(tapped);
    else openTable(tapped, 1);
  }

  function tapBill(bill: TransactionV2) {
    const { tableId, tableName, quarnTableId } = bill;
    if (held.get(tableId) === bill) openTable({ tableId, titleName: tableName, quarnTableId }, 1);
    else enter(() => switchOpenTrans(bill.id));
  }

  return {
    tapTable,
    tapBill,
    tapNewBill: () => tapTable({ tableId: crypto.randomUUID() }),
    asked: waiting && {
      tableName: billTableOf(waiting).tableName,
      onClose: () => setWaiting(undefined),
      onConfirm(headCount: number) {
        setWaiting(undefined);
        openTable(waiting, headCount);
      },
    },
  };
}
