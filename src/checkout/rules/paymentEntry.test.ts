/*
 * Checks how payments entered at the checkout share out a total. Most cases build a snapshot from
 * a short list of names and amounts, pass one action to enterPayment and compare the records that
 * come back. Others chain several actions, move the total under existing payments with
 * paymentsFollowing, or ask mainActionOf which action the button gets. Helpers turn the lists into
 * records and back, so the tables stay readable.
 */
import { expect, it } from 'vitest';
import type { PaymentMethod } from '@/payments/rules/paymentMethods';
import {
  awaitsGateway,
  type EntryAction,
  type EntrySnapshot,
  enterPayment,
  mainActionOf,
  paymentsFollowing,
} from './paymentEntry';

/**
 * The number becomes the method's quarnFuncId, so names that share one are methods of the same
 * kind. The order of the keys matters as well: each position becomes a quarnSubFuncId.
 */
const KINDS = { cash: 1, card: 2, debit: 2, wallet: 2, fiuu: 3, monster: 3, gift10: 4, gift50: 4, gift: 4, account: 5 };
type Name = keyof typeof KINDS;
/**
 * Amounts are in minor units, so 4350 is 43.50. The order of the keys is the order in which the
 * payments were entered.
 */
type Entered = Partial<Record<Name, number>>;

/**
 * Only cash gives change, and only gift10 and gift50 have a cover price. The plain gift falls back
 * to 0, which makes it the voucher without a fixed price.
 */
const methods = Object.entries(KINDS).map(
  ([titleName, quarnFuncId], quarnSubFuncId): PaymentMethod => ({
    titleName,
    quarnFuncId,
    quarnSubFuncId,
    hasChange: titleName === 'cash',
    coverPrice: { gift10: 1000, gift50: 5000 }[titleName] ?? 0,
    currencySupported: [],
  }),
);
/**
 * The assertion hides a miss: a name that is not in KINDS would give undefined here.
 */
const named = (name: string) => methods.find(({ titleName }) => titleName === name)!;

/**
 * The total is 4350 unless a case overrides it, as the extra fields are spread last. With
 * isCharged the first record is the charged one, so a case that uses it must list the charged
 * gateway first.
 */
function snapshotOf(entered: Entered, { isCharged, ...more }: Partial<EntrySnapshot> & { isCharged?: true } = {}) {
  const records = Object.entries(entered).map(([name, paidAmountInputted]) => ({ ...named(name), paidAmountInputted }));
  return { grandTotal: 4350, records, methods, charged: isCharged && records[0], ...more };
}

/**
 * Gives pairs in a list and not an object, because toEqual ignores the order of keys in an object
 * but not that of a list. The name is found by using quarnSubFuncId as an index into methods.
 */
const read = (records: EntrySnapshot['records']) =>
  records.map((record) => [methods[record.quarnSubFuncId]?.titleName, record.paidAmountInputted]);

const tap = (name: Name): EntryAction => ({ type: 'tap', method: named(name) });
const hold = (name: Name): EntryAction => ({ type: 'longPress', method: named(name) });
/**
 * Leaving the amount out asks for the full amount: with 2000 on the card, cash gets 2350. That
 * differs from a typed 0, which stays on the bill as 0.
 */
const type = (name: Name, amount?: number): EntryAction => ({ type: 'typed', method: named(name), amount });

/**
 * Four methods that together pay only 400 of 4350, so a fifth is refused for the number of methods
 * and not because the total is met. Swapping the gateway still works, and the new one takes 4350 -
 * 300 = 4050.
 */
const FOUR = { cash: 100, card: 100, debit: 100, fiuu: 100 };
/**
 * Without the const assertion isCharged would widen to boolean, which snapshotOf does not accept.
 */
const CHARGED = { isCharged: true } as const;

