import { expect, it } from 'vitest';
import { addressBelow, isPrivateLine } from './addresses';

it('keeps each part of a path in its place', () => {
  expect(addressBelow('https://a.example/v1/', 'orders', '../x?y#z')).toBe(
    'https://a.example/v1/orders/..%2Fx%3Fy%23z',
  );
  expect(() => addressBelow('https://a.example', 'orders', '..')).toThrow();
});

it('trusts a password to https and loopback alone', () => {
  const safe = ['https://a.example', 'http://127.0.0.9:80', 'http://localhost', 'http://[::1]:9'];
  const unsafe = [
    '',
    'http://a.example',
    'http://127.0.0.1.a.example',
    'http://localhost@a.example',
    'ftp://localhost',
  ];
  expect([...safe, ...unsafe].filter(isPrivateLine)).toEqual(safe);
});
