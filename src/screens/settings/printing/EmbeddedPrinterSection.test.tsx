// @vitest-environment happy-dom
import { fireEvent, render, screen } from '@testing-library/react';
import { openPrintingCafe } from '@tests/support/printingCafe';
import { expect, onTestFinished, test } from 'vitest';
import { TerminalProvider } from '@/core/TerminalProvider';
import { devicesOf } from '@/printing/operations/devices';
import { EmbeddedPrinterSection } from './EmbeddedPrinterSection';

// Covers a built-in printer that reports a problem: the reason is shown and test printing is
// disabled, yet roles can still be switched.
test('a built-in printer that is not ready says why and takes roles, but no test print', async () => {
  const { terminal } = await openPrintingCafe();
  const devices = devicesOf(terminal);
  // Only the state query is replaced, before rendering, so the section already meets it on its
  // first query.
  devices.builtIn = { ...devices.builtIn, sunmiPrinterState: async () => ({ value: 4, description: 'Out of paper' }) };
  const { unmount } = render(
    <TerminalProvider terminal={terminal}>
      <EmbeddedPrinterSection />
    </TerminalProvider>,
  );
  onTestFinished(unmount);

  // The state arrives through a promise, so the text has to be polled for.
  await expect.poll(() => screen.queryByText('Out of paper')).not.toBeNull();
  expect(screen.getByText<HTMLButtonElement>('Test Print').disabled).toBe(true);
  // Kitchen is clicked twice, on and off again, which is why it is absent from the roles expected
  // below.
  for (const name of ['Bar', 'Kitchen', 'Receipt Printer', 'Kitchen'])
    fireEvent.click(screen.getByRole('switch', { name }));
  expect(terminal.store.getState().savedPrinterSlice.embeddedPrinters_logicalName).toEqual(['Bar', 'Receipt Printer']);
});
