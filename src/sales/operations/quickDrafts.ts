import dayjs from 'dayjs';
import { type Database, type DatabaseReader, type TransactionV2, transItemsOf } from '@/core/database';
import { formatAutoTableName, nextAutoTableNumber, parseAutoTableNumber } from '../rules/autoTableNumbers';
import { changeBill, type Seller, selectedPos, updateBill } from './bills';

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

/** The outlet's other orders whose numbers are in use: the open ones and, with daily numbers, all of today. */
function otherOrders({ db, store, now }: Seller, ownBillId: string) {
  const { selectedOutlet_id, isEnabled_autoTableDailySequence: isDaily } = store.getState().generalSetting;
  const midnight = midnightBefore(now());
  const orders = db
    .query('TransactionV2')
    .where('outletId == $0 AND id != $1 AND isAutoTable == true', selectedOutlet_id, ownBillId);
  const open = orders.where("status == 'Unpaid'");
  if (!isDaily) return { isDaily, open };
  // The daily sequence goes on from the highest, which must not be that of a link that no guest used yesterday.
  const opened = open.select(['id', 'startDatetime']).all();
  const leftOver = opened.filter(({ id, startDatetime }) => startDatetime < midnight && findEmptyOrder(db, id));
  const counted = open.where(
    'NOT id IN $0',
    leftOver.map(({ id }) => id),
  );
  return { isDaily, open: counted, today: orders.where('startDatetime >= $0', midnight) };
}

function numbersOf(bills: ReturnType<typeof otherOrders>['today']): number[] {
  const names = bills?.select(['tableName']).all() ?? [];
  return names.map(({ tableName }) => parseAutoTableNumber(tableName));
}

/** The next order number, as a bill carries it. `givenAway` is one whose order is not here yet. */
export function nextOrderNumber(
  terminal: Seller,
  ownBillId = '',
  givenAway = '',
): Pick<TransactionV2, 'tableName' | 'quarnTableId'> {
  const { selectedOutlet_id, isEnabled_quickServiceMode } = terminal.store.getState().generalSetting;
  const { isDaily, open, today } = otherOrders(terminal, ownBillId);
  const inUse = new Set([...numbersOf(open), parseAutoTableNumber(givenAway)]);
  const highestToday = Math.max(0, ...numbersOf(today));
  let number = nextAutoTableNumber(inUse, highestToday, isDaily);
  if (!isEnabled_quickServiceMode) {
    // Among tables, an open bill on one that is named 3 takes that number too.
    const held = terminal.db.query('TransactionV2').where("outletId == $0 AND status == 'Unpaid'", selectedOutlet_id);
    const onTables = new Set(numbersOf(held.where('isAutoTable != true')));
    while (onTables.has(number)) number = nextAutoTableNumber(inUse.add(number), highestToday, isDaily);
  }
  const tableName = formatAutoTableName(number, selectedPos(terminal)?.TblType === 'AlphaNumeric');
  return { tableName, quarnTableId: number };
}

/** In quick service, the order that waits for the next guest. With table service, an empty order is a seated table. */
export function findQuickDraft({ db, store }: Seller, billId: string): TransactionV2 | undefined {
  const isQuickService = store.getState().generalSetting.isEnabled_quickServiceMode;
  return isQuickService ? findEmptyAutoTableDraft(db, billId) : undefined;
}

/** Whether another order is called by this one's number. Of two on which nothing was ordered, the later one gives way. */
function isNumberTaken(terminal: Seller, order: TransactionV2, isDraft: boolean): boolean {
  const { isDaily, open, today } = otherOrders(terminal, order.id);
  // A draft starts the sequence of the day on which its order starts.
  if (isDraft && isDaily && order.startDatetime < midnightBefore(terminal.now())) return true;
  const isLater = ({ id, startDatetime }: TransactionV2) =>
    +startDatetime === +order.startDatetime ? id > order.id : startDatetime > order.startDatetime;
  return [open, today]
    .flatMap((orders) => orders?.where("tableName == $0 AND status != 'Voided'", order.tableName).all() ?? [])
    .some((other) => isDraft || !isLater(other) || !findEmptyOrder(terminal.db, other.id));
}

/**
 * Two terminals can give out one number. Until its first dishes are sent, an order then takes the next one: no docket
 * bears its own yet. `givenAway` is a number whose order is not here yet.
 */
export function keepNumberUnique(terminal: Seller, billId: string, givenAway?: string): void {
  const order = findEmptyOrder(terminal.db, billId);
  const draft = findQuickDraft(terminal, billId);
  if (!order) return;
  if (order.tableName !== givenAway && !isNumberTaken(terminal, order, draft !== undefined)) return;
  const number = nextOrderNumber(terminal, billId, givenAway);
  if (number.tableName === order.tableName) return;
  if (draft) terminal.db.write((tx) => updateBill(tx, billId, number));
  else changeBill(terminal, order, 'started', number);
}

/** Comes before an order's first dishes, and before a guest sees its link: from then on it is called by its number. */
export function startOrder(terminal: Seller, billId: string): void {
  keepNumberUnique(terminal, billId);
  const draft = findQuickDraft(terminal, billId);
  const now = terminal.now();
  if (draft) changeBill(terminal, draft, 'started', { startDatetime: now, endDatetime: now });
}
