import { anonymousClient, signedInClient } from '@tests/support/standinClients';
import { startTestStandins } from '@tests/support/terminal';
import { describe, expect, it } from 'vitest';
import { demoId, SHARED_SCHEMA } from '../index';

async function signIn() {
  const standins = await startTestStandins();
  const client = await signedInClient(standins);
  return { standins, client, demo: standins.demo, db: client.schema(standins.demo.schema) };
}

/**
 * Derived from what `signIn` returns, so the helpers below follow the client's typing without
 * spelling it out.
 */
type Db = Awaited<ReturnType<typeof signIn>>['db'];
const billIds = (db: Db) => db.from('transactions').select('transaction_id');
type Query = ReturnType<typeof billIds>;
/**
 * Without `throwOnError` a refused query would not fail here with its own message. Rows a and c
 * give 'ac', and no rows give ''.
 */
const idsOf = async (query: Query) => (await query.throwOnError()).data.map((row) => row.transaction_id).join('');

describe('reading', () => {
  // One microsecond apart, which a JavaScript Date, counting milliseconds, cannot tell apart.
  const [first, second] = ['2026-03-01T10:00:00.000001+00:00', '2026-03-01T10:00:00.000002+00:00'];
  // The pax values 2, 10 and 3 would sort differently as text. The status of c holds a comma and
  // parentheses, which need quoting in a filter, and d has little but a time, so it stands for
  // nulls.
  const bills = [
    { transaction_id: 'a', pax: 2, status: 'Paid', isAutoTable: true, created_at: first },
    { transaction_id: 'b', pax: 10, status: 'Unpaid', isAutoTable: false, created_at: first },
    { transaction_id: 'c', pax: 3, status: 'Paid, (twice)', created_at: second },
    { transaction_id: 'd', created_at: '2026-03-02T00:00:00Z' },
  ];

  // Each case has a name, a narrowing and the ids expected in order. In the time zone case
  // 18:00:01+08:00 is 10:00:01 UTC, which lets in a, b and c but not d of the next day. Descending
  // by pax puts the null of d first, then 10, 3 and 2, hence 'dbca'.
  it.each<[string, (query: Query) => Query, string]>([
    ['eq', (query) => query.eq('status', 'Paid'), 'a'],
    ['neq, which leaves nulls out', (query) => query.neq('status', 'Paid'), 'bc'],
    ['gt, by number', (query) => query.gt('pax', 3), 'b'],
    ['gte and lt', (query) => query.gte('pax', 3).lt('pax', 10), 'c'],
    ['lte, in another time zone', (query) => query.lte('created_at', '2026-03-01T18:00:01+08:00'), 'abc'],
    ['gt, to the microsecond', (query) => query.gt('created_at', first), 'cd'],
    ['in, with quoted entries', (query) => query.in('status', ['Paid, (twice)', 'Unpaid']), 'bc'],
    ['in, with no entry', (query) => query.in('status', []), ''],
    ['is', (query) => query.is('isAutoTable', null), 'cd'],
    ['not', (query) => query.not('status', 'in', '(Paid,Unpaid)'), 'c'],
    ['match', (query) => query.match({ pax: 10, isAutoTable: false }), 'b'],
    ['or', (query) => query.or('status.eq."Paid, (twice)",pax.is.null'), 'cd'],
    ['or around and', (query) => query.or(`created_at.gt.${first},and(created_at.eq.${first},pax.gt.2)`), 'bcd'],
    ['descending, nulls first', (query) => query.order('pax', { ascending: false }), 'dbca'],
    ['ascending, nulls last', (query) => query.order('pax'), 'acbd'],
    ['limit', (query) => query.limit(2), 'ab'],
    ['range', (query) => query.range(1, 2), 'bc'],
  ])('%s', async (_, narrow, expected) => {
    const { standins, demo, db } = await signIn();
    standins.seed(demo, 'transactions', bills);
    // The order by key is added after the case's own order, so it only breaks ties there. In cases
    // without an order it makes the result repeatable, since rows are otherwise shuffled.
    expect(await idsOf(narrow(billIds(db)).order('transaction_id'))).toBe(expected);
  });

  it('gives 1000 rows at most, and equal sort values in varying order', async () => {
    const { standins, demo, db } = await signIn();
    // All 1200 rows have the same created_at, so sorting by it settles nothing between them.
    standins.seed(demo, 'transactions', Array(1200).fill({ created_at: first }));
    // The limit of 20,000 is cut to 1000, while the exact count still covers all 1200 rows.
    const { data, count } = await db.from('transactions').select('pax', { count: 'exact' }).limit(20_000);
    expect([data?.length, count]).toEqual([1000, 1200]);
    // Skipping 1000 of 1200 rows leaves 200, although the range asks for 1000.
    expect((await billIds(db).range(1000, 1999)).data).toHaveLength(200);
    const page = () => idsOf(billIds(db).order('created_at').limit(20));
    // Ties are shuffled anew for each request, so two pages of 20 out of 1200 agree only by a
    // negligible chance.
    expect(await page()).not.toBe(await page());
  });

  it('pages in the order asked for, and sees what was written between two pages', async () => {
    const { standins, demo, db } = await signIn();
    standins.seed(demo, 'transactions', bills);
    // Pages by the last id seen instead of by an offset. '0' sorts before 'a', so it asks for the
    // first page.
    const after = (id: string) => idsOf(billIds(db).gt('transaction_id', id).order('transaction_id').limit(2));
    expect([await after('0'), await after('b')]).toEqual(['ab', 'cd']);
    // Descending order is d, c, b, a, and the range counts from 0 with both ends included, so
    // positions 1 and 2 are c and b.
    expect(await idsOf(billIds(db).order('transaction_id', { ascending: false }).range(1, 2))).toBe('cb');
    // 'bb' sorts between 'b' and 'c', so the page after 'b' becomes 'bb' and 'c'. The same order
    // was asked for before the write, so a sorted list left over from then would miss the row.
    standins.seed(demo, 'transactions', [{ transaction_id: 'bb' }]);
    expect(await after('b')).toBe('bbc');
  });

  it('gives single and optional single rows', async () => {
    const { db } = await signIn();
    const item = (plu: string) => db.from('items').select('title_name').eq('plu_no', plu);
    expect((await item('301').single()).data).toEqual({ title_name: 'Nasi Lemak' });
    // No item has this number. `single` takes zero rows for an error, whereas `maybeSingle` gives
    // null data and no error.
    expect(await item('0').single()).toMatchObject({ status: 406, error: { code: 'PGRST116' } });
    expect(await item('0').maybeSingle()).toMatchObject({ data: null, error: null });
  });

  it('embeds related rows, and filters by them only when the link is inner', async () => {
    const { standins, client, demo, db } = await signIn();
    const order = { tableId: demoId('table', '5'), lines: [{ itemId: demoId('item', 'Nasi Lemak') }] };
    const { transactionId, itemIds } = standins.placeQrOrder(demo, order);
    // A bill without a table and a line without an item, so that links leading nowhere are covered
    // as well.
    standins.seed(demo, 'transactions', [{ transaction_id: 'far', outlet_id: 'elsewhere' }]);
    standins.seed(demo, 'transaction_items', [{ transaction_id: 'far' }]);
    // The mark after the exclamation point picks the link by its constraint name, built from the
    // table, the column and "fkey".
    const item = 'items(category_id, categories!items_category_id_fkey(category_no))';
    const items = { category_id: demoId('category', 'Rice'), categories: { category_no: 3 } };

    // The bill 'far' has no pax, and ascending order puts nulls last, so it comes second.
    const { data } = await db
      .from('transactions')
      .select(`*, transaction_items(*, ${item}), tables(id_int)`)
      .order('pax');
    expect(data).toMatchObject([
      { transaction_id: transactionId, tables: { id_int: 5 }, transaction_items: [{ id: itemIds[0], items }] },
      { transaction_id: 'far', tables: null, transaction_items: [{ items: null }] },
    ]);

    // The filter is on a column of the embedded bill and stays the same in both calls; only the
    // kind of link differs.
    const lines = (link: string) =>
      db.from('transaction_items').select(`*, ${link}(outlet_id)`).eq('transactions.outlet_id', demo.outletId);
    // With an inner link the line of 'far' drops out, because its bill fails the filter.
    expect((await lines('transactions!inner')).data).toMatchObject([{ transactions: { outlet_id: demo.outletId } }]);
    // Without inner the filter only hides the bill: both lines remain and the one of 'far' shows
    // null in its place.
    expect((await lines('transactions').order('quantity')).data).toMatchObject([{}, { transactions: null }]);

    // No filter is given, so `maybeSingle` relies on the signed-in user seeing no more than one
    // membership.
    const own = await client.from('user_companies').select('*, companies(*)').maybeSingle();
    expect(own.data).toMatchObject({ company_schema: demo.schema, companies: { id: demo.companyId, currency: 'MYR' } });
  });
});

