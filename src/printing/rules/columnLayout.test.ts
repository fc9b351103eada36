/*
 * Checks how texts become lines of a fixed width on paper, and the character handling that this
 * rests on. A table names a format, its texts and the lines expected of it, and one test sends
 * them through the formatter that FORMATS holds under that name. Smaller tests then take the
 * layout, the replacing of signs, the GBK bytes and the shortening of labels by themselves. The
 * tests share constants only, so their order does not matter.
 */
import { expect, test } from 'vitest';
import { formatColumns } from './columnLayout';
import { displayWidth } from './displayWidth';
import { encodeGbk } from './gbk';
import { formatEscColumns8x18x12, WIDE_PAPER } from './paperFormat';
import { ellipsize, printable } from './printable';

/**
 * The number is the width that each line must fill, blanks included, and the function beside it
 * makes the lines. A new format needs both, since the layout test reads them as a pair.
 */
const FORMATS = {
  item: [40, WIDE_PAPER.item],
  report: [40, WIDE_PAPER.reportFigure],
  words: [40, WIDE_PAPER.reportWords],
  kitchen: [20, WIDE_PAPER.kitchenItem],
  tax: [37, WIDE_PAPER.tax],
  total: [22, WIDE_PAPER.total],
  pair: [40, WIDE_PAPER.pair],
  staff: [40, formatEscColumns8x18x12],
} as const;

// biome-ignore format: the lines are to be read one below the other
const LAYOUTS: [keyof typeof FORMATS, string[], string[]][] = [
  ['item', ['2', 'Nasi Lemak Special Ayam Berempah', '12345.67'], [
    '2    Nasi Lemak Special Ayam    12345.67',
    '     Berempah']],
  ['item', ['12.125', 'Salmon Belly', '9.90'], [
    '12.125 Salmon Belly                 9.90']],
  ['item', ['1', 'Exactly twenty-seven chars!', '1 000'], [
    '1    Exactly twenty-seven chars!    1000']],
  ['item', ['1', 'Twenty-eight-without-a-blank', ''], [
    '1    Twenty-eight-without-a-blan',
    '     k']],
  ['item', ['1', '海南鸡饭加蛋加菜不要辣椒多点酱油', '8.00'], [
    '1    海南鸡饭加蛋加菜不要辣椒多     8.00',
    '     点酱油']],
  ['item', ['', '*  不要花生，客人对花生严重过敏', ''], [
    '     *  不要花生，客人对花生严重',
    '     过敏']],
  ['item', ['1', 'Crème brûlée 60°', '−4.00'], [
    '1    Creme brulee 60°             -4.00']],
  ['report', ['12', 'Total sales', 'MYR\u00a01,234,567.89'], [
    'Total sales           12 MYR1,234,567.89']],
  ['report', ['12345', 'Iced lemon tea without sugar', '€9.00'], [
    'Iced lemon tea       12345       EUR9.00',
    'without sugar']],
  ['words', ['', 'Opened', '21/08/2026 12:45 PM'], [
    'Opened               21/08/2026 12:45 PM']],
  ['words', ['', 'Reason', 'Change was given twice to the guest at table 5'], [
    'Reason                        Change was',
    '                             given twice',
    '                            to the guest',
    '                              at table 5']],
  ['kitchen', ['1.25', 'Salmon Belly Sashimi'], [
    '1.25 Salmon Belly',
    '    Sashimi']],
  ['kitchen', ['1', 'Chicken Rice 海南鸡饭'], [
    '1   Chicken Rice',
    '    海南鸡饭']],
  ['report', ['12', '叉烧 BBQ Pork 烧肉双拼饭', '99.00'], [
    '叉烧 BBQ Pork           12         99.00',
    '烧肉双拼饭']],
  ['tax', ['Service charge 10%', '100.00', '10.00'], [
    'Service charge      100.00      10.00',
    '10%']],
  ['total', ['Jumlah(MYR):', '43.50'], [
    'Jumlah(MYR):     43.50']],
  ['total', ['CREDIT CARD:', '1234567890'], [
    'CREDIT CARD 1234567890']],
  ['total', ['Total(IDR)', '1234567890123'], [
    'Total(IDR)  1234567890',
    '                   123']],
  ['pair', ['Receipt:TEST#A1-0000007', '21/08/26 12:45PM'], [
    'Receipt:TEST#A1-0000007 21/08/26 12:45PM']],
  ['pair', ['OP:Nur Aisha binti Abdul Rahman Putra', 'POS:POS1'], [
    'OP:Nur Aisha binti Abd          POS:POS1']],
  ['staff', ['人数:12', 'OP:Aida', 'POS: Front counter'], [
    '人数:12  OP:Aida        POS:Frontcounter']],
];

test.each(LAYOUTS)('%s: %j', (name, [first = '', second = '', third = ''], expected) => {
  const [width, format] = FORMATS[name];
  // Takes either line ending, because the continuation between lines is up to each layout.
  const lines = format(first, second, third).split(/\r?\n/);
  // The padding is dropped here so that the table above can leave out blanks at the end of a line.
  // The loop below measures the untrimmed lines instead.
  expect(lines.map((line) => line.trimEnd())).toEqual(expected);
  // Both measures have to agree: a sign counted as two columns must also become two bytes, or the
  // columns to its right would shift on paper.
  for (const line of lines) expect([displayWidth(line), encodeGbk(line).length]).toEqual([width, width]);
});

test('a layout names its own gap, centring and continuation', () => {
  // "abcdef" breaks after its four columns and leaves "ef" for the second line. "xy" has three
  // blanks to spare, of which one goes before it and two behind, as half of three is rounded down.
  const columns = [
    { width: 4, overflow: 'break' },
    { width: 5, overflow: 'cut', align: 'centre' },
  ] as const;
  expect(formatColumns({ columns, gap: '||', continuation: '/' }, 'abcdef', 'xy')).toBe('abcd|| xy  /ef  ||     ');
});

// Each control character becomes one blank, so words stay apart. A sign without a counterpart
// becomes one question mark, and a fraction after a digit gets a blank, lest 1¾ read as 11/4.
test.each([
  ['open\x1bp\x00\x19 cut\x1dV\u009b\n', 'open p   cut V  '],
  ['Phở bò, Straße, e\u0301\u00a0₱5 £1 🍜 ผัด', 'Pho bo, Strasse, e PHP5 GBP1 ? ??'],
  ['½ Duck, 1¾ kg, ⅓ Cola® ™ m²', '1/2 Duck, 1 3/4 kg, 1/3 Cola(R) TM m2'],
] as const)('%j is made printable', (text, expected) => {
  expect(printable(text)).toBe(expected);
});

test('GBK holds both kinds of Chinese, and passes commands through', () => {
  // The last byte, 3f, is a question mark: the euro sign has no code here, which is why layouts
  // spell it EUR beforehand.
  expect(Buffer.from(encodeGbk('\x1b@欢歡€')).toString('hex')).toBe('1b40bbb69a673f');
});

test('a text that is too long for a label ends in dots', () => {
  // Ten characters just fit and stay as they are. Of eleven, the first seven are kept, followed by
  // three dots and a blank.
  expect([ellipsize('(no onion)', 10), ellipsize('(no onions)', 10)]).toEqual(['(no onion)', '(no oni... ']);
});
