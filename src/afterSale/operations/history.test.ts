/*
 * Tests the history on a real query path: bills are written to a test database, then read back
 * through openHistory. The cases cover the filters, the borders between pages and live changes,
 * and the reading ahead that spares a search its trips to storage. The day headings are tested
 * here too, as they are built from the same rows.
 */
import { openColdDatabase } from '@tests/support/database';
import { sampleBill } from '@tests/support/sampleRecords';
import { createTestTerminal } from '@tests/support/terminal';
import { expect, onTestFinished, test, vi } from 'vitest';
import type { TransactionV2 } from '@/core/database';
import { i18n } from '@/resources/texts';
import { dayLabelOf, daySectionsOf } from '../rules/days';
import { type HistoryFilter, openHistory, readAheadOfSearch } from './history';

const ALL: HistoryFilter = { kind: 'transactions', outletId: 'outlet-1', isByStart: false, search: '' };
/**
 * Months count from 0, so 11 is December. Minutes may be negative and then run back into earlier
 * hours and days.
 */
const at = (day: number, hours: number, minutes = 0, seconds = 0, ms = 0) =>
  new Date(2026, 11, day, hours, minutes, seconds, ms);

async function withBills(bills: Partial<TransactionV2>[]) {
  const { db } = await createTestTerminal();
  db.write((tx) => {
    for (const bill of bills) tx.create('TransactionV2', sampleBill({ status: 'Paid', ...bill }));
  });
  return db;
}

test('the list holds the finished bills of the outlet, by search, day and either time', async () => {
  const db = await withBills([
    { id: 'first', receiptNo: '#A1-0000050', startDatetime: at(20, 23, 58), endDatetime: at(21, 0) },
    { id: 'last', receiptNo: '#A2-0000051', startDatetime: at(21, 9), endDatetime: at(21, 23, 59, 59, 999) },
    { id: 'next', receiptNo: '#A2-0000052', startDatetime: at(21, 8), endDatetime: at(22, 0), status: 'Voided' },
    { id: 'open', status: 'Unpaid' },
    { id: 'elsewhere', outletId: 'outlet-2' },
  ]);
  // A day takes in its first instant and leaves out the next day's: by their end, `first` at 00:00
  // on the 21st belongs to it and `next` at 00:00 on the 22nd does not. By their start, `next`
  // does and `first` does not. A search ignores case and outer spaces, and takes `%` literally.
  const cases: [Partial<HistoryFilter>, string[]][] = [
    [{ search: '  ' }, ['next', 'last', 'first']],
    [{ search: 'a1-00' }, ['first']],
    [{ search: '%' }, []],
    [{ day: at(21, 15) }, ['last', 'first']],
    [{ day: at(21, 15), isByStart: true }, ['last', 'next']],
    [{ outletId: '' }, []],
    [{ kind: 'memberTransactions' }, []],
  ];
  for (const [filter, ids] of cases) {
    const rows = openHistory(db, { ...ALL, ...filter }).current();
    expect(
      rows.map(({ id }) => id),
      JSON.stringify(filter),
    ).toEqual(ids);
  }
});

test('pages lose and double no bill of one instant, and stay live', async () => {
  // Seven to an instant, so that every border of a page falls among them.
  const times = Array.from({ length: 700 }, (_, place) => at(20, 23, -30 * Math.floor(place / 7)));
  const db = await withBills(times.map((endDatetime, place) => ({ id: `bill-${place}`, endDatetime })));
  const history = openHistory(db, ALL);
  const listener = vi.fn();
  history.subscribe(listener);
  expect(history.current().length).toBeLessThan(100);
  for (let page = 0; page < 8; page++) history.readMore();

  const ids = () => history.current().map(({ id }) => id);
  expect(ids()).toEqual(times.map((_, place) => `bill-${place}`));
  // The bills go back from 23:00 on the 20th in half hours: 47 instants on that day, 48 on the
  // 19th and 5 on the 18th, with seven bills each.
  expect(daySectionsOf(history.current(), history.timeOf).map(({ count }) => count)).toEqual([329, 336, 35]);

  listener.mockClear();
  // Moves a bill from the middle of the list, on the 19th, to its newest end. It must leave its
  // old page as well as enter the first, so the count stays 700 and its last place is 0.
  db.write((tx) => tx.update('TransactionV2', 'bill-400', { status: 'Refunded', endDatetime: at(21, 10) }));
  await vi.waitUntil(() => listener.mock.calls.length > 0);
  expect(ids()).toHaveLength(700);
  expect(ids().lastIndexOf('bill-400')).toBe(0);
});

test.each([
  [at(21, 0), 'Today, 21 December'],
  [at(20, 23, 59), 'Yesterday, 20 December'],
  [at(15, 0), 'Last Tuesday, 15 December'],
  [at(14, 23, 59), 'Monday, 14 December 2026'],
  [at(22, 0), 'Tomorrow, 22 December'],
])('on the 21st, %s is headed "%s"', (day, label) => {
  // Now is Monday the 21st at 18:00. Six days back is still "Last Tuesday"; seven days back would
  // be a Monday again, so it gets its full date.
  expect(dayLabelOf(day, at(21, 18), i18n.t)).toBe(label);
});

test('a day is headed in Chinese with its ordinal', async () => {
  // The language is shared by all tests of this file, so it is put back even if this one fails.
  onTestFinished(async () => void (await i18n.changeLanguage('en')));
  await i18n.changeLanguage('cn');
  expect(dayLabelOf(at(21, 9), at(21, 18), i18n.t)).toBe('今天, 12月21日');
});

test.each([false, true])('a search through all sales finds its pages read ahead (by start: %s)', async (isByStart) => {
  const { db, read } = await openColdDatabase((tx) => {
    // More than the 3000 sales of one step, so the reading ahead has to go on from where its first
    // step ended.
    for (let minute = 0; minute < 4000; minute++) {
      const time = at(1, 0, minute);
      tx.create('TransactionV2', sampleBill({ status: 'Paid', startDatetime: time, endDatetime: time }));
    }
  });
  // The generator does its work only as it is stepped through; this runs it to its end.
  Array.from(readAheadOfSearch(db, ALL.outletId, isByStart));
  // The index has some 25 pages, the bills themselves 150.
  expect(read.mock.calls.flatMap(([, offsets]) => offsets).length).toBeLessThan(60);

  read.mockClear();
  // A search without a match has to walk the whole index, so a page not read ahead would show up
  // as a read.
  expect(openHistory(db, { ...ALL, isByStart, search: 'z9' }).current()).toEqual([]);
  expect(read).not.toHaveBeenCalled();
});
