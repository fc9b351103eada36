/*
 * Checks that the shell replaces a page stuck in an endless loop, and can still close its window
 * and end its processes.
 */
import { expect, it, onTestFinished } from 'vitest';
import { processesNaming } from './processes';
import { eventually, startDesktopPage, whenLoaded } from './startDesktopPage';

/**
 * The timer lets `evaluate` return before the loop begins; looping at once would leave the call
 * without an answer.
 */
const HANG = 'void setTimeout(() => { for (;;); })';

it('replaces a page that is caught in an endless loop, and closes a window with such a page', async () => {
  const program = await startDesktopPage();
  onTestFinished(program.dispose);

  await whenLoaded(await program.replacePage((page) => page.evaluate(HANG)));
  expect(program.readLog().match(/\[error\].*/g)).toEqual(['[error] renderer unresponsive']);

  await program.page.evaluate(HANG);
  expect(await program.closeWindow()).toBe(0);
  await eventually(() => processesNaming(program.folder)).toEqual([]);
});
