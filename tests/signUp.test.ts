import fs from 'node:fs';
import path from 'node:path';
import { PROJECT_FOLDER } from '@app/dataFolder';
import type { Standins, TableName, Values } from '@standins/index';
import { SMALLEST_WINDOW, startProgram } from '@tests/support/program';
import { button, choose, eventually, field, noDialog, openTab, sees, tap } from '@tests/support/steps/anyScreen';
import { checkOut } from '@tests/support/steps/cart';
import { paymentTile, payWith } from '@tests/support/steps/checkout';
import { openKitchenSettings } from '@tests/support/steps/kitchen';
import { tapItem } from '@tests/support/steps/menu';
import { chooseSetting, openSettings } from '@tests/support/steps/settings';
import { openTable, tableCard } from '@tests/support/steps/tables';
import { logInOperator, logOutOperator } from '@tests/support/steps/wayIn';
import { settingsFor, startTestStandins } from '@tests/support/terminal';
import type { Page } from 'playwright-core';
import { expect, onTestFinished, test } from 'vitest';

const OWNER = { email: 'mei@kopi.example', password: 'two kaya toasts' };

const tick = (page: Page, name: RegExp | string) => page.getByLabel(name).click();
/**
 * How many pixels of the screen's content do not fit. Zero means that nothing needs scrolling even
 * in the smallest window.
 */
const overflowOf = (page: Page) =>
  page
    .locator('main')
    .last()
    .evaluate((main) => main.scrollHeight - main.clientHeight);

async function press(page: Page, ...keys: string[]) {
  for (const key of keys) await page.keyboard.press(key);
}

async function answerAboutTheBusiness(page: Page) {
  await sees(page, 'This helps us set up Kopi Corner correctly.');
  await noDialog(page);
  // This is the first page, so there is nothing to go back to.
  expect([await button(page, 'Back').isEnabled(), await overflowOf(page)]).toEqual([false, 0]);

  const country = button(page, /^Country & currency/);
  const search = field(page, 'Search country');
  const hasFocus = (place: typeof search) => eventually(() => place.evaluate((own) => own === document.activeElement));
  await country.click();
  await hasFocus(search).toBe(true);
  // The text goes to whatever has the focus, so this works only because the search field took it
  // on opening. One step down and Enter then choose the United Kingdom.
  await page.keyboard.type('united');
  await press(page, 'ArrowDown', 'Enter');
  await sees(page, 'United Kingdom · GBP');
  await noDialog(page);
  await hasFocus(country).toBe(true);
  // The browser answers with the font faces that cover the text. One face means that the Flags
  // font is declared and holds this flag.
  expect(await page.evaluate(async () => (await document.fonts.load('1em Flags', '🇬🇧')).length)).toBe(1);

  // The dialling code opens a list with the same search field. With no match Enter must choose
  // nothing, and Escape closes the list.
  await tap(page, /\+\d+$/);
  await search.fill('no such place');
  await sees(page, 'No country found');
  await press(page, 'Enter', 'Escape');
  await noDialog(page);
  // Opened again, the list is complete, so the search of before has not been kept.
  await tap(page, /\+\d+$/);
  expect(await page.getByRole('option').count()).toBe(197);
  // The phone's country differs from the business's on purpose: the stored row must hold +65 next
  // to GBP.
  await page.getByRole('option', { name: 'Singapore' }).click();
  await noDialog(page);
  await field(page, 'Business phone').fill('6123 4567');
  // Enter in the last field sends the page off, as the button would.
  await press(page, 'Enter');
}

/** The wizard's stylesheet comes last, and could put the shared widgets back to how they look without their screens. */
const repeatedRules = (page: Page) =>
  page.evaluate(() => {
    const rules = [...document.styleSheets].flatMap((sheet) => [...sheet.cssRules]).map(({ cssText }) => cssText);
    // A rule counts as repeated when the same text stands earlier. In a, b, a the last one has
    // place 2 but is first found at 0, so it is returned.
    return rules.filter((rule, place) => rules.indexOf(rule) < place);
  });

