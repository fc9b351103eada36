/*
 * Runs the member operations against a test terminal, and the rules for credit, points and phones
 * on their own. openDesk sets up a café with one member and returns readers, so that expectations
 * see what the operations have written. Order matters within a test: a top-up and its refund need
 * an open till, and the refund needs the top-up's journal entry.
 */
import { openTestTill, setUpCafe } from '@tests/support/cafe';
import { createTestTerminal } from '@tests/support/terminal';
import * as library from 'libphonenumber-js/min';
import { expect, it } from 'vitest';
import { SET_CREDIT_BONUS_TIERS, SET_DEFAULT_ITEM_EXPIRY_DAYS } from '@/core/store';
import { bonusFor, editCreditText, readCreditText } from '../rules/credit';
import { readPhone } from '../rules/phone';
import { pointsAfterSale, pointsAtRate, redeemPoints, redemptionPresets } from '../rules/points';
import { findMembersByPhone, searchMembers } from './memberRecords';
import { createMember } from './registration';
import { depositItem, redeemItem } from './storedItems';
import { topUpMemberCredit } from './topUp';
import { refundableOf, refundTopUp } from './topUpRefund';

/**
 * Registration trims the name, takes the blanks out of the phone and stores the blank email as
 * null.
 */
const ANN = { name: ' Ann ', phone: '+60 12 345 6789', email: ' ', dob: null, initialCredit: 0 };
/**
 * Out of order and with one threshold twice: the highest threshold reached counts, and of two
 * equal ones the first, so 100 earns 10 and not 99.
 */
const TIERS = [
  { threshold: 100, bonus: 10 },
  { threshold: 50, bonus: 3 },
  { threshold: 100, bonus: 99 },
];

async function openDesk() {
  // The clock stands still, so the expiry expected further down is exactly this moment plus 30
  // days.
  const terminal = await createTestTerminal({ now: () => new Date('2026-03-10T12:00:00Z') });
  setUpCafe(terminal);
  const { id } = createMember(terminal, ANN, 'checkout');
  return {
    terminal,
    id,
    // A function, so that each call reads the member as stored by then.
    member: () => terminal.db.get('Membership', id)!,
    journal: terminal.db.query('MembershipTransaction'),
  };
}

it('registers a phone once, and journals an opening credit at the checkout alone', async () => {
  const { terminal, member, journal } = await openDesk();
  expect(member()).toMatchObject({ name: 'Ann', phone: '+60123456789', email: null });
  expect(() => createMember(terminal, { ...ANN, phone: '+60123456789' }, 'office')).toThrow('already exists');
  // Both desks give 12 points for 1250, but only one entry is expected afterwards, the checkout's.
  // The desk's name stands in the phone field merely to keep the two members apart.
  for (const desk of ['office', 'checkout'] as const)
    expect(createMember(terminal, { ...ANN, phone: desk, initialCredit: 1250 }, desk)).toMatchObject({
      memberPoints: 12,
    });
  expect(journal.all()).toMatchObject([
    { creditEarned: 1250, pointsEarned: 12, receiptNo: expect.stringMatching(/^INIT-/) },
  ]);
});

// The top-up of 10 000 brings a bonus of 1000. After 9360 is spent, 1640 is left; less the bonus
// that is 640 to hand back, and its 6 points bring 10 down to 4. After 10 500, the 500 left is
// less than the bonus, so nothing is handed back.
it.each([
  { spent: 0, handedOver: 10_000, left: { memberCredit: 0, memberPoints: -90 } },
  { spent: 9360, handedOver: 640, left: { memberCredit: 0, memberPoints: 4 } },
  { spent: 10_500, handedOver: 0, left: { memberCredit: 500, memberPoints: 10 } },
])('hands back what is left of a top-up after $spent, with bonus and points, once', async (story) => {
  const { terminal, id, member, journal } = await openDesk();
  const sessionId = openTestTill(terminal);
  const setTill = (status: string) => terminal.db.write((tx) => tx.update('TillSessionV2', sessionId, { status }));
  terminal.store.dispatch(SET_CREDIT_BONUS_TIERS(TIERS));
  const topUp = () => topUpMemberCredit(terminal, { memberId: id, paid: 10_000, methodName: 'Cash' });
  topUp();
  expect(member()).toMatchObject({ memberCredit: 11_000, memberPoints: 100 });
  // Points are set to 10 as if 90 had been used, so taking back the full 100 leaves a debt of 90.
  terminal.db.write((tx) => tx.update('Membership', id, { memberCredit: 11_000 - story.spent, memberPoints: 10 }));

  // The member's opening credit of 0 wrote no entry, so the one key is the top-up's.
  const [entryId = ''] = journal.keys();
  const refundable = () => refundableOf(terminal, entryId);
  expect(refundable()).toBe(story.handedOver);
  if (story.handedOver === 0) return;
  const refund = () => refundTopUp(terminal, entryId, story.handedOver);
  setTill('closed');
  // Neither attempt may leave a trace: the till entries below hold just the first top-up and one
  // refund.
  for (const action of [topUp, refund]) expect(action).toThrow('till');
  setTill('open');
  // Loops over the letters, so refund runs ten times. The repeats must neither throw nor hand out
  // more.
  for (const _ of 'double tap') refund();
  expect(terminal.db.query('TillEntryV2').sort('cashAmount').all()).toMatchObject([
    { entryType: 'refund', cashAmount: -story.handedOver },
    { entryType: 'member_top_up', cashAmount: 10_000 },
  ]);
  expect(member()).toMatchObject(story.left);
  // The member has credit again, yet the refunded entry still offers nothing: a new top-up doesn't
  // reopen an old one.
  topUp();
  expect(refundable()).toBe(0);
});

