// @vitest-environment happy-dom

import { connectInProcessShell } from '@app/inProcessShell';
import { act, renderHook } from '@testing-library/react';
import { collectNotices, openPrintingCafe } from '@tests/support/printingCafe';
import { expect, onTestFinished, test } from 'vitest';
import { TerminalProvider } from '@/core/TerminalProvider';
import { usePrinterSearch } from './usePrinterSearch';

async function openSearch(ownAddress: (range: string) => string) {
  const { terminal, receipt } = await openPrintingCafe();
  const range = receipt.address.replace(/\.\d+$/, '');
  onTestFinished(connectInProcessShell({ config: { OWN_IPV4: ownAddress(range) } }).dispose);
  const hook = renderHook(usePrinterSearch, {
    wrapper: (props) => <TerminalProvider terminal={terminal} {...props} />,
  });
  return { ...hook, range, notices: collectNotices() };
}

test('a search that outlives its screen says nothing more', async () => {
  const { result, unmount, notices } = await openSearch((range) => `${range}.1`);
  // Not awaited yet, so that the screen goes away while the search is under way. Awaiting it after
  // the unmount lets it reach its end before the notices are compared.
  const searching = result.current.searchFoundPrinters();
  unmount();
  await searching;
  expect(notices).toEqual([]);
});

test.skipIf(process.platform === 'darwin')('a terminal without an address can still search a typed range', async () => {
  const { result, range, notices } = await openSearch(() => '0.0.0.0');
  await act(result.current.searchFoundPrinters);
  // The dot at the end makes the prefix invalid, so this call starts no scan and the status stays
  // that of the first search.
  act(() => result.current.searchRange(`${range}.`));
  expect(result.current).toMatchObject({ status: { range: '' }, isBusy: false });
  expect(notices).toEqual(['warn: No printers found', 'warn: Type three numbers, e.g. 192.168.100']);

  act(() => result.current.searchRange(range));
  await expect.poll(() => result.current.status).toMatchObject({ running: false, done: 254, found: 4, skipped: 2 });
  // A typed range fills `shown` alone. `found` belongs to the search of the terminal's own
  // network, which met nothing here.
  expect(result.current.shown).toHaveLength(4);
  expect(result.current.found).toEqual([]);
});
