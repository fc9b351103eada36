// @vitest-environment happy-dom
import { BaseNavigationContainer } from '@react-navigation/core';
import { act, render } from '@testing-library/react';
import { openTestTill, setUpCafe } from '@tests/support/cafe';
import { createTestTerminal } from '@tests/support/terminal';
import { expect, onTestFinished, test, vi } from 'vitest';
import { MINUTE_MS } from '@/core/durations';
import { type RouteDefinition, Stack } from '@/core/navigation';
import { TerminalProvider } from '@/core/TerminalProvider';
import { i18n } from '@/resources/texts';
import { TillMenu } from './TillMenu';

const ROUTES: RouteDefinition[] = [{ name: 'EmptyTillScreen', component: TillMenu }];

test('the warning of a long shift appears by itself after sixteen hours', async () => {
  // The clock makes a new `Date` at each call, so it follows the fake time installed below.
  const terminal = await createTestTerminal({ now: () => new Date() });
  setUpCafe(terminal);
  vi.useFakeTimers({ toFake: ['Date', 'setInterval', 'clearInterval', 'setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  // Opened after the clock is faked, so the shift's start and its age share one time.
  openTestTill(terminal);
  const { container, unmount } = render(
    <TerminalProvider terminal={terminal}>
      <BaseNavigationContainer>
        <Stack routes={ROUTES} />
      </BaseNavigationContainer>
    </TerminalProvider>,
  );
  // Vitest runs these callbacks in reverse, so the tree unmounts before real timers return.
  onTestFinished(unmount);
  // Takes the longest piece of text around the time, so no wording is fixed here.
  const [warning = ''] = i18n
    .t('till.openTooLong', { time: '|' })
    .split('|')
    .toSorted((a, b) => b.length - a.length);
  const isWarnedAfter = (minutes: number) => {
    act(() => void vi.advanceTimersByTime(minutes * MINUTE_MS));
    return container.textContent?.includes(warning);
  };

  // The steps add up: 15 h 59 min without a warning, then 16 h 1 min with it.
  expect([isWarnedAfter(16 * 60 - 1), isWarnedAfter(2)]).toEqual([false, true]);
});
