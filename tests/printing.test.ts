import { demoId } from '@standins/index';
import { runTerminal } from '@tests/support/runningTerminal';
import { eventually, sees } from '@tests/support/steps/anyScreen';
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
  await eventually(() => world.joined(world.demo.outletId)).toBe(1);

  orderAt('5');
  await eventually(() => world.papers('Kitchen')).toEqual([expect.stringMatching(/\p{Script=Han}+: 5.*Nasi Lemak/su)]);
  await eventually(() => world.papers('Bar')).toEqual([expect.stringContaining('Teh Tarik')]);
  await eventually(() => world.papers('Labels')).toEqual([expect.stringMatching(/1x Nasi Lemak.*1x Teh Tarik/s)]);

  await world.switchPrinter('Bar', 'off');
  orderAt('6');
  await sees(page, 'Printing Failed!', /^Table 6 · Not printed at 127\./);

  // Labels are tried three times, which leaves a slow machine time to crash while the order still waits.
  await world.switchPrinter('Labels', 'off');
  orderAt('7');
  await eventually(() => world.papers('Kitchen')).toHaveLength(3);
  await sees(await program.killPage(), /^Table 7 · Printing was interrupted/);
  expect(world.papers('Kitchen')).toHaveLength(3);
});
