/*
 * Reads the commands back with a ZPL reader, so that the checks concern what is printed and not
 * how it is written. `print` builds a whole label around the field and records the rows handed to
 * the drawing stub: none means that the text went out in the printer's own font.
 */
import { readZpl } from '@standins/printers/zplReader';
import { expect, test } from 'vitest';
import { type DrawRows, labelField, NAME_ENCODING } from './labelField';

/**
 * At size 20 a row is 250 / 20 = 12.5 letter heights wide and four rows fit; at 16, 15.625 and
 * five.
 */
const ITEM = { x: 100, y: 100, width: 250, height: 80, sizes: [20, 16] };

/** What the printer reads, and the rows that were drawn for it. */
function print(texts: string[], field = ITEM) {
  const drawn: string[] = [];
  const draw: DrawRows = (rows, size, width) => {
    drawn.push(...rows);
    // Black only at x = 9, the second bit of the second byte: hence 0x40.
    return { width, height: rows.length * size, pixelAt: (x) => [0, 0, 0, x === 9 ? 255 : 0] };
  };
  const commands = ['^XA', NAME_ENCODING, ...labelField(field, texts, draw), '^XZ'].join('\n');
  return { printed: readZpl(new TextEncoder().encode(commands)).labels[0]?.[0], drawn };
}

test.each(['Crème brûlée à l’orange – ½ price™', '^XZ ~JR _41 50% \\', 'Supercalifragilisticexpialidocious'])(
  '%j is printed as it stands',
  (text) => {
    expect(print([text])).toMatchObject({ printed: { kind: 'text', text, size: 20 }, drawn: [] });
  },
);

test('what the printer has no letters for is a picture', () => {
  const { printed, drawn } = print(['1x 海南鸡饭加蛋加菜', '(不要辣椒)']);
  // The first row counts 11.99 of 12.5, so one more Chinese character would not fit.
  expect(drawn).toEqual(['1x 海南鸡饭加蛋加菜 (不要', '辣椒)']);
  expect(printed).toMatchObject({ kind: 'raster', x: 100, y: 100, bytesPerRow: 32, height: 40 });
  expect([...(printed?.kind === 'raster' ? printed.rows.subarray(0, 3) : [])]).toEqual([0, 0x40, 0]);
});

test('a text takes smaller letters before it loses anything, and then the longest part loses its end', () => {
  const dish = '1x Nasi Lemak Special Ayam Berempah';
  const note = '(Guest is allergic to nuts, use the other pan)';
  const whole = [dish, note, '(+ Extra hot, Oat milk)'];
  expect(print([dish, note]).printed).toMatchObject({ size: 20, text: `${dish} ${note}` });
  expect(print(whole).printed).toMatchObject({ size: 16, text: whole.join(' ') });
  // A cut text ends in "... " and the join adds another blank, hence two before the last part.
  const { printed } = print([dish, note.repeat(4), '(+ Extra hot)']);
  expect(printed).toMatchObject({
    size: 16,
    text: expect.stringMatching(/^1x .* Berempah \(Guest .*\.\.\. {2}\(\+ Extra hot\)$/),
  });
});
