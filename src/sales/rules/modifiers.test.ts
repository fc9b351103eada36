/*
 * Checks how stored modifier details are read, priced and turned into a cart key; unreadable
 * details give null and never throw.
 */
import { expect, it } from 'vitest';
import { cartModifiersKey, modifierNames, parseModifierDetail, pricedModifiers } from './modifiers';

it.each([
  ['{"id":7,"name":"Hot","price":"150","type":"x"}', { id: '', name: 'Hot', price: 150, type: 'modifier' }],
  ['{"id":"m","name":"Hot","price":"free"}', { id: 'm', name: 'Hot', price: 0, type: 'modifier' }],
  ['{"id":"m"}', null],
  ['null', null],
  ['Hot', null],
])('reads the stored detail %s', (text, detail) => {
  expect(parseModifierDetail(text)).toEqual(detail);
});

it('keeps the price of each of two modifiers with one name', () => {
  // The broken detail is dropped. Each match is used up, so the second Extra gets 200 and not 100
  // again; Hot has no detail and costs 0.
  const modifierDetails = ['{"name":"Extra","price":100}', 'broken', '{"name":"Extra","price":200}'];
  expect(pricedModifiers({ modifiers: ['Hot', 'Extra', '', 'Extra'], modifierDetails })).toEqual([
    { name: 'Hot', price: 0 },
    { name: 'Extra', price: 100 },
    { name: 'Extra', price: 200 },
  ]);
});

it('keys a choice by its names, whatever their order', () => {
  // The empty name and the repeat fall away, and the capital sorts first.
  expect(cartModifiersKey(modifierNames(['a', { name: 'B' }, {}, '', 'a']))).toBe('B\u001fa');
  expect(cartModifiersKey(undefined)).toBe('');
});
