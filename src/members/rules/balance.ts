import type { Membership, MembershipTransaction } from '@/core/database';
import type { MemberStoredItem } from '@/core/store';
import { readStoredItems } from './storedItems';

/** Credit in minor units, and points: held, or gained. */
export interface Funds {
  credit: number;
  points: number;
}

export interface Balance extends Funds {
  items: MemberStoredItem[];
}

/** A row's credit and points, and its `memberUpdatedAt` in milliseconds. */
export interface RowVersion extends Funds {
  stamp: number | null;
}

/** An upload that has left this terminal, for as long as it is not known what became of it. */
export interface UnansweredUpload {
  balance: Balance;
  stamp: number;
  /** The row that it was to replace; none for a member whom the back end lacked. */
  over: RowVersion | null;
  /** What the member's journal in the back end came to before it left; none once it is known to have met no row. */
  journal: Funds | null;
  /** Since when the back end is asked, and when it was last, while its answers do not explain what became of this. */
  asked?: { since: number; last: number };
}

/** What a member's `seen` holds while a change waits for upload. The member less `base` is that change. */
export interface Seen {
  base: Balance;
  /** Registered here, and never sent. */
  isNew?: boolean;
  sent?: UnansweredUpload;
}

/** The changes that were made here and may be missing from the balance. */
export function doubtsOf({ inDoubt }: Pick<Membership, 'inDoubt'>): Balance[] {
  return inDoubt ? JSON.parse(inDoubt) : [];
}

export const NO_BALANCE: Balance = { credit: 0, points: 0, items: [] };

type Holdings = Pick<Membership, 'memberCredit' | 'memberPoints'> & { storedItems: readonly unknown[] };

export function balanceOf({ memberCredit, memberPoints, storedItems }: Holdings): Balance {
  return { credit: memberCredit, points: memberPoints, items: readStoredItems(storedItems) };
}

export function seenOf(member: Membership): Seen {
  return member.seen ? JSON.parse(member.seen) : { base: balanceOf(member) };
}

export const plus = (a: Funds, b: Funds): Funds => ({ credit: a.credit + b.credit, points: a.points + b.points });
export const minus = (a: Funds, b: Funds): Funds => ({ credit: a.credit - b.credit, points: a.points - b.points });

export type Amounts = Pick<
  MembershipTransaction,
  'creditEarned' | 'creditSpent' | 'pointsEarned' | 'pointsSpent' | 'rewardType'
>;

/** What an entry gave its member. Cashback is a reward of its own and never was credit. */
export function gainOf(entry: Amounts): Funds {
  const creditEarned = entry.rewardType === 'cashback' ? 0 : (entry.creditEarned ?? 0);
  return {
    credit: creditEarned - (entry.creditSpent ?? 0),
    points: (entry.pointsEarned ?? 0) - (entry.pointsSpent ?? 0),
  };
}

export const isReversed = ({ status }: { status: string }) => status === 'Refunded' || status === 'Voided';

/** The rewards whose cashback an entry spent. */
export const cashbackIdsOf = ({ payments }: Pick<MembershipTransaction, 'payments'>) =>
  payments.flatMap(({ cashbackId }) => cashbackId || []);
