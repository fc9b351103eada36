import {
  companyOf,
  type DatabaseReader,
  type Membership,
  type MembershipTransaction,
  type NewRecord,
  newRecordId,
} from '@/core/database';
import type { Terminal } from '@/core/terminal';
import { isUuid } from '@/sync/rules/columns';
import { seenOf } from '../rules/balance';
import { dialled } from '../rules/phone';

export type MemberKeeper = Pick<Terminal, 'db' | 'store' | 'now'>;

export const uuidOrNull = (id: string | null) => (isUuid(id) ? id : null);

/** As phone numbers are stored. */
export const withoutBlanks = (phone: string) => phone.replace(/\s/g, '');

/** Hyphens keep a number from being looked up whole, so the last digits narrow the members down. */
function idsByPhone(db: DatabaseReader, lastDigits: string, isMeant: (number: string) => boolean): string[] {
  const some = db.query('Membership').where('phone CONTAINS $0', lastDigits).select(['id', 'phone']).all();
  return some.filter(({ phone }) => isMeant(dialled(phone))).map(({ id }) => id);
}

/** More than one where two terminals registered a guest while they could not hear each other. */
export function findMembersByPhone(db: DatabaseReader, phone: string): Membership[] {
  const number = dialled(withoutBlanks(phone));
  const ids = idsByPhone(db, number.slice(-2), (other) => other === number);
  return db.query('Membership').where('id IN $0', ids).sort('memberRegisteredAt').all();
}

/** Newest first. A number is found however it is written. */
export function searchMembers(db: DatabaseReader, text: string) {
  const all = db.query('Membership').sort('memberRegisteredAt', 'desc');
  if (!text) return all;
  const typed = /^[\d\s()+-]+$/.test(text) ? text.replace(/\D/g, '') : '';
  const number = text.trim().startsWith('+') ? dialled(typed) : typed.replace(/^0+/, '');
  const ids = number.length > 2 ? idsByPhone(db, number.slice(-1), (other) => other.includes(number)) : [];
  return all.where('name CONTAINS[c] $0 OR phone CONTAINS[c] $0 OR id IN $1', text, ids);
}

export const journalOf = (db: DatabaseReader, memberId: string) =>
  db.query('MembershipTransaction').where('memberId == $0', memberId).sort('startDatetime', 'desc');

export const entriesOfBill = (db: DatabaseReader, billId: string) =>
  db.query('MembershipTransaction').where('transactionId == $0', billId);

type Changes = Partial<
  Pick<NewRecord<'Membership'>, 'memberCredit' | 'memberPoints' | 'pointsExpiry' | 'isPointsActive' | 'storedItems'>
>;

/** The one way in which a member changes on a terminal: it remembers from where, so that only the difference goes up. */
export function changeMember({ db, now }: Pick<Terminal, 'db' | 'now'>, member: Membership, changes: Changes): void {
  const seen = seenOf(member);
  const credit = changes.memberCredit ?? member.memberCredit;
  // Credit stops at 0, but the back end may hold more than is known here: the difference keeps its full size.
  const base = { ...seen.base, credit: seen.base.credit + Math.max(0, -credit) };
  db.write((tx) =>
    tx.update('Membership', member.id, {
      ...changes,
      memberCredit: Math.max(0, credit),
      memberUpdatedAt: now(),
      isSynced: false,
      seen: JSON.stringify({ ...seen, base }),
    }),
  );
}

type EntryFields = Pick<NewRecord<'MembershipTransaction'>, 'memberId' | 'receiptNo' | 'grandTotal' | 'payments'> &
  Partial<NewRecord<'MembershipTransaction'>>;

/** Joins the write that changes the member. */
export function writeEntry({ db, store, now }: MemberKeeper, fields: EntryFields): MembershipTransaction {
  const { generalSetting, userAuth } = store.getState();
  return db.write((tx) =>
    tx.create('MembershipTransaction', {
      startDatetime: now(),
      status: 'Paid',
      currency: companyOf(tx).first()?.currency || 'SGD',
      paymentUserName: userAuth.userName,
      isSynced: false,
      wasMadeHere: true,
      outletId: uuidOrNull(generalSetting.selectedOutlet_id),
      ...{ creditEarned: 0, creditSpent: 0, pointsEarned: 0, pointsSpent: 0 },
      ...fields,
      id: fields.id ?? newRecordId(),
    }),
  );
}
