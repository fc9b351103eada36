/*
 * Runs two terminals, `a` and `b`, against one simulated back end and checks that member balances,
 * points, stored items, journal entries and settings agree afterwards. Most tests start from
 * `withMember`, then change things on one or both terminals, often with an injected fault or a
 * shifted clock. A change goes from the local database through an upload to the back end's rows,
 * and reaches the other terminal by an explicit pull or a realtime notice. `agreedCredit` closes
 * many tests: it uploads from both terminals before it pulls to either, then compares. Amounts are
 * whole cents, so the order of uploads, pulls and faults decides the expected sums.
 */
import { order } from '@tests/support/cafe';
import { collectNotices } from '@tests/support/printingCafe';
import { type CafeTerminal, openTwoTerminals, PATIENT, pull, push } from '@tests/support/twoTerminals';
import { expect, it, onTestFinished } from 'vitest';
import { loginMemberByPhone, selectCredit } from '@/checkout/operations/memberChoices';
import {
  SET_DEFAULT_ITEM_EXPIRY_DAYS,
  SET_LOGGED_IN_MEMBER,
  SET_MEMBERSHIP_ENABLED,
  SET_POINTS_EXPIRY_ENABLED,
  SET_POINTS_EXPIRY_EXTENSION_DAYS,
} from '@/core/store';
import { settleDoubt } from '@/members/operations/doubts';
import { createMember } from '@/members/operations/registration';
import { reverseMembershipTransaction } from '@/members/operations/reversal';
import { depositItem, redeemItem } from '@/members/operations/storedItems';
import { topUpMemberCredit } from '@/members/operations/topUp';
import { refundableOf, refundTopUp } from '@/members/operations/topUpRefund';
import { type Amounts, doubtsOf, gainOf, plus } from '@/members/rules/balance';
import { hasExpired, readStoredItems } from '@/members/rules/storedItems';
import { NOTICE_PULLS } from '@/root/noticePulls';
import { updateTransactionStatus } from '@/sales/operations/billReversal';
import { checkCompletion } from '@/sales/operations/checkout';
import { completeTransaction } from '@/sales/operations/completion';
import { currentPriceSummary } from '@/sales/operations/priceSummaryUpdater';
import { openRecords } from '@/session/operations/keptRecords';
import { startRealtimeListener } from '../realtime/startRealtimeListener';
import { reconcileIfDue } from '../runs/fullPull';
import { syncMembershipTransactionsSupa } from './journalPull';
import { syncMembershipSupa } from './memberPull';
import { deleteMemberSupa, pushMembershipSupa } from './memberUpkeep';
import { hasUnsentMembers, pushUnsyncedMembersSupa } from './memberUpload';
import { pushMembershipSettings } from './settingsUpload';
import { startMemberUploads } from './startMemberUploads';

const MEMBERS_PATH = '/rest/v1/membership';
const WINE = { itemId: 'wine', itemName: 'Wine' };

