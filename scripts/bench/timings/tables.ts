/*
 * Times the table screen of a restaurant with 300 tables: opening a bill, coming back from it, and
 * redrawing one card after a change. The first timing's set-up creates the tables and bills that
 * all three use. Opening and going back are each other's preparation, so the screen is where the
 * next run needs it. The second timing ends on the table screen, where the third looks for its
 * card.
 */
import type { Terminal } from '@/core/terminal';
import { createTransaction } from '@/sales/operations/billCreation';
import { openBillsOnTable, updateBill } from '@/sales/operations/bills';
import { leaveBill } from '@/sales/operations/openBill';
import { find, openTab, painted, type Timing, tap } from '../timing';
import { menuIsRanked } from './ordering';

const TABLES = 300;
const CARDS = '[aria-label=Grid] button';

const tableIdOf = (number: number) => `timed-table-${number}`;
/**
 * A card that holds a bdi element stands for a taken table.
 */
const heldCard = () => find(`${CARDS}:has(bdi)`);
const menuTile = () => find('[aria-label=Menu] button');

/** Every second table is taken. */
async function fillRestaurant(terminal: Terminal): Promise<void> {
  const outletId = terminal.store.getState().generalSetting.selectedOutlet_id;
  terminal.db.write((tx) => {
    for (let number = 1; number <= TABLES; number++) {
      const [tableId, titleName] = [tableIdOf(number), String(number)];
      tx.create('TableV2', { tableId, outletId, titleName, quarnTableId: number, status: 'true' });
      // The even numbers get a bill, from 2 to 300, which makes 150 taken tables.
      if (number % 2 === 0)
        createTransaction(terminal, { tableId, tableName: titleName, quarnTableId: number, headCount: 2 });
    }
  });
  await openTab('Order');
  // Ranking the menu is work of its own and would otherwise run into the first rounds.
  await menuIsRanked(terminal);
}

async function openHeldTable(): Promise<void> {
  tap(heldCard());
  await painted(menuTile);
}

async function backToTables(terminal: Terminal): Promise<void> {
  // Also runs before the very first round, when no bill has been opened yet.
  leaveBill(terminal);
  await painted(heldCard);
}

export const TIMINGS: Timing[] = [
  {
    name: 'tables: tap to open bill, among 300 tables',
    limitMs: 50,
    setUp: fillRestaurant,
    prepare: backToTables,
    run: openHeldTable,
  },
  {
    name: 'tables: table screen shown, on leaving a bill',
    limitMs: 50,
    setUp: backToTables,
    prepare: openHeldTable,
    run: backToTables,
  },
  {
    name: 'tables: change of one bill to its redrawn card',
    limitMs: 50,
    async run({ db }, round) {
      // Another number each round, so a card drawn in an earlier round cannot end the wait.
      const receiptNo = `#Changed-${round}`;
      // Table 4 has an even number, so fillRestaurant gave it a bill.
      db.write((tx) => updateBill(tx, openBillsOnTable(tx, tableIdOf(4)).keys()[0] ?? '', { receiptNo }));
      await painted(() => find(CARDS, receiptNo));
    },
  },
];
