/*
 * Starts two terminals in one world, the second with its own till, staff, window, screen and
 * colour scheme. That one is killed and restarted, and must come back as it was asked for.
 */
import { DEMO_STAFF } from '@standins/index';
import { SMALLEST_WINDOW } from '@tests/support/program';
import { runTerminal } from '@tests/support/runningTerminal';
import { openTab, sees } from '@tests/support/steps/anyScreen';
import { expect, test } from 'vitest';

test('two terminals stand at their tabs in one world, each as it was asked for, also after a restart', async () => {
  const counter = await runTerminal({ language: 'ms' });
  const bar = await runTerminal({
    world: counter.world,
    posId: 'POS2',
    pin: DEMO_STAFF.cashier.pin,
    window: SMALLEST_WINDOW,
    screen: { width: 1080, height: 1920 },
    scheme: 'dark',
  });
  await openTab(counter.page, 'Tetapan');
  expect(counter.world.sessionCount(counter.world.demo.userId)).toBe(2);

  await bar.killShell();
  const { page } = await bar.restart();
  await openTab(page, 'User');
  await sees(page, 'Logged in as: Ben');
  await page.screenshot();
  // This runs in the page. The width is that of the window and the height that of the screen, so
  // 1024 and 1920 show that the two are set separately.
  const shape = () => [innerWidth, screen.height, matchMedia('(prefers-color-scheme: dark)').matches];
  expect(await page.evaluate(shape)).toEqual([1024, 1920, true]);
});
