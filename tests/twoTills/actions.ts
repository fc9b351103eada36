/*
 * Holds the things a till can do to a bill, as named actions that tests can pick and pair. Each
 * action gets a till, the scene with its bill and tables, and the restaurant, and works on the
 * till's own database; upload sends a scene's bills separately. Payments are wrapped in paying,
 * which opens the bill's checkout and leaves it again, so a till is free for its next action. The
 * tables of actions differ by the state of the bill: open, paid in parts or paid, with histories
 * that prepare it beforehand.
 */
import { CARD, order, pay, payPart, table, tender } from '@tests/support/cafe';
import { charge, reaches } from '@tests/support/gateways';
import type { CafeTerminal } from '@tests/support/twoTerminals';
import { openCheckoutVouchers } from '@tests/support/vouchers';
import { cancelSplit } from '@/afterSale/operations/split';
import { applyPointsRedemption, selectCredit } from '@/checkout/operations/memberChoices';
import { CLEAR_LOGGED_IN_MEMBER, SET_BILL_DISC, SET_LOGGED_IN_MEMBER } from '@/core/store';
import { startGateways } from '@/gateways/operations/startGateways';
import { updateTransactionPayment, updateTransactionRemark } from '@/sales/operations/billCorrections';
import { updateTransactionStatus } from '@/sales/operations/billReversal';
import { requireUnpaidBill, unpaidLinesOf } from '@/sales/operations/bills';
import { checkCompletion } from '@/sales/operations/checkout';
import { completeTransaction } from '@/sales/operations/completion';
import { leaveBill, openTrans } from '@/sales/operations/openBill';
import { deleteTransItem, updateTransItem } from '@/sales/operations/orderLines';
import { leftToPay } from '@/sales/operations/paidParts';
import { currentPriceSummary } from '@/sales/operations/priceSummaryUpdater';
import { mergeTransactionTable, updateTransactionTable } from '@/sales/operations/tableMoves';
import { DISCOUNT } from '@/sales/rules/linePricing';
import { SalesError } from '@/sales/rules/salesError';
import { uploadTransactions } from '@/sync/operations/bills/billUpload';
import { isOfScene } from './books';
import type { Dish, Restaurant, Scene } from './restaurant';

export type Action = (till: CafeTerminal, scene: Scene, restaurant: Restaurant) => unknown;

/**
 * Short waits, so that an online payment does not slow down the many runs.
 */
const GATEWAY_TIMING = { pollMs: 20, afterEventMs: 5, warningDelayMs: 0 };
const HALF = { itemDiscFeat: DISCOUNT.percentage, itemDiscParam: 50 };

/**
 * Looks among the unpaid lines only, so what it finds depends on what was paid, merged or voided
 * before. Callers spread the line into a new object and override fields there, leaving the stored
 * line as it is.
 */
export function lineOf({ db }: CafeTerminal, { billId, items }: Scene, dish: Dish) {
  return unpaidLinesOf(db, billId).where('itemId == $0', items[dish]).first()!;
}

/** Staff do nothing where the till refuses. */
export async function unlessRefused(act: () => unknown) {
  try {
    // The await brings rejected promises into the same catch as direct throws. Any error other
    // than a SalesError goes on and fails the test.
    await act();
  } catch (error) {
    if (!(error instanceof SalesError)) throw error;
  }
}

/** As after an announcement. What does not arrive waits for the last pushes, and so disturbs no other scene. */
export async function upload(till: CafeTerminal, scene: Scene): Promise<void> {
  // Chosen by table name and not by the scene's bill ID, since an action can create further bills
  // or replace that ID.
  const bills = till.db.query('TransactionV2').all();
  const ofScene = bills.filter(({ tableName }) => isOfScene(scene, tableName));
  await uploadTransactions(
    till,
    ofScene.map(({ id }) => id),
  );
}

/** At the checkout of the scene's bill, which the till leaves afterwards. */
export async function atCheckout(till: CafeTerminal, { tables }: Scene, take: () => unknown) {
  // The action works on whichever bill is open at the till, so this has to come first.
  openTrans(till, table(tables.own));
  try {
    await take();
  } finally {
    // Done after a refusal as well. Otherwise the member and the open bill would still be there
    // for the till's next action.
    till.store.dispatch(CLEAR_LOGGED_IN_MEMBER());
    leaveBill(till);
  }
}

