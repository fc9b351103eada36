/*
 * Checks what the database promises its callers. The first group covers records: how they are
 * stored, validated, frozen and sealed. The second covers writes: undoing, nesting, and the
 * effects that run after a commit. Each test opens a database of its own, and names a folder only
 * where it reopens the database or looks into its files. Identity matters as much as equality
 * here: `toBe` on a snapshot shows that no new object was made, while `toEqual` shows only that
 * the values agree.
 */
import fs from 'node:fs';
import path from 'node:path';
import {
  openTestDatabase,
  sampleBill,
  sampleItem,
  sampleLine,
  sampleMember,
  samplePaymentMethod,
} from '@tests/support/database';
import { temporaryFolder } from '@tests/support/temporaryFolder';
import { describe, expect, it, onTestFinished, vi } from 'vitest';
import { type NewRecord, transactionOf, transItemsOf } from '.';

/**
 * Typed `never`, so it fits wherever an effect or a value is expected, as in `deleteAll(bills) &&
 * fail()`. Its own message tells this error from one that the database throws.
 */
const fail = (): never => {
  throw new Error('refused');
};

describe('records', () => {
  it('come back after a restart exactly as they were written', async () => {
    const folder = temporaryFolder();
    const db = await openTestDatabase(folder);
    // A real date stands beside a plain property called `$date`: a stored form that marks dates
    // with such a key must not mix up the two.
    const storedItems = [{ itemId: 'a', qty: 2, expiryDate: new Date(5), $date: 7 }, 'text', 1.5, null, true, [1]];
    // Values that a careless conversion would spoil: an id with leading zeros, amounts beyond 32
    // bits, a byte order mark, quotes and a NUL inside a text. The slice at 5 cuts the emoji in
    // two and leaves half a surrogate pair, which plain UTF-8 cannot hold. The sum 0.1 + 0.2 is
    // 0.30000000000000004 and must not be rounded.
    const [bill, line, member] = db.write(
      (tx) =>
        [
          tx.create(
            'TransactionV2',
            sampleBill({
              id: '007',
              grandTotal: Number.MAX_SAFE_INTEGER,
              roundOff: -(2 ** 40),
              transactionRemark: '\uFEFF椰浆饭 \'🍛\' \0 "x"',
              refundRemarks: 'cut 🍛'.slice(0, 5),
              payments: [{ payMethodName: 'Cash', payAmt: 2 ** 35 }],
              isTest: false,
            }),
          ),
          tx.create('TransItemV2', sampleLine({ transactionId: '007', qty: 0.1 + 0.2 })),
          tx.create('Membership', sampleMember({ id: 'AB9A1C52-0000-4000-8000-000000000000', storedItems })),
        ] as const,
    );
    db.close();

    const reopened = await openTestDatabase(folder);
    expect(transactionOf(reopened, line)).toEqual(bill);
    expect(transItemsOf(reopened, '007').all()).toEqual([line]);
    expect(reopened.get('Membership', member.id)).toEqual({ ...member, storedItems });
    expect(bill).toMatchObject({ _id: expect.stringMatching(/^[0-9a-f]{24}$/), memberId: null, taxDtls: [] });
    expect(member).toMatchObject({ isPointsActive: true, memberCredit: 0 });
  });

  it('are frozen, and the same object until they change', async () => {
    const db = await openTestDatabase();
    const payments = [{ payMethodName: 'Cash', payAmt: 5 }];
    const bill = db.write((tx) => tx.create('TransactionV2', sampleBill({ payments })));
    // `pop` would throw on a frozen array, so this also shows that the write froze a copy and left
    // the caller's own array alone.
    payments.pop();
    expect([bill, bill.payments, bill.payments[0]].map(Object.isFrozen)).toEqual([true, true, true]);
    expect(db.query('TransactionV2').first()).toBe(bill);
    // The clone shares no object with the bill, so values are compared by content. The other `_id`
    // is ignored, because an existing record keeps its own.
    expect(db.write((tx) => tx.upsert('TransactionV2', { ...structuredClone(bill), _id: 'other' }))).toBe(bill);

    // `undefined` counts as not given, so `tableId` keeps its value, and `status` is the one
    // difference.
    const paid = db.write((tx) => tx.update('TransactionV2', bill.id, { status: 'Paid', tableId: undefined }));
    expect(paid).toEqual({ ...bill, status: 'Paid' });
    // A new snapshot takes over the objects of unchanged properties, so callers can compare these
    // by identity too.
    expect(paid.payments).toBe(bill.payments);
    expect(db.get('TransactionV2', bill.id)).toBe(paid);
    expect(bill.status).toBe('Unpaid');
  });

  it('keep what an upsert leaves out, and their place in the order of creation', async () => {
    const db = await openTestDatabase();
    db.write((tx) => {
      for (const id of ['c', 'a', 'b']) tx.create('TransactionV2', sampleBill({ id, isTest: true, posId: 'P1' }));
      // `isTest` is left out and stays true, while `posId` is given as null and is emptied.
      // Replacing the row by a delete and an insert would move "c" behind "b".
      tx.upsert('TransactionV2', sampleBill({ id: 'c', headCount: 4, posId: null }));
    });
    expect(db.query('TransactionV2').keys()).toEqual(['c', 'a', 'b']);
    expect(db.query('TransactionV2').select(['isTest', 'posId', 'headCount']).first()).toEqual({
      id: 'c',
      isTest: true,
      posId: null,
      headCount: 4,
    });
  });

  // The first amount is the next double above 7, so even the smallest fraction is refused. 2 ** 53
  // is one more than the largest safe integer, which the first test stores. Nothing is converted:
  // 1 does not pass for true, nor '5' for 5.
  it.each<[Record<string, unknown>, string]>([
    [{ grandTotal: 7.000000000000001 }, 'TransactionV2.grandTotal must be a whole number'],
    [{ grandTotal: 2 ** 53 }, 'must be a whole number'],
    [{ receiptNo: undefined }, 'TransactionV2.receiptNo must be a text'],
    [{ receiptNo: null }, 'must be a text'],
    [{ synced: 1 }, 'must be true or false'],
    [{ endDatetime: new Date(Number.NaN) }, 'must be a date'],
    [{ payments: [{ payMethodName: 'Cash', payAmt: '5' }] }, 'payments [0] payAmt must be a whole number'],
  ])('refuse %o', async (values, message) => {
    const db = await openTestDatabase();
    // The cast lets wrong values past the compiler, so that the check at run time has to catch
    // them.
    const bill = { ...sampleBill(), ...values } as NewRecord<'TransactionV2'>;
    expect(() => db.write((tx) => tx.create('TransactionV2', bill))).toThrow(message);
  });

  it('refuse a taken key, a changed key and a change to nothing', async () => {
    const db = await openTestDatabase();
    db.write((tx) => {
      const item = tx.create('ItemV2', sampleItem({ id: 'a' }));
      // The three failures are caught inside the write, which therefore goes on. None of them may
      // leave a trace: the item is still the very same snapshot at the end.
      expect(() => tx.create('ItemV2', sampleItem({ id: 'a', price: 1 }))).toThrow('UNIQUE');
      expect(() => tx.update('ItemV2', 'a', { id: 'b' })).toThrow('never changes');
      expect(() => tx.update('ItemV2', 'b', { price: 1 })).toThrow('no ItemV2');
      expect(tx.get('ItemV2', 'a')).toBe(item);
    });
  });

  it('leave the picture out until it is asked for', async () => {
    const db = await openTestDatabase();
    const values = sampleItem({ id: 'a', imageBase64: 'x'.repeat(16_000_000) });
    const item = db.write((tx) => tx.create('ItemV2', values));
    expect(item).not.toHaveProperty('imageBase64');
    // Compared outside `expect`, so that a failure does not print 16 million characters.
    expect(db.read('ItemV2', 'a', 'imageBase64') === values.imageBase64).toBe(true);
    expect(db.write((tx) => tx.upsert('ItemV2', values))).toBe(item);
    // A new picture gives a new snapshot, although no property visible in it differs. Whoever
    // compares snapshots by identity thus learns that the picture has to be read again.
    expect(db.write((tx) => tx.update('ItemV2', 'a', { imageBase64: 'y' }))).not.toBe(item);
    expect(db.read('ItemV2', 'a', 'imageBase64')).toBe('y');
    db.write((tx) => tx.delete('ItemV2', 'a'));
    expect(db.read('ItemV2', 'a', 'imageBase64')).toBeUndefined();
  });

  it('hold payment secrets sealed', async () => {
    const folder = temporaryFolder();
    const db = await openTestDatabase(folder);
    const values = samplePaymentMethod({ secret_key: 'very-secret', private_key: '', client_id: 'plain-client' });
    const method = db.write((tx) => tx.create('PaymentMethodV2', values));
    // This rules out the property name `secret_key` as well as its value.
    expect(JSON.stringify(method)).not.toContain('secret');
    // The same secret given again counts as no change, although it is stored sealed.
    expect(db.write((tx) => tx.upsert('PaymentMethodV2', values))).toBe(method);
    expect(db.read('PaymentMethodV2', 1, 'secret_key')).toBe('very-secret');
    expect(db.read('PaymentMethodV2', 1, 'private_key')).toBe('');
    // Takes in each file of the folder, not just the main one, as fresh writes may still be in the
    // log. Latin-1 turns each byte into one character, so plain text is found whatever bytes
    // surround it.
    const onDisk = fs
      .readdirSync(folder)
      .map((name) => fs.readFileSync(path.join(folder, name), 'latin1'))
      .join();
    // The client id is the control: finding it proves that the search would also find a secret
    // stored in the open.
    expect([onDisk.includes('plain-client'), onDisk.includes('very-secret')]).toEqual([true, false]);

    db.close();
    // Without its key the secret is lost, but the database still opens. The answer is null, not
    // the undefined that stands for a missing record.
    fs.unlinkSync(path.join(folder, 'secret.key'));
    expect((await openTestDatabase(folder)).read('PaymentMethodV2', 1, 'secret_key')).toBeNull();
  });

  it('of two databases stay apart', async () => {
    const [one, other] = [await openTestDatabase(), await openTestDatabase()];
    one.write((tx) => tx.create('ItemV2', sampleItem({ id: 'a' })));
    // Snapshots kept for the whole module, not for each database, would show up here.
    expect(other.get('ItemV2', 'a')).toBeUndefined();
    one.close();
    expect(other.write((tx) => tx.create('ItemV2', sampleItem({ id: 'a' }))).id).toBe('a');
    expect(() => one.query('ItemV2').all()).toThrow('closed');
  });
});

