import type { TransactionV2, TransItemV2 } from '@/core/database';
import { isLive } from '@/sales/rules/billStatus';
import { isDividedFrom, mergedCopyIdOf } from '@/sales/rules/derivedIds';
import { sumQuantities } from '@/sales/rules/quantities';
import { linesLeftBehind, strandsUnsentLines } from '@/sync/rules/strandedLines';
import type { LineNow, OrderNow } from './ticketBuilding';

// A sent line does not stay one line: a discount divides it, a merge copies it to another bill, and the sync moves it
// off a bill that was closed without it. The kitchen goes on cooking it under its first id.

/** A bill, those that its lines went on to, and all their lines. */
export interface BillFamily {
  bills: ReadonlyMap<string, TransactionV2>;
  lines: readonly TransItemV2[];
}

const isTakenBack = (bill?: TransactionV2) => bill?.status === 'Voided' || bill?.status === 'Refunded';

/** The bill that this one was merged into in the end, as far as this terminal knows. */
function lastBillOf({ bills }: BillFamily, billId: string): TransactionV2 | undefined {
  let bill = bills.get(billId);
  // Two terminals can merge two bills into each other.
  for (let steps = bills.size; steps > 0 && bill?.status === 'Transferred'; steps--) {
    bill = bills.get(bill.transferredToTransId ?? '') ?? bill;
  }
  return bill;
}

/** A copy made on another terminal does not name its original, but its id follows from it. */
function relativesOf({ lines }: BillFamily, lineId: string): TransItemV2[] {
  const ids = new Set([lineId]);
  for (const id of ids) {
    const isPart = isDividedFrom(id);
    for (const line of lines) {
      if (line.kitchenLineId === id || isPart(line.id)) ids.add(line.id);
      if (line.id === id && line.status === 'Transferred') ids.add(mergedCopyIdOf(id));
    }
  }
  return lines.filter(({ id }) => ids.has(id));
}

/** Whether the kitchen knows this line under the id of the sent one. */
export const isSameDish = (family: BillFamily, sentId: string, lineId: string) =>
  relativesOf(family, sentId).some(({ id }) => id === lineId);

/** A merged line stands for its copy until that has arrived. */
function standsForItself({ bills }: BillFamily, line: TransItemV2, relatives: readonly TransItemV2[]): boolean {
  if (line.status !== 'Transferred') return isLive(line);
  const targetId = bills.get(line.transactionId)?.transferredToTransId;
  return !relatives.some((other) => (targetId ? other.transactionId === targetId : isLive(other)));
}

/** A void that left the line does not count for it: a part has paid it, or the sync is about to move it to a new bill. */
function wasMissedByClosing({ lines }: BillFamily, bill: TransactionV2, line: TransItemV2): boolean {
  if (line.status !== 'Unpaid' || line.transactionId !== bill.id) return false;
  if (bill.awaitsLineSearch || (!line.synced && strandsUnsentLines(bill))) return true;
  const own = lines.filter(({ transactionId }) => transactionId === bill.id);
  return linesLeftBehind(bill, own).includes(line);
}

function stillWanted(family: BillFamily, relatives: readonly TransItemV2[]): TransItemV2[] {
  return relatives.filter((line) => {
    if (!standsForItself(family, line, relatives)) return false;
    const bill = lastBillOf(family, line.transactionId);
    return !bill || !isTakenBack(bill) || wasMissedByClosing(family, bill, line);
  });
}

/** The live units of a sent line and its copies, with the notes of them all. Nothing when it was deleted. */
export function lookupLine(family: BillFamily, lineId: string): LineNow | undefined {
  const relatives = relativesOf(family, lineId);
  if (!relatives[0]) return undefined;
  const wanted = stillWanted(family, relatives);
  const notes = new Set(wanted.map(({ noteRemarks }) => noteRemarks.trim()).filter(Boolean));
  return {
    qty: sumQuantities(0, ...wanted.map(({ qty }) => qty)),
    noteRemarks: [...notes].join(' / '),
    modifiers: relatives[0].modifiers,
  };
}

/** The bill on which these sent lines are to be paid now, or were. */
export function currentBillOf(family: BillFamily, billId: string, lineIds: readonly string[]) {
  const relatives = lineIds.map((id) => relativesOf(family, id));
  const [wanted] = relatives.flatMap((lines) => stillWanted(family, lines));
  const line = wanted ?? relatives.flat().at(-1);
  return { bill: lastBillOf(family, line?.transactionId ?? billId), isWanted: wanted !== undefined };
}

export function lookupOrder(family: BillFamily, billId: string, lineIds: readonly string[]): OrderNow {
  const { bill, isWanted } = currentBillOf(family, billId, lineIds);
  // A merged order keeps the number that the kitchen knows it by.
  const sentOn = family.lines.find(({ id }) => id === lineIds[0])?.transactionId ?? billId;
  return {
    isVoided: isTakenBack(bill) && !isWanted,
    label: bill?.tableName ?? '',
    receiptNo: family.bills.get(sentOn)?.receiptNo ?? '',
  };
}