/** Both terminals know a member with 100.00 of credit and three bottles. */
async function withMember(options?: { schema: string }) {
  const cafe = await openTwoTerminals(options);
  const { world, company, a, b } = cafe;
  const ann = { name: 'Ann', phone: '+60123456789', email: '', dob: null, initialCredit: 10_000 };
  const { id } = createMember(a, ann, 'checkout');
  depositItem(a, id, { ...WINE, qty: 3 });
  await pushUnsyncedMembersSupa(a);
  await syncMembershipSupa(b);
  // Both lookups are functions so that each call reads the present state. The `!` only quiets the
  // compiler: once the member is deleted they give undefined, which the deletion test relies on.
  const row = () => world.rows(company, 'membership', { id })[0]!;
  const memberAt = (terminal: CafeTerminal) => terminal.db.get('Membership', id)!;

  return {
    ...cafe,
    ...{ id, row, memberAt },
    topUp: (terminal: CafeTerminal, paid: number) =>
      topUpMemberCredit(terminal, { memberId: id, paid, methodName: 'Cash' }),
    /** Rice at 10.00. */
    payFromCredit(terminal: CafeTerminal, qty: number) {
      const billId = order(terminal, 1, { itemId: 'rice', qty });
      // The member and the choice of credit must be in the store before `currentPriceSummary` is
      // read two lines below, since the sale is completed from that summary. Three dishes thus
      // take 3000 from the credit.
      terminal.store.dispatch(SET_LOGGED_IN_MEMBER(id));
      selectCredit(terminal, true);
      return completeTransaction(terminal, checkCompletion(terminal, billId, currentPriceSummary(terminal)));
    },
    /** The update arrives or not, and the line is dead before the terminal can ask again. */
    async pushWithoutAnswer(terminal: CafeTerminal, kind: 'loseAnswer' | 'drop') {
      // With `loseAnswer` the back end has made the change, with `drop` it has not, and the
      // terminal sees a failure either way. That is the doubt which later uploads have to settle.
      world.addFault({ path: MEMBERS_PATH, method: 'PATCH', kind, times: 1 });
      // `after: 1` spares the first read, so it is the one following the failed update that gets
      // the 400. This fault has no `times`, so without `clearFaults` below it would go on to spoil
      // later reads as well.
      world.addFault({ path: MEMBERS_PATH, method: 'GET', kind: 'status', status: 400, after: 1 });
      await expect(pushUnsyncedMembersSupa(terminal)).rejects.toThrow();
      world.clearFaults();
    },
    /** The balance stays behind. */
    async pushEntryAlone(terminal: CafeTerminal) {
      // Faults the member row's PATCH alone, so the journal entry still gets through and the back
      // end's journal runs ahead of its balance. Two 503s suffice to make the upload reject, so it
      // does not try a third time.
      world.addFault({ path: MEMBERS_PATH, method: 'PATCH', kind: 'status', status: 503, times: 2 });
      await expect(pushUnsyncedMembersSupa(terminal)).rejects.toThrow();
      world.clearFaults();
    },
    /** Once all is sent and pulled, which must leave all three with the same. */
    async agreedCredit() {
      // Both uploads come before the first pull. Were each terminal to push and pull in turn, `a`
      // would pull before the change of `b` had arrived, and the comparison would fail.
      for (const terminal of [a, b]) await pushUnsyncedMembersSupa(terminal);
      for (const terminal of [a, b]) {
        await syncMembershipSupa(terminal);
        expect(hasUnsentMembers(terminal)).toBe(false);
        const { memberCredit, memberPoints, storedItems } = row();
        // `seen: null` is part of the agreement: besides equal figures, no terminal may still hold
        // a mark of an update whose outcome is open.
        expect(memberAt(terminal)).toMatchObject({ memberCredit, memberPoints, storedItems, seen: null });
      }
      return row().memberCredit;
    },
  };
}

it.each([undefined, { schema: 'app_public' }])('adds up what two terminals did apart (%o)', async (options) => {
  const { a, b, id, row, topUp, payFromCredit, agreedCredit } = await withMember(options);
  topUp(a, 5000);
  depositItem(a, id, { ...WINE, qty: 2 });
  payFromCredit(b, 3);
  redeemItem(b, id, { ...WINE, qty: 3 });
  // The uploads run at the same time and compete for one row, so neither may simply write its own
  // total. Credit: 10,000 + 5000 - 3000 = 12,000. Points: 100 at the start, 50 for the top-up and
  // 30 for the meal make 180. Bottles: 3 + 2 - 3 = 2.
  await Promise.all([pushUnsyncedMembersSupa(a), pushUnsyncedMembersSupa(b)]);
  expect(await agreedCredit()).toBe(12_000);
  expect(row()).toMatchObject({ memberPoints: 180, storedItems: [{ qty: 2 }] });
});

it('adds up the same when another account has used the terminal before the upload', async () => {
  const { company, a, b, topUp, payFromCredit, agreedCredit } = await withMember();
  openRecords(a.db, company.userId, company.userId);
  topUp(a, 5000);
  payFromCredit(b, 3);
  await pushUnsyncedMembersSupa(b);
  // Another user opens the records of `a` while its top-up is still unsent, then the first user
  // returns. The top-up has to outlast both switches for the sum to reach 12,000 again.
  for (const userId of ['stranger', company.userId]) openRecords(a.db, userId, '');
  expect(await agreedCredit()).toBe(12_000);
});

