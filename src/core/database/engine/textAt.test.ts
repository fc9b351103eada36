/*
 * Exercises both ways of decoding, by character codes and by the decoder, up to and beyond 48
 * bytes.
 */
import { expect, it } from 'vitest';
import { textAt } from './textAt';

it('reads short and long texts, plain or not, from the middle of the memory', () => {
  const texts = [
    'Paid',
    'Void',
    'a\0b',
    'Café',
    '椰浆饭',
    '\uFEFFtea',
    'x'.repeat(48),
    'x'.repeat(49),
    `${'x'.repeat(46)}é`,
  ];
  for (const text of texts) {
    // Each é takes two bytes, so the text starts at 2 and is 4 bytes shorter than the memory.
    const memory = new TextEncoder().encode(`é${text}é`);
    expect(textAt(memory, 2, memory.length - 4)).toBe(text);
  }
});
