/*
 * Runs the Druvex link on two terminals against a simulated display and checks what the cooks read
 * there after orders, edits, merges, payments and voids. Tests change bills through the ordinary
 * sales operations, then poll until the displayed dishes match, because the requests are still
 * under way when an operation returns. The collected notices tell whether a failure was reported,
 * and the recorded requests how a result came about. A test that needs one terminal's rows on the
 * other pushes and pulls them itself.
 */
import { order, payPart, table } from '@tests/support/cafe';
import { openIntegrationCafe } from '@tests/support/integrationCafe';
import { pull, push } from '@tests/support/twoTerminals';
import { expect, it, onTestFinished } from 'vitest';
import { transItemsOf } from '@/core/database';
import {
  ENABLE_PRINTKP_PLATFORM_INTEGRATION,
  UPDATE_DRUVEXKDS_ENDPOINT,
  UPDATE_DRUVEXKDS_ISACTIVE,
} from '@/core/store';
import type { Terminal } from '@/core/terminal';
import { createTransaction } from '@/sales/operations/billCreation';
import { updateTransactionStatus } from '@/sales/operations/billReversal';
import { completeTransaction_grabfood } from '@/sales/operations/grabFood';
import { deleteTransItem, updateTransItem, updateTransItemStatus } from '@/sales/operations/orderLines';
import { mergeTransactionTable, updateTransactionTable } from '@/sales/operations/tableMoves';
import { startDruvexLink } from './druvexLink';

/**
 * Notices are collected as their type and title.
 */
const FAILED = 'error: Druvex KDS Webhook Failed!';
const RICE = { itemId: 'rice', qty: 5, modifiers: ['Egg'], noteRemarks: 'no peanuts' };
const TEA = { itemId: 'tea', qty: 1 };

/**
 * Both terminals point at the same display, so a dish may show there through either of them.
 */
async function setUp() {
  const { world, a, b, notices } = await openIntegrationCafe();
  for (const terminal of [a, b]) {
    terminal.store.dispatch(UPDATE_DRUVEXKDS_ENDPOINT(world.integrations.display));
    terminal.store.dispatch(UPDATE_DRUVEXKDS_ISACTIVE(true));
    // Starting the link returns the function that stops it, which runs when the test ends.
    onTestFinished(startDruvexLink(terminal));
  }
  // Reads terminal a's database, also in tests where b makes the change.
  const unpaid = (billId: string) => transItemsOf(a.db, billId).where("status == 'Unpaid'").all();
  // Only the displayed side is sorted, so callers must list the expected dishes in sorted order.
  // Duplicates count.
  const reads = (...dishes: string[]) => expect.poll(() => world.displayedDishes().sort()).toEqual(dishes);
  return { world, a, b, notices, unpaid, reads };
}

it('reads as the bill does through edits, a discount, a merge and voids', async () => {
  const { world, a, notices, unpaid, reads } = await setUp();
  const target = order(a, 2, TEA);
  const billId = order(a, 1, RICE);
  await reads('1: 5 Fried Rice, Egg, no peanuts', '2: 1 Tea');

  updateTransItem(a, { ...unpaid(billId)[0]!, qty: 4 });
  await reads('1: 4 Fried Rice, Egg, no peanuts', '2: 1 Tea');

  // The last argument limits the discount to one unit, which splits the line into 3 and 1. The
  // display must go on reading 4, as the cooks still make one dish.
  updateTransItem(a, { ...unpaid(billId)[0]!, itemDiscFeat: 2, itemDiscParam: 50 }, 1);
  mergeTransactionTable(a, [billId], 'table-2');
  await reads('2: 1 Tea', '2: 4 Fried Rice, Egg, no peanuts');

  updateTransactionTable(a, target, table(3));
  // The merge has put the rice on the target bill, behind its tea: first the three plain units,
  // then the discounted one.
  const [, three, discounted] = unpaid(target);
  updateTransItem(a, { ...discounted!, noteRemarks: 'mild' }, 1);
  // A note on one of the two lines shows on the whole dish, beside the note of the other.
  await reads('3: 1 Tea', '3: 4 Fried Rice, Egg, no peanuts, mild');

  // With the three units goes their note, "no peanuts"; what remains is the single unit and
  // "mild".
  deleteTransItem(a, three!);
  await reads('3: 1 Fried Rice, Egg, mild', '3: 1 Tea');

  updateTransItemStatus(a, target, 'Voided');
  await reads();
  expect(notices).toEqual([]);
  // One addition for each of the two orders. The split, the merge and the move must reach the
  // display as changes, not as new orders.
  expect(world.displayRequests().filter(({ path }) => path === '/api/order/add')).toHaveLength(2);
});

