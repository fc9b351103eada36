/*
 * Plays a restaurant's day against the real sales operations, with chance deciding what happens
 * next. Scenes are drawn from a weighted deck; each finds its table or bill in the database, acts
 * on it, and the bill is left before the next one. What a scene does to the cart or the payments
 * reaches the price summary only after a turn of the event loop, so the steps wait for one before
 * they rely on it. Once there are enough bills, the open ones are settled until none is left.
 */
import { setImmediate as nextTurn } from 'node:timers/promises';
import { enterPayment } from '@tests/support/cafe';
import { type SeededRandom, seededRandom } from '@tests/support/seededRandom';
import { setBillDiscount } from '@/checkout/operations/payments';
import type { TransactionV2 } from '@/core/database';
import { ADD_SPLIT_TRANSITEM, SET_IS_SPLIT } from '@/core/store';
import { updateCurrentTransaction, updateTransactionPayment } from '@/sales/operations/billCorrections';
import { updateTransactionStatus } from '@/sales/operations/billReversal';
import { openBillsOnTable, type Seller, unpaidLinesOf } from '@/sales/operations/bills';
import { addToCart, submitCart } from '@/sales/operations/cart';
import { checkCompletion } from '@/sales/operations/checkout';
import { completeTransaction } from '@/sales/operations/completion';
import { completeTransaction_grabfood } from '@/sales/operations/grabFood';
import { leaveBill, openQuickBill, openTrans, switchOpenTrans } from '@/sales/operations/openBill';
import { deleteTransItem, updateTransItem } from '@/sales/operations/orderLines';
import { hasPaidParts, leftToPay } from '@/sales/operations/paidParts';
import { mergeTransactionTable, updateTransactionTable } from '@/sales/operations/tableMoves';
import { someChoices, someDelivery, someDiscount } from './guests';

// Every step starts from what the database holds and from nothing else, so a day can go on after a crash.

interface Day extends Seller {
  /**
   * The one source of chance for the day. A draw added or left out shifts what all later draws
   * give.
   */
  random: SeededRandom;
}

const billsWith = ({ db }: Day, status: string) => db.query('TransactionV2').where('status == $0', status).all();
const methodsOf = ({ db }: Day, filter: string) => db.query('PaymentMethodV2').where(filter).all();
const CASH = 'quarnFuncId == 1';
const CARDS = 'quarnFuncId == 2';

function someTable({ db, store, random }: Day) {
  const tables = db.query('TableV2').where('outletId == $0', store.getState().generalSetting.selectedOutlet_id);
  const { tableId, titleName, quarnTableId } = random.pick(tables.all());
  return { tableId, tableName: titleName, quarnTableId: quarnTableId ?? 0, headCount: random.between(1, 6) };
}

/** The summary on the screen, once the updater has caught up. */
async function shownSummary({ store }: Day) {
  // Without this turn the store could still hold the total from before the last change.
  await nextTurn();
  return store.getState().priceSummary;
}

/**
 * The turn between filling the cart and submitting it lets the summary take in the new lines.
 */
async function takeOrder(day: Day, billId: string): Promise<void> {
  for (const choice of someChoices(day, day.random)) addToCart(day, choice);
  await nextTurn();
  submitCart(day, billId);
}

/** By card, in cash with change, or some of each. */
async function takePayment(day: Day, billId: string): Promise<void> {
  const { random } = day;
  // The discount has to be set before the amount due is read, or the payment would be for the old
  // total.
  if (random.chance(0.15)) {
    const [billDiscFeat, billDiscParam] = someDiscount(random);
    setBillDiscount(day, { billDiscFeat, billDiscParam });
  }
  const due = (await shownSummary(day)).grandTotal;
  // Two draws in five are all cash, two all card, and one puts a third on the card.
  const byCard = random.pick([0, 0, due, due, Math.floor(due / 3)]);
  // Cash is rounded up to the next 1,000. Of 12,500 due, all in cash, 13,000 is handed over and
  // 500 is change; with a third on the card, that is 4,166, the other 8,334 become 9,000 in cash.
  // With all on the card, or nothing due, this is 0 and no cash is entered.
  const inCash = Math.ceil((due - byCard) / 1000) * 1000;
  if (byCard > 0) enterPayment(day, random.pick(methodsOf(day, CARDS)), byCard);
  if (inCash > 0) enterPayment(day, random.pick(methodsOf(day, CASH)), inCash);
  const checked = checkCompletion(day, billId);
  await nextTurn();
  completeTransaction(day, checked);
}

async function payOnePart(day: Day, bill: TransactionV2): Promise<void> {
  const { store, random } = day;
  const left = leftToPay(day.db, bill);
  if (left.length === 0) return;
  // The summary is read before the split begins, so it is that of the bill as it was opened and
  // not of the part about to be paid.
  updateCurrentTransaction(day, bill.id, await shownSummary(day));
  store.dispatch(SET_IS_SPLIT(true));
  // The first line is always in, so a part is never empty; the others join at even odds. Of a
  // whole quantity such as 3 some or all may be paid, while a fraction such as 0.75 is paid in one
  // go.
  for (const { line, qty } of left.filter((_, index) => index === 0 || random.chance(0.5))) {
    store.dispatch(ADD_SPLIT_TRANSITEM({ ...line, qty: Number.isInteger(qty) ? random.between(1, qty) : qty }));
  }
  await takePayment(day, bill.id);
}