describe('refusing', () => {
  const bills = (db: Db) => db.from('transactions');
  // Each case gives a request with the status and code it must come back with. Similar mistakes
  // differ by kind of request: a key sent twice is 23505 with 409 in an insert but 21000 with 400
  // in an upsert, and an unknown column is 42703 when read or filtered by but PGRST204 when
  // written.
  it.each<[string, (db: Db) => PromiseLike<unknown>, number, string]>([
    ['an unknown column in a selection', (db) => bills(db).select('nope'), 400, '42703'],
    ['an unknown column in a filter', (db) => billIds(db).eq('nope', 1), 400, '42703'],
    ['an unknown column in an order', (db) => billIds(db).order('nope'), 400, '42703'],
    ['an unknown column in a write', (db) => bills(db).insert({ nope: 1 }), 400, 'PGRST204'],
    [
      'an owner in a schema of its own',
      (db) => db.from('till_sessions').insert({ owned_user_id: 'x' }),
      400,
      'PGRST204',
    ],
    ['an unknown table', (db) => db.from('users').select(), 404, 'PGRST205'],
    ['an unknown link', (db) => db.from('items').select('categories!nope(id)'), 400, 'PGRST200'],
    ['an unknown procedure', (db) => db.rpc('nope'), 404, 'PGRST202'],
    ['a procedure with other arguments', (db) => db.rpc('voucher_usage', { ids: [] }), 404, 'PGRST202'],
    ['a fraction in one row of two', (db) => bills(db).insert([{ pax: 1 }, { pax: 1.5 }]), 400, '22P02'],
    ['a time that is none', (db) => bills(db).insert({ completed_at: '' }), 400, '22007'],
    ['a key twice in an insert', (db) => bills(db).insert(Array(2).fill({ transaction_id: 'a' })), 409, '23505'],
    ['a key twice in an upsert', (db) => bills(db).upsert(Array(2).fill({ transaction_id: 'a' })), 400, '21000'],
    ['a conflict target that is no key', (db) => bills(db).upsert({ pax: 1 }, { onConflict: 'pax' }), 400, '42P10'],
    ['a line before its bill', (db) => db.from('transaction_items').insert({ transaction_id: 'a' }), 409, '23503'],
    [
      'two rows as a single one',
      (db) =>
        bills(db)
          .insert([{ pax: 1 }, { pax: 2 }])
          .select()
          .single(),
      406,
      'PGRST116',
    ],
    ['a deletion without a filter', (db) => db.from('items').delete(), 400, '21000'],
  ])('%s', async (_, request, status, code) => {
    const { standins, demo, db } = await signIn();
    expect(await request(db)).toMatchObject({ status, error: { code } });
    // A refused write must leave nothing behind, not even its valid part: the row with pax 1 is
    // not kept when its neighbour has 1.5, nor are two rows whose answer could not be given as a
    // single one.
    expect(standins.rows(demo, 'transactions')).toEqual([]);
  });
});

