/*
 * Checks the merging of a bill that two terminals changed, by building the three versions from one
 * sample bill and a few changes for each side. A table of cases covers whose closing holds, which
 * status comes out and whether money was taken twice. Two further cases cover properties that
 * merge one by one.
 */
import { openTestDatabase, sampleBill } from '@tests/support/database';
import { expect, it } from 'vitest';
import type { TransactionV2 } from '@/core/database';
import { holderOf, isSecondPayment, mergeBills } from './billMerge';

const OPEN = { status: 'Unpaid', payments: [], quarnSubFuncId: [] } as const;
const cash = (posId: string) => ({
  posId,
  status: 'Paid' as const,
  quarnSubFuncId: [1],
  payments: [{ payMethodName: 'Cash', payAmt: 1000 }],
});
/**
 * Paid, but with no payment listed: it outranks a void that did not know of it, 2 against 1.
 */
const MARKED = { ...OPEN, status: 'Paid' } as const;
const closed = (status: 'Voided' | 'Transferred' | 'Split') => ({ ...OPEN, status });

/**
 * Both sides are laid over `known`, so a case lists only what that terminal changed, and {} means
 * that it changed nothing.
 */
async function versionsOf(known: object, mine: object, theirs: object) {
  const db = await openTestDatabase();
  const bill = db.write((tx) => tx.create('TransactionV2', sampleBill()));
  const version = (changes: object): TransactionV2 => ({ ...bill, ...known, ...changes });
  return { known: version({}), mine: version(mine), theirs: version(theirs) };
}

// Standing decides most disputes: a payment (3) beats a void or a refund (1), whichever side it is
// on. Two payments are 3 against 3, and a tie goes to the back end.
it.each([
  ['a payment against an open bill', OPEN, cash('A'), {}, 'mine', 'Paid'],
  ['a payment against a void', OPEN, cash('A'), closed('Voided'), 'mine', 'Paid'],
  ['a void against a payment', OPEN, closed('Voided'), cash('B'), 'theirs', 'Paid'],
  ['a second payment', OPEN, cash('A'), cash('B'), 'theirs', 'Paid'],
  ['a payment against one that was refunded', OPEN, cash('A'), { ...cash('B'), status: 'Refunded' }, 'mine', 'Paid'],
  ['a merge against a void', OPEN, closed('Transferred'), closed('Voided'), 'theirs', 'Voided'],
  ['a void against paid parts', OPEN, closed('Voided'), closed('Split'), 'theirs', 'Split'],
  ["a blind void against a gateway's word", OPEN, closed('Voided'), MARKED, 'theirs', 'Paid'],
  ["a void that knew of the gateway's word", MARKED, closed('Voided'), {}, 'mine', 'Voided'],
  ['a refund of a known payment', cash('A'), { status: 'Refunded' }, {}, 'mine', 'Refunded'],
  ['a remark on a bill that was paid meanwhile', OPEN, { transactionRemark: 'Hi' }, cash('B'), 'theirs', 'Paid'],
])('%s', async (_, known, mine, theirs, holder, status) => {
  const versions = await versionsOf(known, mine, theirs);
  expect([holderOf(versions), mergeBills(versions).status]).toEqual([holder, status]);
  // Only `cash` sets a posId, so its presence among the changes marks a side that took money. One
  // that was refunded since counts too.
  expect(isSecondPayment(versions)).toBe('posId' in mine && 'posId' in theirs);
});

it('keeps what each terminal changed, and both lists of paid parts', async () => {
  const versions = await versionsOf(
    { paidSplitTransIds: ['old', 'taken back'] },
    { transactionRemark: 'By the window', paidSplitTransIds: ['old', 'taken back', 'here'] },
    { tableName: '7', headCount: 4, paidSplitTransIds: ['old', 'there'] },
  );
  // "taken back" was known to both and is gone from one list, so it goes. "here" and "there" are
  // new and stay, those of the back end first.
  expect(mergeBills(versions)).toMatchObject({
    transactionRemark: 'By the window',
    tableName: '7',
    headCount: 4,
    paidSplitTransIds: ['old', 'there', 'here'],
  });
});

it('keeps a correction that a refund elsewhere did not know of', async () => {
  const card = { quarnSubFuncId: [2], payments: [{ payMethodName: 'Card', payAmt: 1000 }] };
  const versions = await versionsOf(cash('A'), card, { status: 'Refunded' });
  // The known bill was paid already, so status and payments merge separately, each from the side
  // that changed it.
  expect(mergeBills(versions)).toMatchObject({ ...card, status: 'Refunded' });
});
