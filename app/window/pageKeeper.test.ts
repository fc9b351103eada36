/*
 * Drives the keeper with fake timers and a mock page, and counts how often the page is loaded and
 * ended. Time moves only when a test advances it, so long pauses cost nothing and come out exact.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createPageKeeper } from './pageKeeper';

const CRASH = { reason: 'crashed', exitCode: 11 };

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/**
 * Hands over a page that is loaded and linked, so one load is already counted. Its `poke` answers
 * at once, as an idle page would.
 */
function startKeeper() {
  const page = { load: vi.fn(), end: vi.fn(), poke: vi.fn(() => keeper.pageSpoke()) };
  const log = vi.fn();
  const keeper = createPageKeeper(page, log, 1000);
  keeper.load();
  keeper.linkChanged(true);
  return { keeper, page, log };
}

it('waits ever longer for a page that dies young, and not at all for one that lived', () => {
  const { keeper, page } = startKeeper();
  const pauseAfterLiving = (seconds: number) => {
    vi.advanceTimersByTime(seconds * 1000);
    const [diedAt, loads] = [Date.now(), page.load.mock.calls.length];
    keeper.processEnded(CRASH);
    while (page.load.mock.calls.length === loads) vi.advanceTimersToNextTimer();
    return (Date.now() - diedAt) / 1000;
  };
  // Nine seconds still count as young, ten do not. The pause doubles from 1 to 16, then 32 is cut
  // to 30; after a life of ten seconds it starts again at 1.
  expect([0, 9, 0, 0, 0, 0, 0, 10, 0].map(pauseAfterLiving)).toEqual([1, 2, 4, 8, 16, 30, 30, 0, 1]);
});

it('reloads at once and without a word when asked, whenever the old link closes', () => {
  const { keeper, page, log } = startKeeper();
  keeper.reloadInFreshProcess();
  keeper.processEnded(CRASH);
  keeper.linkChanged(false);
  // Outlasts the ten seconds after which the keeper loads without waiting for the end, to show
  // that no third load follows.
  vi.advanceTimersByTime(30_000);
  expect([page.end.mock.calls.length, page.load.mock.calls.length, log.mock.calls]).toEqual([1, 2, []]);
});

it('logs a clean exit and leaves it at that', () => {
  const { keeper, page, log } = startKeeper();
  keeper.processEnded({ reason: 'normal', exitCode: 0 });
  vi.runAllTimers();
  expect(log.mock.calls).toEqual([['error', 'renderer gone', { reason: 'normal', exitCode: 0 }]]);
  expect(page.load).toHaveBeenCalledOnce();
});

it('replaces a page that lives on without its link', () => {
  const { keeper, page } = startKeeper();
  keeper.linkChanged(false);
  vi.advanceTimersByTime(3000);
  expect(page.end).toHaveBeenCalledOnce();
});

it('replaces a page that hangs, but none that is idle or busy with its database', () => {
  const { keeper, page, log } = startKeeper();
  vi.advanceTimersByTime(600_000);
  page.poke.mockImplementation(() => {});
  for (let call = 0; call < 60; call++) {
    vi.advanceTimersByTime(10_000);
    keeper.pageSpoke();
  }
  expect(page.end).not.toHaveBeenCalled();

  // Silence is counted in steps of 2 s and checked before each is added: the eleventh step finds
  // the full 20 s.
  vi.advanceTimersByTime(22_000);
  expect([page.end.mock.calls.length, log.mock.calls]).toEqual([1, [['error', 'renderer unresponsive']]]);
});
