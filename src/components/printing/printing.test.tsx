// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react';
import { order, table } from '@tests/support/cafe';
import { collectNotices, openPrintingCafe, withBadPort } from '@tests/support/printingCafe';
import { type ComponentProps, type ReactNode, useState } from 'react';
import { afterEach, expect, onTestFinished, test } from 'vitest';
import { Freeze } from '@/core/navigation/Freeze';
import { SET_SAVED_PRINTERS } from '@/core/store';
import { TerminalProvider } from '@/core/TerminalProvider';
import type { Terminal } from '@/core/terminal';
import { useQrSlip } from '@/printing/hooks/useQrSlip';
import { startKitchenDispatch } from '@/printing/operations/kitchenDispatch';
import { updateTransactionStatus } from '@/sales/operations/billReversal';
import { addToCart } from '@/sales/operations/cart';
import { openTrans } from '@/sales/operations/openBill';
import { MissedDockets, NoKitchen, PrintRequestModal, usePreSettlementBill } from '.';

// `screen` searches the whole document, so a dialog left over from one test would be found by the
// next.
afterEach(cleanup);

const press = (name: string) => fireEvent.click(screen.getByText(name));
/**
 * The texts of title, detail and buttons run together without spaces, as in "Printing
 * Completed!Back". It is undefined while no dialog is open, which the tests use to check that one
 * has closed.
 */
const dialogText = () => screen.queryByRole('dialog')?.textContent;
/**
 * As a wrapper the provider also surrounds what `rerender` draws later, so the terminal stays the
 * same.
 */
const show = (terminal: Terminal, children: ReactNode) =>
  render(children, { wrapper: (props) => <TerminalProvider terminal={terminal} {...props} /> });

/**
 * Plays the screen that owns the flag. The modal lowers it again through `setAsked`, so the same
 * button can ask any number of times.
 */
function Asker(props: Omit<ComponentProps<typeof PrintRequestModal>, 'hasPrintRequest' | 'setHasPrintRequest'>) {
  const [isAsked, setAsked] = useState(false);
  return (
    <>
      <button type="button" onClick={() => setAsked(true)}>
        Print
      </button>
      <PrintRequestModal hasPrintRequest={isAsked} setHasPrintRequest={setAsked} {...props} />
    </>
  );
}

/**
 * Has both ways of printing side by side: the bill reports in the modal that its hook returns, the
 * slip only by notices.
 */
function Cart() {
  const { printPreSettlementBill, preSettlementModal } = usePreSettlementBill();
  const { printQrSlip } = useQrSlip();
  return (
    <>
      <button type="button" onClick={printPreSettlementBill}>
        Bill
      </button>
      <button type="button" onClick={() => printQrSlip('https://order.example/5', '')}>
        Slip
      </button>
      {preSettlementModal}
    </>
  );
}

test('a failed print names the printer, Reprint tries afresh, and of two printers only the one that failed', async () => {
  const { terminal, printers, receipt } = await openPrintingCafe();
  const transId = order(terminal, 5, { itemId: 'rice', qty: 1 });
  const closings: string[] = [];
  // Port 99999 lies above 65535, the highest there is, so this printer can never be reached.
  terminal.store.dispatch(SET_SAVED_PRINTERS([withBadPort(receipt)]));
  show(
    terminal,
    <Asker transId={transId} printType="Reprint" hasReprintButton onClose={() => closings.push('closed')} />,
  );

  press('Print');
  expect(dialogText()).toBe('Please do not turn off the printer during this process...Back');
  await expect
    .poll(dialogText)
    .toBe(`Printing Failed!Not printed at ${receipt.address}:99999 (Receipt Printer)BackReprint`);

  // The good printer joins the bad one. Its paper is enough for "Completed!", while the detail
  // goes on naming the other.
  terminal.store.dispatch(SET_SAVED_PRINTERS([withBadPort(receipt), receipt]));
  press('Reprint');
  await expect
    .poll(dialogText)
    .toBe(`Printing Completed!Not printed at ${receipt.address}:99999 (Receipt Printer)BackReprint`);
  await expect.poll(() => printers.papers('Receipt')).toEqual([expect.stringContaining('Reprint Bill')]);
  // Only the printer that failed is tried now. Nothing succeeds in this run, so the title turns to
  // "Failed!", and the good printer stays at its one paper.
  press('Reprint');
  await expect
    .poll(dialogText)
    .toBe(`Printing Failed!Not printed at ${receipt.address}:99999 (Receipt Printer)BackReprint`);
  expect(printers.papers('Receipt')).toHaveLength(1);

  press('Back');
  expect([dialogText(), closings]).toEqual([undefined, ['closed']]);

  // Nobody has to wait for the end, or miss a failure for it.
  const notices = collectNotices();
  // With the bad printer alone the whole run fails. Nothing is awaited between Print and Back, so
  // the modal is gone before the outcome is known and the notice has to carry both title and
  // detail.
  terminal.store.dispatch(SET_SAVED_PRINTERS([withBadPort(receipt)]));
  press('Print');
  press('Back');
  await expect
    .poll(() => notices)
    .toEqual([`error: Printing Failed! Not printed at ${receipt.address}:99999 (Receipt Printer)`]);
});

