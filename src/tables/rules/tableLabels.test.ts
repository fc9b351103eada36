/*
 * Checks the words put before a table's name or an order's number, on screen and in print. Each
 * case changes a few fields of one base request and expects both the separate label and the full
 * text. A null label means that the number is worked into the text, which is what the row of
 * details and the printed line have to handle differently.
 */
import { expect, test } from 'vitest';
import type { TableWording } from '@/core/store';
import { i18n } from '@/resources/texts';
import { formatPrintedTableLine, resolveTableWording, tableWordingRow } from './tableLabels';

const order = { language: 'en', fixed: false, number: '7', defaults: { table: 'Table', openNo: 'No.' } };

// A table word leaves orders at "No." unless the number style is "sameAsTable". In the last case
// "$&" must come out as it is; as a plain replacement string it would insert the matched "{n}"
// instead.
test.each<[TableWording, Partial<typeof order>, string | null, string]>([
  [{}, { fixed: true }, 'Table', 'Table 7'],
  [{ table: 'seat' }, {}, 'No.', 'No. 7'],
  [{ table: 'seat', number: 'hash' }, { fixed: true }, 'Seat', 'Seat 7'],
  [{ table: { custom: { one: 'Hut', other: 'Huts' } } }, { fixed: true, language: 'cn' }, 'Hut', 'Hut 7'],
  [{ table: 'counter' }, { fixed: true, language: 'zh-TW' }, '櫃檯', '櫃檯 7'],
  [{ table: 'counter' }, { fixed: true, language: 'fr' }, 'Counter', 'Counter 7'],
  [{ number: 'hash' }, {}, null, '#7'],
  [{ number: 'numberOnly' }, {}, null, '7'],
  [{ number: 'sameAsTable' }, {}, 'Table', 'Table 7'],
  [{ table: 'lane', number: 'sameAsTable' }, { language: 'cn' }, '球道', '球道 7'],
  [{ number: 'ticket' }, { language: 'ms' }, 'Tiket', 'Tiket 7'],
  [{ number: { custom: 'Buzzer' } }, {}, 'Buzzer', 'Buzzer 7'],
  [{ number: { custom: 'Pager {n}/{n}' } }, { number: '$&7' }, null, 'Pager $&7/$&7'],
])('%j with %j', (wording, request, label, text) => {
  expect(resolveTableWording({ ...order, ...request, wording })).toEqual({ label, text });
});

// The style "hash" yields no label, so the default "No." fills in and the value keeps its "#".
test('a row of details always has a label', () => {
  expect(tableWordingRow({ ...order, wording: { number: 'order' } })).toEqual({ label: 'Order', value: '7' });
  expect(tableWordingRow({ ...order, wording: { number: 'hash' } })).toEqual({ label: 'No.', value: '#7' });
});

// Labels are printed in capitals and followed by a colon or a space. The pager text has no label,
// so it is printed as written, even with the colon style.
test.each([
  [{}, 'en', false, 'printingText.tbl', 'spaced', 'TBL 5'],
  [{}, 'cn', true, 'printingText.table', 'colon', '编号: 5'],
  [{ table: 'seat' }, 'en', false, 'printingText.table', 'colon', 'SEAT: 5'],
  [{ table: 'seat' }, 'ms', false, 'printingText.tbl', 'spaced', 'TEMPAT DUDUK 5'],
  [{ number: { custom: 'Pager {n}' } }, 'en', true, 'printingText.table', 'colon', 'Pager 5'],
] as const)('prints %j in %s', (wording, language, isAutoTable, fixedKey, style, line) => {
  const t = i18n.getFixedT(language);
  expect(formatPrintedTableLine({ wording, language, t, isAutoTable, tableName: '5', fixedKey, style })).toBe(line);
});
