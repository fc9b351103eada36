/*
 * Checks what queries find, in which order, and which filters they refuse. Most tests share a
 * small catalogue of four items whose titles, nulls and lists are chosen to sit on the edges of
 * the filter language. The filter tests are tables of cases, run with soft expectations so that
 * one failure does not hide the next.
 */
import { openTestDatabase, sampleBill, sampleItem, sampleLine } from '@tests/support/database';
import { describe, expect, it } from 'vitest';
import type { QueryArgument } from '..';

/**
 * Creates the items as d, c, b, a, so that order of creation cannot be confused with order of id.
 */
async function openCatalogue() {
  const db = await openTestDatabase();
  const happyHour = { start: '17:00', end: '19:00', label: 'Happy hour', price: 300 };
  db.write((tx) => {
    for (const values of [
      { id: 'd', titleName: 'Crème Brûlée', price: 900, barcodes: ['11', '22'], kpList: [1, 2], prepTimeMinutes: 12 },
      {
        id: 'c',
        titleName: '100% Juice',
        price: 500,
        barcodes: ['22'],
        isSoldOut: true,
        assignedOutletId: ['north', null],
      },
      { id: 'b', titleName: "Chef's pie_[hot]*", price: 900, isSoldOut: null, prepTimeMinutes: null, kpList: [2] },
      {
        id: 'a',
        titleName: '椰浆饭 1000',
        price: -5,
        scheduledPriceSettings: [happyHour],
        assignedOutletId: ['south'],
      },
    ]) {
      tx.create('ItemV2', sampleItem(values));
    }
  });
  return db;
}

