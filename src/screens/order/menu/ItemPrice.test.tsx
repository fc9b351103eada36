// @vitest-environment happy-dom

import { act, render } from '@testing-library/react';
import { sampleCompany, sampleItem } from '@tests/support/database';
import { createTestTerminal } from '@tests/support/terminal';
import { useTranslation } from 'react-i18next';
import { expect, onTestFinished, test } from 'vitest';
import { formatMoney } from '@/core/money';
import { TerminalProvider } from '@/core/TerminalProvider';
import { i18n } from '@/resources/texts';
import { startMoneyDefaults } from '@/session/operations/companyCurrency';
import { ItemPrice } from './ItemPrice';

/**
 * This component does not call useMoneySettings, unlike ItemPrice. It shows that an amount which
 * merely uses useTranslation follows a change of currency as well.
 */
function Total() {
  const { t } = useTranslation();
  return <p title={t('payment.total')}>{formatMoney(2540)}</p>;
}

test('amounts on the screen follow a change of currency or language together', async () => {
  const terminal = await createTestTerminal();
  // The fixed id makes a second call change the same company instead of adding another.
  const countIn = async (currency: string) =>
    terminal.db.write((tx) => tx.upsert('Company', sampleCompany({ id: 'ours', currency })));
  await countIn('JPY');
  // startMoneyDefaults returns its own clean-up, and onTestFinished runs that even when an
  // expectation fails.
  onTestFinished(startMoneyDefaults(terminal));
  terminal.db.write((tx) => tx.create('ItemV2', sampleItem({ price: 2190 })));
  const { container } = render(
    <TerminalProvider terminal={terminal}>
      <ItemPrice item={terminal.db.query('ItemV2').first()!} />
      <Total />
    </TerminalProvider>,
  );
  // Amounts are whole numbers in the currency's smallest unit. Yen has no decimals, so 2190 reads
  // ¥2,190, and the same number in dollars reads $21.90 below.
  expect(container.textContent).toBe('¥2,190¥2,540');

  await act(() => countIn('USD'));
  expect(container.textContent).toBe('$21.90$25.40');

  // The language alone changes the way the dollar is written, from $ to US$, while the figures
  // stay.
  await act(() => i18n.changeLanguage('cn'));
  expect(container.textContent).toBe('US$21.90US$25.40');
});
