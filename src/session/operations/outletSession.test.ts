import { type Account, type Company, SHARED_SCHEMA, type Standins } from '@standins/index';
import { openTestTill, order, pay, setUpCafe } from '@tests/support/cafe';
import { addOperator } from '@tests/support/operators';
import { sampleBill, sampleLine, sampleMember } from '@tests/support/sampleRecords';
import { createTestTerminal, signIn, startTestStandins } from '@tests/support/terminal';
import { describe, expect, onTestFinished, test } from 'vitest';
import { OfflineGuardError } from '@/core/backend';
import type { TypeName } from '@/core/database';
import type { Terminal } from '@/core/terminal';
import { i18n } from '@/resources/texts';
import { openQuickBill } from '@/sales/operations/openBill';
import { handleBootstrapAuthSyncSupabase } from '@/sync/operations/runs/fullPull';
import { pushUnsyncedDataSupabase } from '@/sync/operations/runs/fullPush';
import { loginOutlet, requestPasswordReset } from './outletLogin';
import { logoutOutlet } from './outletLogout';
import { clockPunch } from './timeClock';
import { chooseMissing } from './workplace';

const login = (terminal: Terminal, { email, password }: Account) =>
  loginOutlet(terminal, { username: email, password });
/**
 * The accounts for which something is set aside. An empty set means that nothing waits on this
 * terminal.
 */
const parkedFor = ({ db }: Terminal) => new Set(db.query('ParkedRecord').values('ownerId'));
const hasSession = async ({ backend }: Terminal) =>
  (await backend.supabaseClient.auth.getSession()).data.session !== null;

/**
 * The switch alone leaves the terminal's online flag as it was; checkNetwork brings it up to date.
 * A test that needs an outdated flag calls world.setNetwork directly.
 */
async function setNetwork(world: Standins, { backend }: Terminal, state: 'up' | 'down') {
  world.setNetwork(state);
  await backend.checkNetwork();
}

/**
 * Nobody is signed in yet. The currency is SGD because MYR is what the login falls back to, so a
 * company whose currency was lost would be noticed.
 */
async function setUp(schema?: string) {
  const world = await startTestStandins();
  return {
    world,
    company: world.addCompany({ schema, currency: 'SGD' }),
    terminal: await createTestTerminal({ world }),
  };
}

describe('signing in', () => {
  test('stores the company before the account counts as signed in, and notes it in the activity log', async () => {
    const { world, company, terminal } = await setUp();
    const { store } = terminal;
    let signedInWith: ReturnType<typeof store.getState> | undefined;
    // Keeps the first state that has a token; ??= ignores later ones. Anything stored only after
    // LOGIN_OUTLET would be missing from it, although the final state would look right.
    store.subscribe(() => {
      if (store.getState().outletAuth.outletToken) signedInWith ??= store.getState();
    });

    await login(terminal, company);

    const { userId, companyId, email, schema } = company;
    expect(signedInWith).toMatchObject({
      outletAuth: { userId, companyId, outletName: email, outletToken: userId, companySchema: schema, newLogin: true },
      generalSetting: { currency: 'SGD' },
      displaySettings: { currency_id: 702, currency_name: 'SGD' },
    });
    await expect
      .poll(() => world.rows(company, 'activity_logs'))
      .toMatchObject([{ auth_user_id: userId, surface: 'outlet_auth', event_action: 'outlet_login_success' }]);
  });

  test('an account without a company gets in with none', async () => {
    const { world, terminal } = await setUp();
    await login(terminal, world.addAccount());
    // With no company found, schema and id are stored as empty strings and the currency falls back
    // to MYR. The pattern only asks for a token that is not empty.
    expect(terminal.store.getState()).toMatchObject({
      outletAuth: { companySchema: '', companyId: '', outletToken: expect.stringMatching(/./) },
      displaySettings: { currency_id: 458, currency_name: 'MYR' },
    });
  });

  test("a failed company look-up ends this terminal's session only, and changes nothing", async () => {
    const { world, company, terminal } = await setUp();
    // A second terminal signs in to the same account first. After the failure one session must be
    // left, which shows that the sign-out did not reach the other terminal.
    await login(await createTestTerminal({ world }), company);
    const before = terminal.store.getState();
    world.addFault({ path: '/rest/v1/user_companies', kind: 'status', status: 400, body: { message: 'No way' } });

    await expect(login(terminal, company)).rejects.toMatchObject({ message: 'No way' });

    // Compares identity, not content: not even a dispatch that was undone later would pass.
    expect(terminal.store.getState()).toBe(before);
    expect(await hasSession(terminal)).toBe(false);
    expect(world.sessionCount(company.userId)).toBe(1);
  });

  test('says why it failed: the password, or a network that went away unnoticed', async () => {
    const { world, company, terminal } = await setUp();
    await expect(login(terminal, { ...company, password: 'wrong' })).rejects.toThrow('Invalid login credentials');
    // The terminal is not told, so it still counts as online and sends the request. That gets no
    // answer, and reasonFor then checks the network and turns the error into an OfflineGuardError.
    world.setNetwork('down');
    await expect(login(terminal, company)).rejects.toThrow(OfflineGuardError);

    // Now it is the other way round: the network is back, but the flag still says offline from
    // that check. Both calls must refuse before sending anything, and the traffic is cleared so
    // that the earlier attempts do not count in the last line.
    world.setNetwork('up');
    world.forgetTraffic();
    await expect(login(terminal, company)).rejects.toThrow(OfflineGuardError);
    await expect(requestPasswordReset(terminal, company.email)).rejects.toThrow(OfflineGuardError);
    expect(world.requests('/auth/v1/token')).toEqual([]);
  });
});

