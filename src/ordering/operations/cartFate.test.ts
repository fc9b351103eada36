/*
 * Plays random work on two tills and the guests' phones, then checks that no dish was lost or
 * counted twice. Each dish carries a note of its own, and the tills sync only now and then, so
 * their views of the same tables drift apart. After the last step both tills sync until they
 * agree. Each note must then turn up once among the voided lines, the unpaid lines of open bills,
 * the carts and the dishes that a call reported as dropped.
 */
import { table } from '@tests/support/cafe';
import { seededRandom } from '@tests/support/seededRandom';
import { type CafeTerminal, openTwoTerminals, pull, push } from '@tests/support/twoTerminals';
import { expect, it } from 'vitest';
import { transactionOf } from '@/core/database';
import { ENABLE_QUICK_SERVICE_MODE } from '@/core/store';
import { openBillsOnTable } from '@/sales/operations/bills';
import { addToCart } from '@/sales/operations/cart';
import { cleanStart } from '@/sales/operations/cleanStart';
import { startLinkedOrder } from '@/sales/operations/linkedOrders';
import { leaveClosedBill, openBillId, openQuickBill, openTrans, switchOpenTrans } from '@/sales/operations/openBill';
import { mergeTransactionTable } from '@/sales/operations/tableMoves';
import { rescueStrandedLines } from '@/sync/operations/bills/billUpload';
import { checkGuestLines } from '@/sync/operations/realtime/guestLines';
import { holdOrder, switchOrder, voidTable } from './orderActions';

// Two tills and the guests' phones serve the same tables. Each till is out of touch until it syncs.
// CART_SEEDS=100 plays more of it.

const SEEDS = Array.from({ length: Number(process.env.CART_SEEDS ?? 2) }, (_, index) => index + 1);
const STEPS = 150;
const TABLES = [1, 2, 3];

async function openRestaurant(isQuickService: boolean) {
  const { world, company, a, b } = await openTwoTerminals();
  const tills = [a, b];
  for (const { store } of tills)
    store.dispatch(ENABLE_QUICK_SERVICE_MODE({ isEnabled_quickServiceMode: isQuickService }));
  const [satay] = world.seed(company, 'items', [{ title_name: 'Satay', price: 900 }]);
  world.seed(
    company,
    'tables',
    TABLES.map((number) => ({
      id: table(number).tableId,
      outlet_id: company.outletId,
      table_number: String(number),
    })),
  );
  return {
    tills,
    openBills: () => world.rows(company, 'transactions', { status: 'Unpaid' }),
    orderByPhone: (place: { tableId: string } | { transactionId: string }, remarks: string) =>
      world.placeQrOrder(company, { ...place, lines: [{ itemId: satay!.id, remarks }] }),
  };
}

/** As a connection does that has come back. */
async function sync(till: CafeTerminal): Promise<void> {
  await push(till);
  await pull(till);
  // Comes after the pull, so that guest lines which it brought in are checked in the same sync.
  await checkGuestLines(till, till.db.query('TransItemV2').where('isUnchecked == true').keys());
  await rescueStrandedLines(till);
}

// Each seed is played with quick service off and on, so two seeds make four runs.
it.for(SEEDS.flatMap((seed) => [false, true].map((isQuickService) => ({ seed, isQuickService }))))(
  'each dish is on one bill or was named to staff (seed $seed, quick service: $isQuickService)',
  { timeout: 120_000 },
  async ({ seed, isQuickService }) => {
    const { pick, chance, between } = seededRandom(seed);
    const { tills, openBills, orderByPhone } = await openRestaurant(isQuickService);
    const ordered: string[] = [];
    const named: string[] = [];
    // Dropped lines are on no bill and in no cart, so the final count can only find their notes
    // here.
    const name = (dishes?: { lines: readonly { noteRemarks: string }[] }) =>
      named.push(...(dishes?.lines ?? []).map(({ noteRemarks }) => noteRemarks));
    // A note of its own tells each dish from all others.
    const newDish = () => String(ordered.push(String(ordered.length + 1)));

    // A till without an open bill opens one first. About one call in five then starts a linked
    // order and adds no dish.
    function takeOrder(till: CafeTerminal) {
      const { tableId } = table(pick(TABLES));
      const another = openBillsOnTable(till.db, tableId).all().at(-1);
      if (!openBillId(till)) {
        if (another && chance(0.5)) name(switchOpenTrans(till, another.id).dropped);
        else name(openTrans(till, table(pick(TABLES))).dropped);
      }
      if (chance(0.2)) startLinkedOrder(till, openBillId(till));
      else addToCart(till, { itemId: 'rice', qty: 1, noteRemarks: newDish() });
    }

    // The order goes to the server alone, and a till learns of it at its next sync.
    function takeGuestsOrder() {
      const linked = openBills();
      const atTable = { tableId: table(pick(TABLES)).tableId };
      const hasLink = linked.length > 0 && chance(0.5);
      orderByPhone(hasLink ? { transactionId: pick(linked).transaction_id } : atTable, newDish());
    }

    function closeABill(till: CafeTerminal) {
      const open = till.db.query('TransactionV2').where("status == 'Unpaid'");
      if (open.count() < 2) return;
      // The switch sends the cart to the bill it was filled for, so the void or merge below hits
      // the picked bill only.
      switchOrder(till, pick(open.keys()));
      const billId = openBillId(till);
      const targets = open.where('id != $0', billId).all();
      if (targets.length === 0 || chance(0.4)) voidTable(till);
      else mergeTransactionTable(till, [billId], pick(targets).tableId);
    }

    for (let step = 0; step < STEPS; step++) {
      const till = pick(tills);
      name(leaveClosedBill(till).dropped);
      if (isQuickService && !openBillId(till)) openQuickBill(till);
      // The bounds weigh the deeds: taking an order (up to 8) comes up far more often than a sync
      // (16 and 17), so the tills work on old data for long stretches.
      const deed = between(1, 20);
      if (deed <= 8) takeOrder(till);
      else if (deed <= 11) takeGuestsOrder();
      else if (deed <= 13) cleanStart(till);
      else if (deed <= 15) closeABill(till);
      else if (deed <= 17) await sync(till);
      else if (openBillId(till)) holdOrder(till);
    }
    // One round isn't enough: the first till pulls before the second has pushed, and sees that
    // work only in the next round.
    for (const till of [...tills, ...tills, ...tills]) await sync(till);

    const notes = (lines: readonly { noteRemarks: string }[]) => lines.map(({ noteRemarks }) => noteRemarks);
    const inCarts = tills.flatMap(({ store }) => notes(store.getState().cartList.cartItems));
    for (const { db } of tills) {
      const lines = db.query('TransItemV2').all();
      // Two tills can each have voided the same dish.
      const voided = new Set(notes(lines.filter(({ status }) => status === 'Voided')));
      // An unpaid line on a bill that is no longer unpaid isn't counted, as nobody would be asked
      // to pay for it.
      const onOpenBills = lines.filter(
        (line) => line.status === 'Unpaid' && transactionOf(db, line)?.status === 'Unpaid',
      );
      // Lists are compared, not sets, so a dish that is both voided and still in a cart fails as
      // surely as a missing one.
      const found = [...voided, ...notes(onOpenBills), ...inCarts, ...named];
      expect(found.toSorted()).toEqual(ordered.toSorted());
    }
  },
);
