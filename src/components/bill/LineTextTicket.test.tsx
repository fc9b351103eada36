// @vitest-environment happy-dom
import '@/resources/texts';
import { cleanup, fireEvent, render, screen } from '@testing-library/react';
import { afterEach, expect, test } from 'vitest';
import { type LineText, LineTextTicket } from './LineTextTicket';

// Unmounts what a test has rendered, so that role queries in a later test find only their own
// ticket.
afterEach(cleanup);

function ticketOf(count: number) {
  // The divider added below does not count towards the limit: `ticketOf(5)` has six entries and
  // still unfolds in place.
  const lines = Array.from({ length: count }, (_, place): LineText => ({ type: 'Normal', label: `Line ${place}` }));
  return <LineTextTicket isExpandable lineTexts={[...lines, { type: 'Divider' }]} />;
}

test('a long ticket opens its dialog on a tap, never because an unfolded one has grown', async () => {
  const { rerender } = render(ticketOf(5));
  const ticket = screen.getByRole('button');
  const isOpen = () => ticket.getAttribute('aria-expanded');
  fireEvent.click(ticket);
  expect([isOpen(), screen.queryByRole('dialog')]).toEqual(['true', null]);

  // The sixth line changes the way of opening while the state still says 'inPlace', so the ticket
  // counts as closed.
  rerender(ticketOf(6));
  expect([isOpen(), screen.queryByRole('dialog')]).toEqual(['false', null]);
  fireEvent.click(ticket);
  expect((await screen.findByRole('dialog')).textContent).toContain('Line 5');
});