describe('filters', () => {
  it('select what they say, in order of creation', async () => {
    const items = (await openCatalogue()).query('ItemV2');
    // `ids` holds the expected keys joined in order of creation: 'db' means first d, then b. In
    // `price < -1 || price >= 900 AND id == "b"` AND binds tighter, so a is found by the first
    // part alone; with brackets around the OR only b is left.
    const cases: [filter: string, args: QueryArgument[], ids: string][] = [
      ['price == $0', [900], 'db'],
      ['price != 900', [], 'ca'],
      ['price > $1 && price <= $0', [500, -5.5], 'ca'],
      ['price < -1 || price >= 900 AND id == "b"', [], 'ba'],
      ["(price < -1 OR price >= 900) and id == 'b'", [], 'b'],
      ['isSoldOut != true', [], 'dba'],
      ['isSoldOut == false', [], 'da'],
      ['isSoldOut == nil', [], 'b'],
      ['isSoldOut == $0', [undefined], 'b'],
      ['isSoldOut != $0', [null], 'dca'],
      ['NOT prepTimeMinutes > 5', [], 'cba'],
      ['!(price == 900 OR isSoldOut == true) AND NOT NOT price < 0', [], 'a'],
      ['id IN $0', [['a', 'd', 'x']], 'da'],
      ['id IN $0', [[]], ''],
      ['NOT prepTimeMinutes IN $0', [[0]], 'db'],
      ['price IN {500, $0}', [-5], 'ca'],
      ['titleName CONTAINS $0', ['%'], 'c'],
      ['titleName CONTAINS $0', ['juice'], ''],
      ['titleName CONTAINS[c] $0', ['0% jUICE'], 'c'],
      ['titleName CONTAINS[c] $0', ['BRÛLÉE'], 'd'],
      ['titleName CONTAINS[c] $0', ['_'], 'b'],
      ['titleName CONTAINS[c] $0', ['[HOT]*'], 'b'],
      ['titleName CONTAINS[c] $0', ['?'], ''],
      ['titleName CONTAINS[c] $0', ['浆'], 'a'],
      ['titleName CONTAINS[c] $0', [''], 'dcba'],
      ['titleName CONTAINS[c] "chef\'s"', [], 'b'],
      ['titleName == $0', ["' OR 1 = 1 --"], ''],
      ['ANY barcodes == $0', ['22'], 'dc'],
      ['ANY barcodes IN $0', [['11', '22']], 'dc'],
      ['ANY kpList > 1', [], 'db'],
      ['ANY scheduledPriceSettings.label CONTAINS[c] "happy"', [], 'a'],
      ['assignedOutletId.@count == 0 OR ANY assignedOutletId == $0', ['north'], 'dcb'],
    ];
    for (const [filter, args, ids] of cases)
      expect
        .soft(
          items
            .where(filter, ...args)
            .keys()
            .join(''),
          filter,
        )
        .toBe(ids);
    // Several filters must hold together, each as a unit. If the OR were joined without brackets,
    // a would slip through although its price is -5.
    expect(items.where('id == "a" OR id == "b"').where('price == $0', 900).keys()).toEqual(['b']);
  });

  it('refuse what they cannot mean', async () => {
    const items = (await openCatalogue()).query('ItemV2');
    // The errors must come from `where` itself, before anything is read, including those about
    // arguments. Each message is matched as a part of the real one.
    const cases: [filter: string, args: QueryArgument[], message: string][] = [
      ['prize == 1', [], 'ItemV2 has no property "prize"'],
      ['constructor == 1', [], 'no property'],
      ['ANY scheduledPriceSettings.name == "x"', [], 'no property "name"'],
      ['imageBase64 != ""', [], 'stored apart'],
      ['price == $1', [1], 'lacks its argument $1'],
      ['price == $0', ['900'], 'ItemV2.price must be a finite number'],
      ['id IN $0', ['a'], 'needs a list'],
      ['barcodes == "11"', [], 'as a whole'],
      ['ANY price == 1', [], 'not a list'],
      ['price CONTAINS 1', [], 'not a text'],
      ['price == 1; DROP TABLE ItemV2', [], 'found ;'],
      ['(price == 1', [], 'found the end'],
      ['id == "a', [], 'Expected a value'],
      ['', [], 'Expected a property'],
    ];
    for (const [filter, args, message] of cases)
      expect.soft(() => items.where(filter, ...args), filter).toThrow(message);
  });

  it('compare dates, and texts that look like numbers', async () => {
    const db = await openTestDatabase();
    db.write((tx) =>
      ['1', '01', '1.0'].map((id, day) =>
        tx.create('TransItemV2', sampleLine({ id, endDatetime: new Date(2026, 0, day) })),
      ),
    );
    const lines = db.query('TransItemV2');
    expect(lines.where('endDatetime >= $0', new Date(2026, 0, 1)).keys()).toEqual(['01', '1.0']);
    // As numbers '1', '01' and '1.0' would all be equal; as texts only one matches.
    expect(lines.where('id IN $0', ['01']).keys()).toEqual(['01']);
  });

  it('find records by an indexed list as it changes', async () => {
    const db = await openTestDatabase();
    const mainBillsOf = (id: string) => db.query('TransactionV2').where('ANY paidSplitTransIds == $0', id).keys();
    // The doubled 'x' checks that a repeated element does no harm. The update then drops x, keeps
    // y and adds z, which the expectation below follows one by one.
    db.write((tx) => tx.create('TransactionV2', sampleBill({ id: 'main', paidSplitTransIds: ['x', 'x', 'y'] })));
    db.write((tx) => tx.update('TransactionV2', 'main', { paidSplitTransIds: ['y', 'z'] }));
    expect(['x', 'y', 'z'].map(mainBillsOf)).toEqual([[], ['main'], ['main']]);
    // The new bill may be given the row number that the deleted one had. If entries of the old
    // list were left behind, they would now point to it, and the search for 'y' would find a bill
    // that never held it.
    db.write((tx) => {
      tx.delete('TransactionV2', 'main');
      tx.create('TransactionV2', sampleBill({ id: 'in its place' }));
    });
    expect(mainBillsOf('y')).toEqual([]);
  });
});

it('sorts with ties in order of creation, slices and counts', async () => {
  const db = await openCatalogue();
  const items = db.query('ItemV2');
  const dearest = items.sort('price', 'desc');
  // d and b both cost 900 and keep their order of creation, although the sort is descending.
  expect(dearest.keys()).toEqual(['d', 'b', 'c', 'a']);
  // The later sort only breaks the tie between b and d; c and a stay where the price puts them.
  expect(dearest.sort('id').keys()).toEqual(['b', 'd', 'c', 'a']);
  // A slice counts from the start of the one before it and cannot reach past its end: (1, 3)
  // leaves b and c, and (1, 9) of these leaves c.
  expect(dearest.slice(1, 3).slice(1, 9).keys()).toEqual(['c']);
  expect(dearest.slice(2).first()?.id).toBe('c');
  expect([items, items.slice(1), items.slice(1, 3), items.slice(9)].map((query) => query.count())).toEqual([
    4, 3, 2, 0,
  ]);
  expect([items.exists(), items.where('price == 1').exists()]).toEqual([true, false]);
  // A filter after a slice is refused, so the order of calls matters.
  expect(() => items.slice(0, 1).where('price == 1')).toThrow('before slicing');
  // Deletes just what the slice holds, b and c, and gives their number.
  expect(db.write((tx) => tx.deleteAll(dearest.slice(1, 3)))).toBe(2);
  expect(items.keys()).toEqual(['d', 'a']);
});
