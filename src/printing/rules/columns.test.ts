/*
 * Pins the exact output of the column formats, padding and escapes included, for the printer SDK
 * and for narrow paper. The expected lines are joined with the line break and escapes that a
 * format puts before each continuation, so a change to those shows up here as well.
 */
import { expect, test } from 'vitest';
import { formatColumns3x16, formatColumns7x20x11, formatColumns11x8, formatColumns23x16 } from './columns';
import { padToDisplayWidth } from './displayWidth';
import { formatEsc58Columns3x12, formatEsc58Columns4x19x7 } from './documents/narrowPapers';

// A Chinese character takes two columns and an accented Latin one takes one, so "Café 冰" is 7 wide
// and gets one blank. The last text is longer than its width and must come back whole.
test.each([
  ['海南鸡', 10, '海南鸡    '],
  ['Café 冰', 8, 'Café 冰 '],
  ['twelve chars', 10, 'twelve chars'],
])('pads %j to %i columns', (text, width, padded) => {
  expect(padToDisplayWidth(text, width)).toBe(padded);
});

// The quantity 1.25 needs four columns instead of three. The name gives one up, keeps 15, and its
// last character moves to the next line.
test.each([
  ['123', 'Exactly sixteen!', ['123 Exactly sixteen!']],
  ['1.25', 'Exactly sixteen!', ['1.25 Exactly sixteen', '    !               ']],
  [
    '2',
    'Hainanese chicken rice with extra chilli',
    ['2   Hainanese chicke', '    n rice with extr', '    a chilli        '],
  ],
])('lays out the kitchen line %j %j', (quantity, name, lines) => {
  expect(formatColumns3x16(quantity, name)).toBe(lines.join('\r\n\x1b|lA\x1b|!bC\x1b|2C\x1b|0fT '));
});

// Blanks inside an amount are dropped first. SGD1,234.50 then needs 11 columns, so the label
// shrinks from 11 to 8. The long label would need 7 more, but RM5.00 leaves only 2, so it breaks.
test.each([
  ['Total:', 'RM29.00', ['Total:       RM29.00']],
  ['Total:', 'RM 129.00', ['Total:      RM129.00']],
  ['Total:', 'SGD 1,234.50', ['Total:   SGD1,234.50']],
  ['Jumlah keseluruhan', 'RM\u00a05.00', ['Jumlah kese   RM5.00', 'luruhan             ']],
])('lays out the total line %j %j without losing or repeating a digit', (label, amount, lines) => {
  expect(formatColumns11x8(label, amount)).toBe(lines.join('\r\n\x1b|bC\x1b|cA\x1b|2C '));
});

test('on narrow paper a long number takes its columns from the name', () => {
  expect(formatEsc58Columns4x19x7('2', 'Nasi Lemak Special', '12345.67')).toBe('2    Nasi Lemak Special 12345.67');
  expect(formatEsc58Columns3x12('1.25', 'Salmon Belly Sashimi')).toBe('1.25 Salmon Bell\r\n    y Sashimi   ');
});

test('normal lines are 40 wide whatever they hold', () => {
  // Both columns cut, so there is no second line. The amount loses its blanks here, while the
  // three-column format below keeps the one in "RM 9.00".
  expect(formatColumns23x16('Service charge of ten percent', 'IDR  1 234 567 890')).toBe(
    'Service charge of ten p    IDR1234567890',
  );
  expect(formatColumns7x20x11('12 pieces', 'Satay', 'RM 9.00')).toBe('12 piec Satay                    RM 9.00');
});
