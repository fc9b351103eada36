import type { DatabaseReader, TransactionV2, TransItemV2, Write } from '@/core/database';
import { groupBy } from '@/core/lists';
import type { Terminal } from '@/core/terminal';
import { dateText, i18n } from '@/resources/texts';
import { unpaidLinesOf } from '@/sales/operations/bills';
import { wordBillPlace } from '@/tables/operations/billPlace';
import { successorIdOf } from '../../rules/strandedLines';
import { warnStaff } from '../activity/staffWarnings';
import { recentWindowStart } from './billTraffic';
import { originalsOf } from './mendOpenBills';
import { followMerges, isOpen } from './mergeLines';

// A dish that was missed when its bill was closed keeps the table open, and whoever sits there next is asked for it.

/** The closed bill from which this one took over. */
function predecessorOf(db: DatabaseReader, { id, tableId, startDatetime }: TransactionV2): TransactionV2 | undefined {
  const since = recentWindowStart(startDatetime).toDate();
  const ofTable = db.query('TransactionV2').where('tableId == $0 AND startDatetime >= $1', tableId, since);
  return ofTable.all().find((bill) => successorIdOf(bill.id) === id);
}

/** Those that this terminal sent, and all where it had closed the bill. */
function lateDishesOn({ db, store }: Terminal, billId: string): TransItemV2[] {
  const bill = db.get('TransactionV2', billId);
  if (bill?.status !== 'Unpaid') return [];
  // What new guests order is younger than their bill, unless it was merged into that.
  const older = unpaidLinesOf(db, billId).where('startDatetime < $0', bill.startDatetime).all();
  const lines = older.filter(({ id }) => originalsOf(db, id).length === 0);
  const closed = lines.length > 0 ? predecessorOf(db, bill) : undefined;
  if (!closed) return [];
  const wasPaidHere = closed.wasSoldHere && closed.posId === store.getState().generalSetting.isSelected_POSID;
  return wasPaidHere ? lines : lines.filter(({ kitchenSentAt }) => kitchenSentAt);
}

/** Makes a change to these bills, and tells staff of the late dishes that come with it. */
export function tellingOfLateDishes<Result>(
  terminal: Terminal,
  tx: Write,
  billIds: Iterable<string>,
  change: () => Result,
): Result {
  const ids = [...new Set(billIds)];
  const lateDishes = () => ids.flatMap((id) => lateDishesOn(terminal, id));
  const known = new Set(lateDishes().map(({ id }) => id));
  const result = change();
  const latestOf = (line: TransItemV2) => terminal.db.get('TransItemV2', line.id) ?? line;
  const news = lateDishes().filter(({ id }) => !known.has(id));
  for (const [billId, lines] of groupBy(news, ({ transactionId }) => transactionId)) {
    const bill = tx.get('TransactionV2', billId);
    if (!bill) continue;
    const items = lines.map((line) => `${line.qty} × ${line.titleName} (${dateText(line.startDatetime, 'h:mm A')})`);
    const table = wordBillPlace(terminal, bill);
    const warning = {
      title: i18n.t('notifier.lateDishes', { table, items: items.join(', ') }),
      description: i18n.t('notifier.openAgain', { table }),
      isDone: () => !lines.some((line) => isOpen(terminal.db, followMerges(terminal.db, latestOf(line)))),
      errorCode: 'dishes_after_payment',
      metadata: { transactionId: billId, transItemIds: lines.map(({ id }) => id) },
    };
    tx.afterCommit(() => warnStaff(terminal, warning));
  }
  return result;
}
