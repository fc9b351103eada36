import { isDeepStrictEqual } from 'node:util';
import { order } from '@tests/support/cafe';
import { seededRandom } from '@tests/support/seededRandom';
import { createTestTerminal } from '@tests/support/terminal';
import { openCafeTerminal, openTwoTerminals } from '@tests/support/twoTerminals';
import { unsteadyLine } from '@tests/support/unsteadyLine';
import { expect, it, vi } from 'vitest';
import { selectCredit } from '@/checkout/operations/memberChoices';
import type { Membership } from '@/core/database';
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
import { qtyStored } from '@/members/rules/storedItems';
import { updateTransactionStatus } from '@/sales/operations/billReversal';
import { checkCompletion } from '@/sales/operations/checkout';
import { completeTransaction } from '@/sales/operations/completion';
import { currentPriceSummary } from '@/sales/operations/priceSummaryUpdater';
import { syncMembershipTransactionsSupa } from './journalPull';
import { syncMembershipSupa, syncMembershipSupaById } from './memberPull';
import { hasUnsentMembers, pushUnsyncedMembersSupa } from './memberUpload';

// Three terminals serve two members over a line that loses requests and answers. MEMBER_SEEDS=300 plays more of it.

const SEEDS = Array.from({ length: Number(process.env.MEMBER_SEEDS ?? 3) }, (_, index) => index + 1);
const STEPS = 60;
const WINE = { itemId: 'wine', itemName: 'Wine' };

it.for(SEEDS)('counts what each member has as their journal does (seed %i)', { timeout: 60_000 }, async (seed) => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const random = seededRandom(seed);
  const line = { isRough: false };
  const fetch = unsteadyLine(seededRandom(-seed), line, 0.05);
  const { world, company, a, b } = await openTwoTerminals({ fetch });
  const c = await openCafeTerminal(world, company, 3, fetch);
  let later = 0;
  const clocked = (terminal: Terminal): Terminal => ({ ...terminal, now: () => new Date(Date.now() + later) });
  const terminals = [a, b, c].map(clocked);

  const ids = ['Ann', 'Bo'].map((name, index) => {
    const details = { name, phone: `+6012345678${index}`, email: '', dob: null, initialCredit: 1_000_000 };
    const { id } = createMember(a, details, 'checkout');
    depositItem(a, id, { ...WINE, qty: 20 });
    return id;
  });
  await pushUnsyncedMembersSupa(a);
  for (const terminal of terminals) await syncMembershipSupa(terminal);
  let served = 0;
  const bottles = new Map(ids.map((id) => [id, 20]));

  function serve(terminal: Terminal, id: string) {
    const action = random.between(0, 9);
    // An amount of its own tells each change from any other, however their uploads cross.
    served += 1;
    const paid = 5000 + 7 * served * served;
    if (action < 3) return void topUpMemberCredit(terminal, { memberId: id, paid, methodName: 'Cash' });
    if (action < 6) {
      const billId = order(terminal, 1, { itemId: 'rice', qty: 1, price: paid });
      terminal.store.dispatch(SET_LOGGED_IN_MEMBER(id));
      selectCredit(terminal, true);
      completeTransaction(terminal, checkCompletion(terminal, billId, currentPriceSummary(terminal)));
      return void terminal.store.dispatch(RESET_MEMBERSHIP_SESSION());
    }
    if (action < 7) {
      const qty = random.pick([-1, 1, 2]);
      (qty > 0 ? depositItem : redeemItem)(terminal, id, { ...WINE, qty: Math.abs(qty) });
      return void bottles.set(id, (bottles.get(id) ?? 0) + qty);
    }
    const entries = terminal.db
      .query('MembershipTransaction')
      .where("memberId == $0 AND status == 'Paid' AND grandTotal < 100000", id)
      .all();
    const entry = entries.length > 0 && random.pick(entries);
    if (!entry) return;
    if (entry.transactionId && terminal.db.get('TransactionV2', entry.transactionId))
      updateTransactionStatus(terminal, entry.transactionId, 'Refunded');
    else reverseMembershipTransaction(terminal, entry.id);
  }

  const underWay = new Map<string, Promise<unknown>>();
  function start(name: string, work: () => Promise<unknown>) {
    const done = () => underWay.delete(name);
    if (!underWay.has(name)) underWay.set(name, work().then(done, done));
  }
  line.isRough = true;
  for (let step = 0; step < STEPS; step++) {
    const which = random.between(0, 2);
    const [terminal, id] = [terminals[which]!, random.pick(ids)];
    if (random.chance(0.7)) serve(terminal, id);
    start(`push ${which}`, () => pushUnsyncedMembersSupa(terminal));
    if (random.chance(0.2)) start(`pull ${which}`, () => syncMembershipTransactionsSupa(terminal));
    if (random.chance(0.2)) start(`notice ${which}`, () => syncMembershipSupaById(terminal, id));
    if (step === STEPS / 2) {
      // With whatever is under way.
      await a.close();
      terminals[0] = clocked(await createTestTerminal({ world, folder: a.shell.folder, fetch }));
    }
    await sleep(random.between(0, 20));
  }
  line.isRough = false;
  await Promise.all(underWay.values());
  for (let round = 0; terminals.some(hasUnsentMembers) && round < 8; round++) {
    for (const terminal of terminals) await pushUnsyncedMembersSupa(terminal).catch(() => {});
    later += 30_000;
  }
  expect(terminals.map(hasUnsentMembers)).toEqual([false, false, false]);

  function owedTo(id: string): Balance {
    const entries = world.rows(company, 'membership_transaction', { memberId: id });
    const gains = entries.filter((entry) => entry.status === 'Paid').map((entry) => gainOf(entry as Amounts));
    const [row] = world.rows(company, 'membership', { id });
    const held = balanceOf({ ...row, storedItems: row?.storedItems } as unknown as Membership);
    const qty = (bottles.get(id) ?? 0) - qtyStored(held.items, WINE.itemId);
    return { ...minus(gains.reduce(plus), held), items: qty === 0 ? [] : [{ ...WINE, qty, expiryDate: null }] };
  }
  // Staff compare the balance with the journal where a banner has told them to.
  for (const terminal of terminals) {
    for (const member of terminal.db.query('Membership').all()) {
      for (const doubt of doubtsOf(member)) {
        settleDoubt(terminal, member.id, doubt, isDeepStrictEqual(owedTo(member.id), doubt));
        await pushUnsyncedMembersSupa(terminal);
      }
    }
  }
  for (const terminal of terminals) await syncMembershipSupa(terminal);
  for (const id of ids) {
    expect(owedTo(id)).toEqual(NO_BALANCE);
    const held = terminals.map(({ db }) => db.get('Membership', id)).map((member) => member && balanceOf(member));
    expect(held[1]).toEqual(held[0]);
    expect(held[2]).toEqual(held[0]);
  }
});