it.each(['PATCH', 'POST'] as const)('reads again at once when the answer to a %s is lost', async (method) => {
  const { world, company, a, id, topUp, agreedCredit } = await withMember();
  // Without its row the back end has nothing to update, so the upload must insert the member,
  // which is the POST whose answer gets lost. The insert has taken effect, so adding the 5000
  // again would give 20,000 instead of 15,000.
  if (method === 'POST') world.remove(company, 'membership', { id });
  topUp(a, 5000);
  world.addFault({ path: MEMBERS_PATH, method, kind: 'loseAnswer', times: 1 });
  expect(await agreedCredit()).toBe(15_000);
});

// The same figures must come out whether or not the update took effect: 10,000 - 3000 + 5000 + 100
// = 12,100 credit and 100 + 30 + 50 + 1 = 181 points. The empty list of notices shows that the
// doubt was resolved without troubling staff.
it.each(['loseAnswer', 'drop'] as const)('tells by the journal what became of an update: %s', async (kind) => {
  const { a, b, row, topUp, payFromCredit, pushWithoutAnswer, agreedCredit } = await withMember();
  const notices = collectNotices();
  // Made earlier than the top-up, and sent later.
  payFromCredit(b, 3);
  topUp(a, 5000);
  await pushWithoutAnswer(a, kind);
  await pushUnsyncedMembersSupa(b);
  topUp(a, 100);
  expect([await agreedCredit(), row().memberPoints, notices]).toEqual([12_100, 181, []]);
});

it('tells what became of an update although an entry of the other terminal is ahead of its balance', async () => {
  const { a, b, topUp, pushWithoutAnswer, pushEntryAlone, agreedCredit } = await withMember();
  const notices = collectNotices();
  topUp(a, 10_000);
  await pushWithoutAnswer(a, 'drop');
  topUp(b, 500);
  await pushUnsyncedMembersSupa(b);
  topUp(b, 700);
  // Now the journal holds the 700 but the balance does not, so the two differ by more than the
  // lost update of `a`. Taking that whole gap for its own would book the wrong amount. Expected is
  // 10,000 + 10,000 + 500 + 700 = 21,200.
  await pushEntryAlone(b);
  await pushUnsyncedMembersSupa(a);
  expect([await agreedCredit(), notices]).toEqual([21_200, []]);
});

// The balance reaches 11,000 through the top-up of `b`, exactly the figure `a` had tried to write.
// An equal total is therefore no proof that the update of `a` arrived, and its 1000 must remain as
// a doubt rather than vanish silently.
it('names a lost change where one of the same size has come in its place', async () => {
  const { a, b, memberAt, topUp, pushWithoutAnswer, pushEntryAlone } = await withMember();
  const notices = collectNotices();
  topUp(b, 1000);
  await pushEntryAlone(b);
  topUp(a, 1000);
  await pushWithoutAnswer(a, 'drop');
  await pushUnsyncedMembersSupa(b);
  for (const seconds of [0, 40, 80, 121]) {
    const now = () => new Date(Date.now() + seconds * 1000);
    // Only the clock is replaced, while database and back end stay those of `a`, so minutes pass
    // without waiting. Rounds within the two minutes may reject, hence the `catch`; the assertions
    // below look at the state after the last round.
    await pushUnsyncedMembersSupa({ ...a, now }).catch(() => {});
  }
  expect([memberAt(a).memberCredit, doubtsOf(memberAt(a))]).toMatchObject([11_000, [{ credit: 1000 }]]);
  expect(JSON.stringify(notices)).toMatch(/Ann.*10\.00, 10 pts/);
});

