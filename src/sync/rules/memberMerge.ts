import type { Membership } from '@/core/database';
import {
  type Balance,
  balanceOf,
  type Funds,
  minus,
  plus,
  type RowVersion,
  type Seen,
  seenOf,
  type UnansweredUpload,
} from '@/members/rules/balance';
import { qtyChanges, withQtyChanged } from '@/members/rules/storedItems';
import { type PointsExpiry, type PulledMember, withPointsLapsed } from './memberRows';

export function versionOf({ memberCredit, memberPoints, memberUpdatedAt }: PulledMember): RowVersion {
  return { credit: memberCredit, points: memberPoints, stamp: memberUpdatedAt?.getTime() ?? null };
}

const isSameVersion = (a: RowVersion, b: RowVersion) =>
  a.stamp === b.stamp && a.credit === b.credit && a.points === b.points;

type Fate = 'arrived' | 'lost' | 'unknown';

/** A member's entries in the back end. */
export interface Journal {
  total: Funds;
  /** What others moved in the last days. Each may be in the balance already, or not yet. */
  recent: Funds[];
}

const MAX_SUMS = 10_000;

/** Says of an amount whether some of the changes come to it, each of them added or taken off. */
function sumsOf(changes: readonly number[]): (amount: number) => boolean {
  let sums = new Set([0]);
  for (const change of changes) {
    sums = new Set([...sums].flatMap((sum) => [sum - change, sum, sum + change]));
    // So many leave few amounts out.
    if (sums.size > MAX_SUMS) return () => true;
  }
  return (amount) => sums.has(amount);
}

/** None of this terminal's entries went up since the upload was sent. */
function fateOf(sent: UnansweredUpload, base: Balance, pulled: PulledMember, journal: Journal): Fate {
  const row = versionOf(pulled);
  if (!sent.over || isSameVersion(row, { ...sent.balance, stamp: sent.stamp })) return 'arrived';
  if (!sent.journal || isSameVersion(row, sent.over)) return 'lost';

  // Somebody else has written the row since. Credit is asked first: points also change by lapsing, without an entry.
  const others = minus(journal.total, sent.journal);
  for (const kind of ['credit', 'points'] as const) {
    if (sent.balance[kind] === base[kind]) continue;
    const isExplained = sumsOf(journal.recent.map((gain) => gain[kind]));
    const hasArrived = isExplained(row[kind] - sent.balance[kind] - others[kind]);
    const isLost = isExplained(row[kind] - base[kind] - others[kind]);
    if (hasArrived === isLost) return 'unknown';
    return hasArrived ? 'arrived' : 'lost';
  }
  // Stored items have no journal.
  return 'unknown';
}

/** Whether it cannot be told yet what became of the member's last upload. */
export function isUnexplained(local: Membership, pulled: PulledMember, journal: Journal): boolean {
  const { base, sent } = seenOf(local);
  return sent !== undefined && fateOf(sent, base, pulled, journal) === 'unknown';
}

/** Whether the back end has the member's last change, given that it has this upload. */
export function isAllIn(member: Membership, { balance }: UnansweredUpload): boolean {
  return JSON.stringify(balanceOf(member)) === JSON.stringify(balance);
}

interface Merge {
  /** The back end's member with what it still lacks of this terminal's changes. */
  member: Omit<PulledMember, 'seen'> & { seen: string | null };
  /** A change of which nobody can tell whether it arrived. The back end's balance stands. */
  unexplained?: Balance;
  /** Credit that was taken here, and that the member no longer had. */
  shortfall: number;
}

const changeBetween = (from: Balance, to: Balance): Balance => ({
  ...minus(to, from),
  items: qtyChanges(from.items, to.items),
});

export function mergeMember(local: Membership, pulled: PulledMember, journal: Journal, expiry: PointsExpiry): Merge {
  const { base: seen, sent } = seenOf(local);
  const fate = sent && fateOf(sent, seen, pulled, journal);
  const isIn = sent !== undefined && fate !== 'lost';
  const unexplained = sent && fate === 'unknown' ? changeBetween(seen, sent.balance) : undefined;
  if (isIn && isAllIn(local, sent)) return { member: withPointsLapsed(pulled, expiry), unexplained, shortfall: 0 };

  const [base, mine] = [isIn ? sent.balance : seen, balanceOf(local)];
  const isRenewedHere = Number(local.pointsExpiry) > Number(pulled.pointsExpiry);
  // Points that a sale here renewed while it still knew them have not lapsed.
  const theirs = isRenewedHere && base.points > 0 ? pulled : withPointsLapsed(pulled, expiry);
  const theirBalance = balanceOf(theirs);
  const { credit, points } = plus(theirBalance, minus(mine, base));
  const items = qtyChanges(base.items, mine.items).reduce(
    (held, change) => withQtyChanged(held, change, expiry.now),
    theirBalance.items,
  );
  const member = {
    ...theirs,
    memberCredit: Math.max(0, credit),
    memberPoints: points,
    storedItems: items.map((item) => ({ ...item })),
    pointsExpiry: isRenewedHere ? local.pointsExpiry : pulled.pointsExpiry,
    isPointsActive: isRenewedHere || theirs.isPointsActive,
    memberUpdatedAt: local.memberUpdatedAt,
    isSynced: false,
    seen: JSON.stringify({ base: theirBalance } satisfies Seen),
  };
  return { member, unexplained, shortfall: Math.max(0, -credit) };
}