describe('logging out', () => {
  async function openCafe(schema?: string) {
    const cafe = await setUp(schema);
    await signIn(cafe.terminal, cafe.company);
    setUpCafe(cafe.terminal);
    addOperator(cafe.terminal.db, { pin: '4444' });
    return cafe;
  }

  async function sellOfflineAndLogOut() {
    // In the shared schema both accounts write into the same tables, where a mix-up would go through.
    const { world, company, terminal } = await openCafe(SHARED_SCHEMA);
    // Offline before the first order, so neither the sale nor the push during logout can deliver
    // anything. The network returns only after the logout, which leaves the delivery to the next
    // login.
    await setNetwork(world, terminal, 'down');
    order(terminal, 1, { itemId: 'rice', qty: 1 }, { itemId: 'tea', qty: 1 });
    const bill = pay(terminal);
    clockPunch(terminal, '4444', 'out');
    await logoutOutlet(terminal);
    await setNetwork(world, terminal, 'up');
    return { world, company, terminal, bill };
  }

  // The order matters. The login brings back what was set aside, the pull fetches the outlets that
  // the logout had removed, chooseMissing can then pick one of them, and only after that is
  // anything pushed.
  async function signInAndPush(terminal: Terminal, company: Company) {
    await login(terminal, company);
    await handleBootstrapAuthSyncSupabase(terminal);
    chooseMissing(terminal);
    await pushUnsyncedDataSupabase(terminal);
  }

  const salesOf = (world: Standins, company: Company) => ({
    bills: world.rows(company, 'transactions'),
    lines: world.rows(company, 'transaction_items'),
    punches: world.rows(company, 'staff_time_punches'),
  });

  test('a sale and a punch taken offline arrive once, with their outlet, when the account is back', async () => {
    const { world, company, terminal, bill } = await sellOfflineAndLogOut();
    expect([await hasSession(terminal), parkedFor(terminal)]).toEqual([false, new Set([company.userId])]);

    await signInAndPush(terminal, company);
    // A second push must find nothing left to send; a bill, line or punch sent again would make
    // the lists below too long.
    await pushUnsyncedDataSupabase(terminal);

    expect(salesOf(world, company)).toMatchObject({
      bills: [{ transaction_id: bill.id, status: 'Paid', outlet_id: company.outletId }],
      lines: [{ transaction_id: bill.id }, { transaction_id: bill.id }],
      punches: [{ punch_type: 'out', outlet_id: company.outletId }],
    });
    expect(parkedFor(terminal).size).toBe(0);
  });

  test('nothing of them reaches another account, and all of them wait for their own', async () => {
    const { world, company, terminal } = await sellOfflineAndLogOut();
    const other = world.addCompany({ schema: SHARED_SCHEMA });

    await signInAndPush(terminal, other);

    // Checked for both accounts: the rows may neither be filed under the one now signed in nor be
    // sent on behalf of the absent one.
    for (const each of [other, company]) expect(salesOf(world, each)).toEqual({ bills: [], lines: [], punches: [] });
    expect([terminal.db.query('TransactionV2').count(), terminal.db.query('TransItemV2').count()]).toEqual([0, 0]);
    await logoutOutlet(terminal);
    await signInAndPush(terminal, company);
    const { bills, lines, punches } = salesOf(world, company);
    // One bill, its two lines for rice and tea, and one punch: the stay of the other account has
    // cost nothing.
    expect([bills, lines, punches].map((rows) => rows.length)).toEqual([1, 2, 1]);
  });

  test.each([
    ['to the account that it noted', true, 'own', ['b']],
    ['to the account of their outlet, with that note lost', false, 'own', ['b']],
    ['to no other', false, 'other', []],
  ] as const)('what an earlier release kept comes back %s', async (_whom, isNoted, who, expected) => {
    const { world, company, terminal } = await setUp(SHARED_SCHEMA);
    const accounts = { own: company, other: world.addCompany({ schema: SHARED_SCHEMA }) };
    // Written straight into the database, without a login, so no owner is recorded. With the note
    // lost, unnamedOwnerOf asks the back end whether the bill's outlet belongs to the account
    // signing in. It does for 'own', so the bill stays; for 'other' no outlet is found and the
    // bill is taken out of the live table.
    terminal.db.write((tx) => tx.create('TransactionV2', sampleBill({ id: 'b', outletId: company.outletId })));
    if (isNoted) await terminal.storage.setItem('kept-bills-owner', company.userId);

    await login(terminal, accounts[who]);

    expect(terminal.db.query('TransactionV2').keys()).toEqual(expected);
  });

  test('online it sends all but the empty draft, and leaves a new terminal in the same language', async () => {
    const { world, company, terminal } = await openCafe();
    // Another terminal of the same account, whose session has to survive this logout; see the
    // count of 1 at the end.
    await login(await createTestTerminal({ world }), company);
    const billId = order(terminal, 1, { itemId: 'rice', qty: 1 });
    openQuickBill(terminal);
    await terminal.storage.setItem('sync:cursor:somewhere', '2026-03-02T12:00:00Z');
    await i18n.changeLanguage('ms');
    // The language belongs to the shared i18n object, not to the terminal, so it would carry over
    // into the following tests, even when this one fails.
    onTestFinished(async () => void (await i18n.changeLanguage('en')));

    await logoutOutlet(terminal);

    // The quick bill opened last was empty. It is deleted before the push, so only the table's
    // bill and its line arrive.
    expect(salesOf(world, company)).toMatchObject({
      bills: [{ transaction_id: billId }],
      lines: [{ transaction_id: billId }],
    });
    const types = ['TransactionV2', 'TransItemV2', 'ItemV2', 'ItemStockV2', 'OperatorV2', 'OutletV2'] as const;
    expect(types.filter((type) => terminal.db.query(type).exists())).toEqual([]);
    expect(terminal.store.getState()).toMatchObject({
      outletAuth: { userId: '', outletToken: '' },
      userAuth: { userToken: '' },
      generalSetting: { selectedOutlet_id: '', language: 'ms' },
    });
    expect([parkedFor(terminal).size, await terminal.storage.getItem('sync:cursor:somewhere')]).toEqual([0, null]);
    expect(world.sessionCount(company.userId)).toBe(1);
  });

  test('a refused push does not stop it: the bill is kept', async () => {
    const { world, company, terminal } = await openCafe();
    const billId = order(terminal, 1, { itemId: 'rice', qty: 1 });
    // The back end answers but rejects the bills, which differs from being offline: the push runs
    // and fails. The logout has to go on and set the bill aside.
    world.addFault({ path: '/rest/v1/transactions', kind: 'status', status: 400 });

    await logoutOutlet(terminal);

    expect([terminal.store.getState().outletAuth.outletToken, terminal.db.query('TransactionV2').count()]).toEqual([
      '',
      0,
    ]);
    await login(terminal, company);
    expect(terminal.db.query('TransactionV2').keys()).toEqual([billId]);
  });

  test('when the logout cannot be noted, nothing is given up', async () => {
    const { terminal } = await openCafe();
    // Same database, store and back end, but the storage rejects each setItem. The logout notes
    // itself there before it empties anything, so the error arrives while records and session are
    // still whole.
    const storage = { ...terminal.storage, setItem: () => Promise.reject(new Error('Disk full')) };

    await expect(logoutOutlet({ ...terminal, storage })).rejects.toThrow('Disk full');

    expect([terminal.db.query('ItemV2').exists(), await hasSession(terminal)]).toEqual([true, true]);
  });

  test.each([
    ['', true],
    [', after another account', false],
  ])('keeps exactly what the back end lacks for its account%s', async (_when, isSame) => {
    const { world, company, terminal } = await setUp();
    await signIn(terminal, company);
    const [sentMember, unsentMember] = [sampleMember({ isSynced: true }), sampleMember()];
    const redemption = { id: crypto.randomUUID(), voucherId: 'v', redeemedAt: terminal.now() };
    const entry = { receiptNo: '', grandTotal: 1, status: 'Paid', currency: 'SGD', paymentUserName: '' };
    const journalEntry = { ...entry, id: crypto.randomUUID(), startDatetime: terminal.now(), isSynced: false };
    terminal.db.write((tx) => {
      // A bill goes with its line, and one unsent half keeps both: 'unsent' has a sent line,
      // 'unsent line' a sent bill. 'at the gateway' is sent in both parts but has a payment
      // attempt under way, so it is kept as well. 'sent' and 'test' are dropped, the latter
      // although it was never sent.
      for (const [id, bill, line] of [
        ['sent', { synced: true }, { synced: true }],
        ['test', { isTest: true }, { isTest: true }],
        ['unsent', {}, { synced: true }],
        ['unsent line', { synced: true }, {}],
        ['at the gateway', { synced: true, gatewayAttempt: 'started' }, { synced: true }],
      ] as const) {
        tx.create('TransactionV2', sampleBill({ id, ...bill }));
        tx.create('TransItemV2', sampleLine({ id, transactionId: id, ...line }));
      }
      for (const id of ['sent', 'unsent']) {
        tx.create('ItemStockV2', { id, item_id: id, outlet_id: '', stock_qty: 1, synced: id === 'sent' });
      }
      for (const member of [sentMember, unsentMember]) tx.create('Membership', member);
      tx.create('MembershipTransaction', journalEntry);
      tx.create('VoucherRedemption', redemption);
      tx.create('SoldOutMark', { itemId: 'rice', soldOut: true });
      tx.create('WaitingNotice', { notice: '{}' });
    });
    // The keys expected back for each type. A sold-out mark is found by its itemId and a waiting
    // notice by its own text, so those stand here instead of an id.
    const kept = {
      TransactionV2: ['unsent', 'unsent line', 'at the gateway'],
      TransItemV2: ['unsent', 'unsent line', 'at the gateway'],
      ItemStockV2: ['unsent'],
      Membership: [unsentMember.id],
      MembershipTransaction: [journalEntry.id],
      VoucherRedemption: [redemption.id],
      SoldOutMark: ['rice'],
      WaitingNotice: ['{}'],
    };
    const stored = () =>
      Object.keys(kept).map((type) =>
        terminal.db
          .query(type as TypeName)
          .keys()
          .sort(),
      );
    // Sorted like the stored keys, so that the comparison does not depend on the order in which
    // records are put back.
    const expected = Object.values(kept).map((keys) => keys.sort());

    // Without a network the push during logout cannot send the unsent records, which would leave
    // nothing to keep.
    await setNetwork(world, terminal, 'down');
    await logoutOutlet(terminal);
    const nothing = expected.map(() => []);
    expect(stored()).toEqual(nothing);

    await setNetwork(world, terminal, 'up');
    // Another company signs in and out in between. It must see none of these records, and its own
    // logout must not disturb what waits for the first account.
    if (!isSame) {
      await login(terminal, world.addCompany());
      expect(stored()).toEqual(nothing);
      await logoutOutlet(terminal);
    }
    await login(terminal, company);
    expect(stored()).toEqual(expected);
  });

  test('a till whose close is unsent is kept', async () => {
    const { world, company, terminal } = await openCafe();
    // Both tills were opened here. The first is still open and its opening has been uploaded, so
    // the back end lacks nothing of it; the second is closed, and that close was never sent.
    const [uploaded, waiting] = [openTestTill(terminal), openTestTill(terminal)];
    terminal.db.write((tx) => {
      tx.update('TillSessionV2', uploaded, { openedHere: true, openUploaded: true });
      tx.update('TillSessionV2', waiting, { status: 'closed', closeUploaded: false });
    });
    // Offline, or the logout's own push could deliver the close, and the till would no longer need
    // keeping.
    await setNetwork(world, terminal, 'down');

    await logoutOutlet(terminal);

    await setNetwork(world, terminal, 'up');
    await login(terminal, company);
    expect(terminal.db.query('TillSessionV2').keys()).toEqual([waiting]);
  });
});
