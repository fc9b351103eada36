/*
 * Plays random top-ups, sales, bottle moves and refunds on three terminals while their uploads and
 * pulls overlap, then checks that balances and journal agree. The same seed drives the choice of
 * actions and, through a generator of its own, the line. After the rough part the line is steadied
 * and the terminals push until nothing waits. What the back end's journal and balance still differ
 * by must then be explained by doubts that the terminals have recorded; once those are settled,
 * all terminals must hold the same balances and cashback.
 */
import { isDeepStrictEqual } from 'node:util';
import { CASH, checkOpenBill, enterPayment, order } from '@tests/support/cafe';
import { collectNotices } from '@tests/support/printingCafe';
import { seededRandom } from '@tests/support/seededRandom';
import { createTestTerminal } from '@tests/support/terminal';
import { openCafeTerminal, openTwoTerminals } from '@tests/support/twoTerminals';
import { unsteadyLine } from '@tests/support/unsteadyLine';
import { openCheckoutVouchers } from '@tests/support/vouchers';
import { expect, it, vi } from 'vitest';
import { selectCashback, selectCredit } from '@/checkout/operations/memberChoices';
import type { Membership, MembershipTransaction } from '@/core/database';
import { sumBy } from '@/core/numbers';
import { RESET_MEMBERSHIP_SESSION, SET_LOGGED_IN_MEMBER } from '@/core/store';
import type { Terminal } from '@/core/terminal';
import { sleep } from '@/core/timers';
import { settleDoubt } from '@/members/operations/doubts';
import { createMember } from '@/members/operations/registration';
import { reverseMembershipTransaction } from '@/members/operations/reversal';
import { depositItem, redeemItem } from '@/members/operations/storedItems';
import { topUpMemberCredit } from '@/members/operations/topUp';
import {
  type Amounts,
  type Balance,
  balanceOf,
  doubtsOf,
  gainOf,
  minus,
  NO_BALANCE,
  plus,
} from '@/members/rules/balance';
import { qtyChanges, qtyStored } from '@/members/rules/storedItems';
import { updateTransactionStatus } from '@/sales/operations/billReversal';
import { completeTransaction } from '@/sales/operations/completion';
import { syncVouchersSupa } from '../vouchers/campaignPull';
import { pullNewestRedemptions } from '../vouchers/redemptionPull';
import { hasUnsentRedemptions, pushUnsyncedRedemptionsSupa } from '../vouchers/redemptionUpload';
import { syncMembershipTransactionsSupa } from './journalPull';
import { syncMembershipSupa, syncMembershipSupaById } from './memberPull';
import { hasUnsentMembers, pushUnsyncedMembersSupa } from './memberUpload';

// Three terminals serve two members over a line that loses requests and answers. MEMBER_SEEDS=300 plays more of it.

const SEEDS = Array.from({ length: Number(process.env.MEMBER_SEEDS ?? 4) }, (_, index) => index + 1);
const STEPS = 60;
const WINE = { itemId: 'wine', itemName: 'Wine' };
const CASHBACK = { campaignType: 'cashback', discountAmount: 1000, isAllowStacking: true, isUnlimited: true };

type Payment = MembershipTransaction['payments'][number];

/** Those of the doubts that come to the difference. */
function explain(owed: Balance, doubts: Balance[]): Balance[] | undefined {
  // Tries the first doubt as part of the difference, and goes on without it if the others cannot
  // make up the rest. For 50 owed and doubts of 20 and 50, taking the 20 leads nowhere, so the
  // answer is the 50 alone. An empty list means that nothing is owed, undefined that no selection
  // fits.
  const [doubt, ...others] = doubts;
  if (!doubt) return isDeepStrictEqual(owed, NO_BALANCE) ? [] : undefined;
  const rest = { ...minus(owed, doubt), items: qtyChanges(doubt.items, owed.items) };
  const found = explain(rest, others);
  return found ? [doubt, ...found] : explain(owed, others);
}

