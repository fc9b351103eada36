/*
 * Turns back-end rows of vouchers, redemptions and members' vouchers into local records, and
 * redemptions back into rows. The three readers start with `readRow`, which checks the key and
 * adds readers for dates and nullable values to those of `columnsOf`. A bad key or an unreadable
 * time throws, so such a row gives no record at all. On the way out, dates become ISO strings and
 * fields kept for local use are dropped.
 */
import type { VoucherRedemption } from '@/core/database';
import { toFiniteNumber } from '@/core/money';
import { columnsOf, isUuid, type Row } from './columns';
import type { RowMapping } from './rowMapping';

/** For a row whose key is a UUID. */
export function readRow(row: Row) {
  const columns = columnsOf(row);
  if (!isUuid(row.id)) throw new TypeError('id must be a UUID');
  function date(column: string): Date {
    const time = new Date(columns.text(column));
    // `new Date` doesn't throw on text it can't read but returns an invalid date. Unchecked, that
    // would get into a record and fail only later, for instance in `toISOString`.
    if (Number.isNaN(time.getTime())) throw new TypeError(`${column} must be a time`);
    return time;
  }
  // For `dateOrNull` a missing or empty column is no date, but text that can't be read as a time
  // still throws.
  return {
    ...columns,
    id: row.id,
    date,
    // Null and not undefined, so that a column that was emptied empties its field.
    dateOrNull: (column: string) => (row[column] ? date(column) : null),
    textOrNull: (column: string) => columns.optionalText(column) ?? null,
    // `??` replaces only null and undefined, so a 0 stays 0.
    numberOrNull: (column: string) => columns.optionalNumber(column) ?? null,
  };
}

/**
 * `now` only fills in for a missing `createdAt`; a missing `updatedAt` stays null.
 */
export function mapVoucherFromServer(row: Row, now: Date) {
  const { id, text, texts, number, flag, dateOrNull } = readRow(row);
  // Two more fields depend on this: "cashback" alone makes the voucher type "cashback", and
  // "points" sets the calculation to "multiplier" whatever the row's own column says.
  const campaignType = text('campaignType', 'discount');
  // Kept beside the rounded percentage: 12.5 is stored as 13 in `percentageDiscount` and as 12.5
  // in `percentageExact`.
  const percentageExact = toFiniteNumber(row.percentageDiscount);
  const isVoucherInDuration = flag('isVoucherInDuration', true);
  // A voucher with a duration gets no fixed period, even if the row has dates. They aren't read
  // then, so a malformed one does no harm.
  const from = isVoucherInDuration ? null : dateOrNull('voucherPeriodFrom');
  const to = isVoucherInDuration ? null : dateOrNull('voucherPeriodTo');
  // `audience` and `taxOrder` know two values each, and anything unexpected becomes "everyone" or
  // "after_tax". The period is stored under two pairs of names, which must stay equal.
  return {
    id,
    title: text('title', ''),
    description: text('description', ''),
    campaignType,
    voucherType: campaignType === 'cashback' ? 'cashback' : 'voucher',
    calculationType: campaignType === 'points' ? 'multiplier' : text('calculationType', 'fixed'),
    discountAmount: number('discountAmount', 0),
    percentageDiscount: Math.round(percentageExact),
    percentageExact,
    pointsMultiplier: number('pointsMultiplier', 1),
    audience: row.audience === 'assigned' ? 'assigned' : 'everyone',
    taxOrder: row.tax_order === 'before_tax' ? 'before_tax' : 'after_tax',
    isActive: flag('isActive', true),
    isMemberOnly: flag('isMemberOnly'),
    isAllowStacking: flag('isAllowStacking'),
    isAddPointsOnApply: flag('isAddPointsOnApply'),
    isPointsCashback: flag('isPointsCashback'),
    isMinSpend: flag('isMinSpend'),
    minSpendAmount: number('minSpendAmount', 0),
    isDiscountCapped: flag('isDiscountCapped'),
    discountCapAmount: number('discountCapAmount', 0),
    isCashbackCapped: flag('isCashbackCapped'),
    cashbackCapAmount: number('cashbackCapAmount', 0),
    isPointsCapped: flag('isPointsCapped'),
    pointsCapAmount: number('pointsCapAmount', 0),
    isUnlimited: flag('isUnlimited'),
    uses: number('uses', 1),
    usesType: text('usesType', 'global'),
    issueUses: number('issue_uses', 1),
    isVoucherInDuration,
    voucherDuration: text('voucherDuration', ''),
    voucherPeriodFrom: from,
    voucherPeriodTo: to,
    startDate: from,
    endDate: to,
    outletId: texts('outletId'),
    outletName: texts('outletName'),
    rewardStatus: 'pending',
    createdAt: dateOrNull('createdAt') ?? now,
    updatedAt: dateOrNull('updatedAt'),
  };
}