/**
 * Turns an action into one that runs at the checkout of the scene's bill.
 */
const paying =
  (take: Action): Action =>
  (till, scene, restaurant) =>
    atCheckout(till, scene, () => take(till, scene, restaurant));

export const payWhole = paying((till) => pay(till));

async function payOnline(till: CafeTerminal, _: Scene, { world }: Restaurant) {
  // Started before the charge and stopped in any case, so no polling outlives the action.
  const stop = startGateways(till, GATEWAY_TIMING);
  try {
    const attempt = charge(till, 'Fiuu');
    await reaches(attempt, 'waiting');
    world.endGatewayPayment('paid');
    await reaches(attempt, 'completed');
  } finally {
    stop();
  }
}

/** Offline, or the voucher would be sent before its bill. */
async function payWithVouchers(till: CafeTerminal, { voucherIds, memberId }: Scene) {
  await till.setNetwork('down');
  till.store.dispatch(SET_LOGGED_IN_MEMBER(memberId));
  const vouchers = openCheckoutVouchers(till);
  try {
    // All vouchers are in before tender is called on the next line, so the payment is made out
    // with them applied.
    for (const id of voucherIds) vouchers.addVoucher(id);
    completeTransaction(till, tender(till));
  } finally {
    vouchers.close();
    // Restored even when a voucher or the payment is refused; otherwise the till would stay
    // offline for what follows.
    await till.setNetwork('up');
  }
}

function payFromBalance(till: CafeTerminal, { billId, memberId }: Scene) {
  till.store.dispatch(SET_LOGGED_IN_MEMBER(memberId));
  // Points and credit are chosen before the price summary is read, so that the summary takes
  // account of both.
  applyPointsRedemption(till, 10);
  selectCredit(till, true);
  completeTransaction(till, checkCompletion(till, billId, currentPriceSummary(till)));
}

/** All that a till can do to an open bill. Corrections and refunds need a payment, so it takes that first. */
export const ON_OPEN_BILL = {
  'add dishes': (till, { tables, items }) => {
    order(till, tables.own, { itemId: items.Tea, qty: 1 }, { itemId: items.Pie, qty: 2 });
    // Ordering leaves the bill open at the till, so it is left here, as the checkout wrapper does
    // for payments.
    leaveBill(till);
  },
  'lower a quantity': (till, scene) => updateTransItem(till, { ...lineOf(till, scene, 'Tea'), qty: 1 }),
  'void a line': (till, scene) => deleteTransItem(till, lineOf(till, scene, 'Cake')),
  'discount one cake': (till, scene) => updateTransItem(till, { ...lineOf(till, scene, 'Cake'), ...HALF }, 1),
  'pay a part': paying((till, scene) =>
    payPart(
      till,
      [
        { ...lineOf(till, scene, 'Cake'), qty: 1 },
        { ...lineOf(till, scene, 'Tea'), qty: 2 },
      ],
      CARD,
    ),
  ),
  pay: payWhole,
  'pay discounted': paying((till) => {
    // The discount of 10 percent has to be in the store before the payment is made out.
    till.store.dispatch(SET_BILL_DISC({ billDiscFeat: DISCOUNT.percentage, billDiscParam: 10 }));
    pay(till, CARD);
  }),
  'pay online': paying(payOnline),
  'pay with vouchers': paying(payWithVouchers),
  'pay from a balance': paying(payFromBalance),
  'pay and correct': async (till, scene, restaurant) => {
    // The checkout is over and the bill left by the time the correction starts, which finds the
    // bill by its ID.
    await payWhole(till, scene, restaurant);
    updateTransactionPayment(till, scene.billId, CARD);
  },
  'pay and refund': async (till, scene, restaurant) => {
    await payWhole(till, scene, restaurant);
    updateTransactionStatus(till, scene.billId, 'Refunded');
  },
  'merge out': (till, { billId, tables }) => mergeTransactionTable(till, [billId], table(tables.next).tableId),
  'discount one cake and merge out': (till, scene) => {
    // The discount goes to one unit, and it comes first, while the cake still lies on the scene's
    // own bill.
    updateTransItem(till, { ...lineOf(till, scene, 'Cake'), ...HALF }, 1);
    mergeTransactionTable(till, [scene.billId], table(scene.tables.next).tableId);
  },
  'merge in': (till, { nextBillId, tables }) => mergeTransactionTable(till, [nextBillId], table(tables.own).tableId),
  move: (till, { billId, tables }) => updateTransactionTable(till, billId, table(tables.free)),
  'void the bill': (till, { billId }) => updateTransactionStatus(till, billId, 'Voided'),
} satisfies Record<string, Action>;