it('lets the back end stand after two minutes, warns, and books on request what is missing', async () => {
  const { world, company, a, id, row, memberAt, topUp, pushWithoutAnswer, agreedCredit } = await withMember();
  const notices = collectNotices();
  topUp(a, 5000);
  depositItem(a, id, { ...WINE, qty: 2 });
  await pushWithoutAnswer(a, 'drop');
  // A balance of 777 follows from no journal entry, so the terminal cannot work out whether its
  // update is in it. It keeps refusing at 0, 40 and 80 seconds and accepts the figure at 121.
  world.update(company, 'membership', { id }, { memberCredit: 777 });
  for (const seconds of [0, 40, 80]) {
    const now = () => new Date(Date.now() + seconds * 1000);
    await expect(pushUnsyncedMembersSupa({ ...a, now })).rejects.toThrow('another terminal');
  }
  await pushUnsyncedMembersSupa({ ...a, now: () => new Date(Date.now() + 121_000) });
  expect(await agreedCredit()).toBe(777);
  expect(JSON.stringify(notices)).toMatch(/Ann.*50\.00, 50 pts, 2 × Wine/);

  const [doubt] = doubtsOf(memberAt(a));
  // Settled twice on purpose, as by a double tap: the amount may be booked once. 777 + 5000 =
  // 5777, with 50 more points and two more bottles. The journal stays at two entries, the opening
  // credit and the top-up, because the top-up is already recorded there.
  for (const _ of [1, 2]) settleDoubt(a, id, doubt!, true);
  expect([await agreedCredit(), doubtsOf(memberAt(a))]).toEqual([5777, []]);
  expect(row()).toMatchObject({ memberPoints: 150, storedItems: [{ qty: 5 }] });
  expect(a.db.query('MembershipTransaction').count()).toBe(2);
  await expect.poll(() => JSON.stringify(world.rows(company, 'activity_logs')), PATIENT).toMatch(/Ann.*50\.00/);
});

it('sends a change that was made while an upload was on its way', async () => {
  const { world, a, topUp, agreedCredit } = await withMember();
  topUp(a, 5000);
  // Clears the recorded requests so that the count polled below belongs to this upload alone. Two
  // requests on the path show that it has got as far as the held PATCH, and only then is the
  // second top-up made.
  world.forgetTraffic();
  world.addFault({ path: MEMBERS_PATH, method: 'PATCH', kind: 'hold', times: 1 });
  const upload = pushUnsyncedMembersSupa(a);
  await expect.poll(() => world.requests(MEMBERS_PATH), PATIENT).toHaveLength(2);
  // This change is newer than the figures already on their way. If the finishing upload marked the
  // member as sent regardless, these 100 would be lost and the credit would end at 15,000.
  topUp(a, 100);
  world.clearFaults();
  await upload;
  expect(await agreedCredit()).toBe(15_100);
});

// Each terminal sees 10,000 and allows 7000, so together they spend 14,000. The balance stops at 0
// and the 4000 not covered is named in the notice as 40.00.
it('ends at 0, and warns, when both spent the same credit', async () => {
  const { a, b, payFromCredit, agreedCredit } = await withMember();
  const notices = collectNotices();
  payFromCredit(a, 7);
  payFromCredit(b, 7);
  expect(await agreedCredit()).toBe(0);
  expect(JSON.stringify(notices)).toMatch(/Ann.*40\.00/);
});

it('gives back once what both terminals refund', async () => {
  const { a, b, row, payFromCredit, agreedCredit } = await withMember();
  const bill = payFromCredit(a, 2);
  await agreedCredit();
  await syncMembershipTransactionsSupa(b);
  updateTransactionStatus(a, bill.id, 'Refunded');
  await pushUnsyncedMembersSupa(a);
  // `b` knows the spending entry but has not heard that `a` reversed it, so it reverses the entry
  // too. Giving the 2000 back twice would yield 12,000 credit. The points return to 100 because
  // the 20 earned by the meal are withdrawn once as well.
  reverseMembershipTransaction(b, b.db.query('MembershipTransaction').where('creditSpent > 0').keys()[0]!);
  expect([await agreedCredit(), row().memberPoints]).toEqual([10_000, 100]);
});

it('gives back once what both refund while another entry of the member is on its way', async () => {
  const { world, a, b, topUp, payFromCredit, agreedCredit } = await withMember();
  const bill = payFromCredit(a, 2);
  await agreedCredit();
  await syncMembershipTransactionsSupa(b);
  updateTransactionStatus(a, bill.id, 'Refunded');
  await pushUnsyncedMembersSupa(a);
  topUp(b, 5000);
  world.forgetTraffic();
  world.addFault({ path: `${MEMBERS_PATH}_transaction`, method: 'POST', kind: 'hold', times: 1 });
  const upload = pushUnsyncedMembersSupa(b);
  // The reversal must fall into the time when the upload of the 5000 entry is under way, so the
  // test waits for the held POST before going on. The end is 10,000 + 5000, with the meal's 2000
  // restored once.
  await expect.poll(() => world.requests(`${MEMBERS_PATH}_transaction`), PATIENT).toHaveLength(1);
  reverseMembershipTransaction(b, b.db.query('MembershipTransaction').where('creditSpent > 0').keys()[0]!);
  world.clearFaults();
  await upload;
  expect(await agreedCredit()).toBe(15_000);
});

