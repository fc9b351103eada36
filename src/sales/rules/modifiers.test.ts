import { expect, it } from 'vitest';
import { cartModifiersKey, modifierNames, modifierPriceMap, parseModifierDetail } from './modifiers';

it.each([
  ['{"id":7,"name":"Hot","price":"150","type":"x"}', { id: '', name: 'Hot', price: 150, type: 'modifier' }],
  ['{"id":"m","name":"Hot","price":"free"}', { id: 'm', name: 'Hot', price: 0, type: 'modifier' }],
  ['{"id":"m"}', null],
  ['null', null],
  ['Hot', null],
])('reads the stored detail %s', (text, detail) => {
  expect(parseModifierDetail(text)).toEqual(detail);
});

it('takes the later of two prices for a name', () => {
  const details = ['{"name":"Egg","price":100}', 'broken', '{"name":"Egg","price":120}'];
  expect([...modifierPriceMap(details)]).toEqual([['Egg', 120]]);
});

it('keys a choice by its names, whatever their order', () => {
  expect(cartModifiersKey(modifierNames(['a', { name: 'B' }, {}, '', 'a']))).toBe('B\u001fa');
  expect(cartModifiersKey(undefined)).toBe('');
});
