/*
 * Tests the idle queue under fake timers, with frames that never come and idle slots that are
 * collected instead of run. A job therefore runs by a granted slot, its timeout or a flush, and
 * `ran` records the order.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { flushIdleWork, runAfterFrames, runChunksWhenIdle, runWhenIdle } from './idle';

let ran: string[];
let withheldSlots: (() => void)[];
const note = (name: string) => () => void ran.push(name);

// The window is minimised: no frames, and idle slots only when a test grants one.
beforeEach(() => {
  ran = [];
  withheldSlots = [];
  vi.useFakeTimers();
  vi.stubGlobal('requestAnimationFrame', () => 0);
  vi.stubGlobal('requestIdleCallback', (slot: () => void) => withheldSlots.push(slot));
});

afterEach(() => {
  // The queue and its slot flag outlive a test. Running a slot resets the flag and may push a
  // further slot, which this loop also reaches, until the queue is empty.
  for (const slot of withheldSlots) slot();
  vi.unstubAllGlobals();
  vi.useRealTimers();
});

test('an idle slot takes one job, the oldest', () => {
  runWhenIdle(note('first'));
  runWhenIdle(note('second'));
  withheldSlots.shift()!();
  expect(ran).toEqual(['first']);
});

test('without idle slots an overdue job runs, after the older ones and before the younger', () => {
  runWhenIdle(note('patient'), { timeout: 5000 });
  runWhenIdle(note('cancelled')).cancel();
  runWhenIdle(note('urgent'), { timeout: 50 });
  runWhenIdle(note('younger'), { timeout: 300 });
  // The timer of 'urgent' fires and takes the older 'patient' along, while 'younger' waits for its
  // own 300 ms.
  vi.advanceTimersByTime(50);
  expect(ran).toEqual(['patient', 'urgent']);
  vi.advanceTimersByTime(5000);
  expect(ran).toEqual(['patient', 'urgent', 'younger']);
});

test('a flush runs everything once, past a failing job and including what the jobs schedule', () => {
  const logged = vi.spyOn(console, 'error').mockImplementation(() => {});
  runWhenIdle(() => {
    throw new Error('printer on fire');
  });
  runWhenIdle(() => runWhenIdle(note('follow-up')));
  runWhenIdle(note('last'));
  flushIdleWork();
  // The follow-up joins the end of the queue during the flush, so it comes after 'last'.
  expect(ran).toEqual(['last', 'follow-up']);
  vi.runAllTimers();
  expect(ran).toHaveLength(2);
  expect(logged).toHaveBeenCalledOnce();
});

test('chunks cover the list, and a failing chunk ends the walk', async () => {
  const walk = runChunksWhenIdle(
    [...'abcde'],
    (slice, start) => {
      ran.push(`${start}:${slice.join('')}`);
      if (start === 2) throw new Error('bad row');
    },
    { chunkSize: 2 },
  );
  // The rejection is awaited before the timers run, so it never counts as unhandled.
  await Promise.all([expect(walk).rejects.toThrow('bad row'), vi.runAllTimersAsync()]);
  expect(ran).toEqual(['0:ab', '2:cd']);
});

test('work after frames also runs when no frame is drawn, unless cancelled during its delay', () => {
  runAfterFrames(note('first'));
  runAfterFrames(note('second'));
  const delayed = runAfterFrames(note('cancelled'), 1000);
  // The wait for frames gives up at 100 ms and the delay would end at 1100, so the cancel at 500
  // falls within the delay.
  vi.advanceTimersByTime(500);
  delayed.cancel();
  vi.runAllTimers();
  expect(ran).toEqual(['first', 'second']);
});