it('leaves the journal and the balance agreed when a top-up is refunded that another terminal has spent in part', async () => {
  const { world, company, a, b, topUp, payFromCredit, agreedCredit } = await withMember();
  topUp(a, 5000);
  await agreedCredit();
  payFromCredit(b, 12);
  await agreedCredit();
  const notices = collectNotices();
  const [entryId = ''] = a.db.query('MembershipTransaction').where('grandTotal == 5000').keys();
  // Of the 5000 topped up only 3000 can be handed back: 15,000 less 12 dishes at 1000 leaves 3000.
  // The refund takes that remainder and brings the balance to 0.
  const left = refundableOf(a, entryId);
  refundTopUp(a, entryId, left);
  expect([left, await agreedCredit(), notices]).toEqual([3000, 0, []]);
  const inForce = world.rows(company, 'membership_transaction', { status: 'Paid' });
  // Sums credit and points over the entries that still count, those with status `Paid`. The
  // partial refund has to leave a journal whose total equals the balance, otherwise a later check
  // against the journal would see a difference.
  const totals = inForce.map((row) => gainOf(row as Amounts)).reduce(plus);
  expect(totals).toEqual({ credit: 0, points: world.rows(company, 'membership')[0]?.memberPoints });
});

// With nothing spent, the balance falls by one refund, 15,000 - 5000 = 10,000, and staff learn
// that 50.00 was handed out twice. With 12 dishes spent, 3000 was refundable on each terminal; the
// first refund empties the credit and the second 3000 is reported as taken beyond it.
it.each([
  { spent: 0, left: 10_000, told: /refunded twice.*Ann.*50\.00/ },
  { spent: 12, left: 0, told: /Ann.*30\.00 more was taken/ },
])('tells staff when two terminals handed back one top-up, $spent dishes later', async ({ spent, left, told }) => {
  const { a, b, topUp, payFromCredit, agreedCredit } = await withMember();
  topUp(a, 5000);
  if (spent > 0) payFromCredit(a, spent);
  await agreedCredit();
  await syncMembershipTransactionsSupa(b);
  const notices = collectNotices();
  const [entryId = ''] = b.db.query('MembershipTransaction').where('grandTotal == 5000').keys();
  // Staff never do so in the same millisecond, by which an entry is known again.
  const later = { ...b, now: () => new Date(Date.now() + 1000) };
  // Neither terminal uploads between the two refunds, so `b` still works out its refundable amount
  // from a balance that lacks the refund of `a`.
  for (const terminal of [a, later]) refundTopUp(terminal, entryId, refundableOf(terminal, entryId));
  expect([await agreedCredit(), notices.length]).toEqual([left, 1]);
  expect(notices.join()).toMatch(told);
});

it('finds both accounts of a guest whom two terminals registered during an outage, and logs in one alone', async () => {
  const { a, b } = await openTwoTerminals();
  const register = (terminal: CafeTerminal, phone: string) =>
    createMember(terminal, { name: 'Bo', phone, email: '', dob: null, initialCredit: 0 }, 'checkout').id;
  // The two spellings differ in a hyphen and an extra 0 after the country code, yet must lead to
  // the same guest. With two accounts found, choosing one could charge the wrong balance, so
  // nobody is logged in until the search is unambiguous, as with the other number below.
  const accounts = [register(a, '+60012-3456780'), register(b, '+60123456780')];
  const other = register(b, '+60123456789');
  for (const terminal of [a, b]) await pushUnsyncedMembersSupa(terminal);
  for (const terminal of [a, b]) {
    await syncMembershipSupa(terminal);
    const loggedIn = () => terminal.store.getState().membership.loggedInMemberId;
    const found = loginMemberByPhone(terminal, '+60123456780');
    expect([new Set(found.map(({ id }) => id)), loggedIn()]).toEqual([new Set(accounts), null]);
    loginMemberByPhone(terminal, '+60123456789');
    expect(loggedIn()).toBe(other);
  }
});

