/*
 * Measures how soon an order sent from the till shows as a kitchen card, what a second's redraw of
 * the card timers costs, and how long the summaries of 100 bills take after a status change. The
 * first timing's set-up sends 500 bills through a page that is till and screen at once, and leaves
 * 60 cards standing. The later timings have no set-up: they work on those cards, the collected
 * timers and the list of bill ids, so the first has to run before them.
 */
import { table } from '@tests/support/cafe';
import { sampleCompany } from '@tests/support/sampleRecords';
import { newRecordId } from '@/core/database';
import { SET_KDS_DEVICE_MODE } from '@/core/store';
import type { Terminal } from '@/core/terminal';
import { kdsDispatcher } from '@/kds/operations/dispatcher/dispatcher';
import { pairScreen } from '@/kds/operations/pairing';
import { kdsStationEngine } from '@/kds/operations/station/engine';
import { KDS_PORT } from '@/kds/rules/protocol';
import { addToCart, submitCart } from '@/sales/operations/cart';
import { openTrans } from '@/sales/operations/openBill';
import { painted, type Timing } from '../timing';

const BILLS = 500;
const OPEN_TICKETS = 60;

const billIds: string[] = [];
const everySecond: (() => void)[] = [];
/**
 * How far Date.now runs ahead of the real clock. The redraw timing adds 1000 a round and nothing
 * takes it back.
 */
let aheadMs = 0;

function fillCart(terminal: Terminal): string {
  // The new id replaces the one from table(), so each bill gets a table of its own.
  const { billId } = openTrans(terminal, { ...table(billIds.length), tableId: newRecordId() });
  for (const itemId of ['rice', 'tea', 'fish']) addToCart(terminal, { itemId, qty: 1, noteRemarks: 'No egg' });
  billIds.push(billId);
  return billId;
}

const cardCount = () => document.querySelectorAll('main article').length;

/** Lets a timing play a second's timers at once, with the clock a second on. */
function borrowTheClock(): void {
  // Both functions are kept before the swap; otherwise the new Date.now would call itself without
  // end.
  const [realNow, realInterval] = [Date.now, window.setInterval];
  Date.now = () => realNow() + aheadMs;
  Reflect.set(window, 'setInterval', (work: () => void, periodMs: number, ...rest: unknown[]) => {
    // The timer is noted and still set for real, so the cards also tick by themselves.
    if (periodMs === 1000) everySecond.push(work);
    return realInterval(work, periodMs, ...rest);
  });
}

/** One page is both till and screen, over a real socket, so the figures hold the work of both. */
async function openKitchen(terminal: Terminal): Promise<void> {
  const { db, store, config } = terminal;
  db.write((tx) => {
    tx.deleteAll(tx.query('Company'));
    tx.create('Company', sampleCompany({ is_enabled_kds: true }));
    // The three dishes go to number 1, which the next line ties to 'Kitchen', the name the paired
    // screen is given below.
    for (const id of ['rice', 'tea', 'fish']) tx.update('ItemV2', id, { kpList: [1] });
    tx.upsert('KpAssignV2', { slNo: 1, posId: 'POS1', kpNo: 1, kpId: 'Kitchen', area: '' });
  });
  // Has to come before the first card is drawn, as intervals set earlier would be missing from the
  // list.
  borrowTheClock();
  store.dispatch(SET_KDS_DEVICE_MODE('kds'));
  const engine = kdsStationEngine(terminal);
  await painted(() => engine.diagnostics().listening);
  const screen = await pairScreen(terminal, { ip: config.OWN_IPV4, port: KDS_PORT }, store.getState().kds.pairCode);
  kdsDispatcher(terminal).configure([{ ...screen, logicalNames: ['Kitchen'] }]);

  for (let bill = 0; bill < BILLS; bill++) {
    submitCart(terminal, fillCart(terminal));
    // Only every twentieth bill goes on: at bill 19 the wait is for 20 tickets, at bill 39 for 40.
    if (bill % 20 < 19) continue;
    await painted(() => db.query('KdsTicketV2').count() > bill);
    // Keeps the last 60 new tickets of the query. With 60 or fewer the slice is empty; with 80 it
    // holds the first 20.
    engine.clearReady(db.query('KdsTicketV2').where("status == 'new'").keys().slice(0, -OPEN_TICKETS));
  }
  await painted(() => cardCount() === OPEN_TICKETS && !db.query('KdsOutboxV2').where('ackedAt == nil').exists());
}

export const TIMINGS: Timing[] = [
  {
    name: 'kitchen: submit to painted card',
    limitMs: 100,
    setUp: openKitchen,
    prepare: fillCart,
    async run(terminal, round) {
      submitCart(terminal, billIds.at(-1) ?? '');
      // No card is cleared between rounds, so the count climbs: round 0 waits for the 61st card,
      // round 1 for the 62nd.
      await painted(() => cardCount() > OPEN_TICKETS + round);
    },
  },
  {
    name: "kitchen: one second's redraw",
    limitMs: 5,
    async run() {
      const timer = document.querySelector('main article time');
      const before = timer?.textContent;
      aheadMs += 1000;
      for (const work of everySecond) work();
      // React draws after the running block; asking for a size lays the page out.
      await Promise.resolve();
      timer?.getBoundingClientRect();
      // Without a card both texts are undefined, so this also stops a round that had nothing to
      // redraw.
      if (timer?.textContent === before) throw new Error('The timers did not move');
    },
  },
  {
    name: 'kitchen: chips of 100 tables after a status',
    limitMs: 5,
    prepare({ db }, round) {
      // Counts back from the last outbox key, so each round changes another entry.
      const id =
        db
          .query('KdsOutboxV2')
          .keys()
          .at(-1 - round) ?? '';
      db.write((tx) => tx.update('KdsOutboxV2', id, { kdsStatus: 'in_progress' }));
    },
    run(terminal) {
      const summaries = billIds.slice(-100).map((id) => kdsDispatcher(terminal).summary(id));
      if (!summaries.every(Boolean)) throw new Error('A bill has no chip');
    },
  },
];
