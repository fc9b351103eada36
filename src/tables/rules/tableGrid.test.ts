/*
 * Checks which cards the table grid shows, in what order, and which bills lie on each. Helpers
 * build tables and bills from short names and times, and "grid" flattens the resulting cells to
 * one line of text. An expected "3@10:00" is thus a card named 3 with the bill of ten o'clock, and
 * "new" is the card for a new bill.
 */
import { sampleBill } from '@tests/support/sampleRecords';
import { expect, test } from 'vitest';
import type { TransactionV2 } from '@/core/database';
import { gridCells, tableColumns } from './tableGrid';
import { sortTableChoices } from './tableOrder';

/**
 * The name serves as the id too, so a bill made for "5" is held by the table named "5".
 */
const tablesNamed = (names: string) =>
  names.split(',').map((titleName) => ({ tableId: titleName, titleName, quarnTableId: null }));

/**
 * The time is both the bill's id and its start, so the expected texts show directly which bill
 * came first.
 */
function bill(tableName: string, time: string, values: Partial<TransactionV2> = {}) {
  const place = { tableId: tableName, tableName, posId: 'POS1', isAutoTable: false };
  return sampleBill({ ...place, id: time, startDatetime: new Date(`2026-03-01T${time}`), ...values }) as TransactionV2;
}

/**
 * Each order gets its time as table id, so two orders with one number can share a card only
 * through that number.
 */
const order = (name: string, time: string, posId = 'POS1') =>
  bill(name, time, { tableId: time, isAutoTable: true, posId });

/** A held cell reads as its name and the times of its bills. */
function grid(names: string, openBills: TransactionV2[], sortMethod = 1, isAutoTable = false) {
  return gridCells({ tables: tablesNamed(names), openBills, sortMethod, isAutoTable })
    .map((cell) => {
      if (cell.kind === 'newBill') return 'new';
      const name = cell.kind === 'table' ? cell.table.titleName : cell.bills[0]?.tableName;
      return [name, ...cell.bills.map(({ id }) => id)].join('@');
    })
    .join();
}

// One column fewer than the widths of 180 that fit, but at least two: 719 gives 3 - 1 = 2, and 720
// gives 4 - 1 = 3.
test('the columns follow the window', () => {
  expect([540, 719, 720, 1366, 1920].map(tableColumns)).toEqual([2, 2, 3, 6, 9]);
});

const HELD = [bill('3', '10:00'), bill('1', '11:00')];

// By name, "a2" falls between "A1" and "A10" because case is ignored and the digits count as a
// number. "Table 10" comes before "Table 2" because a name with a space is compared as plain text.
// With method 3, "9a" counts as 9 and so precedes "10".
test.each([
  [1, '10,2,B1,a2,A1,Bar,A10', [], '2,10,A1,a2,A10,B1,Bar'],
  [2, '10,2,B1,a2,A1,Bar', [], 'Bar,B1,a2,A1,10,2'],
  [1, 'Table 2,Table 10,Z9,', [], 'Z9,,Table 10,Table 2'],
  [3, '1,2,3', HELD, '3@10:00,1@11:00,2'],
  [4, '1,2,3', HELD, '2,3@10:00,1@11:00'],
  [3, 'Bar,B10,10,B2,9a,3', HELD.slice(0, 1), '3@10:00,9a,10,B2,B10,Bar'],
  [0, '2,10,1', [], '2,10,1'],
])('method %d puts the tables %s in order', (method, names, bills, expected) => {
  expect(grid(names, bills, method)).toBe(expected);
});

// Methods 3 and 4 go by start time, newest first and oldest first; tables under the same methods
// keep their oldest held first in both.
test.each([
  [1, 'A2@11:00,A10@12:00,B1@10:00,new'],
  [2, 'B1@10:00,A10@12:00,A2@11:00,new'],
  [3, 'A10@12:00,A2@11:00,B1@10:00,new'],
  [4, 'B1@10:00,A2@11:00,A10@12:00,new'],
])('method %d puts auto-numbered bills in order, before "New Bill"', (method, expected) => {
  const bills = [order('B1', '10:00'), order('A2', '11:00', 'POS2'), order('A10', '12:00')];
  expect(grid('1,2', bills, method, true)).toBe(expected);
});

// The layout has just tables 3 and 5, so bills for other tables must turn up as extra cards at the
// end. Orders with one number share a card in both modes, while bills of two missing tables stay
// apart by table id.
test.each([
  ['two on one table share its card', [bill('5', '18:00'), bill('5', '18:05')], false, '3,5@18:00@18:05'],
  ['orders come after the tables', [order('3', '10:00'), order('4', '11:00', 'POS2')], false, '3,5,3@10:00,4@11:00'],
  ['two tables that are gone', [bill('9', '10:00'), bill('8', '11:00')], false, '3,5,9@10:00,8@11:00'],
  ["a guest's, of no POS", [bill('9', '10:00', { posId: null })], false, '3,5,9@10:00'],
  ['tables come after the orders', [bill('5', '10:00'), order('1', '11:00')], true, '1@11:00,new,5@10:00'],
  ['one number given out twice', [order('1', '10:00'), order('1', '11:00', 'POS2')], true, '1@10:00@11:00,new'],
  ['and seen among tables', [order('1', '10:00'), order('1', '11:00', 'POS2')], false, '3,5,1@10:00@11:00'],
])('every open bill of the outlet is on one card: %s', (_, bills, isAutoTable, expected) => {
  expect(grid('5,3', bills, 1, isAutoTable)).toBe(expected);
});

// Here "Table 2" precedes "Table 10", the reverse of the grid's order by name.
test('a move offers the tables by the numbers within their names', () => {
  const choices = sortTableChoices(tablesNamed('Table 10,b1,Table 2,A1,10,9'));
  expect(choices.map(({ titleName }) => titleName).join()).toBe('9,10,A1,b1,Table 2,Table 10');
});
