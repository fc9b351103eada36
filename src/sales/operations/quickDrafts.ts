import dayjs from 'dayjs';
import { type Database, type DatabaseReader, type TransactionV2, transItemsOf } from '@/core/database';
import { formatAutoTableName, nextAutoTableNumber, parseAutoTableNumber } from '../rules/autoTableNumbers';
import { changeBill, type Seller, selectedPos } from './bills';

/** A numbered order on which nothing was ever ordered: nobody owes anything on it. */
export function findEmptyOrder(db: DatabaseReader, billId: string | undefined): TransactionV2 | undefined {
  const bill = db.get('TransactionV2', billId);
  const isOpenOrder = bill?.status === 'Unpaid' && bill.isAutoTable;
  return isOpenOrder && !transItemsOf(db, bill.id).exists() ? bill : undefined;
}

/** An empty order that nobody else knows of. */
export function findEmptyAutoTableDraft(db: DatabaseReader, billId: string | undefined): TransactionV2 | undefined {
  const bill = findEmptyOrder(db, billId);
  return bill?.synced || bill?.known || bill?.hasLinkOut ? undefined : bill;
}

export function deleteEmptyAutoTableDraft(db: Database, billId: string | undefined): boolean {
  const draft = findEmptyAutoTableDraft(db, billId);
  return draft !== undefined && db.write((tx) => tx.delete('TransactionV2', draft.id));
}

export const midnightBefore = (time: Date) => dayjs(time).startOf('day').toDate();

interface Numbering {
  /** Its number does not count as taken. */
  ownBillId?: string;
  /** An open bill on a fixed table named 3 takes that number too. */
  countsFixedTables?: boolean;
}

/** The next order number, as a bill carries it. */
export function nextOrderNumber(
  terminal: Seller,
  { ownBillId = '', countsFixedTables }: Numbering = {},
): Pick<TransactionV2, 'tableName' | 'quarnTableId'> {
  const { selectedOutlet_id, isEnabled_autoTableDailySequence: isDaily } = terminal.store.getState().generalSetting;
  const bills = terminal.db
    .query('TransactionV2')
    .where('outletId == $0 AND id != $1', selectedOutlet_id, ownBillId)
    .select(['tableName']);
  const orders = bills.where('isAutoTable == true');
  const numbersOf = (query: typeof orders) => query.all().map(({ tableName }) => parseAutoTableNumber(tableName));

  const midnight = midnightBefore(terminal.now());
  const open = (countsFixedTables ? bills : orders).where("status == 'Unpaid'");
  // The daily sequence goes on from the highest, which must not be that of a link that no guest used yesterday.
  const leftOver = (isDaily ? open.where('startDatetime < $0', midnight).keys() : []).filter((id) =>
    findEmptyOrder(terminal.db, id),
  );
  const inUse = new Set(numbersOf(open.where('NOT id IN $0', leftOver)));
  const today = isDaily ? numbersOf(orders.where('startDatetime >= $0', midnight)) : [];
  const number = nextAutoTableNumber(inUse, Math.max(0, ...today), isDaily);
  const tableName = formatAutoTableName(number, selectedPos(terminal)?.TblType === 'AlphaNumeric');
  return { tableName, quarnTableId: number };
}

/**
 * A draft waits for the next guest, and its order starts with the first lines. Only then does it take its number: nobody
 * else knows of the draft, so another terminal may have given away the one that it shows.
 */
export function startDraft(terminal: Seller, draft: TransactionV2): TransactionV2 {
  const now = terminal.now();
  const number = nextOrderNumber(terminal, { ownBillId: draft.id });
  return changeBill(terminal, draft, 'started', { ...number, startDatetime: now, endDatetime: now });
}