describe('writing', () => {
  it('merges an upsert, with null for a listed column that a row lacks', async () => {
    const { standins, demo, db } = await signIn();
    standins.seed(demo, 'transactions', [{ transaction_id: 'a', pos_id: 'POS1', pax: 4 }]);
    // The two rows have different columns, and the request lists the columns of both. Row a
    // therefore counts as having pos_id null, which overwrites POS1, while pax is in neither row
    // and keeps its 4.
    const rows = [
      { transaction_id: 'a', status: 'Paid' },
      { transaction_id: 'b', pos_id: 'POS2' },
    ];
    expect(await db.from('transactions').upsert(rows, { onConflict: 'transaction_id' })).toMatchObject({
      data: null,
      error: null,
    });
    expect(standins.rows(demo, 'transactions')).toMatchObject([
      { transaction_id: 'a', status: 'Paid', pos_id: null, pax: 4 },
      { transaction_id: 'b', status: null, pos_id: 'POS2' },
    ]);
  });

  it('returns only the rows really inserted when duplicates are ignored', async () => {
    const { standins, demo, db } = await signIn();
    standins.seed(demo, 'transactions', [{ transaction_id: 'a', status: 'Paid' }]);
    // Row a is already stored and b is new. No conflict target is named, so the table's key is
    // used.
    const rows = ['a', 'b'].map((transaction_id) => ({ transaction_id, status: 'Unpaid' }));
    const { data } = await db.from('transactions').upsert(rows, { ignoreDuplicates: true }).select('transaction_id');
    expect(data).toEqual([{ transaction_id: 'b' }]);
    // The stored row keeps 'Paid', which shows that the duplicate was skipped and not merged.
    expect(standins.rows(demo, 'transactions').map(({ status }) => status)).toEqual(['Paid', 'Unpaid']);
  });

  it('upserts on a key of several columns', async () => {
    const { standins, client, demo } = await signIn();
    // The third entry repeats the device of the first, so it must merge into that row: 'Wok' takes
    // the place of 'Grill' and two rows remain.
    for (const [device_id, name] of [
      ['k1', 'Grill'],
      ['k2', 'Bar'],
      ['k1', 'Wok'],
    ]) {
      const row = { company_id: demo.companyId, device_id, name };
      await client.from('kds_station_settings').upsert(row, { onConflict: 'company_id,device_id' }).throwOnError();
    }
    expect(standins.rows(demo, 'kds_station_settings').map(({ name }) => name)).toEqual(['Wok', 'Bar']);
  });

  it('updates and deletes by filter, and succeeds when nothing matches', async () => {
    const { standins, demo, db } = await signIn();
    standins.seed(
      demo,
      'till_sessions',
      ['a', 'b'].map((id) => ({ id, status: 'open' })),
    );
    // The status is part of the filter, so a till can be closed this way only while it is open.
    const closeTill = () =>
      db.from('till_sessions').update({ status: 'closed' }).match({ id: 'a', status: 'open' }).select('id');
    // The row comes back although it no longer meets the filter, because rows are chosen before
    // the change.
    expect((await closeTill()).data).toEqual([{ id: 'a' }]);
    // The till is closed by now, so nothing matches; that is a success with an empty list, not an
    // error.
    expect(await closeTill()).toMatchObject({ status: 200, data: [], error: null });
    await db.from('till_sessions').delete().eq('status', 'closed');
    expect(standins.rows(demo, 'till_sessions')).toMatchObject([{ id: 'b', status: 'open' }]);
  });

  it('gives values back in the forms of the database, not as they were sent', async () => {
    const { db } = await signIn();
    // The keys of each object are sent longer first, the reverse of the order in which they are
    // expected back.
    const sent = {
      completed_at: '2026-03-01T10:00:00.120Z',
      payment_details: [{ payMethodName: 'Cash', payAmt: 500 }],
      tax_amount_details: [{ taxCode: 1, amount: 30 }],
      grab_details: { orderId: 'x', id: 1 },
    };
    const { data } = await db.from('transactions').insert(sent).select().single();
    // Three decimals become six and Z becomes +00:00, created_at is filled in though it was not
    // sent, and objects within the two lists come back as JSON text.
    expect(data).toMatchObject({
      completed_at: '2026-03-01T10:00:00.120000+00:00',
      created_at: expect.stringMatching(/\.\d{6}\+00:00$/),
      payment_details: ['{"payAmt":500,"payMethodName":"Cash"}'],
      tax_amount_details: ['{"amount":30,"taxCode":1}'],
    });
    // `toMatchObject` pays no heed to the order of keys, so it is compared separately.
    expect(Object.keys(data.grab_details)).toEqual(['id', 'orderId']);
  });
});

