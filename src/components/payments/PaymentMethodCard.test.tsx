// @vitest-environment happy-dom
import '@/resources/texts';
import { cleanup, fireEvent, render, screen } from '@testing-library/react';
import { samplePaymentMethod } from '@tests/support/sampleRecords';
import { createTestTerminal } from '@tests/support/terminal';
import { expect, onTestFinished, test } from 'vitest';
import { TerminalProvider } from '@/core/TerminalProvider';
import { PaymentMethodCard } from '.';

// Each row pairs the given address with the `src` expected at first. Bare base64 gains a data URI
// prefix, complete data and web addresses pass unchanged, and null means that the icon stands
// there from the start, since an svg has no `src`.
test.each([
  ['iVBORw0K', 'data:image/png;base64,iVBORw0K'],
  ['data:image/jpeg;base64,/9j/', 'data:image/jpeg;base64,/9j/'],
  ['https://pictures.invalid/card.png', 'https://pictures.invalid/card.png'],
  // No file of this machine, nor one of another's.
  ['/home/owner/passport.png', null],
  ['file:///home/owner/passport.png', null],
  ['\\\\203.0.113.7\\share\\card.png', null],
  ['//203.0.113.7/share/card.png', null],
])("a method's picture %s takes the place of its icon, unless it does not load", async (imageUrl, source) => {
  const terminal = await createTestTerminal();
  const method = terminal.db.write((tx) => tx.create('PaymentMethodV2', samplePaymentMethod()));
  render(
    <TerminalProvider terminal={terminal}>
      <PaymentMethodCard {...{ method, imageUrl }} companyCurrency="MYR" isSelected={false} handleOnPress={() => {}} />
    </TerminalProvider>,
  );
  onTestFinished(cleanup);
  // Looked up anew at each call, because the failure replaces the img element with an svg; a kept
  // reference would still point to the old one.
  const symbol = () => screen.getByRole('button').firstElementChild!;
  expect(symbol().getAttribute('src')).toBe(source);
  // Rows without a picture skip this step, and both kinds must end at the icon.
  if (source) fireEvent.error(symbol());
  expect(symbol().localName).toBe('svg');
});