it.for(SEEDS)('counts what each member has as their journal does (seed %i)', { timeout: 60_000 }, async (seed) => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const notices = collectNotices();
  const random = seededRandom(seed);
  // Shared with the line and switched later. It starts steady, since the members and vouchers have
  // to reach all three terminals first.
  const line = { isRough: false };
  const fetch = unsteadyLine(seededRandom(-seed), line, 0.05);
  const { world, company, a, b } = await openTwoTerminals({ fetch });
  const c = await openCafeTerminal(world, company, 3, fetch);
  let later = 0;
  // Reads `later` at each call, so raising it moves the clocks of all three terminals together.
  const clocked = (terminal: Terminal): Terminal => ({ ...terminal, now: () => new Date(Date.now() + later) });
  const terminals = [a, b, c].map(clocked);

  const [campaign] = world.seed(company, 'vouchers', [CASHBACK]);
  const ids = ['Ann', 'Bo'].map((name, index) => {
    const details = { name, phone: `+6012345678${index}`, email: '', dob: null, initialCredit: 1_000_000 };
    const { id } = createMember(a, details, 'checkout');
    depositItem(a, id, { ...WINE, qty: 20 });
    return id;
  });
  await pushUnsyncedMembersSupa(a);
  for (const terminal of terminals) await Promise.all([syncMembershipSupa(terminal), syncVouchersSupa(terminal)]);
  let served = 0;
  // The test's own count of each member's bottles, against which the stored quantity is checked:
  // the journal sum in `owedTo` does not supply them.
  const bottles = new Map(ids.map((id) => [id, 20]));

  /** Guests often pay alike. Amounts of their own tell each change from any other, however their uploads cross. */
  function nextAmount(): number {
    served += 1;
    // Odd seeds give 5007, 5028, 5063 and so on, even seeds 2000 each time, where equal changes
    // are hard to tell apart.
    return seed % 2 === 0 ? 2000 : 5000 + 7 * served * served;
  }

  function sell(terminal: Terminal, id: string) {
    order(terminal, 1, { itemId: 'rice', qty: 1, price: nextAmount() });
    terminal.store.dispatch(SET_LOGGED_IN_MEMBER(id));
    const vouchers = openCheckoutVouchers(terminal);
    if (random.chance(0.3)) vouchers.addVoucher(campaign!.id);
    selectCashback(terminal, random.chance(0.3));
    if (random.chance(0.7)) selectCredit(terminal, true);
    else enterPayment(terminal, CASH);
    completeTransaction(terminal, checkOpenBill(terminal));
    vouchers.close();
    terminal.store.dispatch(RESET_MEMBERSHIP_SESSION());
  }

  function refund(terminal: Terminal, id: string) {
    // Only what this terminal knows counts, so two terminals can refund the same entry before they
    // hear of each other. The limit lies above the amounts of `nextAmount`, at most 5000 + 7 * 60
    // * 60 = 30200, and below the million of credit that a member starts with.
    const entries = terminal.db
      .query('MembershipTransaction')
      .where("memberId == $0 AND status == 'Paid' AND grandTotal < 100000", id)
      .all();
    const entry = entries.length > 0 && random.pick(entries);
    if (!entry) return;
    // Without the bill at this terminal, as for a top-up or another terminal's sale, the entry is
    // reversed by itself.
    if (entry.transactionId && terminal.db.get('TransactionV2', entry.transactionId))
      updateTransactionStatus(terminal, entry.transactionId, 'Refunded');
    else reverseMembershipTransaction(terminal, entry.id);
  }

  function serve(terminal: Terminal, id: string) {
    const action = random.between(0, 9);
    if (action < 3) topUpMemberCredit(terminal, { memberId: id, paid: nextAmount(), methodName: 'Cash' });
    else if (action < 6) sell(terminal, id);
    else if (action < 7) {
      const qty = random.pick([-1, 1, 2]);
      (qty > 0 ? depositItem : redeemItem)(terminal, id, { ...WINE, qty: Math.abs(qty) });
      bottles.set(id, (bottles.get(id) ?? 0) + qty);
    } else refund(terminal, id);
  }

  const underWay = new Map<string, Promise<unknown>>();
  function start(name: string, work: () => Promise<unknown>) {
    // Clears the name after success and failure alike, so a lost request does not end the test.
    // While a job of that name runs, a new one is dropped and not queued.
    const done = () => underWay.delete(name);
    if (!underWay.has(name)) underWay.set(name, work().then(done, done));
  }
  line.isRough = true;
  for (let step = 0; step < STEPS; step++) {
    const which = random.between(0, 2);
    const [terminal, id] = [terminals[which]!, random.pick(ids)];
    if (random.chance(0.7)) serve(terminal, id);
    start(`push ${which}`, () => pushUnsyncedMembersSupa(terminal));
    start(`rewards ${which}`, () => pushUnsyncedRedemptionsSupa(terminal));
    if (random.chance(0.2)) start(`pull ${which}`, () => syncMembershipTransactionsSupa(terminal));
    if (random.chance(0.2)) start(`notice ${which}`, () => syncMembershipSupaById(terminal, id));
    if (random.chance(0.2)) start(`reward notice ${which}`, () => pullNewestRedemptions(terminal));
    // At step 30 the first terminal is closed and opened again from the same folder, so its unsent
    // changes have to come back from disk.
    if (step === STEPS / 2) {
      // With whatever is under way.
      await a.close();
      terminals[0] = clocked(await createTestTerminal({ world, folder: a.shell.folder, fetch }));
    }
    await sleep(random.between(0, 20));
  }
  line.isRough = false;
  await Promise.all(underWay.values());
  const hasUnsent = (terminal: Terminal) => hasUnsentMembers(terminal) || hasUnsentRedemptions(terminal);
  for (let round = 0; terminals.some(hasUnsent) && round < 8; round++) {
    for (const terminal of terminals) {
      await pushUnsyncedMembersSupa(terminal).catch(() => {});
      await pushUnsyncedRedemptionsSupa(terminal).catch(() => {});
    }
    // An upload that waits for another terminal's balance gives up after 120 seconds, if its
    // attempts are less than 60 seconds apart. Steps of 30 seconds keep the question alive: asked
    // in the first round, it is given up in the fifth.
    later += 30_000;
  }
  expect(terminals.map(hasUnsent)).toEqual([false, false, false]);

  function owedTo(id: string): Balance {
    const entries = world.rows(company, 'membership_transaction', { memberId: id });
    // Without a start value `reduce` needs at least one paid entry per member.
    const gains = entries.filter((entry) => entry.status === 'Paid').map((entry) => gainOf(entry as Amounts));
    const [row] = world.rows(company, 'membership', { id });
    const held = balanceOf({ ...row, storedItems: row?.storedItems } as unknown as Membership);
    const qty = (bottles.get(id) ?? 0) - qtyStored(held.items, WINE.itemId);
    // Above zero, the member has less than the journal says. With 21 bottles counted and 20
    // stored, one is owed; at zero the list must be empty to equal `NO_BALANCE`.
    return { ...minus(gains.reduce(plus), held), items: qty === 0 ? [] : [{ ...WINE, qty, expiryDate: null }] };
  }
  // Staff compare the balance with the journal where a banner has told them to.
  for (const id of ids) {
    // Each doubt keeps its terminal, because it has to be settled where it was recorded.
    const doubts = terminals.flatMap((terminal) => {
      const member = terminal.db.get('Membership', id);
      return member ? doubtsOf(member).map((doubt) => ({ terminal, doubt })) : [];
    });
    const missing = explain(
      owedTo(id),
      doubts.map(({ doubt }) => doubt),
    );
    expect(missing, 'banners that explain the difference').toBeDefined();
    for (const { terminal, doubt } of doubts) {
      // `explain` hands back the very objects it was given, so `includes` can find them by
      // identity.
      settleDoubt(terminal, id, doubt, missing?.includes(doubt) ?? false);
      // The check below reads the back end, which learns of the settlement only through this
      // upload.
      await pushUnsyncedMembersSupa(terminal);
    }
    expect(owedTo(id)).toEqual(NO_BALANCE);
  }

  for (const terminal of terminals) await Promise.all([syncMembershipSupa(terminal), pullNewestRedemptions(terminal)]);
  for (const id of ids) {
    const held = terminals.map(({ db }) => db.get('Membership', id)).map((member) => member && balanceOf(member));
    expect(held[1]).toEqual(held[0]);
    expect(held[2]).toEqual(held[0]);
  }
  const payments = world.rows(company, 'membership_transaction').flatMap((entry) => entry.payments as Payment[]);
  for (const reward of world.rows(company, 'voucher_redemption', { rewardStatus: 'success' })) {
    const uses = payments.filter(({ cashbackId, isReturned }) => cashbackId === reward.id && !isReturned);
    const left = (reward.finalRewardAmount ?? 0) - sumBy(uses, ({ payAmt }) => payAmt);
    // Two terminals can spend the same cashback. If 800 and 700 are used of 1000, `left` is -500:
    // the reward must stand at 0, and a notice must have told of the overspending.
    expect(reward.cashbackAmount).toBe(Math.max(0, left));
    if (left < 0) expect(notices.join()).toContain('more cashback was spent');
    for (const { db } of terminals)
      expect(db.get('VoucherRedemption', reward.id)?.cashbackAmount).toBe(reward.cashbackAmount);
  }
});