// biome-ignore format: a table
const CASES: [string, Entered, EntryAction, Entered | string, Parameters<typeof snapshotOf>[1]?][] = [
  ['a tap takes the whole total', {}, tap('cash'), { cash: 4350 }],
  ['a second method takes the rest', { cash: 2000 }, tap('card'), { cash: 2000, card: 2350 }],
  ['so does a gateway', { cash: 2000 }, tap('fiuu'), { cash: 2000, fiuu: 2350 }],
  ['a long press on a gateway is a tap', { cash: 2000 }, hold('fiuu'), { cash: 2000, fiuu: 2350 }],
  ['cashback lowers what is due', {}, tap('card'), { card: 1500 }, { grandTotal: 2500, cashbackDiscountCents: 1000 }],
  ['so do points', {}, type('card'), { card: 4050 }, { pointsDiscountCents: 300 }],
  ['a cover price is entered as it is', {}, tap('gift10'), { gift10: 1000 }],
  ['also above the rest', { cash: 2000 }, tap('gift50'), { cash: 2000, gift50: 5000 }],
  ['a tap takes off only its own', { gift10: 1000, cash: 4350 }, tap('gift10'), { cash: 4350 }],
  ['cash on top of a gateway', { fiuu: 4350 }, tap('cash'), 'amountAlreadyMet'],
  ['a gateway on top of cash', { cash: 4350 }, tap('fiuu'), 'amountAlreadyMet'],
  ['a total of nothing', {}, tap('cash'), 'amountAlreadyMet', { grandTotal: 0 }],
  ['nor can an amount be typed for it', {}, type('cash', 500), 'amountAlreadyMet', { grandTotal: 0 }],
  ['a fifth method', FOUR, tap('wallet'), 'maxPaymentMethods'],
  ['a fifth typed', FOUR, type('wallet', 100), 'maxPaymentMethods'],
  ["another gateway takes the first one's place", { fiuu: 2350 }, tap('monster'), { monster: 4350 }],
  ['also among four', FOUR, tap('monster'), { cash: 100, card: 100, debit: 100, monster: 4050 }],
  ['cash typed over a gateway stands alone', { fiuu: 4350 }, type('cash', 5000), { cash: 5000 }],
  ['also over one that took a part', { fiuu: 2350 }, type('cash', 5000), { cash: 5000 }],
  ['as does a cover price that pays it all', { fiuu: 2350 }, tap('gift50'), { gift50: 5000 }],
  ['a gateway that is still needed stays', { fiuu: 2350 }, type('cash', 2000), { fiuu: 2350, cash: 2000 }],
  ['and so does one that has charged', { fiuu: 2350 }, type('cash', 5000), { fiuu: 2350, cash: 5000 }, CHARGED],
  ['which then takes the rest', { fiuu: 2350 }, type('cash', 3000), { fiuu: 1350, cash: 3000 }],
  ['a card never takes more than is due', {}, type('card', 45_000), { card: 4350 }],
  ['nor more than other payments leave', { cash: 2000 }, type('card', 45_000), { cash: 2000, card: 2350 }],
  ['nor anything once they pay it all', { cash: 5000 }, type('card', 1000), 'amountAlreadyMet'],
  ['also in the place of a gateway', { fiuu: 2350 }, type('card', 45_000), { card: 4350 }],
  ['a gift voucher may', {}, type('gift10', 6000), { gift10: 6000 }],
  ['a full amount is what is left', { card: 2000 }, type('cash'), { card: 2000, cash: 2350 }],
  ['a typed amount replaces an exact cover', { cash: 2000, card: 2350 }, type('debit', 1000), { debit: 1000 }],
  ['and joins a part payment', { cash: 2000 }, type('card', 1000), { cash: 2000, card: 1000 }],
  ['only zeros', {}, type('cash', 0), { cash: 0 }],
  ['and that of its own method', { cash: 4350 }, type('cash', 10_000), { cash: 10_000 }],
  ['also beside another', { cash: 2000, card: 2350 }, type('cash', 5000), { card: 2350, cash: 5000 }],
  ['cash for the rest gives way to more by card', { card: 2000, cash: 2350 }, type('card', 3000), { cash: 1350, card: 3000 }],
  ['again', { cash: 1350, card: 3000 }, type('card', 4000), { cash: 350, card: 4000 }],
  ['also to the full amount', { card: 2000, cash: 2350 }, type('card'), { card: 4350 }],
  ['and goes when nothing is left', { card: 2000, cash: 2350 }, type('card', 45_000), { card: 4350 }],
  ['for less by card it takes no more', { card: 2000, cash: 2350 }, type('card', 1000), { cash: 2350, card: 1000 }],
  ['cash in hand gives change', { card: 2000, cash: 3000 }, type('card', 3000), { cash: 3000, card: 3000 }],
  ['what was paid by another card stays, too', { card: 2000, debit: 2350 }, type('card', 3000), 'amountAlreadyMet'],
  ['but not where the others pay it all', { cash: 500, gift50: 5000 }, type('cash', 600), 'amountAlreadyMet'],
  ['a gift voucher without a fixed price', {}, type('gift', 5000), { gift: 5000 }],
  ['what it is worth beyond the bill leaves nothing to pay', { gift: 5000 }, type('cash', 1000), 'amountAlreadyMet'],
  ['a kind without a keypad takes the rest', { cash: 2000 }, hold('account'), { cash: 2000, account: 2350 }],
  ['or the place of an exact cover', { cash: 4350 }, hold('account'), { account: 4350 }],
  ['but never the change', { cash: 5000 }, hold('account'), 'amountAlreadyMet'],
  ['charged money stays at a tap', { fiuu: 4000 }, tap('fiuu'), 'alreadyCharged', CHARGED],
  ['and beside another gateway', { fiuu: 4000 }, tap('monster'), 'alreadyCharged', CHARGED],
  ['and under a typed amount', { fiuu: 4000, card: 350 }, type('cash'), { fiuu: 4000, cash: 350 }, CHARGED],
];