/** The rows that the README names are enough to open a restaurant. */
async function sellWithLeastRows(world: Standins, page: Page, owner: { schema: string; userId?: string }) {
  const readme = fs.readFileSync(path.join(PROJECT_FOLDER, 'README.md'), 'utf8');
  function enter<Name extends TableName>(table: Name, row: Values<Name>) {
    // Each table and column entered here must stand in the README between backticks, so the test
    // fails when the README leaves out a name it relies on.
    for (const name of [table, ...Object.keys(row)]) expect(readme).toContain(`\`${name}\``);
    world.seed(owner, table, [row]);
  }
  // These two rows must be there already after the registration, since the rows entered below
  // refer to their ids.
  const [online] = world.rows(owner, 'payment_methods', { quarnFuncId: 3 });
  const outlet = world.rows(owner, 'outlets')[0]!;
  enter('items', { title_name: 'Kaya Toast', price: 350, kpList: [1] });
  enter('kp_assigns', { posId: 'POS1', kpNo: 1, kpId: 'Kitchen' });
  enter('payment_options', { name: 'Midtrans QRIS', paymentMethod_id: online?.id, secret_key: 'key' });
  enter('tables', { table_number: '7', outlet_id: outlet.id });
  enter('operators', { operatorName: 'Mei', pin: '2468', outlet_assigned: [outlet.id] });
  enter('pos_details', { pos_id: 'POS2', pos_title: 'Bar' });
  enter('tax', { name: 'Service tax', tax_percentage: 6 });
  // The tax was entered without a number of its own, so the row is read back to link the sales
  // category to it.
  const [tax] = world.rows(owner, 'tax');
  world.update(owner, 'sales_categories', { categoryName: 'Dine In' }, { taxId_int: [tax!.id_int] });
  world.update(owner, 'outlets', { id: outlet.id }, { isEnableOperator: true });
  world.update(owner, 'companies', { title: 'Kopi Corner' }, { is_enabled_kds: true });

  // The rows went straight into the back end, so the program has to sync before it can show them.
  await openTab(page, 'Settings');
  await tap(page, /^Connectivity/, 'Sync');
  await sees(page, 'Sync completed!');
  await tap(page.getByRole('dialog'), 'Back');
  await noDialog(page);
  await openKitchenSettings(page);
  await sees(page, 'Kaya Toast', /^Kitchen → nowhere/);

  await openSettings(page, 'Display');
  await chooseSetting(page, 'Table Layout Mode', 'Normal Table Listing');
  await openTab(page, 'Order');
  await sees(page, 'Log in with your PIN');
  await logInOperator(page, '2468');
  await tableCard(page, '7').waitFor();
  await logOutOperator(page);
  // The till is changed while nobody is logged in. The payment at the end must carry POS2, which
  // shows that the choice took effect.
  await choose(page.getByRole('combobox').last(), 'POS2 Bar');
  await logInOperator(page, '2468');
  await openTable(page, '7', 2);
  await tapItem(page, 'Kaya Toast');
  await checkOut(page);
  await paymentTile(page, 'Midtrans QRIS').waitFor();
  await payWith(page, 'Cash');
  // The dish costs 350 and 6 percent tax makes it 371, so the 370 expected here is the rounded
  // amount for cash.
  await eventually(() => world.rows(owner, 'transactions', { status: 'Paid' })).toMatchObject([
    { table_number: '7', paymentPosName: 'Mei', pos_id: 'POS2', grand_total_amount: 370 },
  ]);
}

test('a new owner registers at the second try, answers four pages and sells a first dish', {
  timeout: 240_000,
}, async () => {
  const world = await startTestStandins();
  const program = await startProgram({ window: SMALLEST_WINDOW, env: { ...settingsFor(world), KELVORA_SPLASH: '0' } });
  onTestFinished(program.dispose);
  const { page } = program;

  await field(page, 'Email').fill(OWNER.email);
  await field(page, 'Password').fill(OWNER.password);
  await tap(page, 'Register New Account');
  // The spaces around the name must be gone in the stored row.
  await field(page, 'Account Name').fill(' Kopi Corner ');
  await tap(page, 'Register');
  await sees(page, 'Passwords do not match');
  expect(await overflowOf(page)).toBe(0);
  await field(page, 'Confirm Password').fill(OWNER.password);
  const body = { message: 'No company today' };
  // The fault strikes once, so the first complete registration shows the server's message and the
  // same button succeeds at the next press.
  world.addFault({ path: '/rest/v1/rpc/register_user_company', kind: 'status', status: 400, body, times: 1 });
  await tap(page, 'Register');
  await sees(page, body.message);
  await tap(page, 'Register');

  await answerAboutTheBusiness(page);
  await sees(page, 'What kind of store?');
  expect(await button(page, 'Continue').isEnabled()).toBe(false);
  await tick(page, /Food & Drink/);
  // The second click must not carry over to the next page and skip it, or the needs below could
  // not be ticked.
  await button(page, 'Continue').dblclick();
  for (const need of ['Gift cards', 'Manage staff']) await tick(page, need);
  await tap(page, 'Continue');
  await field(page, 'Referral code (optional)').fill('WELCOME');
  // Going back and forth must keep the referral code. If it were lost, no user could be found by
  // it further down.
  await tap(page, 'Back', 'Continue');
  expect([await button(page, 'Finish setup').isEnabled(), await overflowOf(page)]).toEqual([false, 0]);
  await tick(page, 'Single outlet');
  await tap(page, /^How did you hear about us/);
  await page.getByRole('option', { name: 'Friend or colleague' }).click();
  // A double click must still store the answers once, which the count of onboarding requests
  // confirms later.
  await button(page, 'Finish setup').dblclick();

  await sees(page, "You're all set!");
  // Counted here because the steps before may have signed in too. The double click that follows
  // may add exactly one.
  const signIns = world.requests('/auth/v1/token').length;
  await button(page, 'Continue to app').dblclick();
  await eventually(() => page.getByRole('combobox').allTextContents()).toEqual(['Kopi Corner', 'POS1 Counter']);
  await tap(page, 'Login', 'Enter POS');
  expect(await repeatedRules(page)).toEqual([]);
  await tap(page, 'New Bill', 'Confirm');
  await sees(page, 'Go to Dashboard to manage items and settings.');

  // The test does not know the id that the new user was given, so it takes it from the referral
  // code, which notes who used it.
  const userId = world.rows(world.demo, 'referral_codes')[0]?.used_by?.[0];
  // Only gift cards and staff were ticked, so payments has to be among the needs without a tick.
  expect(world.rows({ schema: 'app_public', userId }, 'onboarding_info')).toMatchObject([
    {
      id: userId,
      business_name: 'Kopi Corner',
      business_phone: '+65 6123 4567',
      country_currency: 'GBP',
      store_type: 'fnb',
      needs: ['payments', 'gift', 'staff'],
      company_type: 'single',
      hear_about_us: 'friend',
    },
  ]);
  expect(world.requests('/rest/v1/onboarding_info')).toHaveLength(1);
  expect(world.requests('/auth/v1/token')).toHaveLength(signIns + 1);
  expect(program.readLog()).not.toContain(OWNER.password);

  // Leaves the bill opened above, so that the sale can begin from the tabs.
  await tap(page, 'Hold/Back');
  await sellWithLeastRows(world, page, { schema: 'app_public', userId });
});