it('reverses an entry that arrives after its bill was refunded', async () => {
  const { a, b, payFromCredit, agreedCredit } = await withMember();
  const bill = payFromCredit(a, 2);
  await push(a);
  // `b` now has the bill but not the member's journal entry, so its refund finds nothing to
  // reverse and the credit stays at 8000. The reversal has to be made up for when the journal pull
  // brings the entry, which returns the 2000.
  await pull(b);
  updateTransactionStatus(b, bill.id, 'Refunded');
  expect(await agreedCredit()).toBe(8000);
  await syncMembershipTransactionsSupa(b);
  expect(await agreedCredit()).toBe(10_000);
});

it('refunds a member of whose registration this terminal has not heard', async () => {
  const { a, b, id, row, payFromCredit } = await withMember();
  // The member is removed from the local database only, so `b` has the bill and the entry but no
  // balance to correct. Its refund must still reach the back end's row: 8000 + 2000 credit and 120
  // - 20 points.
  b.db.write((tx) => tx.delete('Membership', id));
  const bill = payFromCredit(a, 2);
  await push(a);
  await pushUnsyncedMembersSupa(a);
  await pull(b);
  await syncMembershipTransactionsSupa(b);
  updateTransactionStatus(b, bill.id, 'Refunded');
  await pushUnsyncedMembersSupa(b);
  expect(row()).toMatchObject({ memberCredit: 10_000, memberPoints: 100 });
});

it("gives the credit back with the refund although the entry's notice was missed", async () => {
  const { a, b, row, payFromCredit } = await withMember();
  const bill = payFromCredit(a, 2);
  await push(a);
  await pushUnsyncedMembersSupa(a);
  await pull(b);
  // `b` never pulls the journal itself here, so the background uploads have to obtain the entry in
  // order to reverse it. The start function returns its own stop function, which `onTestFinished`
  // runs even if an assertion fails.
  onTestFinished(startMemberUploads(b));
  updateTransactionStatus(b, bill.id, 'Refunded');
  await push(b);
  await expect.poll(() => row().memberCredit, PATIENT).toBe(10_000);
});

it('learns on connecting of a member who registered meanwhile', async () => {
  const { a, b } = await openTwoTerminals();
  b.store.dispatch(SET_MEMBERSHIP_ENABLED(true));
  const { id } = createMember(
    a,
    { name: 'Bo', phone: '+60123456780', email: '', dob: null, initialCredit: 0 },
    'office',
  );
  await pushUnsyncedMembersSupa(a);
  // The member was uploaded before `b` began to listen, so no later notice will announce it. The
  // pull made on connecting is what has to bring it in.
  onTestFinished(startRealtimeListener(b, NOTICE_PULLS));
  await expect.poll(() => b.db.get('Membership', id)?.name, PATIENT).toBe('Bo');
});

it('sells and stores under the longest term that the keypad takes', async () => {
  const { a, id, row, payFromCredit, agreedCredit } = await withMember();
  for (const setDays of [SET_POINTS_EXPIRY_EXTENSION_DAYS, SET_DEFAULT_ITEM_EXPIRY_DAYS])
    a.store.dispatch(setDays(999_999_999_999));
  payFromCredit(a, 1);
  depositItem(a, id, { itemId: 'gin', itemName: 'Gin', qty: 1 });
  expect(await agreedCredit()).toBe(9000);
  expect(row().pointsExpiry).toMatch(/^2[1-9]\d\d-/);
});

it('tells the other terminal of a balance, and of a refund behind its cursor', async () => {
  const { a, b, memberAt, topUp } = await withMember();
  for (const terminal of [a, b]) {
    onTestFinished(startRealtimeListener(terminal, NOTICE_PULLS));
    onTestFinished(startMemberUploads(terminal));
    await expect.poll(() => terminal.backend.realtimeSocket.connected, PATIENT).toBe(true);
  }
  await syncMembershipTransactionsSupa(b);
  const [opening] = b.db.query('MembershipTransaction').keys();
  topUp(a, 5000);
  await expect.poll(() => b.db.query('MembershipTransaction').count(), PATIENT).toBe(2);
  // The opening entry is older than the top-up `b` has just received, so a pull that asks only for
  // newer entries would miss its change of status. Its reversal takes 10,000 from 15,000, hence
  // 5000.
  reverseMembershipTransaction(a, opening!);
  const atB = () => [memberAt(b).memberCredit, b.db.get('MembershipTransaction', opening)?.status];
  await expect.poll(atB, PATIENT).toEqual([5000, 'Refunded']);
});

