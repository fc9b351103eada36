/*
 * Converts members and their transactions from back-end rows to local records and back. Rows
 * coming in are marked as synced, and optional references that are no UUIDs become null. Lapsing
 * of points is a step of its own after reading, so that the untouched row can still be compared
 * with what was seen before. On the way out dates become ISO texts, and a full member row is the
 * balance columns plus the personal details.
 */
import type { Membership, MembershipTransaction } from '@/core/database';
import { isRecord } from '@/core/json';
import { computePointsActive } from '@/members/rules/points';
import { readStoredItems } from '@/members/rules/storedItems';
import { entriesOf, isNumber, isUuid, type Row, textOf } from './columns';
import { readRow } from './voucherRows';

/** The row as it is, before any points have lapsed. */
export function fromMembershipRow(row: Row, registeredOtherwise: Date) {
  const { id, text, number, textOrNull, dateOrNull } = readRow(row);
  // `isPointsActive` is only provisional here; `withPointsLapsed` decides it. Whitespace is taken
  // out of the phone number, so "012 345" and "012345" are stored alike.
  return {
    id,
    name: text('name', ''),
    phone: text('phone', '').replace(/\s/g, ''),
    email: textOrNull('email'),
    dob: dateOrNull('dob'),
    memberCredit: number('memberCredit', 0),
    memberPoints: number('memberPoints', 0),
    expiredPoints: number('expiredPoints', 0),
    pointsExpiry: dateOrNull('pointsExpiry'),
    isPointsActive: true,
    memberRegisteredAt: dateOrNull('memberRegisteredAt') ?? registeredOtherwise,
    memberUpdatedAt: dateOrNull('memberUpdatedAt'),
    registerOutletId: isUuid(row.registerOutletId) ? row.registerOutletId : null,
    registerOutletName: textOrNull('registerOutletName'),
    storedItems: readStoredItems(entriesOf(row.storedItems)).map((item) => ({ ...item })),
    isSynced: true,
    seen: null,
  };
}

/**
 * Derived from the function, so a field added there belongs to the type at once.
 */
export type PulledMember = ReturnType<typeof fromMembershipRow>;

/**
 * The caller supplies the time. Nothing here reads the clock, so reading, lapsing and writing can
 * all judge by the same instant.
 */
export interface PointsExpiry {
  isEnabled: boolean;
  now: Date;
}

/** Points lapse on each terminal by itself; the back end learns of it with the member's next change. */
export function withPointsLapsed(member: PulledMember, { isEnabled, now }: PointsExpiry): PulledMember {
  // Members whose points still count come back as the same object, not a copy.
  if (computePointsActive(member.memberPoints, member.pointsExpiry, isEnabled, now)) return member;
  // The lapsed amount replaces `expiredPoints` and is not added to it: 120 points with 30 expired
  // earlier become 0 points and 120 expired.
  return { ...member, memberPoints: 0, expiredPoints: member.memberPoints, isPointsActive: false };
}

/**
 * Gives null and not undefined, because JSON drops undefined fields and the column would then be
 * missing from the row.
 */
const isoOrNull = (time: Date | null) => time?.toISOString() ?? null;

/** All that a terminal ever changes of a member who exists. */
export function toBalanceColumns(member: Membership, stamp: number, { isEnabled, now }: PointsExpiry): Row {
  // `isPointsActive` is computed anew from the points and expiry being sent, so the three agree
  // even if the member's own flag is out of date. `stamp` is in milliseconds and becomes
  // `memberUpdatedAt`.
  const { memberCredit, memberPoints, expiredPoints, pointsExpiry } = member;
  return {
    ...{ memberCredit, memberPoints, expiredPoints },
    pointsExpiry: isoOrNull(pointsExpiry),
    isPointsActive: computePointsActive(memberPoints, pointsExpiry, isEnabled, now),
    memberUpdatedAt: new Date(stamp).toISOString(),
    storedItems: readStoredItems(member.storedItems),
  };
}

/**
 * Adds the name, contact and registration details that `toBalanceColumns` leaves out, for when the
 * whole member has to be written.
 */
export function toMembershipRow(member: Membership, stamp: number, expiry: PointsExpiry): Row {
  const { id, name, phone, email, registerOutletId, registerOutletName } = member;
  return {
    ...{ id, name, phone, email, registerOutletId, registerOutletName },
    dob: isoOrNull(member.dob),
    memberRegisteredAt: member.memberRegisteredAt.toISOString(),
    ...toBalanceColumns(member, stamp, expiry),
  };
}

export function fromMembershipTransactionRow(row: Row, now: Date) {
  const { id, text, number, textOrNull, numberOrNull, dateOrNull } = readRow(row);
  const memberId = textOrNull('memberId');
  // A malformed member id throws, because turning it into null would quietly detach the entry from
  // its member. An empty one passes and is stored as null.
  if (memberId && !isUuid(memberId)) throw new TypeError('memberId must be a UUID');
  // Bad outlet, voucher and cashback ids only become null. In a payment, an amount that is not a
  // number counts as 0, and `isReturned` is true or null, never false.
  return {
    id,
    transactionId: textOrNull('transactionId'),
    memberId: memberId || null,
    receiptNo: text('receiptNo', ''),
    startDatetime: dateOrNull('startDatetime') ?? now,
    grandTotal: number('grandTotal', 0),
    status: text('status', 'Paid'),
    currency: text('currency', 'MYR'),
    paymentUserName: text('paymentUserName', ''),
    outletId: isUuid(row.outletId) ? row.outletId : null,
    creditEarned: number('creditEarned', 0),
    creditSpent: number('creditSpent', 0),
    pointsEarned: number('pointsEarned', 0),
    pointsSpent: number('pointsSpent', 0),
    rewardType: textOrNull('rewardType'),
    voucherId: isUuid(row.voucherId) ? row.voucherId : null,
    calculatedRewardAmount: numberOrNull('calculatedRewardAmount'),
    finalRewardAmount: numberOrNull('finalRewardAmount'),
    rewardStatus: textOrNull('rewardStatus'),
    rewardIssuedAt: dateOrNull('rewardIssuedAt'),
    rewardReversedAt: dateOrNull('rewardReversedAt'),
    reversedRewardAmount: numberOrNull('reversedRewardAmount'),
    payments: entriesOf(row.payments)
      .filter(isRecord)
      .map(({ payMethodName, payAmt, cashbackId, isReturned }) => ({
        payMethodName: textOf(payMethodName),
        payAmt: isNumber(payAmt) ? payAmt : 0,
        cashbackId: isUuid(cashbackId) ? cashbackId : null,
        isReturned: isReturned === true || null,
      })),
    isSynced: true,
  };
}

/**
 * The two flags are taken out by name because they are kept locally; whatever else the entry holds
 * is sent.
 */
export function toMembershipTransactionRow({ isSynced, wasMadeHere, ...entry }: MembershipTransaction): Row {
  // The converted dates and payments must follow the spread to replace the originals. `isReturned`
  // travels only with a cashback id: a payment without one is sent as just its name and amount.
  return {
    ...entry,
    startDatetime: entry.startDatetime.toISOString(),
    rewardIssuedAt: isoOrNull(entry.rewardIssuedAt),
    rewardReversedAt: isoOrNull(entry.rewardReversedAt),
    payments: entry.payments.map(({ payMethodName, payAmt, cashbackId, isReturned }) => ({
      ...{ payMethodName, payAmt },
      ...(cashbackId && { cashbackId, ...(isReturned && { isReturned }) }),
    })),
  };
}
