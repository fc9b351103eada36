/*
 * Checks the figures that the guest reads, without drawing a screen. The first two tests order on
 * a real test terminal and follow the lines through `currentLinesToPay` and `displayLines`. The
 * table of cases then feeds made-up totals to `customerTotalsLines` and compares the printed text.
 */
import { order, payPart, setUpCafe } from '@tests/support/cafe';
import { createTestTerminal } from '@tests/support/terminal';
import { expect, test } from 'vitest';
import type { TotalsState } from '@/checkout/rules/totals';
import { ADD_SPLIT_TRANSITEM, SET_IS_SPLIT, type VoucherSummary } from '@/core/store';
import { i18n } from '@/resources/texts';
import { unpaidLinesOf } from '@/sales/operations/bills';
import { addToCart } from '@/sales/operations/cart';
import { currentLinesToPay } from '@/sales/operations/priceSummaryUpdater';
import { DISCOUNT } from '@/sales/rules/linePricing';
import { displayLines } from '@/settings/rules/displayLines';
import { customerTotalsLines } from '../checkout/ticketLines';

test('sent lines add up with the cart line that looks like them, and no line counts twice', async () => {
  const cafe = await createTestTerminal();
  setUpCafe(cafe);
  const billId = order(cafe, 1, { itemId: 'rice', qty: 2 }, { itemId: 'tea', qty: 1 });
  addToCart(cafe, { itemId: 'rice', qty: 1 });
  // This order matters: the rice was ordered before the tea, and the names below rely on it.
  const [rice, tea] = unpaidLinesOf(cafe.db, billId).all();
  const [draft] = cafe.store.getState().cartList.cartItems;
  if (!rice || !tea || !draft) throw new Error('The order is incomplete');
  const tenPercent = (itemDiscAmount: number) => ({
    itemDiscFeat: DISCOUNT.percentage,
    itemDiscParam: 10,
    itemDiscAmount,
  });

  // One rice in the cart and two sent make a single row: 1 + 2 = 3, and 1000 + 2000 = 3000.
  expect(displayLines([draft], [rice])).toMatchObject([{ qty: 3, subtotal: 3000, itemDiscAmount: 0 }]);
  // Four lines give three rows. The plain rice joins the draft, while the remark "hot" keeps the
  // other rice apart.
  expect(displayLines([draft], [rice, tea, { ...rice, id: 'spicy', noteRemarks: 'hot' }])).toHaveLength(3);
  // A cart line with the id of a sent line is that same line, so the quantity stays 2 and does not
  // become 4.
  expect(displayLines([{ ...draft, id: rice.id, qty: 2 }], [rice])).toMatchObject([{ qty: 2, subtotal: 2000 }]);
  // Both lines carry the same 10%, so the row keeps the percentage and adds the amounts: 100 + 200
  // = 300.
  expect(displayLines([{ ...draft, ...tenPercent(100) }], [{ ...rice, ...tenPercent(200) }])).toMatchObject([
    tenPercent(300),
  ]);
  // "10%" would not be true of all three.
  expect(displayLines([draft], [{ ...rice, ...tenPercent(200) }])).toMatchObject([
    { itemDiscFeat: DISCOUNT.amount, itemDiscParam: 200, itemDiscAmount: 200 },
  ]);
});

test('while a part is paid, the guest sees its units alone', async () => {
  const cafe = await createTestTerminal();
  setUpCafe(cafe);
  const billId = order(cafe, 1, { itemId: 'rice', qty: 3 }, { itemId: 'tea', qty: 1 });
  const shown = () => currentLinesToPay(cafe).map(({ qty, titleName, subtotal }) => [qty, titleName, subtotal]);
  const rice = unpaidLinesOf(cafe.db, billId).where("itemId == 'rice'").first()!;

  payPart(cafe, [{ ...rice, qty: 1 }]);
  cafe.store.dispatch(SET_IS_SPLIT(true));
  // With splitting on but no unit picked yet, all that is unpaid is shown: 3 - 1 = 2 rice at 1000
  // each, and the untouched tea.
  expect(shown()).toEqual([
    [2, 'Fried Rice', 2000],
    [1, 'Tea', 333],
  ]);
  // Once a unit is picked, it replaces the whole remainder: the other rice and the tea are gone
  // from the list.
  cafe.store.dispatch(ADD_SPLIT_TRANSITEM({ ...rice, qty: 1 }));
  expect(shown()).toEqual([[1, 'Fried Rice', 1000]]);
});

