import { expect, it } from 'vitest';
import { SET_SAVED_PRINTERS } from '@/core/store';
import { SMALLEST_WINDOW } from './support/program';
import { sellReportDay } from './support/reportDay';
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
  const { page } = await runTerminal({
    world,
    window: SMALLEST_WINDOW,
    state: { generalSetting: { ...QUICK_SERVICE, isEnabled_externalBarcodeScanner: true } },
    prepare(terminal) {
      terminal.store.dispatch(SET_SAVED_PRINTERS(world.savedPrinters('Receipt')));
      terminal.db.write((tx) => tx.create('Membership', sampleMember({ name: 'Zara Quek', memberCredit: 4200 })));
      sellReportDay(terminal);
    },
  });
  let report = page.locator('body');
  const shows = (...rows: string[]) => eventually(() => figuresOf(report)).toEqual(expect.arrayContaining(rows));
  async function prints(...rows: string[]) {
    const before = world.papers('Receipt').length;
    await printReport(report);
    const slip = () => world.papers('Receipt')[before]?.replace(/\s+/g, ' ') ?? '';
    for (const row of rows) await eventually(slip).toContain(row);
  }

  await openTab(page, 'Reports');
  report = await openReport(page, 'Sales Category Report');
  await shows('Total Sales | RM68.60', 'Refunded Amount | RM13.20');
  await tap(report, 'Takeaway');
  await shows('Total Sales | RM7.00', 'Total Tax | RM0.40', 'Card | RM7.00');
  await prints('Sales Category Takeaway', 'T. Tax RM0.40');

  report = await openReport(page, 'Items Report');
  await shows('Rice | 4 | RM48.00', 'Tea | 2 | RM10.00', 'Cake | 1 | RM8.00');
  await prints('4 Rice RM48.00', '7 Total RM66.00');

  report = await openReport(page, 'Cost & Profit Report');
  await shows('Sales | RM58.00', 'Cost | RM18.00', 'Profit | RM40.00', 'Margin | 69.0%');
  await sees(report, /^1 item\(s\) have no production cost set\. Their sales \(RM7\.00\)/);
  await prints('Margin 69.0%', 'Sales without cost RM7.00');

  report = await openReport(page, 'Staff Sales Report');
  await shows('Average bill | RM13.72', 'Discounts given | RM3.20');
  await prints('Staff Report', 'Average bill RM13.72');

  report = await openReport(page, 'Membership', 'Membership Report');
  await prints('Membership Report', 'Total Members');

  report = await openReport(page, 'Member Report');
  await tap(report, 'Select a member');
  await page.getByPlaceholder('Search by name or phone...').fill('a QUE');
  await tap(page.getByRole('dialog'), /^Zara Quek/);
  await shows('Credit Balance | RM42.00');
  expect(await button(report, '1W').count()).toBe(0);
  await report.getByRole('switch').click();
  await tap(report, '1W');
  await prints('Name Zara Quek', 'Activity (Period)');

  report = await openReport(page, 'Sales Report');
  await shows('Total Sales | RM68.60', 'Total Customer Served | 8 Pax', 'Cash | RM22.00', 'Card | RM46.60');
  await prints('Date Range Today (', 'Cust. Served 8 Pax', 'T. Tax RM6.20', 'Cash RM22.00 Card RM46.60');
  await tap(report, '1D');
  await shows('Total Sales | RM0.00', 'No payment method', 'Refunded Bills | 0 Transactions');
  await tap(report, 'Today');

  await openTab(page, 'Order');
  await scan(page, SAMBAL_BARCODE);
  await checkOut(page);
  await payWith(page, 'Cash');
  await openTab(page, 'Reports');
  await shows('Total Transactions | 6 Order', 'Pending Bills | 0 Order');
});
