/*
 * Follows one terminal through the life of its printer list: search, adding, test pages, a
 * breakdown, a removal and an entry typed by hand. The stages build on each other, since each
 * takes the list as the one before left it. What came out is read from the world's papers, so a
 * message on the screen is not taken as proof of printing. At the end an order has to reach the
 * kitchen and receipt printers, and a restart has to bring the same list back.
 */
import { expect, test } from 'vitest';
import { runTerminal } from './support/runningTerminal';
import { button, eventually, field, openTab, sees, tap } from './support/steps/anyScreen';
import { chooseOption } from './support/steps/cart';
import { openCategory, QUICK_SERVICE, tapItem } from './support/steps/menu';
import {
  addedList,
  addFoundPrinter,
  chooseKitchenLanguage,
  foundList,
  listedAddresses,
  openPrintingSettings,
  pressRow,
  printerCard,
  printerForms,
  searchForPrinters,
  submitPrinters,
  testPrinter,
  toggleRole,
} from './support/steps/printerSettings';
import { startTestStandins } from './support/terminal';

// On macOS the stand-in printers share one address, so no search tells them apart.
const searchingTest = test.skipIf(process.platform === 'darwin');

searchingTest('an owner sets the printers up on opening day', { timeout: 240_000 }, async () => {
  const world = await startTestStandins();
  const at = (host: number) => `${world.printerRange}.${host}`;
  const [receipt, kitchen, bar, labels] = [at(2), at(3), at(10), at(11)];
  // The terminal is given host 1 of the range that the printers are in.
  const terminal = await runTerminal({ world, env: { OWN_IPV4: at(1) }, state: { generalSetting: QUICK_SERVICE } });
  const { page } = terminal;
  const added = addedList(page);

  await openPrintingSettings(page);
  await searchForPrinters(page);
  await sees(page, 'Found printers in local network', /^Other printers ignored .*: 2\./);
  // The order counts here: hosts 2, 3, 10 and 11 stand by number, where sorting them as text would
  // put 10 and 11 before 2.
  expect(await listedAddresses(foundList(page))).toEqual([receipt, kitchen, bar, labels]);
  await addFoundPrinter(page, receipt, 'Receipt Printer');
  await addFoundPrinter(page, kitchen, 'Kitchen');

  // "Add all" with one role forgotten, then completed.
  await pressRow(page, 'Add all available printers');
  // Four printers were found and two are added already, so two forms are left.
  await eventually(() => printerForms(page).count()).toBe(2);
  await toggleRole(printerForms(page).first(), 'Bar');
  await submitPrinters(page);
  // Only the first form has a role by now, so submitting is held up until the last one gets its
  // own.
  await sees(page, "Please fill in the printer's name");
  await toggleRole(printerForms(page).last(), 'Label Printer (S)');
  await submitPrinters(page);
  await eventually(() => listedAddresses(added)).toEqual([receipt, kitchen, bar, labels]);
  expect(await button(page, 'Add All').count()).toBe(0);

  await testPrinter(printerCard(added, receipt));
  await testPrinter(printerCard(added, labels), 'Did the test page come out?', 'Yes');
  await pressRow(page, 'Test Open Cash Drawer');
  // The whole list is compared: one test page, then the drawer, and nothing from the tests of the
  // other printers.
  await eventually(() => world.papers('Receipt')).toEqual([expect.stringContaining('Test Print Receipt'), '[drawer]']);
  expect(world.papers('Labels')).toEqual([expect.stringMatching(/^\[picture .*Sirloin.*Purée/s)]);

  // The bar's printer breaks, and a spare takes its place.
  await world.switchPrinter('Bar', 'off');
  await testPrinter(printerCard(added, bar), 'Printer connection timed out');
  await world.addPrinter('Spare', []);
  const spare = world.savedPrinters('Spare')[0]!.address;
  await tap(printerCard(added, bar), 'Edit');
  // A last part written as 036 is no address to the form, and Save stays disabled.
  await field(page, 'IP Address:').fill(`${world.printerRange}.036`);
  expect(await button(page, 'Save').isDisabled()).toBe(true);
  // The stray letter and the blank have to be dropped on the way, for the card is looked up by the
  // bare address afterwards.
  await field(page, 'IP Address:').fill(`x${spare} `);
  await submitPrinters(page);
  await testPrinter(printerCard(added, spare));
  await eventually(() => world.papers('Spare')).toHaveLength(1);
  await tap(printerCard(added, labels), 'Remove');

  // Typed by hand: a second entry for the kitchen's address, with a port that cannot be.
  await pressRow(page, 'Add Printer IP Manually');
  await field(page, 'IP Address:').fill(kitchen);
  await sees(page, `${kitchen} (Kitchen) is already in the list. A role that both entries have prints twice.`);
  await field(page, 'Port:').fill('99999');
  await toggleRole(printerForms(page), 'Bar');
  await submitPrinters(page);
  // An address that is in the list already brings a warning but is still added, so two cards now
  // carry it.
  await eventually(() => printerCard(added, kitchen).count()).toBe(2);
  // The new entry stands last. Its port of 99999 was accepted by the form, and it is the test
  // print that turns it down.
  await testPrinter(printerCard(added, kitchen).last(), 'The port must be a number from 1 to 65535.');

  await chooseKitchenLanguage(page, '简体中文');
  await openTab(page, 'Order');
  await openCategory(page, 'Rice');
  await tapItem(page, 'Nasi Lemak');
  await chooseOption(page, 'Pre-Settlement Bill');
  // Exactly one docket: the second entry at this address has only the Bar role and adds none. The
  // dish keeps its name while the words around it are in the chosen language.
  await eventually(() => world.papers('Kitchen')).toEqual([expect.stringMatching(/Nasi Lemak.*人数/s)]);
  // Only the newest paper is looked at, since the test page and the drawer come before it.
  await eventually(() => world.papers('Receipt').at(-1)).toMatch(/Nasi Lemak.*Subtotal/s);

  await terminal.closeWindow();
  const again = (await terminal.restart()).page;
  await openPrintingSettings(again);
  // The spare stands where the bar's printer was, because editing keeps the place. The label
  // printer is gone, and the entry typed by hand comes last, with the kitchen's address a second
  // time.
  await eventually(() => listedAddresses(addedList(again))).toEqual([receipt, kitchen, spare, kitchen]);
  await sees(again, '简体中文', /Lantern.*/);
  expect(await again.getByText('Error', { exact: true }).count()).toBe(0);
});