it('lapses points as it pulls them, skips a bad row, and deletes only who is gone and sent', async () => {
  const { world, company, a, b, id, row, memberAt, topUp, agreedCredit } = await withMember();
  for (const { db } of [a, b])
    db.write((tx) => tx.update('OutletV2', company.outletId, { isPointsExpiryEnabled: true }));
  world.update(company, 'membership', { id }, { pointsExpiry: '2020-01-01T00:00:00Z' });
  world.seed(company, 'membership', [{ name: 'Bad' }, { name: 'Gone' }]);
  await syncMembershipSupa(b);
  // The 100 points move to `expiredPoints` during the pull itself. `isSynced: true` matters
  // because `b` made no change of its own here, and lapsing alone must not leave something to
  // upload.
  expect(memberAt(b)).toMatchObject({ memberPoints: 0, expiredPoints: 100, isPointsActive: false, isSynced: true });

  topUp(b, 50);
  world.remove(company, 'membership', { name: 'Gone' });
  world.addFault({ path: MEMBERS_PATH, kind: 'badRow', where: { name: 'Bad' }, values: { memberCredit: 'much' } });
  await syncMembershipSupa(b);
  // Ann and Bad remain. Ann has an unsent top-up, and the row of Bad cannot be read but is still
  // listed, which is no sign of deletion. Gone is absent from the answer and has nothing unsent,
  // so it goes.
  expect(b.db.query('Membership').count()).toBe(2);
  expect([await agreedCredit(), row().memberPoints, row().expiredPoints]).toEqual([10_050, 0, 100]);
});

it('lets neither points nor a bottle expire as they are given to a member whose old ones have', async () => {
  const { world, company, a, b, id, row, memberAt, topUp, agreedCredit } = await withMember();
  for (const { db, store } of [a, b]) {
    db.write((tx) => tx.update('OutletV2', company.outletId, { isPointsExpiryEnabled: true }));
    store.dispatch(SET_POINTS_EXPIRY_ENABLED(true));
    store.dispatch(SET_POINTS_EXPIRY_EXTENSION_DAYS(365));
    store.dispatch(SET_DEFAULT_ITEM_EXPIRY_DAYS(30));
  }
  const longAgo = '2020-01-01T00:00:00Z';
  const storedItems = [{ ...WINE, qty: 3, expiryDate: longAgo }];
  world.update(company, 'membership', { id }, { pointsExpiry: longAgo, storedItems });
  await syncMembershipSupa(b);

  topUp(b, 2000);
  depositItem(b, id, { ...WINE, qty: 1 });
  await agreedCredit();
  // The old 100 points lapse before the 20 for the top-up are added, so that the new ones get a
  // fresh term. `expect.soft` lets the test go on to the bottles even when this check fails.
  expect.soft(memberAt(a)).toMatchObject({ memberPoints: 20, expiredPoints: 100, isPointsActive: true });
  const bottles = readStoredItems(memberAt(a).storedItems);
  // The new bottle joins the three expired ones in a single entry of 4. That entry must take the
  // new term, or the bottle just handed in would count as expired at once.
  expect(bottles.map((item) => [item.qty, hasExpired(item, a.now())])).toEqual([[4, false]]);

  // A term that still runs is not prolonged by a top-up.
  const { pointsExpiry } = row();
  topUp(a, 1000);
  await agreedCredit();
  expect(row()).toMatchObject({ memberPoints: 30, pointsExpiry });
});

