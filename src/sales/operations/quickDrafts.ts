import dayjs from 'dayjs';
import { type Database, type DatabaseReader, type TransactionV2, transItemsOf } from '@/core/database';
import { formatAutoTableName, nextAutoTableNumber, parseAutoTableNumber } from '../rules/autoTableNumbers';
import { changeBill, type Seller, selectedPos } from './bills';

/** A quick-service bill that has no line and that nobody else knows of. */
export function findEmptyAutoTableDraft(db: DatabaseReader, billId: string | undefined): TransactionV2 | undefined {
  const bill = db.get('TransactionV2', billId);
  const isDraft = bill?.status === 'Unpaid' && bill.isAutoTable && !bill.synced && !bill.known && !bill.hasLinkOut;
  return isDraft && !transItemsOf(db, bill.id).exists() ? bill : undefined;
}

export function deleteEmptyAutoTableDraft(db: Database, billId: string | undefined): boolean {
  const draft = findEmptyAutoTableDraft(db, billId);
  return draft !== undefined && db.write((tx) => tx.delete('TransactionV2', draft.id));
}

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

  const inUse = new Set(numbersOf((countsFixedTables ? bills : orders).where("status == 'Unpaid'")));
  const midnight = dayjs(terminal.now()).startOf('day').toDate();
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

/** Comes before a guest sees the order's link, which then works at once, or as soon as the terminal is online. */
export function startLinkedOrder(terminal: Seller, billId: string): void {
  terminal.db.write((tx) => {
    const draft = findEmptyAutoTableDraft(tx, billId);
    if (draft) startDraft(terminal, tx.update('TransactionV2', billId, { hasLinkOut: true }));
  });
}
