import { sampleCompany } from '@tests/support/database';
import { createTestTerminal, signIn, startTestStandins } from '@tests/support/terminal';
import { expect, onTestFinished, test } from 'vitest';
import { getMoneySettings } from '@/core/money';
import { RESET_REDUX } from '@/core/store';
import { i18n } from '@/resources/texts';
import { sellingCurrency } from '@/sales/operations/bills';
import { refreshCompanyCurrency, startCurrencyRefresh, startMoneyDefaults } from './companyCurrency';

// The second row has lower case and a trailing blank: 'idr ' has to be stored as 'IDR'.
test.each([
  ['JPY', 'JPY', 392],
  ['idr ', 'IDR', 360],
])('signing in to a company that counts in "%s" stores %s', async (typed, currency, number) => {
  const world = await startTestStandins();
  const terminal = await createTestTerminal({ world });
  // Started before the sign-in, so the test shows that the sign-in itself sets off the refresh.
  onTestFinished(startCurrencyRefresh(terminal));
  await signIn(terminal, world.addCompany({ currency: typed }));

  await expect.poll(() => terminal.store.getState().generalSetting.currency, { timeout: 10_000 }).toBe(currency);
  expect(terminal.store.getState().displaySettings).toMatchObject({ currency_id: number, currency_name: currency });
});

test('an answer that arrives after the sign-out is dropped', async () => {
  const world = await startTestStandins();
  const terminal = await createTestTerminal({ world });
  await signIn(terminal, world.addCompany({ currency: 'JPY' }));
  // Not awaited yet, so that the reset on the next line comes while the answer is still on its
  // way.
  const refresh = refreshCompanyCurrency(terminal);
  terminal.store.dispatch(RESET_REDUX());
  await refresh;
  expect(terminal.store.getState().generalSetting.currency).not.toBe('JPY');
});

test('what is shown and what is sold follow the stored company, and texts the language', async () => {
  const terminal = await createTestTerminal();
  onTestFinished(startMoneyDefaults(terminal));
  // No company is stored so far, so these are the defaults.
  expect(getMoneySettings()).toMatchObject({ currency: 'SGD', precision: 2, locale: 'en-US' });

  terminal.db.write((tx) => tx.create('Company', sampleCompany({ currency: 'IDR' })));
  // IDR brings precision 0 in place of 2. The settings are polled because they may follow the
  // write with a delay.
  await expect.poll(getMoneySettings).toMatchObject({ currency: 'IDR', precision: 0 });
  expect(sellingCurrency(terminal.store.getState())).toBe('IDR');

  await i18n.changeLanguage('cn');
  // The language changes the locale alone; the currency stays that of the company.
  expect(getMoneySettings()).toMatchObject({ currency: 'IDR', locale: 'zh-CN' });
});