// A string in the expected column is the notice of a refusal; a list is the payments after an
// accepted action.
it.each(CASES)('%s', (_name, before, action, expected, more) => {
  const { records, notice } = enterPayment(snapshotOf(before, more), action);
  const isRefused = typeof expected === 'string';
  expect(notice).toBe(isRefused ? expected : undefined);
  // A refused action must leave the payments as they were, in the same order.
  expect(read(records)).toEqual(Object.entries(isRefused ? before : expected));
});

// These cases need a chain of actions, since it matters how cash was entered and not just how
// much. Typed cash of 2000 beside a tapped card stays when 1000 is typed for debit, whereas the
// table above, which builds the same amounts without any action, expects debit alone. Tapped cash
// gives way: after 2000 by card it takes 2350, and drops to 1350 once the card is raised to 3000.
it.each<[string, EntryAction[], Entered]>([
  [
    'stays when more goes on the card',
    [type('cash', 2000), tap('card'), type('card', 3000)],
    { cash: 2000, card: 3000 },
  ],
  ['also to the full amount', [type('cash', 2000), tap('card'), type('card')], { cash: 2000, card: 4350 }],
  ['also after the card', [type('card', 2000), type('cash', 2350), type('card', 3000)], { cash: 2350, card: 3000 }],
  ['also for a third method', [type('cash', 2000), tap('card'), type('debit', 1000)], { cash: 2000, debit: 1000 }],
  ['also when it pays it all', [type('cash', 4350), type('card', 1000)], { cash: 4350 }],
  ['as does a voucher', [tap('gift10'), type('cash', 3350), type('card', 1000)], { gift10: 1000, cash: 3350 }],
  ['unless it was tapped', [type('card', 2000), tap('cash'), type('card', 3000)], { cash: 1350, card: 3000 }],
  ['or no key was', [type('card', 2000), type('cash'), type('card', 3000)], { cash: 1350, card: 3000 }],
  ['or it is typed anew', [type('cash', 5000), type('cash', 1000), tap('card')], { cash: 1000, card: 3350 }],
])('cash in hand %s', (_name, actions, expected) => {
  // Each action gets the very records that the one before returned, so whatever enterPayment keeps
  // on them is carried along. The empty snapshot supplies just the total and the methods.
  const enter = (records: EntrySnapshot['records'], action: EntryAction) =>
    enterPayment({ ...snapshotOf({}), records }, action).records;
  expect(read(actions.reduce(enter, []))).toEqual(Object.entries(expected));
});