it('sends the changed setting alone and to the other tills, and takes back what was not saved', async () => {
  const { world, company, a, b } = await openTwoTerminals();
  for (const terminal of [a, b]) onTestFinished(startRealtimeListener(terminal, NOTICE_PULLS));
  await expect.poll(() => world.joined(company.outletId), PATIENT).toBe(2);
  const earnRates = () => [a, b].map(({ store }) => store.getState().membership.pointsEarnRate);
  // Changes the redeem rate at the back end alone, so `a` still holds the old value. Had `a` sent
  // its whole set of rules along with the earn rate, this 7 would be overwritten.
  world.update(company, 'outlets', {}, { pointsRedeemRate: 7 });
  expect(await pushMembershipSettings(a, { pointsEarnRate: 3 })).toBe(true);
  expect(world.rows(company, 'outlets')).toMatchObject([{ pointsEarnRate: 3, pointsRedeemRate: 7 }]);
  await expect.poll(earnRates, PATIENT).toEqual([3, 3]);
  await a.setNetwork('down');
  const change = pushMembershipSettings(a, { pointsEarnRate: 4 });
  // Read before `change` is awaited: the new rate shows at once on `a`, while the failed upload
  // puts it back to 3 afterwards. `b` stays at 3 throughout.
  expect(earnRates()).toEqual([4, 3]);
  expect(await change).toBe(false);
  expect(earnRates()).toEqual([3, 3]);
});

it.each([undefined, { schema: 'app_public' }])(
  'sends all members, and no old balance over a newer one (%o)',
  async (options) => {
    const { a, b, id, row, topUp, agreedCredit } = await withMember(options);
    topUp(a, 500);
    await pushUnsyncedMembersSupa(a);
    // `b` still holds 10,000 and has no change of its own, so sending all its members must leave
    // the newer 10,500 alone. After its top-up of 200 only that difference may be added: 10,700.
    await pushMembershipSupa(b);
    expect(row().memberCredit).toBe(10_500);
    topUp(b, 200);
    await pushMembershipSupa(b);
    expect([row().memberCredit, await agreedCredit()]).toEqual([10_700, 10_700]);

    await deleteMemberSupa(a, id);
    // With the row gone from the back end, sending all members creates it anew from the copy held
    // by `b`, and `a` gets the member back with credit and bottles.
    await pushMembershipSupa(b);
    await syncMembershipSupa(a);
    expect(a.db.get('Membership', id)).toMatchObject({ name: 'Ann', memberCredit: 10_700, storedItems: [{ qty: 3 }] });
  },
);

it('deletes a member for good, unsent change and all, but only once the back end has', async () => {
  const { world, a, id, row, memberAt, topUp } = await withMember();
  topUp(a, 500);
  world.addFault({ path: MEMBERS_PATH, method: 'DELETE', kind: 'status', status: 403, times: 1 });
  await expect(deleteMemberSupa(a, id)).rejects.toThrow('membership');
  expect([row().name, memberAt(a).name]).toEqual(['Ann', 'Ann']);

  await deleteMemberSupa(a, id);
  // The top-up of 500 was never sent. An upload after the deletion must not carry it along and so
  // create the member again, and nothing may remain marked as unsent.
  await pushUnsyncedMembersSupa(a);
  expect([row(), memberAt(a), hasUnsentMembers(a)]).toEqual([undefined, undefined, false]);
});

it.each([
  ['the next pull', 1, (terminal: CafeTerminal) => syncMembershipTransactionsSupa(terminal, { recentOnly: true })],
  ['the daily reconcile', 10, reconcileIfDue],
])('gets an entry that was uploaded late, and whose notice it missed, with %s', async (_, daysLate, catchUp) => {
  const { a, b, id, topUp } = await withMember();
  const madeAt = new Date(b.now().getTime() - daysLate * 86_400_000);
  // The clock of `b` is set back for this one call, so the entry bears a date one or ten days old.
  // `a` then uploads and pulls a newer entry first, which leaves the old one behind the point up
  // to which `a` has read. One day back, the pull of recent entries must find it; ten days back,
  // the reconcile must.
  topUpMemberCredit({ ...b, now: () => madeAt }, { memberId: id, paid: 700, methodName: 'Cash' });
  topUp(a, 500);
  await pushUnsyncedMembersSupa(a);
  await syncMembershipTransactionsSupa(a);
  await pushUnsyncedMembersSupa(b);

  await catchUp(a);
  expect(a.db.query('MembershipTransaction').where('grandTotal == 700').count()).toBe(1);
});
