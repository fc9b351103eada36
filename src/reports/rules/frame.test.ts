/*
 * Checks the helpers that frame a report: periods and their labels, the calendar, the formats of
 * figures, the sorting of staff names, and the search for the earliest bill. Pure functions share
 * one table of actual and expected values, measured from a fixed day. The label in another
 * language and the database search have tests of their own, because they need the language
 * switched or records written.
 */
import { openTestDatabase } from '@tests/support/database';
import { sampleBill } from '@tests/support/sampleRecords';
import dayjs from 'dayjs';
import { expect, it, onTestFinished } from 'vitest';
import { i18n } from '@/resources/texts';
import { earliestBillStart } from '../operations/earliestBill';
import { calendarBounds, monthGrid, pickDay } from './calendar';
import * as figures from './figures';
import { type DateRange, formatReportDateRange, presetDateRange, wholeDays } from './periods';

/**
 * The last day of a long month: a month back has to end on 28 February. The time in the afternoon
 * shows that ranges are widened to whole days.
 */
const TODAY = dayjs('2026-03-31T15:20');
const span = ({ start, end }: Partial<DateRange>) => [start, end].map((time) => time?.format('YY-MM-DD HH:mm:ss.SSS'));
/**
 * Without `last` the second entry is undefined, which is what `span` gives for a range that has
 * only a start.
 */
const days = (first: string, last?: string) => [`${first} 00:00:00.000`, last && `${last} 23:59:59.999`];
/**
 * Replays taps on the calendar, each passed to `pickDay` with the range so far. For 5, 3, 9 the
 * 5th opens a range, the 3rd lies before it and opens a new one, and the 9th closes that one.
 */
const picked = (...numbers: number[]) => span(numbers.map((day) => TODAY.date(day)).reduce(pickDay, {}));
const label = (period: string) => formatReportDateRange(presetDateRange(period, TODAY), undefined, TODAY);

// The actual values are computed while the table is built, before any test runs, so the language
// switch further down cannot affect them. Among the roundings, 1001 over 2 bills is 500.5 and
// becomes 501, and a total of 0 gives a share of 0 instead of a division by zero.
it.each<[string, unknown, unknown]>([
  ['today', span(presetDateRange('Today', TODAY)), days('26-03-31', '26-03-31')],
  ['1D is yesterday', span(presetDateRange('1D', TODAY)), days('26-03-30', '26-03-30')],
  ['1W has seven days', span(presetDateRange('1W', TODAY)), days('26-03-25', '26-03-31')],
  ['1M into a shorter month', span(presetDateRange('1M', TODAY)), days('26-02-28', '26-03-31')],
  ['3M', span(presetDateRange('3M', TODAY)), days('25-12-31', '26-03-31')],
  ['1Y', span(presetDateRange('1Y', TODAY)), days('25-03-31', '26-03-31')],
  [
    'labels',
    ['Today', '1D', '1W'].map(label),
    ['Today (Mar 31, 2026)', 'Yesterday (Mar 30, 2026)', 'Mar 25, 2026 - Mar 31, 2026'],
  ],
  ['no range', formatReportDateRange({ start: TODAY }), 'Select Date Range'],
  ['the same day twice', picked(5, 5), days('26-03-05', '26-03-05')],
  ['an earlier day starts anew', picked(5, 3, 9), days('26-03-03', '26-03-09')],
  ['a third day starts anew', picked(5, 9, 20), days('26-03-20')],
  ['calendar without bills', span(calendarBounds(undefined, TODAY)), days('26-03-29', '26-04-01')],
  ['calendar with bills', span(calendarBounds(new Date(2025, 0, 1, 9), TODAY)), days('24-12-31', '26-04-01')],
  ['weeks begin on Sunday', monthGrid(dayjs('2026-04-10'))[0]?.format('ddd D MMM'), 'Sun 29 Mar'],
  ['quantities', [3, 1.5, 0.1 + 0.2, 0.9999999999999999].map(figures.formatReportQty), ['3', '1.500', '0.300', '1']],
  ['margins', [null, 0.25, -0.0512].map(figures.formatMargin), ['-', '25.0%', '-5.1%']],
  ['shares', [figures.salesShare(1, 3), figures.salesShare(5, 0)], [33.3, 0]],
  ['averages', [2, 0].map((bills) => figures.averageBill({ sales: 1001, bills })), [501, 0]],
  ['paid', [' Paid ', 'Unpaid', undefined].map(figures.isPaidStatus), [true, false, false]],
  [
    'vouchers',
    [' voucher ', 'VOUCHER (Member)', 'Vouchers', 'Gift voucher', null].map(figures.isVoucherPaymentName),
    [true, true, false, false, false],
  ],
  [
    'staff',
    [' Cashier OP ', '收銀員', 'GrabFood', '', 'Amy', 'amy '].map((name) => figures.classifyStaffName(name).key),
    ['noLogin', 'noLogin', 'source:grabfood', 'unknown', 'staff:amy', 'staff:amy'],
  ],
])('%s', (_case, actual, expected) => expect(actual).toEqual(expected));

// The language is shared by the whole file, so it is set back when the test finishes, even if an
// expectation fails. Without a translate function the label stays English although the screen is
// in Chinese.
it('labels a range in the language of the screen, and in English for paper', async () => {
  const range = wholeDays(TODAY);
  await i18n.changeLanguage('cn');
  onTestFinished(async () => void (await i18n.changeLanguage('en')));
  expect(formatReportDateRange(range, i18n.t, TODAY)).toBe(`${i18n.t('time.today')} (2026年3月31日)`);
  expect(formatReportDateRange(range, undefined, TODAY)).toBe('Today (Mar 31, 2026)');
});

it('finds the earliest bill of any outlet', async () => {
  const db = await openTestDatabase();
  expect(earliestBillStart(db)).toBeUndefined();
  db.write((tx) => {
    for (const [outletId, day] of [
      ['a', 9],
      ['b', 7],
      ['b', 2],
      ['c', 5],
    ] as const) {
      // The id joins outlet and day, which keeps the two bills of outlet b apart. The earliest one
      // is neither written first nor in the first outlet.
      tx.create(
        'TransactionV2',
        sampleBill({ id: `${outletId}${day}`, outletId, startDatetime: new Date(2026, 0, day) }),
      );
    }
  });
  expect(earliestBillStart(db)).toEqual(new Date(2026, 0, 2));
});
