import {
  APP_OBJECT_TYPES,
  type Database,
  type DatabaseReader,
  type DataOwner,
  dataOwnerOf,
  type NewRecord,
  type ParkedRecord,
  packRecord,
  STORED_TYPES,
  type StoredRecord,
  type TransItemV2,
  type TypeName,
  UNSENT_TYPES,
  unpackRecord,
  unsentOf,
  type Write,
} from '@/core/database';
import type { RecordType } from '@/core/database/schema/recordType';

// The database holds the records of one account. What others have not sent yet lies parked beside them, until that
// account signs in, or another one of its company: the first may have left with the manager who had it.

const declarationOf = (type: TypeName): RecordType => APP_OBJECT_TYPES[type];

/** What a change of account leaves alone. */
const COMMON_TYPES = STORED_TYPES.filter(
  (type) => type === 'ParkedRecord' || type === 'SoldAs' || declarationOf(type).unsent?.isCommon,
);

/** For `db.clearAllBut`, when only these types are to go. */
export const allRecordsBut = (db: DatabaseReader, types: readonly TypeName[]) =>
  STORED_TYPES.filter((type) => !types.includes(type)).map((type) => db.query(type));

const parkedFor = (db: DatabaseReader, { userId, companyId }: DataOwner) =>
  db.query('ParkedRecord').where("ownerId == $0 OR (companyId != '' AND companyId == $1)", userId, companyId);