// Each mode goes with the words that the dialog must begin with. After 'hangsUp' the outcome is
// unknown, so the reason stands first, without "Printing Failed!"; after 'paperOut' the failure is
// certain and the reason follows it.
test.each([
  ['hangsUp', /^The printer did not confirm it\. Look whether the paper came out\..*Test Print/],
  ['paperOut', /^Printing Failed!The printer is out of paper, or its cover is open\./],
] as const)('a printer that has printed before says what to do: %s', { timeout: 30_000 }, async (mode, words) => {
  const { terminal, printers } = await openPrintingCafe();
  show(terminal, <Asker transId={order(terminal, 5, { itemId: 'rice', qty: 1 })} printType="Reprint" />);
  press('Print');
  await expect.poll(dialogText).toBe('Printing Completed!Back');
  press('Back');
  await printers.switchPrinter('Receipt', mode);
  press('Print');
  // The 20 seconds of this poll have to fit into the 30 of the test. Otherwise the test would be
  // cut off before the poll could report the text it last saw.
  await expect.poll(dialogText, { timeout: 20_000 }).toMatch(words);
});

test('each request prints once, also around a freeze, and the late end of one does not finish the next', async () => {
  const { terminal, printers, receipt } = await openPrintingCafe();
  const transId = order(terminal, 5, { itemId: 'rice', qty: 1 });
  const screenWith = (isHidden: boolean) => (
    <Freeze isHidden={isHidden} afterMs={0}>
      <Asker transId={transId} printType="Reprint" />
    </Freeze>
  );
  const { rerender } = show(terminal, screenWith(false));
  await printers.addPrinter('Late', ['Receipt Printer']);
  await printers.switchPrinter('Late', 'off');

  terminal.store.dispatch(SET_SAVED_PRINTERS([receipt]));
  press('Print');
  // The second request finds only the printer that is switched off, so its run is still waiting
  // when the first one's paper comes out.
  terminal.store.dispatch(SET_SAVED_PRINTERS(printers.savedPrinters('Late')));
  press('Print');
  await expect.poll(() => printers.papers('Receipt')).toHaveLength(1);
  // Hides the screen and shows it again in the middle of the second run. The request must neither
  // be lost nor be printed anew by this.
  rerender(screenWith(true));
  await expect.poll(() => screen.getByText('Print').style.display).toBe('none');
  rerender(screenWith(false));
  // The first paper is out, yet the dialog must still show the second run as printing.
  expect(dialogText()).toContain('Please do not turn off');

  await act(() => printers.switchPrinter('Late', 'on'));
  await expect.poll(dialogText).toBe('Printing Completed!Back');
  // One paper each: a second on either printer would mean that some request had printed twice.
  await expect.poll(() => [printers.papers('Receipt').length, printers.papers('Late').length]).toEqual([1, 1]);
});

