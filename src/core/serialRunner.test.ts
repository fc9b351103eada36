/*
 * Checks both queues with a task that fails ahead of others, since a rejection must reach its own
 * caller and still let the next task start.
 */
import { expect, it } from 'vitest';
import { createSerialRunner, createTurnsBySubject } from './serialRunner';

it('runs tasks one after another, past a failure, and a waiting full run only once', async () => {
  const runner = createSerialRunner();
  let fullRuns = 0;
  const full = async () => void fullRuns++;
  const failed = runner.run(() => Promise.reject(new Error('no')));
  // Both are asked for while the failing task is pending, so the second joins the first and the
  // count is 1.
  const waiting = [runner.runFull(full), runner.runFull(full)];
  await expect(failed).rejects.toThrow('no');
  await Promise.all(waiting);
  expect(fullRuns).toBe(1);
  await runner.runFull(full);
  expect(fullRuns).toBe(2);
});

it('lets a task wait for those of its own subject alone, also past a failure', async () => {
  const inTurn = createTurnsBySubject();
  const started: string[] = [];
  let fail = (_error: Error) => {};
  // `fail` is replaced only once this task starts, which has happened by the time the bar's task
  // is awaited.
  const first = inTurn('kitchen', () => new Promise((_, reject) => (fail = reject)));
  const second = inTurn('kitchen', async () => started.push('kitchen'));
  await inTurn('bar', async () => started.push('bar'));
  expect(started).toEqual(['bar']);
  fail(new Error('no'));
  await expect(first).rejects.toThrow('no');
  await second;
  expect(started).toEqual(['bar', 'kitchen']);
});