/**
 * The given quantity replaces the line's own, so a line of two cakes can be paid one at a time.
 */
const payUnits = (dish: Dish, qty: number) =>
  paying((till, scene) => payPart(till, [{ ...lineOf(till, scene, dish), qty }], CARD));

/** What a till can do to a table that pays in parts, beside the above. */
export const ON_SPLIT_BILL = {
  'add dishes': (till, { tables, items }) => {
    order(till, tables.own, { itemId: items.Soup, qty: 1 }, { itemId: items.Pie, qty: 2 });
    leaveBill(till);
  },
  'pay for a cake': payUnits('Cake', 1),
  'pay for both cakes': payUnits('Cake', 2),
  'pay for a tea': payUnits('Tea', 1),
  'pay for the rest': paying((till, { billId }) => {
    // Worked out when the action runs, so parts that were paid before are left out. Each line goes
    // in with its open quantity and not its full one.
    const left = leftToPay(till.db, requireUnpaidBill(till.db, billId));
    payPart(
      till,
      left.map(({ line, qty }) => ({ ...line, qty })),
    );
  }),
  'take one cake off': (till, scene) => {
    const line = lineOf(till, scene, 'Cake');
    // A line of 2 is updated to 1. A line of 1 gives 0, and "0 || undefined" then leaves the last
    // argument out, so that no count of zero is passed.
    const qty = line.qty - 1;
    updateTransItem(till, { ...line, qty }, qty || undefined);
  },
  'void the cakes': ON_OPEN_BILL['void a line'],
  'void the first teas': (till, scene) => deleteTransItem(till, lineOf(till, scene, 'Tea')),
  'discount one cake': ON_OPEN_BILL['discount one cake'],
  'refund a part': (till, { billId }) => {
    // Takes the first paid part that this till knows of. Where there is none, nothing happens.
    const [partId] = till.db.get('TransactionV2', billId)!.paidSplitTransIds;
    if (partId) updateTransactionStatus(till, partId, 'Refunded');
  },
  'cancel the split': (till, { billId }) => cancelSplit(till, billId),
  pay: payWhole,
  'void the bill': ON_OPEN_BILL['void the bill'],
} satisfies Record<string, Action>;

/** What can have become of a bill before the two tills touch it. */
export const HISTORIES = {
  none: () => {},
  'a discount': ON_OPEN_BILL['discount one cake'],
  'a lowered quantity': ON_OPEN_BILL['lower a quantity'],
  'a part': paying((till, scene) => payPart(till, [{ ...lineOf(till, scene, 'Cake'), qty: 1 }])),
  'a merge': (till, scene) => {
    // Keeps the old bill's ID, since scene.billId is replaced two lines below.
    const { billId, tables, items } = scene;
    // Clears the scene's own table, so that the order that follows starts a new bill there.
    updateTransactionTable(till, billId, table(tables.free));
    // From here on the scene stands for the new bill, the one that receives the merge, and later
    // actions work on that.
    scene.billId = order(till, tables.own, { itemId: items.Pie, qty: 1 });
    leaveBill(till);
    // The old bill comes back to the table it started from and joins the pie there.
    mergeTransactionTable(till, [billId], table(tables.own).tableId);
  },
} satisfies Record<string, Action>;

/** Ways to pay that differ from "pay" in little but what they book. */
export const isVariant = (name: string) =>
  ['pay discounted', 'pay online', 'pay with vouchers', 'pay from a balance', 'pay and correct'].includes(name);

/** The same for a bill that both tills know as paid. */
export const ON_PAID_BILL = {
  // Bills here are already paid, so these actions go by the bill's ID and need no checkout.
  correct: (till, { billId }) => updateTransactionPayment(till, billId, CARD),
  refund: (till, { billId }) => updateTransactionStatus(till, billId, 'Refunded'),
  void: (till, { billId }) => updateTransactionStatus(till, billId, 'Voided'),
  // The text names the till, as in "By POS1", so two tills' remarks on one bill can be told apart.
  remark: (till, { billId }) =>
    updateTransactionRemark(till, billId, `By ${till.store.getState().generalSetting.isSelected_POSID}`),
} satisfies Record<string, Action>;
