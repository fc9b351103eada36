/*
 * Looks up operators by typed PIN for the outlet here and compares the name found, or the reason
 * for finding none, with a table.
 */
import { openTestDatabase } from '@tests/support/database';
import { addOperator } from '@tests/support/operators';
import { expect, test } from 'vitest';
import { findOperatorByPin } from './operatorByPin';

test('a PIN finds its one owner, or the reason why not', async () => {
  const db = await openTestDatabase();
  // The space after 0123 must not matter, and the twins share a PIN across different outlets.
  const operators = [
    addOperator(db, { operatorName: 'Everywhere', pin: '0123 ' }),
    addOperator(db, { operatorName: 'Here', pin: '2222', outletAssigned: ['there', 'here'] }),
    addOperator(db, { operatorName: 'There', pin: '3333', outletAssigned: ['there'] }),
    addOperator(db, { operatorName: 'Twin here', pin: '4444', outletAssigned: ['here'] }),
    addOperator(db, { operatorName: 'Twin there', pin: '4444', outletAssigned: ['there'] }),
    addOperator(db, { operatorName: 'Without a PIN', pin: '' }),
  ];
  // A lost leading zero makes another PIN. The last key is the pin as the record holds it, which
  // must not work when typed.
  const outcomes = {
    ' 0123': 'Everywhere',
    '123': 'notFound',
    '2222': 'Here',
    '3333': 'wrongOutlet',
    '4444': 'sharedPin',
    '  ': 'noPin',
    [operators[0]!.pin]: 'notFound',
  };

  for (const [pin, outcome] of Object.entries(outcomes)) {
    const found = findOperatorByPin(operators, pin, 'here');
    expect(found.ok ? found.operator.operatorName : found.reason, pin).toBe(outcome);
  }
});
