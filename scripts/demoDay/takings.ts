import type { Standins } from '@standins/index';
import dayjs from 'dayjs';
import type { Database } from '@/core/database';
import { formatMoney } from '@/core/money';
import { sum } from '@/core/numbers';
import { type Reporter, SALES_REPORT } from '@/reports/operations/reports';
import { presetDateRange } from '@/reports/rules/periods';
import { finish } from '@/reports/rules/steps';
import { tillEntryAsRow } from '@/till/rules/tillRows';
import { summariseTillEntries } from '@/till/rules/tillSummary';

interface Takings {
  /** How many are paid. */
  bills: number;
  /**
   * Counted by the line's own status, without going through its bill.
   */
  lines: number;
  /** Minor units, like the rest. */
  tax: number;
  /** The same amount three times: from the bills, from the till's entries, and from the back end's rows. */
  takings: number;
  till: number;
  backend: number;
}

/**
 * Totals per payment method. The float is given as 0 because the sums are held against bills,
 * which contain no opening cash.
 */
const tillMethods = (db: Database) =>
  summariseTillEntries(db.query('TillEntryV2').all().map(tillEntryAsRow), { openingFloat: 0 }).methods;

export function countTakings(db: Database, world: Standins): Takings {
  const paid = db.query('TransactionV2').where("status == 'Paid'").all();
  // Narrowed to one outlet, while the bills above are read whatever their outlet. The totals are
  // comparable as long as the database holds the demo outlet alone.
  const rows = world.rows(world.demo, 'transactions', { status: 'Paid', outlet_id: world.demo.outletId });
  return {
    bills: paid.length,
    lines: db.query('TransItemV2').where("status == 'Paid'").count(),
    tax: sum(paid.flatMap(({ taxDtls }) => taxDtls.map(({ amount }) => amount))),
    takings: sum(paid.map(({ grandTotal }) => grandTotal)),
    till: sum(tillMethods(db).map(({ expected }) => expected)),
    backend: sum(rows.map((row) => Number(row.grand_total_amount))),
  };
}

/** Where the Sales report says otherwise than the bills and the till. */
export function reportDifferences(terminal: Reporter, figures: Takings): string[] {
  const outletId = terminal.store.getState().generalSetting.selectedOutlet_id;
  // A day that was cut short may have begun long ago.
  const range = presetDateRange('1Y', dayjs(terminal.now()));
  const report = finish(SALES_REPORT.read(terminal, { outletId, range, countsTestBills: false }));
  // A method that the report leaves out counts as 0. If the till expects 500 for it, a difference
  // is listed; if the till expects 0, none is.
  const reportedBy = (method: string) => report.paymentDetails.find(({ title }) => title === method)?.amount ?? 0;
  return [
    { name: 'Takings', reported: report.totalGrandTotal, expected: figures.takings },
    { name: 'Tax', reported: report.totalTax, expected: figures.tax },
    { name: 'Collected', reported: report.totalCollected, expected: figures.till },
    ...tillMethods(terminal.db).map(({ name, expected }) => ({ name, reported: reportedBy(name), expected })),
  ]
    .filter(({ reported, expected }) => reported !== expected)
    .map(({ name, reported, expected }) => `${name}: ${formatMoney(reported)} in place of ${formatMoney(expected)}`);
}

export function takingsText(db: Database, figures: Takings): string {
  const count = (status: string) => db.query('TransactionV2').where('status == $0', status).count();
  const sections: [label: string, value: string | number][][] = [
    [
      ['Paid bills', figures.bills],
      ['Their lines', figures.lines],
      ['Split', count('Split')],
      ['Merged', count('Transferred')],
      ['Voided', count('Voided')],
      ['Refunded', count('Refunded')],
    ],
    tillMethods(db).map(({ name, expected }) => [name, formatMoney(expected)]),
    [
      ['Tax', formatMoney(figures.tax)],
      ['Takings by the bills', formatMoney(figures.takings)],
      ['Takings by the till', formatMoney(figures.till)],
      ['Takings by the back end', formatMoney(figures.backend)],
    ],
  ];
  // Labels are padded to 26 characters and values to 16, so amounts end in column 42. Padding cuts
  // nothing: a longer label pushes its value to the right.
  return sections
    .map((rows) => rows.map(([label, value]) => label.padEnd(26) + String(value).padStart(16)).join('\n'))
    .join('\n\n');
}
