import {
  APP_OBJECT_TYPES,
  type Database,
  type DatabaseReader,
  dataOwnerOf,
  type NewRecord,
  type ParkedRecord,
  packRecord,
  STORED_TYPES,
  type StoredRecord,
  type TypeName,
  UNSENT_TYPES,
  unpackRecord,
  unsentOf,
  type Write,
} from '@/core/database';
import type { RecordType } from '@/core/database/schema/recordType';

// The database holds the records of one account. What others have not sent yet lies parked beside them.

const declarationOf = (type: TypeName): RecordType => APP_OBJECT_TYPES[type];

/** What a change of account leaves alone. */
const COMMON_TYPES = STORED_TYPES.filter(
  (type) => type === 'ParkedRecord' || type === 'SoldAs' || declarationOf(type).unsent?.isCommon,
);

/** For `db.clearAllBut`, when only these types are to go. */
export const allRecordsBut = (db: DatabaseReader, types: readonly TypeName[]) =>
  STORED_TYPES.filter((type) => !types.includes(type)).map((type) => db.query(type));

const parkedFor = (db: DatabaseReader, ownerId: string) => db.query('ParkedRecord').where('ownerId == $0', ownerId);

/** Open bills with the parts that were paid here. No other terminal settles what is voided under those. */
function partlyPaidBills(db: DatabaseReader): string[] {
  const open = db.query('TransactionV2').where("status == 'Unpaid' AND isTest != true").keys();
  const lineIds = db.query('TransItemV2').where('transactionId IN $0', open).keys();
  const partLines = db.query('TransItemV2').where('splitFromId != nil AND splitFromId IN $0', lineIds).all();
  return partLines.flatMap(({ transactionId, splitFromId }) => [
    transactionId,
    db.get('TransItemV2', splitFromId)?.transactionId ?? '',
  ]);
}

/**
 * A bill waits whole, since without its sent lines it could pass for an empty draft, and with what its payments did to
 * members and vouchers, which is undone if such a payment turns out to be the second. So does one that is being paid at a
 * gateway, and one whose missed lines are still to be looked for.
 */
function unfinishedBills(db: DatabaseReader) {
  const bills = db.query('TransactionV2').where('isTest != true');
  const paying = bills.where("gatewayAttempt != nil AND gatewayAttempt != ''").keys();
  // One query for each reason: joined by OR they would read every bill.
  const unsent = [...unsentOf(db, 'TransactionV2').keys(), ...unsentOf(db, 'TransItemV2').values('transactionId')];
  const searching = bills.where('awaitsLineSearch == true').keys();
  const unfinished = bills.where('id IN $0', [...unsent, ...paying, ...searching, ...partlyPaidBills(db)]);
  const billIds = unfinished.keys();
  const entries = db.query('MembershipTransaction').where('transactionId IN $0', billIds);
  const memberIds = entries.all().flatMap(({ memberId }) => memberId ?? []);
  return {
    TransactionV2: unfinished,
    TransItemV2: db.query('TransItemV2').where('isTest != true AND transactionId IN $0', billIds),
    MembershipTransaction: entries,
    Membership: db.query('Membership').where('id IN $0', memberIds),
    VoucherRedemption: db.query('VoucherRedemption').where('transactionId IN $0', billIds),
  };
}

type WaitingRecord = readonly [type: TypeName, record: StoredRecord<TypeName>];

export interface EarlierRecords {
  fileName: string;
  ownerId: string;
  records: readonly WaitingRecord[];
  /** Of other accounts. */
  parked: readonly ParkedRecord[];
}

const readOrThrow = <Result>(read: () => Result): Result => read();

