/*
 * Feeds stored wordings, from usable to broken, through the parser and expects just the usable
 * parts back, or an empty object.
 */
import { expect, test } from 'vitest';
import { parseTableWording } from './parseTableWording';

const word = (one: unknown, other?: unknown) => ({ table: { custom: { one, other } } });

// The noodle emoji takes two UTF-16 units but counts as one character, so "b" and 29 of them fill
// the limit of 30.
test.each<[string, unknown, object]>([
  ['JSON text', '{"table":"seat","number":"hash","colour":"red"}', { table: 'seat', number: 'hash' }],
  ['a record', { number: 'pager' }, { number: 'pager' }],
  ['text that is not JSON', '{table', {}],
  ['JSON that is no record', '"seat"', {}],
  ['nothing', null, {}],
  ['unknown presets', { table: 'hash', number: 'seat' }, {}],
  ['names that every object has', { table: 'constructor', number: 'toString' }, {}],
  ['a padded word without a plural', word('  Booth ', ' '), word('Booth', 'Booth')],
  ['a plural without a word', word(' ', 'Booths'), {}],
  ['words that are not text', { ...word(7), number: { custom: ['x'] } }, {}],
  ['long words', word('a'.repeat(35), `b${'🍜'.repeat(35)}`), word('a'.repeat(30), `b${'🍜'.repeat(29)}`)],
  ['a long number text', { number: { custom: 'n'.repeat(50) } }, { number: { custom: 'n'.repeat(40) } }],
])('parses %s', (_, stored, wording) => {
  // The strict comparison also fails on a key that is present but undefined, so unset parts must
  // be left out.
  expect(parseTableWording(stored)).toStrictEqual(wording);
});
