import { useState } from 'react';
import { swallowSecondTap } from '@/components/gestures';
import type { TransactionV2 } from '@/core/database';
import { useTerminal } from '@/core/terminal';
import { useOpenTrans } from '@/sales/hooks/useOpenTrans';
import { nextOrderNumber } from '@/sales/operations/quickDrafts';
import type { useHeldBills } from '@/tables/hooks/useOutletTables';
import { billPlaceOf, type SharedCard, type TableChoice } from '@/tables/rules/tableGrid';

/** A table, or only the id of a new bill's: its number is worked out as late as can be. */
type Tapped = TableChoice | { tableId: string; titleName?: undefined };

/**
 * What a tap on the grid or the floor plan does. While `asked` is set, a free table waits for its headcount, and while
 * `choice` is set, staff choose among the open bills that the tap can mean.
 */
export function useTableTap({ openBills, held }: ReturnType<typeof useHeldBills>) {
  const terminal = useTerminal();
  const { openTrans, switchOpenTrans } = useOpenTrans();
  const [waiting, setWaiting] = useState<Tapped>();
  const [offeredIds, setOfferedIds] = useState<readonly string[]>([]);
  // Another terminal may pay one of them meanwhile.
  const offered = openBills.filter(({ id }) => offeredIds.includes(id));
  const offer = (bills: SharedCard) => setOfferedIds(bills.map(({ id }) => id));

  function billTableOf(tapped: Tapped) {
    const { tableId } = tapped;
    if (tapped.titleName === undefined) return { tableId, ...nextOrderNumber(terminal) };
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
    const bills = held.get(tapped.tableId);
    const asks = terminal.store.getState().generalSetting.isEnabled_headcountSelection;
    if (bills && bills.length > 1) tapBills(bills);
    else if (asks && !bills) setWaiting(tapped);
    else openTable(tapped, 1);
  }

  function tapBills(bills: SharedCard) {
    const [bill, another] = bills;
    if (another) offer(bills);
    else if (bill) enter(() => switchOpenTrans(bill.id));
  }

  return {
    tapTable,
    tapBills,
    tapNewBill: () => tapTable({ tableId: crypto.randomUUID() }),
    /** Lets staff choose, however few they are. */
    offer,
    choice: offered.length > 0 && {
      bills: offered,
      onClose: () => offer([]),
      onOpen({ id }: TransactionV2) {
        offer([]);
        enter(() => switchOpenTrans(id));
      },
    },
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
