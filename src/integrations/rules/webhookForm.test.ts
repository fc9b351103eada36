import { expect, it } from 'vitest';
import { completeAddress, EMPTY_DRAFT, fieldRowsFor, looksLikeAddress, webhookOf } from './webhookForm';

it.each([
  [' shop.example/add ', 'https://shop.example/add'],
  ['HTTP://shop', 'HTTP://shop'],
  ['https://', ''],
  ['', ''],
])('completes "%s" to "%s"', (typed, address) => expect(completeAddress(typed)).toBe(address));

it('tells what looks like an address', () => {
  const good = ['', 'localhost:80', 'http://192.168.1.20:8080/item/add', 'https://[::1]/', 'a-b.shop.my/v1.2/x_y/'];
  const bad = ['http://shop', 'ftp://shop.my', 'shop.my:123456', 'shop.my/a b', 'shop.my/?key=1', 'shop.m'];
  expect([...good, ...bad].filter(looksLikeAddress)).toEqual(good);
});

it('builds the rows of a trigger from what was saved under the same names', () => {
  const saved = ['status', 'qty'].map((propertyTitle) => ({ key: 99, propertyTitle, isEnable: true, value: 'as' }));
  const enabled = fieldRowsFor('Transaction updated', saved).filter(({ isEnable }) => isEnable);
  expect(enabled).toEqual([{ key: 19, propertyTitle: 'status', isEnable: true, value: 'as' }]);
});

it('saves a draft only with name, method, address and trigger, and adds the scheme', () => {
  const entries = { titleName: 'Orders', urlType: 'PUT', urlLink: 'shop', triggerType: 'Item created' } as const;
  expect(webhookOf({ ...EMPTY_DRAFT, ...entries })).toMatchObject({ urlLink: 'https://shop' });
  for (const name of Object.keys(entries))
    expect(webhookOf({ ...EMPTY_DRAFT, ...entries, [name]: '' })).toBeUndefined();
});
