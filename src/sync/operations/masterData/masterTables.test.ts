import { DEMO_STAFF, demoId, SHARED_SCHEMA, type Standins } from '@standins/index';
import { order, pay } from '@tests/support/cafe';
import { openSignedInTerminal, startTestStandins, type TestTerminal } from '@tests/support/terminal';
import { beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { hashPin, pinSaltOf, type TypeName } from '@/core/database';
import { onNotice } from '@/core/notices';
import { SET_OUTLET } from '@/core/store';
import { NOTICE_PULLS } from '@/root/noticePulls';
import { startMoneyDefaults } from '@/session/operations/companyCurrency';
import { endGeneration, StaleRunError } from '../foundations/generation';
import { leftOutRows } from '../foundations/leftOutRows';
import { handleSyncDataSupabase } from '../runs/fullPull';
import { pushUnsyncedDataSupabase } from '../runs/fullPush';
import * as tables from './masterTables';
import { updateItemsStockQty, updateOutletMembershipSettings, updatePosTableLayout } from './settingWrites';

/**
 * Pairs each back-end table with the local type that holds its records, so that one loop can
 * compare them all.
 */
const TYPES = {
  companies: 'Company',
  outlets: 'OutletV2',
  sub_functions: 'SubFunctionV2',
  pos_details: 'PosDetailsV2',
  operators: 'OperatorV2',
  categories: 'CategoryV2',
  tables: 'TableV2',
  table_sections: 'TableSectionV2',
  refund_types: 'RefundTypesV2',
  kp_assigns: 'KpAssignV2',
  modifiers: 'ModifierV2',
  rel_items_modifiers: 'RelItemModifierV2',
  payment_options: 'PaymentMethodV2',
  sales_categories: 'SalesCategoryV2',
  tax: 'TaxV2',
  promotional_codes: 'PromoCodeV2',
  items: 'ItemV2',
  rel_item_stock: 'ItemStockV2',
} as const;
const TABLES = Object.keys(TYPES) as (keyof typeof TYPES)[];

let world: Standins;
let terminal: TestTerminal;

beforeEach(async () => {
  world = await startTestStandins();
  terminal = await openSignedInTerminal(world);
});

const all = <N extends TypeName>(type: N) => terminal.db.query(type).all();

it('copies every table of the demo restaurant, and writes nothing the second time', async () => {
  expect(await handleSyncDataSupabase(terminal)).toBe(true);
  // The table's name is part of the compared value, so a failure tells which table differs.
  for (const table of TABLES)
    expect([table, all(TYPES[table]).length]).toEqual([table, world.rows(world.demo, table).length]);
  expect(all('PaymentMethodV2').map(({ titleName, quarnFuncId }) => [titleName, quarnFuncId])).toEqual([
    ['Cash', 1],
    ['Credit Card', 2],
    ['Debit Card', 2],
    ['E-Wallet', 2],
    ['RM10 Gift Voucher', 4],
    ['Revenue Monster', 3],
    ['Fiuu DuitNow QR', 3],
    ['YeahPay Card Payment', 3],
    ['Singapore Debit', 2],
  ]);

  const before = TABLES.flatMap((table): object[] => all(TYPES[table]));
  await handleSyncDataSupabase(terminal);
  const after = TABLES.flatMap((table): object[] => all(TYPES[table]));
  // Compares by identity and position: a record written again with the same values would count as
  // a change.
  expect(after.filter((record, index) => record !== before[index])).toEqual([]);
});

it('reads past the row limit, and deletes only after a complete read', async () => {
  // With the five reasons of the demo this makes 1205 rows, more than one answer holds.
  const reasons = Array.from({ length: 1200 }, (_, index) => ({ refund_desc: `Reason ${index}` }));
  world.seed(world.demo, 'refund_types', reasons);
  await tables.syncRefundTypesSupa(terminal);
  expect(all('RefundTypesV2')).toHaveLength(1205);
  // No third one to learn that there are no more.
  expect(world.requests('/rest/v1/refund_types')).toHaveLength(2);

  world.remove(world.demo, 'refund_types', { refund_desc: 'Other' });
  // The first page arrives and the second is refused. 'Other' is missing from what was read, but
  // so is everything on the lost page, so nothing may be deleted yet.
  world.addFault({ path: '/rest/v1/refund_types', kind: 'status', status: 403, after: 1, times: 1 });
  await expect(tables.syncRefundTypesSupa(terminal)).rejects.toThrow(/^refund_types: /);
  expect(all('RefundTypesV2')).toHaveLength(1205);
  await tables.syncRefundTypesSupa(terminal);
  // The fault struck once, so this read is complete and the removed reason goes.
  expect(all('RefundTypesV2')).toHaveLength(1204);
});

it.each([
  ['tax', 'tax'],
  ['promotional_codes', 'promo_code'],
  ['payment_options', 'payment_options'],
  ['modifiers', 'modifiers'],
] as const)('the last of %s goes with its row, but not for an account that may not read', async (table, noticeName) => {
  const pull = () => NOTICE_PULLS.get(noticeName)!(terminal, { outletIds: [] });
  await pull();
  const rows = world.rows(world.demo, table);
  // Kept so that the outlets can be put back later in the test.
  const outlets = world.rows(world.demo, 'outlets');
  world.remove(world.demo, table);
  // An account without the right to read gets empty answers, not errors. With the outlets empty as
  // well, the empty table proves nothing and the records stay.
  world.remove(world.demo, 'outlets');
  await pull();
  expect(all(TYPES[table])).toHaveLength(rows.length);

  world.seed(world.demo, 'outlets', outlets);
  // Now the outlets can be read, so the empty table is believed.
  await pull();
  expect(all(TYPES[table])).toEqual([]);
});

it.each([
  ['operators', 'operators', null],
  ['items', 'items', null],
  ['rel_item_stock', 'item_stock', null],
  ['companies', 'companies', null],
  ['outlets', 'outlets', 'No outlet data received.'],
  ['pos_details', 'pos_details', 'No response data.'],
] as const)('a read of %s without any row deletes nothing', async (table, noticeName, failure) => {
  const pull = () => NOTICE_PULLS.get(noticeName)!(terminal, { outletIds: [] });
  await pull();
  const count = world.rows(world.demo, table).length;
  world.remove(world.demo, table);
  // Turns both outcomes into one value: null when the pull resolves, else the message it was
  // rejected with.
  expect(
    await pull().then(
      () => null,
      ({ message }) => message,
    ),
  ).toBe(failure);
  expect(all(TYPES[table])).toHaveLength(count);
});

it('skips a bad row, keeps its record, and logs none of its values', async () => {
  const logged = vi.spyOn(console, 'error').mockImplementation(() => {});
  await tables.syncPaymentMethodsSupa(terminal);
  // Points to a payment method that does not exist, and changes a price along with it. The price
  // shows later whether any part of the bad row was taken over.
  world.update(world.demo, 'payment_options', { name: 'E-Wallet' }, { paymentMethod_id: 'gone', coverPrice: 5 });
  world.update(world.demo, 'payment_options', { name: 'Cash' }, { name: 'Ringgit', secret_key: 'hush' });
  // Switching an option off deletes it here, unlike a row that cannot be read.
  world.update(world.demo, 'payment_options', { name: 'Debit Card' }, { isActive_pos: false });
  const where = { name: 'Credit Card' };
  // A number where a text belongs. The fault alters only the answer, since the stored row could
  // not hold such a value.
  world.addFault({ path: '/rest/v1/payment_options', kind: 'badRow', where, values: { secret_key: 987654 } });

  await tables.syncPaymentMethodsSupa(terminal);
  const methods = all('PaymentMethodV2');
  // Of nine options one is renamed, one is gone, and the two with bad rows are still there under
  // their old names.
  expect(methods.map(({ titleName }) => titleName)).toEqual([
    'Ringgit',
    'Credit Card',
    'E-Wallet',
    'RM10 Gift Voucher',
    'Revenue Monster',
    'Fiuu DuitNow QR',
    'YeahPay Card Payment',
    'Singapore Debit',
  ]);
  // A bad row is skipped whole, so its new price of 5 is not stored either.
  expect(methods[2]?.coverPrice).toBe(0);
  expect(terminal.db.read('PaymentMethodV2', methods[0]!.quarnSubFuncId, 'secret_key')).toBe('hush');
  // The `s` flag lets the pattern run across line breaks between the two messages.
  expect(logged.mock.calls.join()).toMatch(/secret_key must be a text.*its payment method is missing/s);
  // A message may name the column but not quote it, as the value could be a payment key.
  expect(logged.mock.calls.join()).not.toContain('987654');
  logged.mockRestore();
});

it.each([
  { rate: 6.5, isInclusive: false, price: 1000, amount: 65 },
  // The net price is 312.5 exactly, and a float beside it would round the other way.
  { rate: 12.96, isInclusive: true, price: 353, amount: 40 },
])('charges a tax of $rate %, and another terminal gets the bill with that rate', async ({ rate, ...tax }) => {
  const company = world.addCompany();
  // At 6.5 % on top, 1000 gives 65. With 12.96 % included, 353 / 1.1296 is 312.5, which rounds up
  // to 313 and leaves a tax of 40. Rounded down to 312 it would leave 41.
  const { isInclusive, price, amount } = tax;
  world.seed(company, 'tax', [{ id_int: 1, name: 'VAT', tax_percentage: rate, isInclusive }]);
  // The empty filter matches each sales category, so whichever one the item is sold under carries
  // the tax.
  world.update(company, 'sales_categories', {}, { taxId_int: [1] });
  world.seed(company, 'items', [{ id: 'soup', title_name: 'Soup', price }]);
  const [seller, other] = [await openSignedInTerminal(world, company), await openSignedInTerminal(world, company)];
  await handleSyncDataSupabase(seller);

  order(seller, 1, { itemId: 'soup', qty: 1 });
  const { id } = pay(seller);
  await pushUnsyncedDataSupabase(seller);
  // The second terminal pulls only now, after the push, so both the bill and its rate reach it by
  // way of the back end.
  await handleSyncDataSupabase(other);

  expect(other.db.get('TransactionV2', id)?.taxDtls).toMatchObject([{ taxRate: rate, amount }]);
});

it.each([600, -6])(
  'keeps the last good rate of a tax in force when the office types %d, and names it',
  async (rate) => {
    await handleSyncDataSupabase(terminal);
    const goodRate = all('TaxV2')[0]!.taxRate;
    // The local record is keyed by `id_int`, while the update below goes by the row's own `id`.
    const [tax] = world.rows(world.demo, 'tax', { id_int: all('TaxV2')[0]!.taxCode });
    world.update(world.demo, 'tax', { id: tax!.id }, { tax_percentage: rate });
    await NOTICE_PULLS.get('tax')!(terminal, { outletIds: [] });
    // The refused rate does not replace the record, and the tax is not dropped, so bills go on
    // being charged at the last good rate.
    expect(terminal.db.get('TaxV2', tax!.id_int)?.taxRate).toBe(goodRate);
    expect(leftOutRows(terminal)).toEqual([`tax: ${tax!.name}: tax_percentage must be between 0 and 100`]);
  },
);

it('keeps a table that was switched off as it was, and deletes one that is gone', async () => {
  await tables.syncTablesSupa(terminal);
  // Seats change together with the switch, to show that nothing of the row is taken over: the
  // table keeps its 2 seats.
  world.update(world.demo, 'tables', { table_number: '1' }, { table_active: false, seats: 9 });
  world.remove(world.demo, 'tables', { table_number: '2' });
  // The row that is switched off still counts as present. Only a table without a row is deleted.
  await tables.syncTablesSupa(terminal);
  const table = (name: string) => terminal.db.get('TableV2', demoId('table', name));
  expect([table('1')?.seats, table('2')]).toEqual([2, undefined]);
});

it('removes the last link of modifiers that stay', async () => {
  await tables.syncModifiersSupa(terminal);
  world.remove(world.demo, 'rel_items_modifiers');
  await tables.syncModifiersSupa(terminal);
  // An empty list of links is believed here, because the modifiers themselves were read. Otherwise
  // an item would keep a modifier that was unlinked from it.
  expect([all('ModifierV2').length > 0, all('RelItemModifierV2').length]).toEqual([true, 0]);
});

it('stores PINs only as hashes under one salt', async () => {
  const where = { operatorName: DEMO_STAFF.cashier.name };
  // Here the PIN arrives as a number and a permission as null. They must end up like the text
  // '1111' and a plain false.
  world.addFault({ path: '/rest/v1/operators', kind: 'badRow', where, values: { pin: 1111, ableSplitBill: null } });
  await tables.syncOperatorsSupa(terminal);
  const [manager, cashier] = all('OperatorV2');
  // The salt is taken from the stored operators themselves.
  expect(manager?.pin).toBe(hashPin('1111', pinSaltOf(all('OperatorV2'))));
  // Two operators with the same PIN have equal hashes only if both were made with the same salt.
  expect(cashier).toMatchObject({ pin: manager?.pin, ableSplitBill: false });
});

it('keeps the last good currency when another word takes its place, and says so once', async () => {
  const notices: string[] = [];
  // The listener is in place before the money defaults start, so no notice can slip by. Both are
  // stopped when the test ends.
  for (const stop of [onNotice(({ title }) => notices.push(title)), startMoneyDefaults(terminal)]) onTestFinished(stop);
  const after = async (currency: string | null) => {
    world.update(world.demo, 'companies', { id: world.demo.companyId }, { currency });
    await tables.syncCompaniesSupa(terminal);
    return all('Company')[0]?.currency;
  };
  // The calls run in order, each on what the last one left. Null gives SGD at first, 'myr ' is
  // trimmed and put in capitals, and after that neither an unknown word nor an empty one displaces
  // MYR.
  expect([await after(null), await after('myr '), await after('RM'), await after('RM'), await after('')]).toEqual([
    'SGD',
    'MYR',
    'MYR',
    'MYR',
    'MYR',
  ]);
  const warning = '"RM" is not a currency, so amounts stay in MYR. Correct it in the back office.';
  // This is the third pull with 'RM', and still there is one notice. The list of rows left out, in
  // contrast, goes on naming the fault.
  expect([await after('RM'), leftOutRows(terminal), notices]).toEqual(['MYR', [warning], [warning]]);
  // A valid currency takes effect and clears the warning.
  expect([await after('idr'), leftOutRows(terminal)]).toEqual(['IDR', []]);
});

it("puts the selected outlet's settings into the store, else the first one's", async () => {
  const kiosk = demoId('outlet', 'Sentral Kiosk');
  const settings = { pointsEarnRate: 2.5, voucherPriorityOrder: 'campaign-order' } as const;
  const { error } = await updateOutletMembershipSettings(terminal.backend, world.demo.schema, kiosk, settings);
  expect(error).toBeNull();
  // Changed straight at the back end, so it can reach the store only through the pull.
  world.update(world.demo, 'outlets', { id: kiosk }, { cashbackExpiryDays: 30 });

  const pulledFor = async (selectedOutlet_id: string) => {
    terminal.store.dispatch(SET_OUTLET({ selectedOutlet_id, selectedOutlet_name: '' }));
    await tables.syncOutletsSupa(terminal);
    const { membership, voucherSummary } = terminal.store.getState();
    // The redeem rate was not among the settings written, so it shows that the others are left
    // alone.
    return [membership.pointsEarnRate, membership.pointsRedeemRate, voucherSummary.priorityOrder];
  };
  expect(await pulledFor(kiosk)).toEqual([2.5, 20, 'campaign-order']);
  // Held on to before the next pull replaces it with the first outlet's settings. The last check
  // compares against it.
  const { membership } = terminal.store.getState();
  expect(membership.cashbackExpiryDays).toBe(30);
  // No outlet has this id, so the first one's settings apply, with its earn rate of 1.
  expect(await pulledFor('unknown')).toEqual([1, 20, 'fixed-then-percentage']);

  // Offline, an outlet that is chosen again has only its record.
  tables.storeOutletSettings(terminal.store, terminal.db.get('OutletV2', kiosk)!);
  // The stored record alone must give the same settings as the pull did, including the expiry of
  // 30 days.
  expect(terminal.store.getState().membership).toEqual(membership);
});

it("changes a terminal's table layout, also on an expired token, and says when there is no such terminal", async () => {
  const { backend } = terminal;
  const id = demoId('terminal', 'POS3');
  // The write below meets an expired token and must still succeed, without an error for the
  // caller.
  world.expireTokens();
  expect((await updatePosTableLayout(backend, world.demo.schema, id, 'floor_plan')).error).toBeNull();
  await tables.syncPosDetailsSupa(terminal);
  expect(terminal.db.get('PosDetailsV2', id)).toMatchObject({ TblLayoutType: 'floor_plan', TblAutoOnly: false });
  // An update that matches no row is not an error to the back end by itself, so the result has to
  // say it.
  expect((await updatePosTableLayout(backend, world.demo.schema, 'other', 'floor_plan')).error).toBeTruthy();
});

it("sets the items' own counts, each with a result of its own", async () => {
  const id = demoId('item', 'Nasi Lemak');
  // The unknown item comes first, to show that its failure does not stop the one after it.
  const counts = [demoId('item', 'None such'), id].map((id) => ({ id, stock_qty: 7 }));
  const results = await updateItemsStockQty(terminal.backend, world.demo.schema, counts);
  // Results stand in the order of the counts, so a caller can match them by position.
  expect(results.map(({ error }) => error)).toEqual(['items: no row was updated', null]);
  expect(world.rows(world.demo, 'items', { stock_qty: 7 })).toMatchObject([{ id }]);
});

it('reports a bare 404 to a change of a setting as its result', async () => {
  const { backend } = await openSignedInTerminal(world, world.demo, {
    // Only changes are answered with an empty 404. Sign-in and reads pass through, or the terminal
    // could not be opened.
    fetch: (send) => async (input, init) =>
      init?.method === 'PATCH' ? new Response(null, { status: 404 }) : send(input, init),
  });
  const { schema, outletId } = world.demo;
  // The failure comes back in `error` and is not thrown, even though the answer has no body to
  // take a message from.
  expect((await updatePosTableLayout(backend, schema, demoId('terminal', 'POS3'), 'floor_plan')).error).toBeTruthy();
  expect((await updateOutletMembershipSettings(backend, schema, outletId, { pointsEarnRate: 2 })).error).toBeTruthy();
});

it('stores a kitchen printer assignment without a number under 0', async () => {
  const [first, ...others] = world.rows(world.demo, 'kp_assigns');
  // @ts-expect-error: a real back end's column need not be filled.
  world.update(world.demo, 'kp_assigns', { slNo: first!.slNo }, { slNo: null });
  await tables.syncKpAssignSupa(terminal);
  // The missing number becomes 0, and the other assignments keep theirs.
  expect(all('KpAssignV2').map(({ slNo }) => slNo)).toEqual([0, ...others.map(({ slNo }) => slNo)]);
});

it.each(['tax', 'modifiers', 'items', 'item_stock'])(
  'a late answer for %s writes nothing after a sign-out',
  async (name) => {
    // Holds back the first answer of any table, as the pulls under test start with different ones.
    world.addFault({ path: '/rest/v1/', kind: 'hold', times: 1 });
    const pull = NOTICE_PULLS.get(name)!(terminal, { outletIds: [] });
    // The request must be on its way before the generation ends, or the pull would stop earlier
    // and no late answer would be tested.
    await expect.poll(() => world.requests('/rest/v1/').length).toBeGreaterThan(0);
    endGeneration(terminal);
    world.releaseAnswers();
    await expect(pull).rejects.toThrow(StaleRunError);
    // Checks all types, not just the one pulled, since a pull may write to more than one.
    expect(TABLES.flatMap((table): object[] => all(TYPES[table]))).toEqual([]);
  },
);

it('in the shared schema, a company without staff or menu gets in, and reads by owner all but the sections', async () => {
  const company = world.addCompany({ schema: SHARED_SCHEMA });
  const own = await openSignedInTerminal(world, company);
  // Empty staff and menu tables must not make the full pull fail, or a new company could never get
  // in.
  expect(await handleSyncDataSupabase(own)).toBe(true);

  // Collects the requests that do not name the owner column. In a schema shared by companies,
  // those reads are not narrowed by owner.
  const unfiltered = world.requests('/rest/v1/').filter(({ query }) => !query.includes('owned_user_id'));
  // Compares the exact set, so a table that loses its owner filter fails the test, and so does one
  // of these four that gains it.
  expect(new Set(unfiltered.map(({ path }) => path.split('/').at(-1)))).toEqual(
    new Set(['companies', 'sub_functions', 'payment_methods', 'table_sections']),
  );
});
