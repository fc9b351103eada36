/*
 * Checks which links a bill gets, and that a slash at the end of the address is not doubled.
 */
import { expect, test } from 'vitest';
import { orderingLinks } from './orderingLinks';

const BILL = { id: 'b1', status: 'Unpaid', outletId: 'o1', tableId: 't1', isAutoTable: false } as const;
const byTable = 'https://order.example/ordering/shop/o1/t1/menu';
const byBill = 'https://order.example/ordering_dynamic/shop/b1/menu';

test.each([
  ['a table', 'https://order.example/', {}, { byTable, byBill }],
  ['an auto-numbered bill', 'https://order.example', { isAutoTable: true }, { byBill }],
  ['a bill without a table', 'https://order.example', { tableId: '' }, { byBill }],
  ['a terminal without the address', '', {}, {}],
])('the links of %s', (_, address, bill, links) => {
  // `toEqual` ignores undefined properties, so `{ byBill }` also matches a result whose `byTable`
  // is undefined.
  expect(orderingLinks(address, 'shop', { ...BILL, ...bill })).toEqual(links);
});