/**
 * `redeemedAt` is read strictly, so a row without a readable time is refused, while the times of
 * reversal and cashback expiry may be missing.
 */
export function mapRedemptionFromServer(row: Row) {
  const { id, text, number, flag, date, dateOrNull, textOrNull, numberOrNull } = readRow(row);
  // What comes from the back end is there already, hence the fixed `isSynced`.
  return {
    id,
    voucherId: text('voucherId'),
    memberId: textOrNull('memberId'),
    memberVoucherId: textOrNull('memberVoucherId'),
    outletId: textOrNull('outletId'),
    campaignType: text('campaignType', 'discount'),
    voucherType: text('voucherType', 'voucher'),
    calculationType: textOrNull('calculationType'),
    calculatedRewardAmount: number('calculatedRewardAmount', 0),
    finalRewardAmount: number('finalRewardAmount', 0),
    grandTotal: number('grandTotal', 0),
    pointsEarned: numberOrNull('pointsEarned'),
    usesType: text('usesType', 'global'),
    usesLimit: numberOrNull('usesLimit'),
    usesLeft: numberOrNull('usesLeft'),
    rewardStatus: text('rewardStatus', 'success'),
    redeemedAt: date('redeemedAt'),
    reversedAt: dateOrNull('reversedAt'),
    reversedBy: textOrNull('reversedBy'),
    transactionId: textOrNull('transactionId'),
    memberTransactionId: textOrNull('memberTransactionId'),
    receiptNo: textOrNull('receiptNo'),
    voucherTitle: textOrNull('voucherTitle'),
    cashbackStatus: text('cashbackStatus', 'pending'),
    cashbackExpiresAt: dateOrNull('cashbackExpiresAt'),
    cashbackAmount: numberOrNull('cashbackAmount'),
    isOffline: flag('isOffline'),
    isSynced: true,
  };
}

/**
 * The fields named here are taken out so that the spread below doesn't send them. All others go
 * out under their local names, so a new local field of a redemption must be added here unless the
 * back end has a column for it.
 */
export function toSupabaseRedemption({
  isSynced,
  isOffline,
  wasMadeHere,
  memberVoucherId,
  ...redemption
}: VoucherRedemption): Row {
  // The dates must follow the spread to replace its Date objects. A missing reversal or expiry is
  // sent as null, not left out.
  return {
    ...redemption,
    redeemedAt: redemption.redeemedAt.toISOString(),
    reversedAt: redemption.reversedAt?.toISOString() ?? null,
    cashbackExpiresAt: redemption.cashbackExpiresAt?.toISOString() ?? null,
    // Back ends without members' copies lack the column.
    ...(memberVoucherId && { memberVoucherId }),
  };
}

/**
 * These are the columns that `toRecord` below reads; change both together.
 */
export const MEMBER_VOUCHER_COLUMNS =
  'id, voucher_id, member_id, source, issued_at, valid_from, expires_at, uses_total, uses_left, status, held_by_transaction_id, held_at, event_date, updated_at';

/**
 * `now` is set once per mapping, so all its rows without `updated_at` get the same time.
 */
export const memberVoucherRows = (now: Date): RowMapping<'MemberVoucher'> => ({
  table: 'member_vouchers',
  type: 'MemberVoucher',
  keyOf: (row) => row.id,
  toRecord(row) {
    const { id, text, date, dateOrNull, textOrNull } = readRow(row);
    // `||` turns a total of 0 into 1, but `usesLeft` keeps its 0.
    return {
      id,
      voucherId: text('voucher_id'),
      memberId: text('member_id'),
      source: text('source', 'manual'),
      issuedAt: date('issued_at'),
      validFrom: date('valid_from'),
      expiresAt: dateOrNull('expires_at'),
      usesTotal: toFiniteNumber(row.uses_total) || 1,
      usesLeft: toFiniteNumber(row.uses_left),
      status: text('status', 'active'),
      heldByTransactionId: textOrNull('held_by_transaction_id'),
      heldAt: dateOrNull('held_at'),
      eventDate: textOrNull('event_date'),
      updatedAt: dateOrNull('updated_at') ?? now,
    };
  },
});
