import { layCable } from '@tests/support/cable';
import { type RunningTerminalOptions, runTerminal } from '@tests/support/runningTerminal';
import { QUICK_SERVICE } from '@tests/support/steps/menu';
import { startTestStandins } from '@tests/support/terminal';

export const TOAST = 'Avocado Toast';
export const GRANOLA = 'Granola Bowl';
export const SHAKSHUKA = 'Shakshuka';
export const MEMBER = { name: 'Nurul Huda', phone: '0125550101', credit: 15_000 };
export const TOP_UP = { paid: 10_000, bonus: 1000 };
export const FLOAT = 20_000;
export const PRINTERS = { counter: 'Receipt', bar: 'Bar receipts' };

/** A zone in which it is about noon, so that no midnight cuts the day in two. These names have the sign reversed. */
function zoneAtNoon(): string {
  const hoursBehind = new Date().getUTCHours() - 12;
  return `Etc/GMT${hoursBehind < 0 ? '' : '+'}${hoursBehind}`;
}

/** The demo restaurant with a counter for the tables, a quick-service bar, and a terminal for the kitchen. */
export async function openRestaurant() {
  const world = await startTestStandins();
  const till = { enabled: true, print_on_close: true };
  world.update(world.demo, 'till_settings', { outlet_id: world.demo.outletId }, till);
  const barCable = await layCable(world);
  const TZ = zoneAtNoon();
  const ipOf = (host: number) => `${world.printerRange}.${host}`;
  const run = (host: number, options: RunningTerminalOptions) =>
    runTerminal({ ...options, world, env: { TZ, OWN_IPV4: ipOf(host), ...options.env } });
  await world.addPrinter(PRINTERS.bar, ['Receipt Printer']);
  const printingOn = (name: string) => ({ savedPrinterSlice: { printers: world.savedPrinters(name, 'Kitchen') } });
  const feedsKitchen = { isEnabled_printKp_QrOrdering: true, isEnabled_printKp_platformIntegration: true };

  return {
    world,
    barCable,
    kitchenIp: ipOf(2),
    counter: await run(1, { state: { ...printingOn(PRINTERS.counter), generalSetting: feedsKitchen } }),
    bar: await run(3, {
      posId: 'POS2',
      env: barCable.env,
      state: { ...printingOn(PRINTERS.bar), generalSetting: QUICK_SERVICE },
    }),
    kitchen: await run(2, { posId: 'POS3', window: { width: 1920, height: 1080 } }),
  };
}

export type Restaurant = Awaited<ReturnType<typeof openRestaurant>>;