it('takes merged dishes off with their new bill, and says nothing of bills that it never got', async () => {
  const { a, notices, unpaid, reads } = await setUp();
  // A bill without dishes, voided at once: the display never had it, and no notice may come of
  // that.
  updateTransactionStatus(a, createTransaction(a, table(8)).id, 'Voided');
  const part = payPart(a, [{ ...unpaid(order(a, 4, RICE))[0]!, qty: 1 }]);
  // The voided bill holds one paid unit of the five, yet the display goes on reading 5 for table
  // 4.
  updateTransactionStatus(a, part.id, 'Voided');
  const target = order(a, 2, TEA);
  mergeTransactionTable(a, [order(a, 1, TEA)], 'table-2');
  await reads('2: 1 Tea', '2: 1 Tea', '4: 5 Fried Rice, Egg, no peanuts');

  // The tea merged in from table 1 has to go too, though it was first sent with another bill.
  updateTransactionStatus(a, target, 'Voided');
  await reads('4: 5 Fried Rice, Egg, no peanuts');
  expect(notices).toEqual([]);
});

it('leaves the cooks what a guest has paid of a table whose rest is voided', async () => {
  const { a, notices, unpaid, reads } = await setUp();
  const billId = order(a, 1, RICE, TEA);
  await reads('1: 1 Tea', '1: 5 Fried Rice, Egg, no peanuts');
  payPart(a, [{ ...unpaid(billId)[0]!, qty: 2 }]);
  // Two of the five portions are now on a paid bill of their own, so the void takes only the other
  // three and the tea.
  updateTransactionStatus(a, billId, 'Voided');
  await reads('1: 2 Fried Rice, Egg, no peanuts');
  expect(notices).toEqual([]);
});

it('replaces a note, whatever it holds, and a quick second edit arrives last', async () => {
  const { world, a, unpaid, reads } = await setUp();
  const [line] = unpaid(order(a, 1, { ...TEA, modifiers: ['Less Ice'], noteRemarks: 'Hot' }));
  updateTransItem(a, { ...line!, noteRemarks: '1/2 hot?' });
  await reads('1: 1 Tea, Less Ice, 1/2 hot?');

  // The first request is the order itself; the rest come from the edit.
  const [added, ...edits] = world.displayRequests();
  expect(added?.body).toMatchObject({
    ReceiptNo: 'A1-0000001',
    Cover: 2,
    Item: [{ SalesRef: line!._id, Category: 1 }],
  });
  const patch = `PATCH /api/item/patchBySalesRef/${line!._id}`;
  // The line is patched first, then the old note is taken off with status 2, and the modifier is
  // patched. The new note is unknown to the display, so its patch is followed by an addition. Its
  // slash and question mark must arrive encoded, or the address would mean something else.
  expect(edits.map(({ method, path, body }) => [`${method} ${path}`, Object(body).ItemStatus])).toEqual([
    [patch, undefined],
    [`${patch}-Hot`, 2],
    [`${patch}-Less%20Ice`, undefined],
    [`${patch}-1%2F2%20hot%3F`, undefined],
    ['POST /api/item/add', 0],
  ]);

  // Two edits with no wait between them: the later one must win, and "Hot" has to show again after
  // being taken off above.
  updateTransItem(a, { ...line!, noteRemarks: 'Cold' });
  updateTransItem(a, { ...line!, noteRemarks: 'Hot' });
  await reads('1: 1 Tea, Less Ice, Hot');
});

it.each(['refuse', 'text'] as const)('shows a notice when an order meets "%s"', async (kind) => {
  const { world, a, notices } = await setUp();
  world.setDisplayFault({ kind });
  order(a, 1, TEA);
  // The whole list is compared, so a second notice for the same order would not match.
  await expect.poll(() => notices).toEqual([FAILED]);
});

it('serves other bills while one gets no answer, and says so when that one is lost', async () => {
  const { world, a, notices, reads } = await setUp();
  world.setDisplayFault({ kind: 'silent', tableNo: '1' });
  order(a, 1, TEA);
  order(a, 2, TEA);
  // Table 2 is served while the request for table 1 is still waiting, hence no notice yet.
  await reads('2: 1 Tea');
  expect(notices).toEqual([]);
  // The client gives up on a request after 8 seconds, so the wait must be longer than that.
  await expect.poll(() => notices, { timeout: 15_000 }).toEqual([FAILED]);
});

