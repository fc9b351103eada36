import { APP_OBJECT_TYPES, type Database, type TypeName } from '@/core/database';
import type { Terminal } from '@/core/terminal';
import { PENDING_SESSION } from '@/till/rules/tillSessions';

/** Holds the user id of the account whose unsent records outlived its logout. */
export const KEPT_BILLS_OWNER_KEY = 'kept-bills-owner';

/** What survives the outlet's logout: whatever the back end does not have yet. Every other type is emptied. */
const KEEP_UNSYNCED_PREDICATES: Partial<Record<TypeName, string>> = {
  StaffTimePunchV2: 'id != nil',
  TillSessionV2: PENDING_SESSION,
  TillEntryV2: 'uploaded == false',
  TransactionV2: 'isTest != true AND synced == false',
  TransItemV2: 'isTest != true AND synced == false',
  ItemStockV2: 'synced == false',
  SoldOutMark: 'itemId != nil',
  WaitingNotice: 'notice != nil',
  Membership: 'isSynced == false',
  MembershipTransaction: 'isSynced == false',
  VoucherRedemption: 'isSynced == false',
  OnboardingInfo: 'synced == false',
  EinvoiceChangeNotice: 'transactionId != nil',
  GrabFoodRefundNotice: 'orderId != nil',
};

/** These name the account that they belong to, so they can wait for it while another one uses the terminal. */
const SELF_OWNED_TYPES: readonly TypeName[] = [
  'StaffTimePunchV2',
  'TillSessionV2',
  'TillEntryV2',
  'OnboardingInfo',
  'EinvoiceChangeNotice',
  'GrabFoodRefundNotice',
];

const STORED_TYPES = Object.keys(APP_OBJECT_TYPES).filter(
  (name): name is TypeName => 'key' in Reflect.get(APP_OBJECT_TYPES, name),
);

/** The kept types that only the owner entry ties to an account. */
const UNMARKED_TYPES = STORED_TYPES.filter(
  (type) => type in KEEP_UNSYNCED_PREDICATES && !SELF_OWNED_TYPES.includes(type),
);

/** For `db.clearAllBut`, when only these types are to go. */
export const allRecordsBut = (db: Database, types: readonly TypeName[]) =>
  STORED_TYPES.filter((type) => !types.includes(type)).map((type) => db.query(type));

const holdsUnmarkedRecords = (db: Database) => UNMARKED_TYPES.some((type) => db.query(type).exists());

/** What the bills' payments did to members and vouchers, which is undone if such a payment turns out to be the second. */
function bookingsOf(db: Database, billIds: readonly string[]) {
  const entries = db.query('MembershipTransaction').where('transactionId IN $0', billIds);
  const memberIds = entries.all().flatMap(({ memberId }) => memberId ?? []);
  return [
    entries,
    db.query('Membership').where('id IN $0', memberIds),
    db.query('VoucherRedemption').where('transactionId IN $0', billIds),
  ];
}

/**
 * A bill also stays for an unsent line or a payment at a gateway, and it stays whole: without its sent lines it could
 * pass for an empty draft. One query for each reason, because joined by OR they would read every bill.
 */
function unfinishedBills(db: Database) {
  const bills = db.query('TransactionV2').where('isTest != true');
  const lines = db.query('TransItemV2').where('isTest != true');
  const billIds = [
    ...bills.where('synced == false').keys(),
    ...bills.where("gatewayAttempt != nil AND gatewayAttempt != ''").keys(),
    ...lines
      .where('synced == false')
      .select(['transactionId'])
      .all()
      .map((line) => line.transactionId),
  ];
  const kept = bills.where('id IN $0', billIds);
  const keptIds = kept.keys();
  return [kept, lines.where('transactionId IN $0', keptIds), ...bookingsOf(db, keptIds)];
}

/** Empties the database of all but what waits for upload, and says whether any of that needs the owner entry. */
export function clearAllButUnsent(db: Database): boolean {
  const unsent = STORED_TYPES.flatMap((type) => {
    const predicate = KEEP_UNSYNCED_PREDICATES[type];
    return predicate ? [db.query(type).where(predicate)] : [];
  });
  db.clearAllBut([...unsent, ...unfinishedBills(db)]);
  return holdsUnmarkedRecords(db);
}

/** At sign-in: what was kept for another account must never be sent with this one's session. */
export async function discardForeignKeptBills(
  { db, storage }: Pick<Terminal, 'db' | 'storage'>,
  userId: string,
): Promise<void> {
  if ((await storage.getItem(KEPT_BILLS_OWNER_KEY)) === userId) return;
  if (holdsUnmarkedRecords(db)) db.clearAllBut(allRecordsBut(db, UNMARKED_TYPES));
  await storage.removeItem(KEPT_BILLS_OWNER_KEY);
}

/** Until the sign-in is on disk, a crash leaves the terminal signed out, and only the entry saves the kept records. */
export async function forgetOwnerOnceSaved({
  persistence,
  storage,
}: Pick<Terminal, 'persistence' | 'storage'>): Promise<void> {
  await persistence.flush();
  await storage.removeItem(KEPT_BILLS_OWNER_KEY);
}