/**
 * Lets a case name only the fields that it changes, slice by slice.
 */
type Changes = { [Slice in keyof TotalsState]?: Partial<TotalsState[Slice]> };

const MEMBER = {
  isMembershipEnabled: true,
  loggedInMemberId: 'mei',
  isAutoAddPointsPayment: true,
  isDisablePoints: false,
  pointsEarnRate: 2,
};

/**
 * The cast lets the summary hold just the campaign type and leave out its other fields.
 */
const EARNS_CASHBACK = { creditEarned: 200, summary: { campaignType: 'cashback' } as VoucherSummary };

// Money is in cents and the credit is 5000. Points are earned on what is left after redemption:
// 2500 - 500 = 2000, which at a rate of 2 per 1.00 gives 40. Cashback is added to the credit, 5000
// + 200 = 5200, and when the credit also pays the bill, 5000 - 2500 + 200 = 2700. With membership
// off, even a points discount prints nothing below the grand total.
test.each<[string, Changes, string[]]>([
  [
    'points',
    { priceSummary: { pointsDiscountCents: 500 } },
    ['Points Redeemed -5.00', 'Final Total 20.00', 'Total Points Earned + 40 pts'],
  ],
  [
    'cashback',
    { priceSummary: { cashbackDiscountCents: 1000 } },
    ['Cashback Used -10.00', 'Final Total 15.00', 'Total Points Earned + 30 pts'],
  ],
  [
    'credit',
    { priceSummary: { isPaid: true, paidAmount: 2500 }, membership: { creditSelected: true } },
    ['Credit 25.00', 'Paid Amount 25.00', 'Change 0.00'],
  ],
  [
    'cashback earned on a credit of 50.00',
    { voucherSummary: EARNS_CASHBACK, membership: { isDisablePoints: true } },
    ['Cashback Earned + 2.00', 'Credit After 52.00'],
  ],
  [
    'cashback earned while that credit pays',
    { voucherSummary: EARNS_CASHBACK, membership: { creditSelected: true } },
    ['Cashback Earned + 2.00', 'Credit After 27.00'],
  ],
  ['membership off', { priceSummary: { pointsDiscountCents: 500 }, membership: { isMembershipEnabled: false } }, []],
])('below a grand total of 25.00, with %s', async (_, changes, expected) => {
  // A new terminal supplies complete slices, on which the changes of the case are laid last so
  // that they win.
  const { priceSummary, membership, voucherSummary, paymentPaidAmount } = (await createTestTerminal()).store.getState();
  const state = {
    paymentPaidAmount,
    priceSummary: { ...priceSummary, grandTotal: 2500, ...changes.priceSummary },
    membership: { ...membership, ...MEMBER, ...changes.membership },
    voucherSummary: { ...voucherSummary, ...changes.voucherSummary },
  };
  // Dividers carry no figure, and the dollar sign is dropped to keep the expected texts short.
  const lines = customerTotalsLines(state, 5000, i18n.t)
    .filter(({ type }) => type !== 'Divider')
    .map(({ label, value }) => `${label} ${value?.replace('$', '')}`);
  // Only the grand total is set, so the subtotal and the rounding stay at 0.00 in each case.
  expect(lines).toEqual(['Subtotal 0.00', 'Round Off 0.00', 'Grand Total 25.00', ...expected]);
  // With the price summary of a new terminal there is no ticket at all, even with a member and
  // vouchers in the state. `BillPanel` relies on this empty list to leave the ticket out.
  expect(customerTotalsLines({ ...state, priceSummary }, 5000, i18n.t)).toEqual([]);
});