it('warns offline of changes alone, and only while the link is on', async () => {
  const { world, a, notices, unpaid } = await setUp();
  await a.setNetwork('down');
  const billId = order(a, 1, RICE, TEA);
  // A new order made offline passes without a warning; the deletion that follows is what warns.
  expect(notices).toEqual([]);
  deleteTransItem(a, unpaid(billId)[0]!);
  a.store.dispatch(UPDATE_DRUVEXKDS_ISACTIVE(false));
  // With the link off, a second deletion adds no warning, so the list keeps its single entry.
  deleteTransItem(a, unpaid(billId)[0]!);
  expect([notices, world.displayRequests()]).toEqual([['warn: No Internet'], []]);
});

it('gets a GrabFood order only with the switch for platforms', async () => {
  const { a, reads } = await setUp();
  // The switch is turned on at the end of the first round, so the order for 1 tea comes before it
  // and only the one for 2 is displayed.
  for (const quantity of [1, 2]) {
    const order_items = [{ plu_number: 'TEA', quantity, price: 1 }];
    const other_info = { price: { subtotal: quantity } };
    completeTransaction_grabfood(a, { order_id: quantity, external_outlet_id: 1, order_items, other_info });
    a.store.dispatch(ENABLE_PRINTKP_PLATFORM_INTEGRATION({ isEnabled_printKp_platformIntegration: true }));
  }
  await reads('GrabFood: 2 Tea');
});

it('follows a change that one terminal makes to the line of another', async () => {
  const { a, b, notices, unpaid, reads } = await setUp();
  const [rice, tea] = unpaid(order(a, 1, RICE, TEA));
  await reads('1: 1 Tea', '1: 5 Fried Rice, Egg, no peanuts');
  // Terminal b must hold the rows of the bill before it can change them.
  await push(a);
  await pull(b);

  updateTransItem(b, { ...rice!, qty: 2 });
  deleteTransItem(b, tea!);
  await reads('1: 2 Fried Rice, Egg, no peanuts');
  expect(notices).toEqual([]);
});

it('is left with one copy of a GrabFood order that two terminals took', async () => {
  const { world, a, b, notices, reads } = await setUp();
  function take(terminal: Terminal) {
    terminal.store.dispatch(ENABLE_PRINTKP_PLATFORM_INTEGRATION({ isEnabled_printKp_platformIntegration: true }));
    const order_items = [{ plu_number: 'TEA', quantity: 1, price: 1 }];
    const other_info = { price: { subtotal: 1 } };
    return completeTransaction_grabfood(terminal, { order_id: 1, external_outlet_id: 1, order_items, other_info });
  }
  take(a);
  take(b);
  // Neither terminal knows of the other's copy yet, so the same order shows twice.
  await reads('GrabFood: 1 Tea', 'GrabFood: 1 Tea');

  // Terminal b pushes first and its copy stays. When a pushes, its own copy is the one to go,
  // which the single patch for receipt A1-0000001 confirms.
  for (const terminal of [b, a]) await push(terminal);
  await reads('GrabFood: 1 Tea');
  const changes = world.displayRequests().filter(({ method }) => method === 'PATCH');
  expect([changes.map(({ path }) => path), notices]).toEqual([['/api/table/patchByReceiptNo/A1-0000001'], []]);
});

it('knows the units that another terminal has discounted as part of their dish', async () => {
  const { a, b, notices, unpaid, reads } = await setUp();
  const billId = order(a, 1, RICE);
  await reads('1: 5 Fried Rice, Egg, no peanuts');
  // Sets the quantity to 4 and discounts one of them, leaving lines of 3 and 1 that terminal b
  // gets already split.
  updateTransItem(a, { ...unpaid(billId)[0]!, qty: 4, itemDiscFeat: 2, itemDiscParam: 50 }, 1);
  await reads('1: 4 Fried Rice, Egg, no peanuts');
  await push(a);
  await pull(b);

  // Deletes the single discounted unit on b, which did not make the split itself. The dish must
  // drop from 4 to 3, not vanish or stay.
  deleteTransItem(b, unpaid(billId)[1]!);
  await reads('1: 3 Fried Rice, Egg, no peanuts');
  expect(notices).toEqual([]);
});
