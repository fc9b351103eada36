import { DEMO_GRAB_OUTLET_ID } from '@standins/integrations/forwarder';
import { expect, it } from 'vitest';
import { SET_SAVED_PRINTERS } from '@/core/store';
import { runTerminal } from './support/runningTerminal';
import { choose, eventually, field, openTab, sees, tap } from './support/steps/anyScreen';
import { hold } from './support/steps/cart';
import { openCategory, QUICK_SERVICE, tapItem } from './support/steps/menu';
import { beginRefund, openBill, refundDialog } from './support/steps/transactions';
import { startTestStandins } from './support/terminal';

it('takes GrabFood orders once through a failure and a kill, and tells a webhook of a sale', async () => {
  const world = await startTestStandins();
  const grabBills = () => world.rows(world.demo, 'transactions', { grab_outlet_id: DEMO_GRAB_OUTLET_ID });
  // A paper without the remark stays in the list as undefined, so an unexpected docket makes the
  // comparisons below fail too.
  const dockets = () => world.papers('Kitchen').map((paper) => /dinner \d/.exec(paper)?.[0]);
  world.placeGrabOrder({ items: [{ plu: '301', remark: 'dinner 1' }] });
  world.placeGrabOrder({
    items: [
      { plu: '301', remark: 'dinner 2' },
      { plu: '9999', quantity: 2 },
    ],
  });
  world.placeGrabOrder({ items: [{ plu: '301', remark: 'dinner 3' }] });
  // The refused listing shows up in the log as a failed fetch. The silent status call comes later,
  // when the terminal reports the order it has just taken.
  world.addForwarderFault('listing', 'refuse');
  world.addForwarderFault('status', 'silent');
  const first = await runTerminal({
    world,
    env: { APP_CONFIG: 'development' },
    state: { generalSetting: { ...QUICK_SERVICE, isEnabled_printKp_platformIntegration: true } },
    prepare: ({ store }) => store.dispatch(SET_SAVED_PRINTERS(world.savedPrinters())),
  });
  await eventually(first.readLog).toContain('Fetch orders failed');

  // A new start brings the next cycle sooner than the clock would.
  await first.replacePage((page) => page.keyboard.press('F5'));
  await eventually(dockets).toEqual(['dinner 1']);
  // This is the delicate moment: the first docket is on paper, yet no report has arrived for any
  // of the three orders. The kill right after it leaves the terminal to work out by itself what
  // was already done.
  expect(world.grabOrderReports()).toEqual([[], [], []]);
  await first.killShell();

  const { page } = await first.restart();
  await sees(page, 'Order GF-102 has items that are not on the menu: 2 × PLU 9999');
  // One 101 per order means that the report held up before the kill was made up for, and not sent
  // twice.
  await eventually(world.grabOrderReports).toEqual([[101], [101], [101]]);
  await eventually(() => grabBills().map(({ status }) => status)).toEqual(['Paid', 'Paid', 'Paid']);
  // Sorted, because the order in which the later dockets print does not matter here. Three entries
  // also prove that dinner 1 was not printed again after the restart.
  await eventually(() => dockets().sort()).toEqual(['dinner 1', 'dinner 2', 'dinner 3']);

  await openTab(page, 'Transactions');
  await openBill(page, String(grabBills()[0]?.invoice_number));
  await beginRefund(page, 'Wrong order');
  await tap(refundDialog(page), 'Confirm');
  // The refund adds -7 to the order of the refunded bill and leaves the other two reports as they
  // were.
  await eventually(world.grabOrderReports).toEqual([[101, -7], [101], [101]]);

  await openTab(page, 'Settings');
  await tap(page, /^Integration /, 'Add');
  const save = () => page.locator('footer').getByRole('button', { name: 'Add Webhook' }).click();
  // The empty form is submitted first. It must stay open with a message, because the steps below
  // fill in that same form.
  await save();
  await sees(page, 'Please fill in the information');
  await field(page, 'Name (required)').fill('Stock room');
  await page.getByLabel(/^URL /).pressSequentially(`${world.integrations.webhookTarget}/lines`);
  await choose(page.getByRole('combobox').first(), 'PATCH');
  await choose(page.getByRole('combobox', { name: 'Triggers' }), 'Item created');
  for (const name of ['Active', 'titleName']) await page.getByRole('switch', { name, exact: true }).click();
  // The text typed here becomes the key in the request body, so the dish arrives as dish: 'Nasi
  // Lemak' and not under titleName.
  await page.getByRole('textbox', { name: 'titleName' }).fill('dish');
  await save();

  await openTab(page, 'Order');
  await openCategory(page, 'Rice');
  await tapItem(page, 'Nasi Lemak');
  await hold(page);
  // An array must match in length as well, so a second request for the same item would fail this.
  await eventually(world.webhookRequests).toMatchObject([
    { method: 'PATCH', path: '/lines', body: { dish: 'Nasi Lemak' } },
  ]);
  await openTab(page, 'Settings');
  await tap(page.getByRole('region', { name: 'Webhook Logs' }), 'Refresh');
  await sees(page, 'Stock room', 'INFO : Webhook API Start: Stock room - Item created');
}, 240_000);