describe('a write', () => {
  it('is undone wholly when it throws, snapshots included', async () => {
    const db = await openTestDatabase();
    const before = db.write((tx) => ['a', 'b', 'c'].map((id) => tx.create('ItemV2', sampleItem({ id }))));
    const effect = vi.fn();
    expect(() =>
      db.write((tx) => {
        // Two updates of one record: undoing must go back past both, to the snapshot from before
        // the write.
        tx.update('ItemV2', 'a', { price: 1 });
        tx.update('ItemV2', 'a', { price: 2 });
        // Deleted and created anew under the same key, so undoing has to bring back the old record
        // in its old place.
        tx.delete('ItemV2', 'b');
        tx.create('ItemV2', sampleItem({ id: 'b' }));
        tx.create('ItemV2', sampleItem({ id: 'd' }));
        expect(tx.deleteAll(tx.query('ItemV2').where('id == $0', 'c'))).toBe(1);
        tx.afterCommit(effect);
        fail();
      }),
    ).toThrow('refused');
    // An effect left over from the failed write would run with this next commit.
    db.write(() => {});
    // `indexOf` compares by identity, so a record that was read anew would give -1. The list also
    // proves the order.
    expect(
      db
        .query('ItemV2')
        .all()
        .map((item) => before.indexOf(item)),
    ).toEqual([0, 1, 2]);
    expect(db.get('ItemV2', 'd')).toBeUndefined();
    expect(effect).not.toHaveBeenCalled();
  });

  it('keeps the order, snapshots and indexed lists of the few that a large delete leaves', async () => {
    const db = await openTestDatabase();
    // Of the numbers 0 to 1199, only 7, 507 and 1007 leave 7 when divided by 500. These three
    // bills stay unsynced, and the other 1197 are deleted.
    const bill = (number: number) => sampleBill({ synced: number % 500 !== 7, paidSplitTransIds: ['part'] });
    const all = db.write((tx) => Array.from({ length: 1200 }, (_, number) => tx.create('TransactionV2', bill(number))));
    const bills = db.query('TransactionV2');
    // `deleteAll` returns 1200, which is truthy, so `fail` runs after the delete. The snapshots
    // must survive this undone delete too, as `all.indexOf` checks below.
    expect(() => db.write((tx) => tx.deleteAll(bills) && fail())).toThrow('refused');
    expect(db.write((tx) => tx.deleteAll(bills.where('synced == true')))).toBe(1197);
    expect(
      bills
        .where('ANY paidSplitTransIds == "part"')
        .all()
        .map((kept) => all.indexOf(kept)),
    ).toEqual([7, 507, 1007]);
    expect([bills.count(), db.get('TransactionV2', all[0]!.id)]).toEqual([3, undefined]);
  });

  it('joins an open one, and undoes only its own part', async () => {
    const db = await openTestDatabase();
    const effects: string[] = [];
    const add = (id: string, then?: () => void) =>
      db.write((tx) => {
        tx.create('ItemV2', sampleItem({ id }));
        tx.afterCommit(() => effects.push(id));
        then?.();
      });
    add('outer', () => {
      add('inner');
      // The error is caught inside the outer write, so only "failed" and its effect are dropped.
      expect(() => add('failed', fail)).toThrow('refused');
      // "inner" has ended, yet its effect still waits for the outermost write to be on disk.
      expect([db.isWriting, effects]).toEqual([true, []]);
    });
    // `add` returns undefined, so `fail` runs once the inner write has succeeded. What that write
    // did is undone along with the outer one.
    expect(() => add('undone', () => add('with it') ?? fail())).toThrow('refused');
    expect(db.query('ItemV2').keys()).toEqual(['outer', 'inner']);
    expect([db.isWriting, effects]).toEqual([false, ['outer', 'inner']]);
  });

  it('runs its effects in order, whether they write or fail', async () => {
    const db = await openTestDatabase();
    const logged = vi.spyOn(console, 'error').mockImplementation(() => {});
    onTestFinished(() => logged.mockRestore());
    const effects: string[] = [];
    db.write((tx) => {
      // The effect of a write made by an effect waits its turn behind those already queued, so it
      // comes last.
      tx.afterCommit(() => db.write((next) => next.afterCommit(() => effects.push('of the next write'))));
      tx.afterCommit(fail);
      tx.afterCommit(() => effects.push('of this write'));
    });
    expect(effects).toEqual(['of this write', 'of the next write']);
    expect(logged).toHaveBeenCalledOnce();
  });

  it('neither waits nor goes on after its end', async () => {
    const db = await openTestDatabase();
    // An async function runs up to its first `await` at once, so the item is already created when
    // the write sees the promise. It has to be undone, as the count of 0 shows.
    expect(() => db.write(async (tx) => tx.create('ItemV2', sampleItem()))).toThrow('must not be async');
    // The `tx` escapes as the result of a write that has ended, and must refuse to work from then
    // on.
    expect(() => db.write((tx) => tx).create('ItemV2', sampleItem())).toThrow('only inside a write');
    expect(db.query('ItemV2').count()).toBe(0);
  });
});
