/*
 * Reads one day of sales back through the reports, on the screen and on paper, in the smallest
 * window. The day is written by `prepare`, and then each report is opened, checked with `shows`
 * and in most cases printed with `prints`. Both helpers look at whatever `report` holds when they
 * are called, so it has to be assigned before they are used. A last sale at the counter must then
 * appear in the Sales Report.
 */
import { expect, it } from 'vitest';
import { SET_SAVED_PRINTERS } from '@/core/store';
import { SMALLEST_WINDOW } from './support/program';
import { REPORT_DAY_ITEMS, sellReportDay } from './support/reportDay';
import { runTerminal } from './support/runningTerminal';
import { sampleMember } from './support/sampleRecords';
import { button, eventually, openTab, sees, tap } from './support/steps/anyScreen';
import { checkOut } from './support/steps/cart';
import { payWith } from './support/steps/checkout';
import { QUICK_SERVICE, scan } from './support/steps/menu';
import { figuresOf, openReport, printReport } from './support/steps/reports';
import { startTestStandins } from './support/terminal';

const SAMBAL_BARCODE = '2000000011011';

it('shows and prints the day in every report, and follows the next sale', async () => {
  const world = await startTestStandins();
  world.seed(world.demo, 'items', REPORT_DAY_ITEMS);
  const { page } = await runTerminal({
    world,
    window: SMALLEST_WINDOW,
    state: { generalSetting: { ...QUICK_SERVICE, isEnabled_externalBarcodeScanner: true } },
    prepare(terminal) {
      terminal.store.dispatch(SET_SAVED_PRINTERS(world.savedPrinters('Receipt')));
      // The credit is kept in hundredths: 4200 is what the Member Report shows as MYR 42.00.
      terminal.db.write((tx) => tx.create('Membership', sampleMember({ name: 'Zara Quek', memberCredit: 4200 })));
      sellReportDay(terminal);
    },
  });
  let report = page.locator('body');
  // The rows may stand in any order and among others, so a report with further figures still
  // passes.
  const shows = (...rows: string[]) => eventually(() => figuresOf(report)).toEqual(expect.arrayContaining(rows));
  async function prints(...rows: string[]) {
    // The number of papers so far is the index of the next one, which keeps a row from being found
    // on an earlier slip.
    const before = world.papers('Receipt').length;
    await printReport(report);
    // Runs of blanks and line breaks become one blank, so the rows can be written without the
    // padding of the columns. Until the slip is out the text is empty, and the check is tried
    // again.
    const slip = () => world.papers('Receipt')[before]?.replace(/\s+/g, ' ') ?? '';
    for (const row of rows) await eventually(slip).toContain(row);
  }

  await openTab(page, 'Reports');
  report = await openReport(page, 'Sales Category Report');
  await shows('Total Sales (whole bills, with tax) | MYR 68.60', 'Refunded Amount | MYR 13.20');
  await tap(report, 'Takeaway');
  await shows('Total Sales | MYR 7.00(items, less item discounts)', 'Total Tax | MYR 0.40', 'Card | MYR 7.00');
  await prints('Sales Category Takeaway', 'T. Tax MYR0.40');

  report = await openReport(page, 'Items Report');
  await shows('Rice | 4 | MYR 48.00', 'Tea | 2 | MYR 10.00', 'Cake | 1 | MYR 8.00');
  // The total is that of the categories above: 4 + 2 + 1 is 7 items, and 48.00 + 10.00 + 8.00 is
  // 66.00.
  await prints('Rice 4 MYR48.00', 'Total 7 MYR66.00');

  report = await openReport(page, 'Cost & Profit Report');
  // 58.00 less 18.00 leaves 40.00, and 40.00 / 58.00 is 0.6897, shown as 69.0%.
  await shows('Sales | MYR 58.00', 'Cost | MYR 18.00', 'Profit | MYR 40.00', 'Margin | 69.0%');
  // `\s` also matches a blank that does not break, which may stand between the currency and the
  // amount.
  await sees(report, /^1 item\(s\) have no production cost set\. Their sales \(MYR\s7\.00\)/);
  await prints('Margin 69.0%', 'Sales without cost MYR7.00');

  report = await openReport(page, 'Staff Sales Report');
  // The day has five bills: 68.60 / 5 is 13.72.
  await shows('Average bill | MYR 13.72', 'Discounts given | MYR 3.20');
  await prints('Staff Report', 'Average bill MYR13.72');

  report = await openReport(page, 'Membership', 'Membership Report');
  await prints('Membership Report', 'Total Members');

  report = await openReport(page, 'Member Report');
  await tap(report, 'Select a member');
  // The search has to ignore case and find a piece from the middle of the name, across the blank.
  await page.getByPlaceholder('Search by name or phone...').fill('a QUE');
  await tap(page.getByRole('dialog'), /^Zara Quek/);
  await shows('Credit Balance | MYR 42.00');
  // The buttons for a period are there only after the switch is turned on.
  expect(await button(report, '1W').count()).toBe(0);
  await report.getByRole('switch').click();
  await tap(report, '1W');
  await prints('Name Zara Quek', 'Activity (Period)');

  report = await openReport(page, 'Sales Report');
  // The two ways of paying add up to the total: 22.00 + 46.60 is 68.60.
  await shows('Total Sales | MYR 68.60', 'Total Customer Served | 8 Pax', 'Cash | MYR 22.00', 'Card | MYR 46.60');
  await prints('Date Range Today (', 'Cust. Served 8 Pax', 'T. Tax MYR6.20', 'Cash MYR22.00 Card MYR46.60');
  // The period 1D holds none of the sales, so the report must show zeros and its empty text. Today
  // is chosen again afterwards, as the last check needs it.
  await tap(report, '1D');
  await shows('Total Sales | MYR 0.00', 'No payment method', 'Refunded Bills | 0 Transactions');
  await tap(report, 'Today');

  await openTab(page, 'Order');
  await scan(page, SAMBAL_BARCODE);
  await checkOut(page);
  await payWith(page, 'Cash');
  await openTab(page, 'Reports');
  // `report` is still the Sales Report, since a locator is looked up anew at each use. The five
  // bills of the day and this one make six.
  await shows('Total Transactions | 6 Order', 'Pending Bills | 0 Order');
});
