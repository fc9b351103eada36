import { type Database, type ItemStockV2, unsentOf } from '@/core/database';
import { toFiniteNumber } from '@/core/money';
import type { Terminal } from '@/core/terminal';
import { onAnnouncements } from '@/sales/operations/announcements';
import { selectedPos } from '@/sales/operations/bills';
import { sumQuantities } from '@/sales/rules/quantities';
import { moveCount } from '@/sales/rules/stock';
import { STOCK_ROWS } from '../../rules/catalogueRows';
import { type Row, textOf } from '../../rules/columns';
import { hasArrived, isNewCount, nextStamp } from '../../rules/stockStamps';
import type { CompanyScope } from '../foundations/companyScope';
import { rowsOf } from '../foundations/fetchPaged';
import { logFailure } from '../foundations/syncFailures';
import { openTable } from '../foundations/tableTurns';
import { broadcastDataUpdate } from '../realtime/realtimeNotices';

// Several terminals sell from one count. So a count only ever replaces the one that this terminal last saw; when
// another terminal was faster, this one's sales are taken off the new count.

type StockTerminal = Pick<Terminal, 'db' | 'store' | 'backend' | 'now'>;

interface Push {
  qty: number;
  at: string;
}

const { table } = STOCK_ROWS;
const MAX_ATTEMPTS = 5;

const unsentCounts = (db: Database) => unsentOf(db, 'ItemStockV2');

/** Of the count in the back end's row, `known` were this terminal's doing or knowledge. The rest is the others'. */
function noteRemoteCount(db: Database, id: string, row: Row, known: number): void {
  // No generation is asked: an unsent count outlasts a logout, and must know that it has arrived.
  const stock = db.get('ItemStockV2', id);
  if (!stock) return;
  const seenQty = toFiniteNumber(row.stock_qty);
  const own = known === 0 && isNewCount(stock, row) ? { ...stock, oversold: 0 } : stock;
  const count = moveCount(own, sumQuantities(seenQty, -known));
  const seen = { seenQty, seenAt: textOf(row.updated_at), unansweredPush: null };
  db.write((tx) => tx.update('ItemStockV2', id, { ...count, ...seen, synced: count.stock_qty === seenQty }));
}

/** The update that has had no answer, once more and unchanged: then it lands once, however late the first one comes. */
function nextPush(terminal: StockTerminal, { id, stock_qty, seenAt, unansweredPush }: ItemStockV2): Push {
  if (unansweredPush) {
    const [qty, at = ''] = unansweredPush.split(' ');
    return { qty: Number(qty), at };
  }
  const push = { qty: stock_qty, at: nextStamp(seenAt ?? '', terminal.now(), selectedPos(terminal)?.id_int ?? 0) };
  // On disk before it leaves: whether the answer is lost or the program killed, its sales must not count twice.
  terminal.db.write((tx) => tx.update('ItemStockV2', id, { unansweredPush: `${push.qty} ${push.at}` }));
  return push;
}

/** The row as it is now, if the back end still had the count last seen. */
async function updateItemStockQty(
  scope: CompanyScope,
  { item_id, outlet_id, seenQty, seenAt }: ItemStockV2,
  { qty, at }: Push,
): Promise<Row | undefined> {
  const update = scope.from(table).update({ stock_qty: qty, updated_at: at });
  const row = update.eq('item_id', item_id).eq('outlet_id', outlet_id);
  const sameTime = seenAt ? row.eq('updated_at', seenAt) : row.is('updated_at', null);
  // A row without a count was pulled as 0.
  const unchanged = seenQty === 0 ? sameTime.or('stock_qty.eq.0,stock_qty.is.null') : sameTime.eq('stock_qty', seenQty);
  return rowsOf(table, await unchanged.select('stock_qty, updated_at'))[0];
}

async function pushCount(terminal: StockTerminal, scope: CompanyScope, id: string): Promise<void> {
  const { db } = terminal;
  for (let attempt = 1; ; attempt++) {
    const stock = db.get('ItemStockV2', id);
    if (!stock || stock.synced) return;
    if (attempt > MAX_ATTEMPTS) throw new Error(`${table}: the count of item ${stock.item_id} was not accepted`);

    // A record of an older release does not know which row it was changed from.
    const push = stock.seenAt === null ? undefined : nextPush(terminal, stock);
    const taken = push && (await updateItemStockQty(scope, stock, push));
    if (taken) {
      noteRemoteCount(db, id, taken, push.qty);
      broadcastDataUpdate(terminal, { schema: scope.schema, dbTable: ['item_stock'], id: stock.item_id });
      continue;
    }
    const query = scope.selectOwned(table, '*').eq('item_id', stock.item_id).eq('outlet_id', stock.outlet_id);
    const [row] = rowsOf(table, await query.limit(1));
    scope.generation.assertCurrent();
    const isBehind = push && stock.unansweredPush && hasArrived(stock.seenAt ?? '', push.at, row?.updated_at);
    if (row) noteRemoteCount(db, id, row, isBehind ? push.qty : (stock.seenQty ?? toFiniteNumber(row.stock_qty)));
    else db.write((tx) => tx.delete('ItemStockV2', id));
  }
}

/** Sends every count that waits. One that fails holds back no other; the first failure is thrown at the end. */
export async function updateItemStocks(terminal: StockTerminal): Promise<void> {
  if (!unsentCounts(terminal.db).exists()) return;
  const { scope, runner } = await openTable(terminal, table);
  await runner.run(async () => {
    const failures: unknown[] = [];
    for (const id of unsentCounts(terminal.db).keys()) {
      try {
        await pushCount(terminal, scope, id);
      } catch (error) {
        failures.push(error);
        // On a dead line each count would wait out its own time limit, and a logout waits for them all.
        if (!(await terminal.backend.checkNetwork())) break;
      }
      scope.generation.assertCurrent();
    }
    if (failures.length > 0) throw failures[0];
  });
}

/** Sends the counts that a sale, void or refund has changed. What fails here goes with the next full push. */
export function startStockPush(terminal: StockTerminal): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const push = () => {
    if (!terminal.backend.isAppOnline()) return;
    updateItemStocks(terminal).catch((error) => logFailure('Error pushing item stock:', error));
  };
  // One action makes many announcements.
  const stopListening = onAnnouncements(terminal, () => {
    clearTimeout(timer);
    timer = setTimeout(push);
  });
  return () => {
    stopListening();
    clearTimeout(timer);
  };
}
