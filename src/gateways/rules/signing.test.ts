/*
 * Pins the exact text and signatures for fixed input, so that a change in member order, null
 * handling or escaping shows at once.
 */
import { expect, test } from 'vitest';
import { base64Of, revenueMonsterJson, signedFiuuForm, sortKeysDeep, stripNullsDeep, yeahPaySign } from './signing';

test('sorts and strips at every depth, and keeps the order of lists', () => {
  const value = { b: [{ z: 1, a: null }, null, 2], a: { d: undefined, c: 0 } };
  // Compared as text, since an object comparison ignores the order of members. The null in the
  // list stays here, and goes only when nulls are stripped.
  expect(JSON.stringify(sortKeysDeep(value))).toBe('{"a":{"c":0},"b":[{"a":null,"z":1},null,2]}');
  expect(stripNullsDeep(value)).toStrictEqual({ b: [{ z: 1 }, 2], a: { c: 0 } });
});

test('signs as the gateways do', () => {
  const inquiry = { version: 'v4', referenceId: 'R1', hashType: 'hmac-sha256', applicationCode: 'app1' };
  expect(signedFiuuForm(inquiry, 'key1')).toBe(
    'applicationCode=app1&hashType=hmac-sha256&referenceId=R1&signature=3fb5ea59942416ce610cfc7516b718e2ec6a264f145f4764fc8cd3dcbff6baee&version=v4',
  );
  expect(yeahPaySign('SALT', { paymentRequest: { bizOrderId: 'B1', tip: null, amount: '12.50' } })).toBe(
    '049847b7857d2eef031b798bf65839b291ea0e1391db627e7d3ff55bee21488f',
  );
  // The "&" has to be escaped before the encoding.
  expect(base64Of(revenueMonsterJson({ order: { title: 'A & B' } }))).toBe(
    'eyJvcmRlciI6eyJ0aXRsZSI6IkEgXHUwMDI2IEIifX0=',
  );
});
