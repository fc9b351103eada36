// @vitest-environment happy-dom
import { act, render } from '@testing-library/react';
import dayjs from 'dayjs';
import { useTranslation } from 'react-i18next';
import { afterEach, expect, test } from 'vitest';
import { hasText, i18n, printedStatusWord } from '.';

// The translator is shared by all tests here, so each one hands it back in English.
afterEach(() => i18n.changeLanguage('en'));

test.each([
  ['cn', '三月', 'zh-Hans'],
  ['tw', '三月', 'zh-Hant'],
  ['ms', 'Mac', 'ms'],
  ['unheard-of', 'March', 'en'],
])('dates and the document follow a switch to %s at once', (code, month, documentLanguage) => {
  // Starting from Chinese shows that an unknown code brings English back and does not leave the
  // previous language standing.
  void i18n.changeLanguage('cn');
  // Not awaited on purpose: the dates and the document must have changed by the time this call
  // returns.
  void i18n.changeLanguage(code);
  expect(dayjs('2026-03-15').format('MMMM')).toBe(month);
  expect(document.documentElement.lang).toBe(documentLanguage);
});

test.each([
  [0, '0 orders'],
  [1, '1 order'],
  [2, '2 orders'],
])('English counts %i as "%s"', (count, orders) => {
  // English counts 0 as a plural, so it takes the same form as 2.
  expect(i18n.t('kds.banner.unreachable', { name: 'Grill', count })).toBe(
    `Kitchen screen Grill unreachable: ${orders} waiting.`,
  );
});

// Each value means something to a step it might pass through: markup, the `$` patterns of
// `String.replace`, a reference to another text, and a placeholder.
test.each(['<b>Fish & Chips</b>', "$& $1 $$ $'", '$t(actions.ok)', '{{name}}'])(
  'the value %s goes in as it is',
  (name) => {
    expect(i18n.t('kds.soldOut.cannotAdd', { name })).toBe(`${name} is sold out.`);
  },
);

test('a key without a text shows itself, colon and all', () => {
  // With a namespace separator in force, "Error" would be split off at the colon and lost.
  expect(i18n.t('Error: no.such' as never)).toBe('Error: no.such');
});

test('only the key of a text has a text', () => {
  // `till.entry` is a group of texts and not a text, so it counts as absent.
  expect(['till.entry.sale', 'till.entry', 'till.entry.gift'].map(hasText)).toEqual([true, false, false]);
  // @ts-expect-error a mistyped key does not compile
  i18n.t('till.entry.gift');
});

test('the other languages have one text for every count', () => {
  // The count of 2 must find the plain Malay text before the lookup turns to the English plural.
  expect(i18n.getFixedT('ms')('kds.banner.unreachable', { name: 'Gril', count: 2 })).toBe(
    'Skrin dapur Gril tidak dapat dicapai: 2 pesanan menunggu.',
  );
});

test('a screen follows the language while a printer keeps its own', () => {
  // Bound to Chinese here, so the later switches do not reach it.
  const printerT = i18n.getFixedT('cn');
  const Total = () => useTranslation().t('printingText.total');
  const { container } = render(<Total />);
  // `act` lets the redraw finish before the text is read.
  act(() => void i18n.changeLanguage('ms'));
  expect([container.textContent, printerT('printingText.total')]).toEqual(['Jumlah', '总计']);
  act(() => void i18n.changeLanguage('unheard-of'));
  // No catalogue has this code, so the lookup falls back to English.
  expect(container.textContent).toBe('Total');
});

// "Voided Table" is looked up as `printingStatus.voidedTable`. "Rush Order" has no such text, so
// its own words are printed in capitals, even for a Chinese docket.
test.each([
  ['Voided Table', 'ms', 'MEJA DIBATALKAN'],
  ['Change Table', 'cn', '换桌'],
  ['Reprint', 'en', 'REPRINT'],
  ['Rush Order', 'cn', 'RUSH ORDER'],
  ['', 'en', ''],
])('the docket status "%s" prints in %s as "%s"', (status, language, printed) => {
  expect(printedStatusWord(status, language)).toBe(printed);
});
