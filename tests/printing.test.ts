/*
 * Follows dockets from the order to the printers when something breaks on the way. The first test
 * places orders from phones, switches printers off one after the other and kills the page in the
 * middle of a job. The second voids and holds dishes while the kitchen's printer is off, and goes
 * through a kill and a closed window before the docket is printed again or settled by hand. What
 * printed is read from the world's papers, and what did not must be named on the page.
 */
import { demoId } from '@standins/index';
import { runTerminal } from '@tests/support/runningTerminal';
import { eventually, noDialog, sees, tap } from '@tests/support/steps/anyScreen';
import { actOnLine, hold, line } from '@tests/support/steps/cart';
import { tapItem } from '@tests/support/steps/menu';
import { GRID_POS, openTable, tableCard } from '@tests/support/steps/tables';
import { startTestStandins } from '@tests/support/terminal';
import { expect, test } from 'vitest';

test('orders reach their printers, a dead printer is named, and a docket cut off by a crash is owned up to', async () => {
  const world = await startTestStandins();
  const program = await runTerminal({
    world,
    state: {
      savedPrinterSlice: { printers: world.savedPrinters() },
      generalSetting: { isEnabled_printKp_QrOrdering: true, kpPrintingLanguage: 'cn' },
    },
  });
  const { page } = program;
  const orderAt = (table: string) =>
    world.placeQrOrder(world.demo, {
      tableId: demoId('table', table),
      lines: ['Nasi Lemak', 'Teh Tarik'].map((name) => ({ itemId: demoId('item', name) })),
    });
  // An order placed before the terminal has joined its outlet could go out with nobody listening.
  await eventually(() => world.joined(world.demo.outletId)).toBe(1);

  orderAt('5');
  // The heading must be in Chinese characters, which `\p{Script=Han}` matches only with the `u`
  // flag. The `s` flag lets the dots run over line breaks.
  await eventually(() => world.papers('Kitchen')).toEqual([expect.stringMatching(/\p{Script=Han}+: 5.*Nasi Lemak/su)]);
  await eventually(() => world.papers('Bar')).toEqual([expect.stringContaining('Teh Tarik')]);
  // Food and drink went to separate printers above, but the label printer gets both, in one job.
  await eventually(() => world.papers('Labels')).toEqual([expect.stringMatching(/1x Nasi Lemak.*1x Teh Tarik/s)]);

  await world.switchPrinter('Bar', 'off');
  orderAt('6');
  await sees(page, 'Printing Failed!', /^Table 6 · Not printed at 127\./);

  // Labels are tried three times, which leaves a slow machine time to crash while the order still waits.
  await world.switchPrinter('Labels', 'off');
  orderAt('7');
  // The third docket, after those of tables 5 and 6, shows that table 7 is being printed. A kill
  // before that would not cut off a job halfway.
  await eventually(() => world.papers('Kitchen')).toHaveLength(3);
  await sees(await program.killPage(), /^Table 7 · Printing was interrupted/);
  // Still three after the page is back: the order that was cut off is reported and does not print
  // a second time by itself.
  expect(world.papers('Kitchen')).toHaveLength(3);
});

test('what the kitchen may not have on paper stays in sight, after a kill and a closed window too', async () => {
  const world = await startTestStandins();
  const printers = world.savedPrinters('Receipt', 'Kitchen');
  const program = await runTerminal({ world, posId: GRID_POS, state: { savedPrinterSlice: { printers } } });
  await openTable(program.page, '3', 2);
  await tapItem(program.page, 'Avocado Toast', 'Granola Bowl');
  await hold(program.page);
  // The dishes have to be on paper before the printer goes off, so that the void below concerns
  // something the kitchen has already been told to cook.
  await eventually(() => world.papers('Kitchen')).toHaveLength(1);

  await world.switchPrinter('Kitchen', 'off');
  await openTable(program.page, '3');
  await actOnLine(line(program.page, 'Granola Bowl'), 'Void');
  // The page is killed right after the void, with no wait for its docket, and the notice is looked
  // for on the page that comes up next.
  await sees(await program.killPage(), /^Table 3 · VOIDED · Printing was interrupted/);
  await openTable(program.page, '4', 1);
  await tapItem(program.page, 'Shakshuka');
  await hold(program.page);
  // Closed right after the hold, so table 4 has its notice only from what was kept across the
  // restart.
  await program.closeWindow();

  const { page } = await program.restart();
  await sees(page, /^Table 4 · Printing was interrupted/);
  // One docket for each of the two tables, which makes the 2 in the button's name below.
  for (const name of ['3', '4']) await tableCard(page, name).getByRole('img', { name: 'Not sent 1' }).waitFor();

  await world.switchPrinter('Kitchen', 'on');
  await tap(page, 'Kitchen printer: 2 not sent');
  const list = page.getByRole('dialog', { name: 'Kitchen printer: 2 not sent' });
  await tap(list.getByRole('listitem').filter({ hasText: 'Table 3' }), 'Re-print Kitchen Receipt');
  // The docket of the first hold is still among the papers, so this one is looked for in the list
  // and not compared with the whole of it. It carries both marks, the reprint above the void.
  await eventually(() => world.papers('Kitchen')).toContainEqual(
    expect.stringMatching(/--REPRINT--\n--VOIDED--.*Granola Bowl/s),
  );
  // Settles table 4 without paper: its mark goes away, and the dish must not turn up at the
  // printer that is working again.
  await tap(page.getByRole('dialog'), 'Kitchen knows');
  await noDialog(page);
  await tableCard(page, '4').getByRole('img').waitFor({ state: 'detached' });
  expect(world.papers('Kitchen').join()).not.toContain('Shakshuka');
});