test('the pre-settlement bill submits the cart and prints its totals, or says why not', async () => {
  const { terminal, printers } = await openPrintingCafe();
  const notices = collectNotices();
  show(terminal, <Cart />);
  const { billId } = openTrans(terminal, table(5));
  press('Bill');
  // The bill is open but the cart is empty, so the hook gets no bill id back. It shows the notice
  // at once and raises no print request.
  expect([dialogText(), notices]).toEqual([undefined, ['error: No cart items available']]);

  addToCart(terminal, { itemId: 'rice', qty: 2 });
  press('Bill');
  // The `s` flag lets `.` run across line breaks, so the pattern checks the order of the parts on
  // the paper and not their lines.
  await expect
    .poll(() => printers.papers('Receipt')[0])
    .toMatch(/Fried Rice.*Total.* 20\.00.*No Payment.*Presettlement/s);
  press('Back');

  addToCart(terminal, { itemId: 'tea', qty: 1 });
  // The other way to be refused: the cart has an item, but its bill is voided, so the preparation
  // throws and the hook's `catch` words the error. Again no dialog may open.
  updateTransactionStatus(terminal, billId, 'Voided');
  press('Bill');
  expect([dialogText(), notices.at(-1)]).toEqual([undefined, 'error: Transaction not found!']);
});

test('a QR slip says whether it came out', async () => {
  const { terminal, printers } = await openPrintingCafe();
  const notices = collectNotices();
  show(terminal, <Cart />);
  press('Slip');
  await expect.poll(() => printers.papers('Receipt')[0]).toContain('[QR https://order.example/5]');
  terminal.store.dispatch(SET_SAVED_PRINTERS([]));
  press('Slip');
  // Sorting puts 'error' before 'success', so the check does not depend on the order in which the
  // two notices came.
  await expect
    .poll(() => notices.toSorted())
    .toEqual(['error: Printing Failed! No receipt printer added', 'success: Printing Completed!']);
});

test('the list names the dishes and the station that lack a paper, and prints those alone again', async () => {
  const { terminal, printers, kitchen, bar } = await openPrintingCafe();
  // Starting the dispatch returns the function that stops it, which has to run even when the test
  // fails.
  onTestFinished(startKitchenDispatch(terminal));
  // Only the bar's printer is out of reach: the rice gets its docket in the kitchen, and the tea
  // is the one dish that lacks a paper.
  terminal.store.dispatch(SET_SAVED_PRINTERS([kitchen, withBadPort(bar)]));
  show(terminal, <MissedDockets />);
  order(terminal, 5, { itemId: 'rice', qty: 2 }, { itemId: 'tea', qty: 1 });
  fireEvent.click(await screen.findByText('Kitchen printer: 1 not sent'));
  // The lookahead fails the match if the rice, which was printed, is listed after the tea.
  expect(dialogText()).toMatch(/Table 5 · .* · Bar · not printed1 × Tea(?!.*Fried Rice)/);

  terminal.store.dispatch(SET_SAVED_PRINTERS([kitchen, bar]));
  press('Re-print Kitchen Receipt');
  await expect.poll(() => printers.papers('Bar')).toEqual([expect.stringMatching(/REPRINT.*Tea/s)]);
  await expect.poll(dialogText).toBeUndefined();
  // Still the first docket alone: printing again left out the station that had its paper.
  expect(printers.papers('Kitchen')).toHaveLength(1);
});

test('a till whose orders reach nobody says so until staff answer that none is needed', async () => {
  const { terminal } = await openPrintingCafe();
  onTestFinished(startKitchenDispatch(terminal));
  terminal.store.dispatch(SET_SAVED_PRINTERS([]));
  show(terminal, <NoKitchen />);
  order(terminal, 5, { itemId: 'cake', qty: 1 });
  // With no printer at all, an order of cake brings up no pill here, while the rice below does. So
  // the empty printer list is not enough by itself; what is ordered counts too.
  expect(screen.queryByText('Orders reach no kitchen')).toBeNull();
  order(terminal, 5, { itemId: 'rice', qty: 1 });
  fireEvent.click(await screen.findByText('Orders reach no kitchen'));
  press('Not needed here');
  await expect.poll(() => screen.queryByText('Orders reach no kitchen')).toBeNull();
});
