/*
 * Checks who counts as the acting operator for combinations of outlet and session, and that PIN
 * hashes can be compared within one terminal. Operators are compared by identity, so an equal copy
 * would not pass.
 */
import { openTestDatabase, sampleOperator, sampleOutlet } from '@tests/support/database';
import { expect, it } from 'vitest';
import { DEFAULT_OPERATOR, hashPin, pinSaltOf, resolveActiveOperator } from './operators';

it('finds who is acting', async () => {
  const db = await openTestDatabase();
  // The outlets get the ids `true`, `false` and `null`, after their own setting, which the cases
  // below select by.
  const { outlets, operators } = db.write((tx) => ({
    outlets: [true, false, null].map((isEnableOperator) =>
      tx.create('OutletV2', sampleOutlet({ id: `${isEnableOperator}`, isEnableOperator })),
    ),
    operators: Object.entries({ Manager: 7, Cashier: 7, Cook: 8 }).map(([operatorName, operatorNo]) =>
      tx.create('OperatorV2', sampleOperator({ operatorName, operatorNo })),
    ),
  }));
  // Manager and Cashier share number 7, with the manager created first, so the number alone would
  // pick the wrong one.
  const [, cashier, cook] = operators;
  // Number 8 is unique, so a changed name does no harm; with 7 it leaves nobody. An empty or null
  // token parses to NaN, which equals no number.
  const cases = [
    ['true', '8', 'Renamed since', cook],
    ['true', '7', 'Cashier', cashier],
    ['true', '7', 'Renamed since', undefined],
    ['true', '', '', undefined],
    ['true', null, null, undefined],
    ['false', '7', 'Cashier', DEFAULT_OPERATOR],
    ['null', '7', 'Cashier', DEFAULT_OPERATOR],
    ['no such outlet', '', '', DEFAULT_OPERATOR],
  ] as const;
  for (const [selectedOutletId, userToken, userName, expected] of cases) {
    const active = resolveActiveOperator({ outlets, operators, selectedOutletId, session: { userToken, userName } });
    expect.soft(active.effectiveOperator, `${selectedOutletId} ${userToken} ${userName}`).toBe(expected);
  }
});

it('hashes PINs with the one salt of the terminal', () => {
  const pin = hashPin('1234', pinSaltOf([]));
  // The operator without a PIN is passed over, and the salt comes from the second.
  const salt = pinSaltOf([{ pin: '' }, { pin }]);
  expect(hashPin(' 1234 ', salt)).toBe(pin);
  expect(hashPin('01234', salt)).not.toBe(pin);
  // Without a stored PIN each call draws a new salt, so even the hash part differs for the same
  // PIN.
  expect(hashPin('1234', pinSaltOf([])).split(':')[1]).not.toBe(pin.split(':')[1]);
  expect(hashPin(' ', salt)).toBe('');
});
