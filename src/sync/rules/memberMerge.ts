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
import { qtyChanges, qtyStored, withQtyChanged } from '@/members/rules/storedItems';
import { type PointsExpiry, type PulledMember, withPointsLapsed } from './memberRows';

export function versionOf({ memberCredit, memberPoints, memberUpdatedAt }: PulledMember): RowVersion {
  return { credit: memberCredit, points: memberPoints, stamp: memberUpdatedAt?.getTime() ?? null };
}

const isSameVersion = (a: RowVersion, b: RowVersion) =>
  a.stamp === b.stamp && a.credit === b.credit && a.points === b.points;

type Fate = 'arrived' | 'lost' | 'unknown';

/** `journal` is what the member's entries in the back end come to now; none of this terminal's went up meanwhile. */
function fateOf(sent: UnansweredUpload, base: Balance, pulled: PulledMember, journal: Funds): Fate {
  const row = versionOf(pulled);
  if (!sent.over || isSameVersion(row, { ...sent.balance, stamp: sent.stamp })) return 'arrived';
  if (!sent.journal || isSameVersion(row, sent.over)) return 'lost';

  // Somebody else has written the row since. Credit is asked first: points also change by lapsing, without an entry.
  const others = minus(journal, sent.journal);
  for (const kind of ['credit', 'points'] as const) {
    if (sent.balance[kind] === base[kind]) continue;
    if (row[kind] === sent.balance[kind] + others[kind]) return 'arrived';
    return row[kind] === base[kind] + others[kind] ? 'lost' : 'unknown';
  }
  const { items } = balanceOf(pulled);
  const holdsAsIn = (balance: Balance) =>
    qtyChanges(base.items, sent.balance.items).every(
      ({ itemId }) => qtyStored(items, itemId) === qtyStored(balance.items, itemId),
    );
  if (holdsAsIn(base)) return 'lost';
  return holdsAsIn(sent.balance) ? 'arrived' : 'unknown';
}

/** Whether it cannot be told yet what became of the member's last upload. */
export function isUnexplained(local: Membership, pulled: PulledMember, journal: Funds): boolean {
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

export function mergeMember(local: Membership, pulled: PulledMember, journal: Funds, expiry: PointsExpiry): Merge {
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
