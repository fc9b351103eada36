// @vitest-environment happy-dom
import { act, render, screen } from '@testing-library/react';
import { CARD, CASH, enterPayment, order, setUpCafe, table } from '@tests/support/cafe';
import { samplePaymentMethod } from '@tests/support/sampleRecords';
import { createTestTerminal } from '@tests/support/terminal';
import { expect, it, onTestFinished } from 'vitest';
import { dropLostCharge } from '@/checkout/operations/payments';
import { useRecord } from '@/core/database';
import { TerminalProvider } from '@/core/TerminalProvider';
import { dropEnteredPayments } from '@/gateways/operations/gatewayPayment';
import { updateTransactionStatus } from '@/sales/operations/billReversal';
import { mergeTransactionTable } from '@/sales/operations/tableMoves';
import { ClosedBill } from './ClosedBill';

/**
 * The same object creates the record and names the method to enter, so their ids agree.
 */
const GATEWAY = { quarnSubFuncId: 3, titleName: 'Fiuu', quarnFuncId: 3, hasChange: false };

/**
 * Orders a tea at table 8 and then rice at table 5, enters the payments and shows the closed-bill
 * view for the rice. Amounts are in hundredths, and one left out takes the rest: on a bill of
 * 10.00, cash of 400 is 4.00 and leaves 6.00 to the card.
 */
async function openWithMoney(...payments: [method: typeof CASH, amount?: number][]) {
  const terminal = await createTestTerminal();
  setUpCafe(terminal);
  terminal.db.write((tx) => tx.create('PaymentMethodV2', samplePaymentMethod(GATEWAY)));
  const targetId = order(terminal, 8, { itemId: 'tea', qty: 1 });
  const billId = order(terminal, 5, { itemId: 'rice', qty: 1 });
  for (const [method, amount] of payments) enterPayment(terminal, method, amount);
  // Reads the bill through the hook, so that a later write to the database redraws the view.
  function Panel() {
    return <ClosedBill bill={useRecord('TransactionV2', billId)} onBack={() => {}} />;
  }
  const { unmount } = render(
    <TerminalProvider terminal={terminal}>
      <Panel />
    </TerminalProvider>,
  );
  onTestFinished(unmount);
  return {
    terminal,
    billId,
    targetId,
    // A function, since the text is read again after each step. It finds the line that tells the
    // bill's fate and goes up to its parent, which also holds the sentence about the money.
    text: () => screen.getByText(/^(The dishes|Status)/).parentElement?.textContent,
  };
}

// The merge leaves an unpaid bill at table 8, where the money can still be entered. Paying that
// bill turns the advice round: the money has no bill left to go to and must be given back.
it('names the table that has the dishes now, and what was entered for them, until they are paid there', async () => {
  const { terminal, billId, targetId, text } = await openWithMoney([CASH, 400], [CARD]);
  // Wrapped in act, so that React has redrawn before the text is read.
  await act(async () => mergeTransactionTable(terminal, [billId], table(8).tableId));
  expect(text()).toMatch(
    /^The dishes are at Table 8 now\.Cash .*4\.00, Card .*6\.00 is not booked yet\. Enter it there\.$/,
  );
  await act(async () => terminal.db.write((tx) => tx.update('TransactionV2', targetId, { status: 'Paid' })));
  expect(text()).toMatch(/^Status: Paid.*6\.00 was not booked\. If you have taken it, give it back\.$/);
});

it('says nothing of money that a gateway has yet to take, and names the cash beside it', async () => {
  const { terminal, billId, text } = await openWithMoney([CASH, 400], [GATEWAY]);
  // The cash must still be named after the entered payments and the lost charge are dropped. The
  // gateway's share of 6.00 must not appear, as the pattern goes straight from 4.00 to the advice.
  await act(async () => {
    updateTransactionStatus(terminal, billId, 'Voided');
    dropEnteredPayments(terminal, billId);
    dropLostCharge(terminal);
  });
  expect(text()).toMatch(/^Status: VoidedCash .*4\.00 was not booked\. [^,]+, give it back\.$/);
});
