/*
 * Runs records through changes of account and checks which ones come back, to whom and in what
 * shape. Opening the database for an account parks what another left there and returns what was
 * parked for the new one, so most tests switch between accounts by openRecords alone. Closing it
 * explicitly stands for a logout. The remaining cases alter a parked record by hand, let the disk
 * fail midway, or start with records that have no named owner.
 */
import { databaseOptionsFor, openTestDatabase, sampleBill, sampleLine, sampleMember } from '@tests/support/database';
import { temporaryFolder } from '@tests/support/temporaryFolder';
import { expect, onTestFinished, test } from 'vitest';
import { type Database, dataOwnerOf, openDatabase } from '@/core/database';
import { closeRecords, openRecords } from './keptRecords';

const PUNCH = {
  id: 'p',
  companySchema: 'noodles',
  operatorId: 'o',
  operatorName: 'Aisha',
  outletId: 'x',
  punchType: 'in',
  punchedAt: new Date(0),
  posId: 'POS1',
};

const billIds = (db: Database) => db.query('TransactionV2').keys();

test('a record comes back as it was, in its order, for each account that has changed it', async () => {
  const db = await openTestDatabase();
  const member = sampleMember({ storedItems: [{ itemId: 'wine', qty: 1.5, expiryDate: new Date(5) }] });
  openRecords(db, 'one', '');
  // The ids are out of alphabetical order, so that a sorted result would not pass for the order of
  // creation. Line a is already sent and comes back because its bill is not.
  const lines = db.write((tx) => {
    tx.create('TransactionV2', sampleBill({ id: 'b' }));
    tx.create('Membership', { ...member, memberCredit: 1 });
    return ['z', 'a', 'm'].map((id) =>
      tx.create('TransItemV2', sampleLine({ id, transactionId: 'b', synced: id === 'a' })),
    );
  });
  const before = [db.get('TransactionV2', 'b'), db.get('Membership', member.id)];

  openRecords(db, 'two', '');
  expect([billIds(db), db.get('Membership', member.id)]).toEqual([[], undefined]);
  // The parked id begins with the owner, so both accounts' versions of this member can wait side
  // by side.
  db.write((tx) => tx.create('Membership', { ...member, memberCredit: 2 }));

  openRecords(db, 'one', '');
  expect([db.get('TransactionV2', 'b'), db.get('Membership', member.id)]).toEqual(before);
  expect(db.query('TransItemV2').all()).toEqual(lines);
  openRecords(db, 'two', '');
  expect(db.query('Membership').values('memberCredit')).toEqual([2]);
});

test('another account of the company takes over what waits, but none where companies share their tables', async () => {
  for (const [companyId, comes] of [
    ['noodle-bar', true],
    ['', false],
  ] as const) {
    const db = await openTestDatabase();
    openRecords(db, 'old manager', '', companyId);
    db.write((tx) => {
      tx.create('TransactionV2', sampleBill({ id: 'b' }));
      tx.create('StaffTimePunchV2', { ...PUNCH, ownedUserId: 'old manager' });
    });
    // Gives pizzeria for noodle-bar, but stays empty when the company is empty. An empty company
    // matches no parked record, so there the account alone decides.
    openRecords(db, 'stranger', '', companyId && 'pizzeria');
    expect(billIds(db)).toEqual([]);
    openRecords(db, 'new manager', '', companyId);
    expect(billIds(db)).toEqual(comes ? ['b'] : []);
    expect(db.query('StaffTimePunchV2').values('ownedUserId')).toEqual(comes ? ['new manager'] : []);
  }
});

test('a bill that is sent comes back while its missed lines are still to be looked for', async () => {
  const db = await openTestDatabase();
  openRecords(db, 'one', '');
  db.write((tx) =>
    [true, false].map((awaitsLineSearch) =>
      tx.create('TransactionV2', sampleBill({ id: String(awaitsLineSearch), synced: true, awaitsLineSearch })),
    ),
  );
  closeRecords(db, '');
  openRecords(db, 'one', '');
  expect(billIds(db)).toEqual(['true']);
});