/** A bill that is being split gets one part further. */
async function settle(day: Day, bill: TransactionV2): Promise<void> {
  // A bill without unpaid lines has nothing to take payment for. Voiding it takes it out of the
  // unpaid ones, which the last loop of the day waits for.
  if (!unpaidLinesOf(day.db, bill.id).exists()) updateTransactionStatus(day, bill.id, 'Voided');
  else if (hasPaidParts(day.db, bill)) await payOnePart(day, bill);
  else await takePayment(day, bill.id);
}

function changeLine(day: Day, bill: TransactionV2): void {
  const { random } = day;
  const lines = unpaidLinesOf(day.db, bill.id).all();
  // Once a part has been paid, the lines stay as they are.
  if (lines.length === 0 || hasPaidParts(day.db, bill)) return;
  const line = random.pick(lines);
  const [itemDiscFeat, itemDiscParam] = someDiscount(random);
  // The discount goes to one unit at most: to 1 of a quantity of 3, and to all of a quantity of
  // 0.4.
  if (random.chance(0.5)) updateTransItem(day, { ...line, itemDiscFeat, itemDiscParam }, Math.min(1, line.qty));
  else if (line.qty >= 2) updateTransItem(day, { ...line, qty: 1 }, 1);
  else deleteTransItem(day, line);
}

function moveOrMerge(day: Day, bill: TransactionV2): void {
  const table = someTable(day);
  if (table.tableId === bill.tableId || bill.isAutoTable) return;
  // A free table takes the bill over. At an occupied one the bill is merged with what is there,
  // unless parts of it are paid already; then it stays where it is.
  if (!openBillsOnTable(day.db, table.tableId).exists()) updateTransactionTable(day, bill.id, table);
  else if (!hasPaidParts(day.db, bill)) mergeTransactionTable(day, [bill.id], table.tableId);
}

function cancelSplit(day: Day, bill: TransactionV2): void {
  // The parts are bills of their own, so each is voided by its own id.
  for (const partId of bill.paidSplitTransIds) updateTransactionStatus(day, partId, 'Voided');
}

type Scene = (day: Day) => unknown;
type BillScene = (day: Day, bill: TransactionV2) => unknown;

/**
 * Makes a scene out of something done to a bill, picked afresh from the database at each turn.
 * With no bill of that status the scene passes without effect.
 */
const onSomeBill =
  (status: 'Unpaid' | 'Paid', scene: BillScene): Scene =>
  (day) => {
    const bills = billsWith(day, status);
    if (bills.length === 0) return;
    const bill = day.random.pick(bills);
    // An unpaid bill is opened and its cart submitted first, as the operations that follow work on
    // the bill that is open. A paid one is only named by its id.
    if (status === 'Unpaid') {
      switchOpenTrans(day, bill.id);
      submitCart(day, bill.id);
    }
    return scene(day, bill);
  };

/** Each with how often it happens. */
const SCENES: [weight: number, scene: Scene][] = [
  [30, (day) => takeOrder(day, openTrans(day, someTable(day)).billId)],
  [10, (day) => takeOrder(day, openQuickBill(day).billId)],
  [3, (day) => completeTransaction_grabfood(day, someDelivery(day, day.random))],
  [28, onSomeBill('Unpaid', settle)],
  [6, onSomeBill('Unpaid', payOnePart)],
  [4, onSomeBill('Unpaid', cancelSplit)],
  [8, onSomeBill('Unpaid', changeLine)],
  [6, onSomeBill('Unpaid', moveOrMerge)],
  [1, onSomeBill('Unpaid', (day, { id }) => updateTransactionStatus(day, id, 'Voided'))],
  [2, onSomeBill('Paid', (day, { id }) => updateTransactionStatus(day, id, 'Refunded', 'Wrong order'))],
  [2, onSomeBill('Paid', (day, { id }) => updateTransactionPayment(day, id, day.random.pick(methodsOf(day, CARDS))))],
];
/**
 * A scene stands in the deck as often as its weight says. The weights add up to 100, so they read
 * as percentages: an order at a table is 30 draws in 100.
 */
const DECK = SCENES.flatMap(([weight, scene]) => Array.from({ length: weight }, () => scene));

/** Sells until the terminal holds that many bills, then settles all that are open. */
export async function playBusyDay(terminal: Seller, bills: number): Promise<void> {
  // Seeded with the number of order lines held, so the same data gives the same day, and a day
  // that is taken up again does not repeat its beginning.
  const day = { ...terminal, random: seededRandom(terminal.db.query('TransItemV2').count()) };
  const play = async (scene: Scene) => {
    await scene(day);
    leaveBill(day);
    await nextTurn();
  };
  // Bills of every status count, those from an earlier run too: with 150 there and 400 wanted,
  // play goes on from 150. Scenes that add no bill just take another round.
  while (day.db.query('TransactionV2').count() < bills) await play(day.random.pick(DECK));
  // A bill that is being split may need several rounds, since each pays one part.
  while (billsWith(day, 'Unpaid').length > 0) await play(onSomeBill('Unpaid', settle));
}