it('keeps one entry an item, with its first expiry, and hands out no more than is there', async () => {
  const { terminal, id, member } = await openDesk();
  const wine = (qty: number) => ({ itemId: 'wine', itemName: 'Wine', qty });
  // The second deposit comes under a default of 0 days, and the item still keeps the expiry of the
  // first.
  for (const days of [30, 0]) {
    terminal.store.dispatch(SET_DEFAULT_ITEM_EXPIRY_DAYS(days));
    depositItem(terminal, id, wine(2));
  }
  expect(member().storedItems).toEqual([{ ...wine(4), expiryDate: expect.stringMatching(/^2026-04-09/) }]);
  // The refusal must leave the quantity alone, since the next line takes out all 4.
  expect(() => redeemItem(terminal, id, wine(5))).toThrow();
  redeemItem(terminal, id, wine(4));
  expect(member().storedItems).toEqual([]);
});

// A 0 in front of the local number is dropped, even after the country code, and full-width digits
// count as plain ones. A number with a plus keeps its own country. An invalid number is still
// returned, and a text without digits gives an empty one.
it.each([
  ['MY', '012-345 6789', '+60012-3456789', true],
  ['MY', '123456789', '+60123456789', true],
  ['MY', '+65 9123 4567', '+6591234567', true],
  ['MY', '6012-345 6789', '+60123456789', true],
  ['MY', '０１２-345 6789', '+60123456789', true],
  ['SG', '123', '+65123', false],
  ['MY', ' - ', '', false],
] as const)('reads %s "%s" as %s', (country, text, phone, isValid) => {
  expect(readPhone(library, { country, text })).toEqual({ phone, isValid });
});

it('finds a member however the number was written', async () => {
  const terminal = await createTestTerminal();
  setUpCafe(terminal);
  const { db } = terminal;
  // Returns the phone as stored, which keeps its hyphens, so the lookups below have to see past
  // them.
  const register = (phone: string) => createMember(terminal, { ...ANN, phone }, 'office').phone;
  const written = ['+6012-3456789', '+60012-7778888', '+6591234567', '+60010-2223333'].map(register);
  const typed = ['+60 012-345 6789', '+60127778888', '+65 9123-4567', '+60102223333'];
  const found = typed.flatMap((phone) => findMembersByPhone(db, phone));
  expect(found.map((member) => member.phone)).toEqual(written);
  expect(() => register('+60123456789')).toThrow('already exists');
  // Ends in the same two digits as a stored number, which only narrows the search; the whole
  // number must match.
  expect(findMembersByPhone(db, '+6123456789')).toEqual([]);
  // Zeros in front are dropped, so "0123" looks for 123 and meets both the first number and the
  // +65 one.
  const searches = ['0123456789', '+60 12-777', '0123', '12-345 67', '010 222', '60102'];
  expect(searches.map((text) => searchMembers(db, text).count())).toEqual([1, 1, 2, 2, 1, 1]);
});

it("counts credit in the currency's own digits", () => {
  expect(['12.5', '.', '', '0.07'].map((text) => readCreditText(text, 2))).toEqual([1250, 0, 0, 7]);
  expect(readCreditText(editCreditText('', '50,000', 0), 0)).toBe(50_000);
  // An edit with too many decimals or a second point is refused by keeping the text before it.
  expect(['1.234', '1.2.3'].map((text) => editCreditText('1.2', text, 2))).toEqual(['1.2', '1.2']);
  // With two digits 9999 is 99.99, which passes 50 but not 100 and earns 3.00. With none, 100 is
  // the full amount and earns 10.
  expect([bonusFor(9999, TIERS, 2), bonusFor(4999, TIERS, 2), bonusFor(100, TIERS, 0)]).toEqual([300, 0, 10]);
});

it('works points out exactly, and lets a debt be earned back first', () => {
  // In floating point 1.15 * 100 comes out just under 115, so plain rounding down would lose a
  // point.
  expect([115, 8, 1999].map((amount) => pointsAtRate(amount, 100))).toEqual([115, 8, 1999]);
  expect(pointsAtRate(1000, 3, 1.1)).toBe(33);
  const terms = { pointsExpiryExtensionDays: 0, isPointsExpiryEnabled: false };
  const member = { memberPoints: -100, pointsExpiry: null };
  expect(pointsAfterSale(member, { used: 0, earned: 10 }, terms, new Date()).memberPoints).toBe(-90);
});

it('redeems whole units, within balance and bill', () => {
  // The 2000 entered is cut to the balance of 800, which is below the bill of 1230.
  const terms = { points: 800, pointsRedeemRate: 100, grandTotal: 1230 };
  expect([250, 2000].map((entered) => redeemPoints(entered, terms))).toEqual([
    { used: 250, discount: 200 },
    { used: 800, discount: 800 },
  ]);
  // Presets that can't be used are flagged, not left out, so there are four here.
  expect(redemptionPresets(terms).map(({ isPossible }) => isPossible)).toEqual([true, false, false, true]);
});