describe('rights', () => {
  it('show nothing to the anonymous key or to another company, and let neither write', async () => {
    const standins = await startTestStandins();
    const stranger = await signedInClient(standins, standins.addCompany());
    // Both clients go through the same requests. The anonymous one is told to sign in with 401,
    // the stranger is refused with 403.
    for (const [client, status] of [
      [anonymousClient(standins), 401],
      [stranger, 403],
    ] as const) {
      const db = client.schema(standins.demo.schema);
      // Reading is not refused: rows that the caller may not see are simply left out, so the
      // answer is an empty list with 200.
      expect(await db.from('items').select()).toMatchObject({ status: 200, data: [] });
      expect((await client.from('companies').select().eq('id', standins.demo.companyId)).data).toEqual([]);
      expect(await db.from('transactions').insert({ pax: 1 })).toMatchObject({ status, error: { code: '42501' } });
      expect((await db.rpc('voucher_usage', { p_voucher_ids: [], p_member_id: null })).status).toBe(status);
      // A membership row is what lets a user into a company's schema, so a client able to insert
      // one could let itself in.
      expect((await client.from('user_companies').insert({ company_schema: standins.demo.schema })).status).toBe(
        status,
      );
      expect((await client.schema('auth').from('users').select()).error?.code).toBe('PGRST106');
    }
  });

  it('keep the accounts of the shared schema apart', async () => {
    const standins = await startTestStandins();
    const mine = standins.addCompany({ schema: SHARED_SCHEMA, title: 'Mine' });
    const theirs = standins.addCompany({ schema: SHARED_SCHEMA, title: 'Theirs' });
    standins.seed(theirs, 'membership', [{ id: 'their member', name: 'Kim' }]);
    const db = (await signedInClient(standins, mine)).schema(SHARED_SCHEMA);

    // No filter is sent, so only the row rules keep the other account's outlet out.
    expect((await db.from('outlets').select()).data).toMatchObject([{ name: 'Mine', owned_user_id: mine.userId }]);
    // Tries another account as owner, no owner at all, and the key of a row that belongs to the
    // other account.
    for (const row of [{ owned_user_id: theirs.userId }, { owned_user_id: null }, { id: 'their member', name: 'X' }]) {
      expect((await db.from('membership').upsert(row)).error?.code).toBe('42501');
    }
    // The other account's member is invisible, so the update finds nothing to change and succeeds
    // with an empty list.
    expect((await db.from('membership').update({ name: 'X' }).eq('name', 'Kim').select()).data).toEqual([]);
    // No owner is sent here, unlike the explicit null above, and the row ends up owned by the
    // caller.
    await db.from('membership').upsert({ id: 'my member' });
    expect(standins.rows(mine, 'membership')).toMatchObject([{ id: 'my member', owned_user_id: mine.userId }]);
    expect(standins.rows(theirs, 'membership')).toMatchObject([{ name: 'Kim' }]);
    // Keys are unique across the whole shared table, not per account, so an id taken by one
    // account is taken for the other too.
    expect(() => standins.seed(mine, 'membership', [{ id: 'their member' }])).toThrow('duplicate key');
  });
});