it.each<[string, EntryAction, Entered]>([
  ['in hand stays', type('cash', 4350), { cash: 4350 }],
  ['that took the total follows', tap('cash'), { cash: 4000 }],
])('cash %s when a voucher takes 3.50 off', (_name, action, expected) => {
  // The cash is entered while the total is still 4350; the next line puts the same records under a
  // total of 4000. Typed cash stays at 4350, which is 350 too much, while tapped cash goes down to
  // 4000.
  const { records } = enterPayment(snapshotOf({}), action);
  const snapshot = { ...snapshotOf({}, { grandTotal: 4000 }), records };
  expect(read(paymentsFollowing(snapshot, 4350, true))).toEqual(Object.entries(expected));
});

// In the first two rows the tap is refused because the total is already met, so the button goes by
// the payment that stays: a gateway gives proceedToPay although cash was tapped. In the last two
// the tap takes off the only payment, and the button keeps the action that suited it.
it.each<[Entered, Name, boolean, string]>([
  [{ fiuu: 4350 }, 'cash', true, 'proceedToPay'],
  [{ cash: 4350 }, 'fiuu', true, 'complete'],
  [{ fiuu: 4350 }, 'fiuu', false, 'proceedToPay'],
  [{ cash: 4350 }, 'cash', false, 'complete'],
])('with %j, a tap on %s leaves the button to the payments', (before, name, isPaid, expected) => {
  // Once the last payment is off, the records no longer tell what was tapped, so the funcId from
  // enterPayment is passed on too; 0 stands for none.
  const { records, funcId = 0 } = enterPayment(snapshotOf(before), tap(name));
  expect(mainActionOf({ awaitsGateway: awaitsGateway({ records, methods }, false), isPaid, funcId })).toBe(expected);
});

// The columns are the payments before, the new total, and what is left of them after an own change
// and after one by others. A lone card follows only an own change, and a gateway follows both:
// beside 1000 in cash, a total of 3000 raises it from 1500 to 2000. At 900 the cash alone is
// enough and the gateway goes, but a charged one keeps its 2500.
it.each<[Entered, number, Entered, Entered, Parameters<typeof snapshotOf>[1]?]>([
  [{ card: 2500 }, 3000, { card: 3000 }, { card: 2500 }],
  [{ card: 2500 }, 2000, { card: 2000 }, { card: 2500 }],
  [{ card: 2500 }, 0, {}, { card: 2500 }],
  [{ cash: 1000 }, 2000, { cash: 1000 }, { cash: 1000 }],
  [{ cash: 1000, card: 1500 }, 2000, { cash: 1000, card: 1500 }, { cash: 1000, card: 1500 }],
  [{ gift10: 2500 }, 3000, { gift10: 2500 }, { gift10: 2500 }],
  [{ cash: 1000, fiuu: 1500 }, 3000, { cash: 1000, fiuu: 2000 }, { cash: 1000, fiuu: 2000 }],
  [{ fiuu: 1500, cash: 1000 }, 900, { cash: 1000 }, { cash: 1000 }],
  [{ fiuu: 2500 }, 2000, { fiuu: 2500 }, { fiuu: 2500 }, CHARGED],
])('%j entered for 25.00, which becomes %i', (before, grandTotal, afterOwnChange, afterOthers, more) => {
  // The snapshot already holds the new total, so the former one, 2500, has to be passed
  // separately.
  const snapshot = snapshotOf(before, { grandTotal, ...more });
  expect(read(paymentsFollowing(snapshot, 2500, true))).toEqual(Object.entries(afterOwnChange));
  // Both calls share one snapshot, so the first must not have changed its records.
  expect(read(paymentsFollowing(snapshot, 2500, false))).toEqual(Object.entries(afterOthers));
});
