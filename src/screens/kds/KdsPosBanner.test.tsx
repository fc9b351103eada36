// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react';
import { pass, simulateKitchen } from '@tests/support/simulatedKitchen';
import { expect, onTestFinished, test } from 'vitest';
import { REGENERATE_KDS_PAIR_CODE } from '@/core/store';
import { TerminalProvider } from '@/core/TerminalProvider';
import { KdsPosBanner } from './KdsPosBanner';

// Covers the pairing half of the rule that reopens a shrunk warning: the count of screens to be
// paired goes from 0 to 1, while no order is waiting.
test('a warning that was made smaller opens again for a screen that is to be paired', async () => {
  const kitchen = simulateKitchen();
  const till = await kitchen.addTill();
  const station = await kitchen.addScreen({ logicalNames: ['Kitchen'] });
  await kitchen.pair(till, station);
  render(
    <TerminalProvider terminal={till.terminal}>
      <KdsPosBanner />
    </TerminalProvider>,
  );
  onTestFinished(cleanup);

  // A minute without the local network turns the screen into one reached through the cloud, which
  // brings up the full warning.
  kitchen.lan.cut(station.ip);
  await act(() => pass(60_000));
  fireEvent.click(screen.getByText(/only reachable through the cloud/));
  screen.getByText('Kitchen: cloud only');

  // The new code is made on the kitchen screen's own store; the till has to learn of it once the
  // network is back.
  station.terminal.store.dispatch(REGENERATE_KDS_PAIR_CODE());
  kitchen.lan.mend(station.ip);
  await act(() => pass(10_000));
  expect(screen.queryByText(/has a new pairing code/)).not.toBeNull();
});
