/*
 * Plays random steps on two tills over one database: taking orders, submitting carts, voiding or
 * merging bills, starting clean. Each dish carries a unique note. At the end the notes on bills,
 * in carts and among the dishes reported as dropped must match the notes tapped, so a dish that is
 * lost or doubled fails the run.
 */
import { setUpCafe, table } from '@tests/support/cafe';
import { seededRandom } from '@tests/support/seededRandom';
import { createTestTerminal } from '@tests/support/terminal';
import { expect, it } from 'vitest';
import { transItemsOf } from '@/core/database';
import { createAppStore, ENABLE_QUICK_SERVICE_MODE } from '@/core/store';
import { updateTransactionStatus } from './billReversal';
import type { Seller } from './bills';
import { addToCart, submitCart } from './cart';
import { cleanStart } from './cleanStart';
import { leaveBill, leaveClosedBill, openBillId, openQuickBill, openTrans } from './openBill';
import { mergeTransactionTable } from './tableMoves';

const STEPS = 300;

/** Two tills whose bills are in step, so that either can close what the other is taking an order for. */
async function openTills(isQuickService: boolean): Promise<[Seller, Seller]> {
  // The tills share the database but not the store, so each has its own cart. The second store is
  // made after the mode is set and so starts with it.
  const { db, store, now } = await createTestTerminal();
  setUpCafe({ db, store });
  store.dispatch(ENABLE_QUICK_SERVICE_MODE({ isEnabled_quickServiceMode: isQuickService }));
  return [
    { db, store, now },
    { db, now, store: createAppStore(store.getState()) },
  ];
}

it.each([
  ['at tables', 1, false],
  ['at tables', 2, false],
  ['in quick service', 3, true],
  ['in quick service', 4, true],
])('%s each dish is on one bill or was named to staff (seed %i)', async (_where, seed, isQuickService) => {
  const { pick, chance, between } = seededRandom(seed);
  const tills = await openTills(isQuickService);
  const [{ db }] = tills;
  const tapped: string[] = [];
  const named: string[] = [];
  const name = (dishes?: { lines: readonly { noteRemarks: string }[] }) =>
    named.push(...(dishes?.lines ?? []).map(({ noteRemarks }) => noteRemarks));

  function takeOrder(till: Seller) {
    if (!openBillId(till)) {
      if (isQuickService) openQuickBill(till);
      else name(openTrans(till, table(between(1, 4))).dropped);
    }
    // A note of its own tells each dish from all others.
    const noteRemarks = String(tapped.push(String(tapped.length + 1)));
    // `push` returns the new length, so with four dishes tapped both the record and the note are
    // "5".
    addToCart(till, { itemId: 'rice', qty: 1, noteRemarks });
  }

  function closeABill(till: Seller) {
    const open = db.query('TransactionV2').where("status == 'Unpaid'").all();
    if (open.length < 2) return;
    const [bill, target] = [pick(open), pick(open)];
    if (chance(0.5)) updateTransactionStatus(till, bill.id, 'Voided');
    else if (bill !== target) mergeTransactionTable({ ...till, store: createAppStore() }, [bill.id], target.tableId);
  }

  for (let step = 0; step < STEPS; step++) {
    const till = pick(tills);
    // Comes before the deed because the other till may have closed this bill, and `submitCart`
    // throws when a filled cart's bill is no longer unpaid.
    name(leaveClosedBill(till).dropped);
    const deed = between(1, 10);
    if (deed <= 6) takeOrder(till);
    else if (deed === 7) cleanStart(till);
    else if (deed === 8) closeABill(till);
    else if (openBillId(till)) {
      submitCart(till, openBillId(till));
      leaveBill(till);
    }
  }

  // Voided lines still count as being on a bill. A transferred line is left out, as its dish is
  // counted where it went.
  const onBills = db
    .query('TransactionV2')
    .all()
    .flatMap(({ id }) => transItemsOf(db, id).where("status != 'Transferred'").all());
  const inCarts = tills.flatMap(({ store }) => store.getState().cartList.cartItems);
  const found = [...named, ...[...onBills, ...inCarts].map(({ noteRemarks }) => noteRemarks)];
  // Sorted lists keep duplicates, so a dish found twice fails as surely as a missing one.
  expect(found.sort()).toEqual(tapped.sort());
  if (!isQuickService) expect(named).not.toEqual([]);
});
