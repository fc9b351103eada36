/*
 * Walks through the invoice list with one small and one large bill, while the dashboard that
 * serves invoices stalls, answers nonsense or sends a damaged file. The preview dialog must either
 * show a readable PDF or offer a retry. In between, the e-invoice dialog is followed from the
 * printed link to a valid request, and it has to keep up with changes made elsewhere while it
 * stays open. The two bills are made before the program starts, and the later steps find their
 * rows by receipt number.
 */
import fs from 'node:fs';
import path from 'node:path';
import { demoId } from '@standins/index';
import { order, pay } from '@tests/support/cafe';
import { pdfWords } from '@tests/support/pdfTexts';
import { SMALLEST_WINDOW } from '@tests/support/program';
import { runTerminal } from '@tests/support/runningTerminal';
import { button, eventually, noDialog, sees, tap } from '@tests/support/steps/anyScreen';
import { startTestStandins } from '@tests/support/terminal';
import { push } from '@tests/support/twoTerminals';
import { expect, test } from 'vitest';
import type { TransactionV2 } from '@/core/database';

test('staff look at invoices, and see what becomes of a request for an e-invoice', async () => {
  const world = await startTestStandins();
  // Filled inside prepare, so it can be read once runTerminal has resolved.
  const bills: TransactionV2[] = [];
  const { page, folder, readLog } = await runTerminal({
    world,
    development: true,
    window: SMALLEST_WINDOW,
    state: { savedPrinterSlice: { printers: world.savedPrinters('Receipt') } },
    async prepare(terminal) {
      const salesCategoryId = terminal.db.query('SalesCategoryV2').first()!.categoryID;
      // One portion makes the small bill. Forty portions take the other over the MYR 200.00 that
      // the e-invoice dialog speaks of.
      for (const qty of [1, 40]) {
        order(terminal, qty, { itemId: demoId('item', 'Nasi Lemak'), qty, salesCategoryId });
        const cash = terminal.db.query('PaymentMethodV2').where("titleName == 'Cash'").first()!;
        bills.push(pay(terminal, cash));
      }
      await push(terminal);
    },
  });
  const [small, large] = bills as [TransactionV2, TransactionV2];
  const row = (name: string) => page.getByRole('region', { name });
  const dialog = page.getByRole('dialog');
  const invoices = path.join(folder, 'files', 'caches', 'invoices');
  async function close() {
    await page.keyboard.press('Escape');
    await noDialog(page);
  }
  await tap(page, 'Gallery', 'Invoices');

  // The dashboard stalls over the first bill, and answers nonsense for the second.
  world.setDashboardFault('silent');
  await tap(row(small.receiptNo), 'InvoicePreviewModal');
  await sees(dialog, 'Loading invoice…');
  // The stalled request must have reached the dashboard before the fault is changed, or the first
  // bill could get the answer meant for the second.
  await eventually(() => world.dashboardRequests()).toHaveLength(1);
  await close();
  world.setDashboardFault('text');
  await tap(row(large.receiptNo), 'InvoicePreviewModal');
  // Download becomes available although the dashboard sent no usable file, and the PDF checked
  // below carries the right receipt number.
  await eventually(() => button(dialog, 'Download').isEnabled()).toBe(true);
  const [file, ...others] = fs.readdirSync(invoices);
  // A single file in the folder shows that the stalled preview of the first bill left nothing
  // behind.
  expect(others).toEqual([]);
  expect(await dialog.locator('embed').getAttribute('src')).toContain(file);
  expect(pdfWords(fs.readFileSync(path.join(invoices, file!)))).toContain(`Invoice No.: ${large.receiptNo}`);

  // Escape still closes the dialog after a click into the viewer.
  await dialog.locator('embed').click();
  // While the page lacks the focus this yields false, so DIV needs both the focus back in the page
  // and a plain element holding it. The Escape in close() is sent after that.
  await eventually(() => page.evaluate(() => document.hasFocus() && document.activeElement?.tagName)).toBe('DIV');
  await close();

  await tap(row(large.receiptNo), 'EinvoiceModal');
  await sees(dialog, /This bill is over MYR\s200\.00/);
  await tap(dialog, 'Print e-Invoice QR');
  const link = `${world.realtime}/einvoice/request/lantern/${large.id}`;
  await eventually(() => world.papers('Receipt').join()).toContain(link);
  // Plays the guest who opens the printed link and sends the request. The dialog is still open and
  // must show the result without being opened again.
  await fetch(link, { method: 'POST' });
  await sees(dialog, 'e-Invoice: Individual · Valid');
  world.setEinvoiceConfig(world.demo.outletId, { enabled: false });
  await sees(dialog, /This bill gets no e-invoice/);
  await close();
  // Covers the steps up to here. The two downloads that fail with a message come after it.
  expect(readLog()).not.toContain('[error]');

  await tap(row('Missing bill'), 'InvoicePreviewModal');
  await sees(dialog, 'Could not download the invoice. Please try again.', 'Retry');
  await close();

  // A file that the viewer cannot read is not offered for saving.
  world.setDashboardFault('damaged');
  await tap(row(small.receiptNo), 'InvoicePreviewModal');
  await sees(dialog, 'Could not download the invoice. Please try again.', 'Retry');
  // The button is there beside the error message, but it is disabled.
  expect(await button(dialog, 'Download').isEnabled()).toBe(false);
});
