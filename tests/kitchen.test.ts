/*
 * Pairs a till with a kitchen screen, both run as real terminals on their own addresses, and
 * follows orders between them. The first part covers wrong and right pairing codes, ticking and
 * bumping orders, the screen's settings and selling out a dish from the kitchen. The second part
 * kills the screen and puts an impostor at its address while the kitchen printer is off, so an
 * order has nowhere to go until the printer returns. At last the real screen restarts and must
 * catch up without a second paper. The steps build on each other: tables 3, 4 and 5 keep their
 * state from one to the next.
 */
import { asObject } from '@standins/http';
import { startScriptedScreen } from '@standins/kitchen/scriptedScreen';
import { connectScriptedTerminal } from '@standins/kitchen/scriptedTerminal';
import { expect, onTestFinished, test } from 'vitest';
import { KDS_PORT } from '@/kds/rules/protocol';
import { runTerminal } from './support/runningTerminal';
import { button, eventually, field, noDialog, openTab, sees, setClockAhead, tap } from './support/steps/anyScreen';
import { actOnLine, hold, line } from './support/steps/cart';
import { chooseStations, enterPairCode, openKitchenSettings, readPairCode, ticketCard } from './support/steps/kitchen';
import { openCategory, scan, tapItem } from './support/steps/menu';
import { openTable, showView, tableCard } from './support/steps/tables';
import { startTestStandins } from './support/terminal';