test('a record that another release has parked gets the defaults of this one, and an unknown one goes on waiting', async () => {
  const db = await openTestDatabase();
  openRecords(db, 'one', '');
  db.write((tx) => {
    tx.create(
      'TransactionV2',
      sampleBill({ id: 'b', grandTotal: 700, payments: [{ payMethodName: 'Cash', payAmt: 700 }] }),
    );
  });
  closeRecords(db, '');
  const [parked] = db.query('ParkedRecord').all();
  if (!parked) throw new Error('Nothing was parked');
  // Two fields are taken out to stand for ones the other release did not have. The rest is bent on
  // purpose: the number 7 must come back as text, and a roundOff that is no number as 0.
  const { headCount, startDatetime, ...older } = JSON.parse(parked.record);
  const record = JSON.stringify({ ...older, receiptNo: 7, roundOff: 'none', payments: [{ payAmt: 700 }], gone: 1 });
  db.write((tx) => {
    tx.update('ParkedRecord', parked.id, { record });
    tx.create('ParkedRecord', { ...parked, id: 'later', type: 'TypeOfALaterRelease' });
  });

  openRecords(db, 'one', '');

  expect(db.get('TransactionV2', 'b')).toMatchObject({
    grandTotal: 700,
    headCount: 0,
    receiptNo: '7',
    roundOff: 0,
    payments: [{ payMethodName: '', payAmt: 700 }],
    startDatetime: new Date(0),
  });
  expect(db.query('ParkedRecord').keys()).toEqual(['later']);
});

test('a disk that fails at any step of a logout loses nothing, and brings back nothing that has gone up since', async () => {
  // Fails one write later in each round, and ends with the first round in which the logout needs
  // no more writes than are allowed.
  for (let failing = 0, hasFailed = true; hasFailed; failing++) {
    const { files, secretBox } = databaseOptionsFor(temporaryFolder());
    let stepsLeft = Infinity;
    const write: typeof files.write = (...args) => {
      // With failing at 2, two writes pass and the third throws, leaving -1. Later writes pass
      // again, and Infinity never counts down, so the set-up is spared.
      if (stepsLeft-- === 0) throw new Error('ENOSPC');
      files.write(...args);
    };
    const db = await openDatabase({ files: { ...files, write }, secretBox });
    onTestFinished(() => db.close());
    openRecords(db, 'one', '');
    db.write((tx) => ['x', 'y'].map((id) => tx.create('TransactionV2', sampleBill({ id }))));

    stepsLeft = failing;
    try {
      closeRecords(db, '');
    } catch (error) {
      expect(String(error)).toContain('ENOSPC');
    }
    hasFailed = stepsLeft < 0;
    stepsLeft = Infinity;

    if (hasFailed) {
      expect([dataOwnerOf(db), billIds(db)], `step ${failing}`).toEqual(['one', ['x', 'y']]);
      // Bill x goes up after the broken logout, which may have parked it already. The second
      // logout has to drop that stale copy, or x would return as unsent.
      db.write((tx) => tx.update('TransactionV2', 'x', { synced: true }));
      closeRecords(db, '');
    }
    openRecords(db, 'one', '');
    expect(billIds(db), `step ${failing}`).toEqual(hasFailed ? ['y'] : ['x', 'y']);
  }
});

test('the records of an earlier release, which named no owner, are not taken for those of whoever signs in', async () => {
  const db = await openTestDatabase();
  db.write((tx) => tx.create('TransactionV2', sampleBill({ id: 'b' })));
  // No owner is stored yet, so the third argument names the account under which the bill is
  // parked.
  openRecords(db, 'two', 'one');
  expect(billIds(db)).toEqual([]);
  openRecords(db, 'one', '');
  expect(billIds(db)).toEqual(['b']);
});