/** Open bills with the parts that were paid here. No other terminal settles what is voided under those. */
function partlyPaidBills(db: DatabaseReader): string[] {
  const open = db.query('TransactionV2').where("status == 'Unpaid' AND isTest != true").keys();
  const lineIds = db.query('TransItemV2').where('transactionId IN $0', open).keys();
  const partLines = db.query('TransItemV2').where('splitFromId != nil AND splitFromId IN $0', lineIds).all();
  const paidLineIds = partLines.map(({ splitFromId }) => splitFromId);
  return [
    ...partLines.map(({ transactionId }) => transactionId),
    ...db.query('TransItemV2').where('id IN $0', paidLineIds).values('transactionId'),
  ];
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

/** The till's closings that were made here, with what they counted: only that tells what came too late for them. */
function ownClosings(db: DatabaseReader) {
  const sessions = db.query('TillSessionV2').where('closedHere == true');
  return { TillSessionV2: sessions, TillEntryV2: db.query('TillEntryV2').where('sessionId IN $0', sessions.keys()) };
}

type WaitingRecord = readonly [type: TypeName, record: StoredRecord<TypeName>];

export interface EarlierRecords {
  fileName: string;
  owner: DataOwner;
  records: readonly WaitingRecord[];
  /** Of other accounts. */
  parked: readonly ParkedRecord[];
}

/** Whatever must outlive the account's logout, in order of creation. */
export function waitingRecords(db: DatabaseReader): WaitingRecord[] {
  const unfinished: Partial<Record<TypeName, { keys(): (string | number)[] }>> = {
    ...unfinishedBills(db),
    ...ownClosings(db),
  };
  return UNSENT_TYPES.filter((type) => !COMMON_TYPES.includes(type)).flatMap((type) => {
    const keys = [...unsentOf(db, type).keys(), ...(unfinished[type]?.keys() ?? [])];
    const waiting = db.query(type).where(`${declarationOf(type).key} IN $0`, [...new Set(keys)]);
    return waiting.all().map((record) => [type, record] as const);
  });
}

function park(tx: Write, { userId, companyId }: DataOwner, records: readonly WaitingRecord[]): void {
  for (const [type, record] of records) {
    const { key, unsent } = declarationOf(type);
    const ownerId = (unsent?.owner && String(Reflect.get(record, unsent.owner))) || userId;
    tx.upsert('ParkedRecord', {
      id: `${ownerId} ${type} ${Reflect.get(record, key)}`,
      ownerId,
      // A sign-up's answers always go to the shared tables.
      companyId: type === 'OnboardingInfo' ? '' : companyId,
      type,
      record: packRecord(declarationOf(type), record),
    });
  }
}

/**
 * Empties the database of its account's records. What waits for upload is parked first. Databases of earlier releases
 * do not name their account, so the caller does.
 */
export function closeRecords(db: Database, unnamedOwner: string): void {
  const [owner, waiting] = [db.query('DataOwner').first(), waitingRecords(db)];
  db.write((tx) => {
    // Left by a logout that the disk stopped after this write. The records themselves have been in use since.
    if (owner) tx.deleteAll(parkedFor(tx, owner).where('type IN $0', STORED_TYPES));
    park(tx, owner ?? { userId: unnamedOwner, companyId: '' }, waiting);
  });
  db.clearAllBut(COMMON_TYPES.map((type) => db.query(type)));
}

/** What has come back to an account. */
export interface Regained {
  billIds: string[];
  /** Unsent dishes whose bill was on a damaged page. They are left out, since the back end would refuse them for ever. */
  lostDishes: TransItemV2[];
}

const NOTHING: Regained = { billIds: [], lostDishes: [] };

function unpark(tx: Write, owner: DataOwner): Regained {
  const billIds: string[] = [];
  const lineIds: string[] = [];
  for (const { id, type, record } of parkedFor(tx, owner).all()) {
    const name = STORED_TYPES.find((stored) => stored === type);
    // A later release stored it. It waits until that one is back.
    if (!name) continue;
    const { key, unsent } = declarationOf(name);
    const taken = unsent?.owner ? { [unsent.owner]: owner.userId } : {};
    const values = { ...unpackRecord(declarationOf(name), record), ...taken } as NewRecord<TypeName>;
    // A copy that was pulled meanwhile gives way, a change that was made here meanwhile does not.
    const isNewer = unsentOf(tx, name).where(`${key} == $0`, Reflect.get(values, key)).exists();
    if (!isNewer) tx.upsert(name, values);
    if (name === 'TransactionV2') billIds.push(String(Reflect.get(values, key)));
    if (name === 'TransItemV2') lineIds.push(String(Reflect.get(values, key)));
    tx.delete('ParkedRecord', id);
  }
  const lines = lineIds.flatMap((id) => tx.get('TransItemV2', id) ?? []);
  const strays = lines.filter(({ transactionId }) => !tx.get('TransactionV2', transactionId));
  for (const { id } of strays) tx.delete('TransItemV2', id);
  return { billIds, lostDishes: strays.filter(({ synced }) => !synced) };
}

/** Whether the last account here was another, and never logged out: its sign-in was lost. */
export function holdsRecordsOfOthers(db: DatabaseReader, userId: string, unnamedOwner: string): boolean {
  const isOthers = (dataOwnerOf(db) ?? unnamedOwner) !== userId;
  return isOthers && allRecordsBut(db, COMMON_TYPES).some((query) => query.exists());
}

/**
 * Makes the database this account's: what another left there is parked, and what was parked for it comes back.
 */
export function openRecords(db: Database, userId: string, unnamedOwner: string, companyId = ''): Regained {
  if (holdsRecordsOfOthers(db, userId, unnamedOwner)) closeRecords(db, unnamedOwner);
  const owner = { userId, companyId };
  if (db.get('DataOwner', userId)?.companyId === companyId) return NOTHING;
  return db.write((tx) => {
    tx.upsert('DataOwner', owner);
    return unpark(tx, owner);
  });
}

/** Adds what waits in an earlier database, and gives this account its own. */
export function adoptRecords(db: Database, { fileName, owner, records, parked }: EarlierRecords): Regained {
  return db.write((tx) => {
    tx.create('TakenOverFile', { fileName });
    for (const record of parked) tx.upsert('ParkedRecord', record);
    park(tx, owner, records);
    const current = tx.query('DataOwner').first();
    return current ? unpark(tx, current) : NOTHING;
  });
}