/** Whatever must outlive the account's logout, in order of creation. `attempt` may pass over what cannot be read. */
export function waitingRecords(
  db: DatabaseReader,
  attempt: <Result>(read: () => Result) => Result | undefined = readOrThrow,
): WaitingRecord[] {
  const bills: Partial<Record<TypeName, { keys(): (string | number)[] }>> = attempt(() => unfinishedBills(db)) ?? {};
  return UNSENT_TYPES.filter((type) => !COMMON_TYPES.includes(type)).flatMap((type) => {
    const keys = [unsentOf(db, type), bills[type]].flatMap((query) => attempt(() => query?.keys()) ?? []);
    const waiting = db.query(type).where(`${declarationOf(type).key} IN $0`, [...new Set(keys)]);
    const records = (attempt(() => waiting.keys()) ?? []).map((key) => attempt(() => db.get(type, key)));
    return records.flatMap((record) => (record ? [[type, record] as const] : []));
  });
}

function park(tx: Write, ownerId: string, records: readonly WaitingRecord[]): void {
  for (const [type, record] of records) {
    const { key, unsent } = declarationOf(type);
    const owner = (unsent?.owner && String(Reflect.get(record, unsent.owner))) || ownerId;
    const id = `${owner} ${type} ${Reflect.get(record, key)}`;
    tx.upsert('ParkedRecord', { id, ownerId: owner, type, record: packRecord(declarationOf(type), record) });
  }
}

/**
 * Empties the database of its account's records. What waits for upload is parked first. Databases of earlier releases
 * do not name their account, so the caller does.
 */
export function closeRecords(db: Database, unnamedOwner: string): void {
  const [ownerId, waiting] = [dataOwnerOf(db), waitingRecords(db)];
  db.write((tx) => {
    // Left by a logout that the disk stopped after this write. The records themselves have been in use since.
    if (ownerId) tx.deleteAll(parkedFor(tx, ownerId).where('type IN $0', STORED_TYPES));
    park(tx, ownerId ?? unnamedOwner, waiting);
  });
  db.clearAllBut(COMMON_TYPES.map((type) => db.query(type)));
}

function unpark(tx: Write, ownerId: string): void {
  for (const { id, type, record } of parkedFor(tx, ownerId).all()) {
    const name = STORED_TYPES.find((stored) => stored === type);
    // A later release stored it. It waits until that one is back.
    if (!name) continue;
    const values = unpackRecord(declarationOf(name), record) as NewRecord<TypeName>;
    const { key } = declarationOf(name);
    // A copy that was pulled meanwhile gives way, a change that was made here meanwhile does not.
    const isNewer = unsentOf(tx, name).where(`${key} == $0`, Reflect.get(values, key)).exists();
    if (!isNewer) tx.upsert(name, values);
    tx.delete('ParkedRecord', id);
  }
}

/** Whether the last account here was another, and never logged out: its sign-in was lost. */
export function holdsRecordsOfOthers(db: DatabaseReader, userId: string, unnamedOwner: string): boolean {
  const isOthers = (dataOwnerOf(db) ?? unnamedOwner) !== userId;
  return isOthers && allRecordsBut(db, COMMON_TYPES).some((query) => query.exists());
}

/** Makes the database this account's: what another left there is parked, and what was parked for it comes back. */
export function openRecords(db: Database, userId: string, unnamedOwner: string): void {
  if (holdsRecordsOfOthers(db, userId, unnamedOwner)) closeRecords(db, unnamedOwner);
  if (dataOwnerOf(db) === userId) return;
  db.write((tx) => {
    unpark(tx, userId);
    tx.create('DataOwner', { userId });
  });
}

/** Adds what waits in an earlier database, once for each file. */
export function adoptRecords(db: Database, { fileName, ownerId, records, parked }: EarlierRecords): void {
  if (db.get('TakenOverFile', fileName)) return;
  db.write((tx) => {
    tx.create('TakenOverFile', { fileName });
    for (const record of parked) tx.upsert('ParkedRecord', record);
    park(tx, ownerId, records);
    const userId = dataOwnerOf(tx);
    if (userId) unpark(tx, userId);
  });
}
