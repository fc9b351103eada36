import type { Database, ItemStockV2 } from '@/core/database';
import { toFiniteNumber } from '@/core/money';
import type { Terminal } from '@/core/terminal';
import { onAnnouncements } from '@/sales/operations/announcements';
import { sumQuantities } from '@/sales/rules/quantities';
import { STOCK_ROWS } from '../../rules/catalogueRows';
import { textOf } from '../../rules/columns';
import type { CompanyScope } from '../foundations/companyScope';
import { rowsOf } from '../foundations/fetchPaged';
import { logFailure } from '../foundations/syncFailures';
import { openTable } from '../foundations/tableTurns';

// Several terminals sell from one count. So a count only ever replaces the one that this terminal last saw; when
// another terminal was faster, this one's sales are taken off the new count.

type StockTerminal = Pick<Terminal, 'db' | 'store' | 'backend' | 'now'>;

const { table } = STOCK_ROWS;
const MAX_ATTEMPTS = 5;

/** Tells this terminal's own update from another's when the row is read again. */
const markOf = (qty: number, updatedAt: string) => `${qty} ${Date.parse(updatedAt)}`;

const unsentCounts = (db: Database) => db.query('ItemStockV2').where('synced == false');

export const hasUnsentStock = ({ db }: Pick<Terminal, 'db'>) => unsentCounts(db).exists();

/** The back end holds `qty`, of which `known` were this terminal's doing or knowledge. The rest is the others'. */
function noteRemoteCount(db: Database, id: string, qty: number, known: number): void {
  // No generation is asked: an unsent count outlasts a logout, and must know that it has arrived.
  const stock = db.get('ItemStockV2', id);
  if (!stock) return;
  const stock_qty = Math.max(0, sumQuantities(stock.stock_qty, sumQuantities(qty, -known)));
  db.write((tx) =>
    tx.update('ItemStockV2', id, { stock_qty, seenQty: qty, unansweredPush: null, synced: stock_qty === qty }),
  );
}

/** Whether the back end still had the count last seen, and now has this one. */
async function updateItemStockQty(terminal: StockTerminal, scope: CompanyScope, stock: ItemStockV2): Promise<boolean> {
  if (stock.seenQty === null || stock.unansweredPush) return false;
  const update = { stock_qty: stock.stock_qty, updated_at: terminal.now().toISOString() };
  const row = scope.from(table).update(update).eq('item_id', stock.item_id).eq('outlet_id', stock.outlet_id);
  // A row without a count was pulled as 0.
  const unchanged =
    stock.seenQty === 0 ? row.or('stock_qty.eq.0,stock_qty.is.null') : row.eq('stock_qty', stock.seenQty);

  // On disk before it leaves: whether the answer is lost or the program killed, its sales must not count twice.
  const unansweredPush = markOf(update.stock_qty, update.updated_at);
  terminal.db.write((tx) => tx.update('ItemStockV2', stock.id, { unansweredPush }));
  if (rowsOf(table, await unchanged.select('id')).length === 0) return false;
  noteRemoteCount(terminal.db, stock.id, update.stock_qty, update.stock_qty);
  return true;
}

async function readCountAgain(terminal: StockTerminal, scope: CompanyScope, stock: ItemStockV2): Promise<void> {
  const query = scope.selectOwned(table, '*').eq('item_id', stock.item_id).eq('outlet_id', stock.outlet_id);
  const [row] = rowsOf(table, await query.limit(1));
  scope.generation.assertCurrent();
  if (row) {
    const qty = toFiniteNumber(row.stock_qty);
    const isOwn = stock.unansweredPush === markOf(qty, textOf(row.updated_at));
    noteRemoteCount(terminal.db, stock.id, qty, isOwn ? qty : (stock.seenQty ?? qty));
  } else {
    terminal.db.write((tx) => tx.delete('ItemStockV2', stock.id));
  }
}

async function pushCount(terminal: StockTerminal, scope: CompanyScope, id: string): Promise<void> {
  for (let attempt = 1; ; attempt++) {
    const stock = terminal.db.get('ItemStockV2', id);
    if (!stock || stock.synced) return;
    if (attempt > MAX_ATTEMPTS) throw new Error(`${table}: the count of item ${stock.item_id} was not accepted`);
    if (await updateItemStockQty(terminal, scope, stock)) return;
    await readCountAgain(terminal, scope, stock);
  }
}

/** Sends every count that waits. One that fails holds back no other; the first failure is thrown at the end. */
export async function updateItemStocks(terminal: StockTerminal): Promise<void> {
  if (!hasUnsentStock(terminal)) return;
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
