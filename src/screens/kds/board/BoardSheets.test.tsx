// @vitest-environment happy-dom
import { cleanup, render, screen } from '@testing-library/react';
import { createTestTerminal } from '@tests/support/terminal';
import { expect, onTestFinished, test } from 'vitest';
import { TerminalProvider } from '@/core/TerminalProvider';
import { addDemoTickets } from '@/kds/operations/station/heldTickets';
import { RecallSheet } from './BoardSheets';

// Both tickets are served, but only the first gets a `readyAt`; the second must still be listed,
// with no time.
test('an order that was served on another screen, and never ready on this one, is listed without a time', async () => {
  const terminal = await createTestTerminal();
  addDemoTickets(terminal, 2);
  const [here = '', elsewhere = ''] = terminal.db.query('KdsTicketV2').keys();
  terminal.db.write((tx) => {
    // Months count from 0, so this is 10 March, at half past twelve local time.
    tx.update('KdsTicketV2', here, { status: 'served', readyAt: new Date(2026, 2, 10, 12, 30) });
    tx.update('KdsTicketV2', elsewhere, { status: 'served' });
  });
  render(
    <TerminalProvider terminal={terminal}>
      <RecallSheet isOpen onClose={() => {}} />
    </TerminalProvider>,
  );
  onTestFinished(cleanup);

  // The "×" of the item quantities tells the entries from the close button. `:scope > small` skips
  // the small texts nested deeper in an entry.
  const entries = await screen.findAllByRole('button', { name: /×/ });
  expect(entries.map((entry) => entry.querySelector(':scope > small')?.textContent)).toEqual(['12:30 PM', undefined]);
});