test('a till and a kitchen screen: pair, cook, restart, and paper when the screen dies', {
  timeout: 240_000,
}, async () => {
  const world = await startTestStandins();
  // Pairing goes by address, and the impostor later takes over the screen's, so the two terminals
  // need different ones.
  const [tillIp, screenIp] = [`${world.printerRange}.1`, `${world.printerRange}.2`];
  const state = { savedPrinterSlice: { printers: world.savedPrinters() } };
  const { page: till } = await runTerminal({ world, state, env: { OWN_IPV4: tillIp } });
  let screen = await runTerminal({ world, env: { OWN_IPV4: screenIp } });
  // Both variables are assigned again after the restart, because the old page belongs to the
  // killed program.
  let board = screen.page;

  async function orderAt(table: string, ...dishes: string[]) {
    await openTable(till, table, 2);
    await openCategory(till, 'Breakfast');
    await tapItem(till, ...dishes);
    await hold(till);
  }

  /** The banner is gone after a few seconds, so the till is watched from before the kitchen's tap. */
  const tells = (banner: string, kitchenAct: Promise<unknown>) => Promise.all([sees(till, banner), kitchenAct]);

  await openKitchenSettings(board);
  await tap(board, 'Use as kitchen screen', 'Switch');
  await sees(board, 'No orders right now', 'Cloud on');
  const code = await readPairCode(board);

  await openKitchenSettings(till);
  // Picks a code that surely differs from the real one: 000000, or 111111 in case the screen
  // happens to show 000000.
  await enterPairCode(till, screenIp, code === '000000' ? '111111' : '000000');
  await sees(till, /^Wrong code/);
  await field(till, 'Pairing code').fill(code);
  await tap(till, 'Pair');
  await chooseStations(till, 'Kitchen');
  await sees(
    till,
    /^Local network: connected \(\d+ ms\)/,
    'Cloud: connected',
    /^Kitchen → screen Kitchen · kitchen printer \(backup/,
  );
  await sees(board, 'POS connected · 1');

  await openTab(till, 'Order');
  await showView(till, 'Grid');
  await orderAt('3', 'Big Breakfast', 'Shakshuka');
  await orderAt('4', 'Big Breakfast');
  // Both tickets have to be on the board before the first tap, since the checks below tell whether
  // a key acted on the wrong one.
  await ticketCard(board, '4').waitFor();
  await ticketCard(board, '3').getByRole('checkbox').first().click();
  // Table 3 has two dishes and one of them is ticked, hence one cooking and one ready.
  await sees(tableCard(till, '3'), 'Cooking 1 · Ready 1');

  // The tapped line has the focus still: the bump bar's Enter bumps the order, and does not untick it. A scanner's does
  // neither, though it would have chosen the second order.
  await scan(board, '95560012');
  // So soon after it, an Enter would count as the scanner's second one.
  await board.waitForTimeout(200);
  await tells('3 is ready', board.keyboard.press('Enter'));
  // An Undo button on table 4 would mean that the scan or the Enter had bumped that order.
  expect(await button(ticketCard(board, '4'), 'Undo').count()).toBe(0);
  // The count is still 1 / 2: the order was bumped as a whole, and its single tick stayed.
  await sees(ticketCard(board, '3'), '1 / 2', 'Undo');

  // The second of two taps does not land on what takes the button's place.
  await button(ticketCard(board, '3'), 'Undo').dblclick();
  await button(ticketCard(board, '3'), 'Ready').dblclick();
  // Had the second click landed on the Undo that replaces Ready, the order would be open again and
  // this would not appear.
  await sees(ticketCard(board, '3'), 'Undo');

  // Keys are the settings' while they are open, and the new name reaches the back office.
  await tap(board, 'Settings');
  await field(board, 'Screen name').fill('');
  // Typed key by key into the field that fill has just focused. The space and the digits must end
  // up in the name and not act on the tickets behind.
  await board.keyboard.type('Grill 2 0');
  await tap(board, 'Kitchen screen settings');
  await sees(board, 'Grill 2 0', 'Clear done (1)');
  await eventually(() => board.locator('title').textContent()).toBe('Grill 2 0 - Kelvora');
  await eventually(() => world.rows(world.demo, 'kds_station_settings')).toMatchObject([{ name: 'Grill 2 0' }]);
  // The promise rejects when the page may not hold a wake lock, so this also checks the permission
  // to keep the display on.
  expect(await board.evaluate(() => navigator.wakeLock.request('screen').then(({ type }) => type))).toBe('screen');

  await ticketCard(board, '4').getByRole('checkbox').click({ button: 'right' });
  await tells('Big Breakfast is sold out (kitchen).', tap(board.getByRole('dialog'), 'Sold out'));
  await eventually(() => world.rows(world.demo, 'items', { title_name: 'Big Breakfast' })).toMatchObject([
    { is_sold_out: true },
  ]);
  await noDialog(board);
  await tap(board, 'Sold out');
  await tells('Big Breakfast is back in stock.', board.locator('button[aria-description="Big Breakfast"]').click());
  // Up to here the screen took every order, so the backup printer has had nothing to do.
  expect(world.papers('Kitchen')).toEqual([]);

  const prober = await connectScriptedTerminal(screenIp);
  prober.send('probe', {});
  // The real screen's id is read while it still runs, because the impostor has to present the same
  // one.
  const { kdsId } = asObject((await prober.next()).body);
  prober.close();
  await screen.killShell();
  const impostor = await startScriptedScreen({ kdsId: `${kdsId}`, isOlder: true, isEager: true }, screenIp, KDS_PORT);
  onTestFinished(impostor.stop);
  // With the printer off as well, both ways to the kitchen are closed and the next order has to
  // wait.
  await world.switchPrinter('Kitchen', 'off');
  await orderAt('5', 'Big Breakfast', 'Shakshuka');
  await openTable(till, '5');
  // Voided while the order is still undelivered. The paper printed later must therefore leave this
  // dish out.
  await actOnLine(line(till, 'Shakshuka'), 'Void');
  // In place of the waits for paper and for the banner.
  await setClockAhead(till, 31_000);
  await sees(till, /unreachable: 1 order waiting. The kitchen printer couldn't/);
  await tap(till, /Tap to make smaller/);
  // Making the banner smaller does not hide the problem: a button with the count takes its place.
  await button(till, 'Kitchen: 1 not sent').waitFor();

  await world.switchPrinter('Kitchen', 'on');
  await hold(till);
  await openTab(till, 'Settings');
  await tap(till, 'Print now');
  await sees(till, /printed on paper$/);
  await eventually(() => world.papers('Kitchen')).toEqual([expect.stringContaining('Big Breakfast')]);
  expect(world.papers('Kitchen')[0]).not.toContain('Shakshuka');

  expect(impostor.heard('probe')).not.toEqual([]);
  // The till did find the impostor, as the probe shows, but it neither greeted it nor gave it a
  // ticket.
  expect([...impostor.heard('hello'), ...impostor.heard('ticket.upsert')]).toEqual([]);
  // Frees the address and port for the real screen. The stop registered with onTestFinished covers
  // a failure before this line.
  impostor.stop();
  screen = await screen.restart();
  board = screen.page;
  await sees(ticketCard(board, '4'), 'Big Breakfast');
  // The order that went to paper still reaches the restarted screen, with the void marked on it.
  await sees(ticketCard(board, '5'), 'VOID');
  await till.getByText('Not confirmed by a kitchen screen').waitFor({ state: 'detached' });
  // The late delivery to the screen must not cause another print, so the count stays at one.
  expect(world.papers('Kitchen')).toHaveLength(1);

  await tap(board, 'Settings', 'New code');
  await tap(board.getByRole('dialog'), 'New code');
  await sees(till, /has a new pairing code/);
  await tap(board, 'Kitchen screen settings');

  await board.setViewportSize({ width: 420, height: 800 });
  await button(board, 'More').waitFor();
  // A scroll width equal to the viewport's 420 means that nothing sticks out sideways on a narrow
  // display.
  await eventually(() => board.evaluate(() => document.documentElement.scrollWidth)).toBe(420);
});
