/*
 * Holds the record declarations to a rule: a stored type with a property named like a sent mark
 * must also declare `unsent`.
 */
import { expect, it } from 'vitest';
import { APP_OBJECT_TYPES } from './records';
import type { RecordType } from './schema/recordType';
import { STORED_TYPES, UNSENT_TYPES } from './unsent';

it('is declared by every type that remembers what was sent', () => {
  const declarationOf = (type: (typeof STORED_TYPES)[number]): RecordType => APP_OBJECT_TYPES[type];
  const remembers = STORED_TYPES.filter((type) =>
    Object.keys(declarationOf(type).properties).some((name) => /^(is)?synced$|uploaded$/i.test(name)),
  );
  // Were the pattern to match nothing, the next check would pass on an empty list.
  expect(remembers).toContain('TransactionV2');
  expect(remembers.filter((type) => !UNSENT_TYPES.includes(type))).toEqual([]);
});
