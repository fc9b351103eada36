import { expect, it } from 'vitest';
import { addressBelow, isPrivateLine, withoutLogin } from './addresses';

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

it('sends a login beside the address, in whatever letters it is', () => {
  expect(withoutLogin('https://caf%C3%A9:a%3Ab@a.example/hook?key=1')).toEqual({
    address: 'https://a.example/hook?key=1',
    headers: { Authorization: `Basic ${Buffer.from('café:a:b').toString('base64')}` },
  });
  expect(withoutLogin('https://a.example/hook')).toEqual({ address: 'https://a.example/hook', headers: {} });
});
