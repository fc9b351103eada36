/*
 * Declares the stored form of vouchers: the campaign, the copy given to one member, and the use on
 * a bill. The records point to one another by id alone, and nothing here enforces that the other
 * record exists. A use names its campaign in `voucherId` and can also name the member's copy in
 * `memberVoucherId`. Of the three, only uses are declared `unsent`, as long as `isSynced` is
 * false.
 */
import { bool, date, double, int, listOf, optional, text, uuid, withDefault } from '../schema/properties';
import { type RecordOf, recordType } from '../schema/recordType';

/** A discount, cashback or points campaign. */
export const Voucher = recordType({
  key: 'id',
  properties: {
    id: uuid,
    title: text,
    description: withDefault(text, ''),
    isMemberOnly: withDefault(bool, false),
    campaignType: withDefault(text, 'discount'),
    voucherType: withDefault(text, 'voucher'),
    calculationType: withDefault(text, 'fixed'),
    discountAmount: withDefault(int, 0),
    percentageDiscount: withDefault(int, 0),
    isDiscountCapped: withDefault(bool, false),
    discountCapAmount: withDefault(int, 0),
    isAddPointsOnApply: withDefault(bool, false),
    isCashbackCapped: withDefault(bool, false),
    cashbackCapAmount: withDefault(int, 0),
    isPointsCashback: withDefault(bool, false),
    pointsMultiplier: withDefault(double, 1),
    isPointsCapped: withDefault(bool, false),
    pointsCapAmount: withDefault(int, 0),
    isMinSpend: withDefault(bool, false),
    minSpendAmount: withDefault(int, 0),
    /** True means always valid; false, valid only within the period. */
    isVoucherInDuration: withDefault(bool, true),
    voucherDuration: withDefault(text, ''),
    voucherPeriodFrom: optional(date),
    voucherPeriodTo: optional(date),
    startDate: optional(date),
    endDate: optional(date),
    isAllowStacking: withDefault(bool, false),
    uses: withDefault(int, 1),
    usesType: withDefault(text, 'global'),
    perCustomerUses: withDefault(text, '{}'),
    isUnlimited: withDefault(bool, false),
    audience: withDefault(text, 'everyone'),
    taxOrder: withDefault(text, 'after_tax'),
    issueUses: withDefault(int, 1),
    /** Holds in place of `percentageDiscount` when not 0. */
    percentageExact: withDefault(double, 0),
    isActive: withDefault(bool, true),
    rewardStatus: withDefault(text, 'pending'),
    calculatedRewardAmount: withDefault(int, 0),
    finalRewardAmount: withDefault(int, 0),
    isProductsEligible: withDefault(bool, true),
    /** Empty means every outlet. */
    outletId: listOf(text),
    outletName: listOf(text),
    createdAt: date,
    updatedAt: optional(date),
    rewardIssuedAt: optional(date),
    rewardReversedAt: optional(date),
  },
});
/**
 * Shares its name with the schema value, so one import serves for both, and a property added above
 * shows up here by itself. The defaults together describe an active, always valid, fixed discount
 * of 0 for everyone, with one use. With `percentageExact` 12.5 and `percentageDiscount` 12, the
 * 12.5 holds; with `percentageExact` 0, the 12 does.
 */
export type Voucher = RecordOf<typeof Voucher>;

/** One use of a voucher on a bill. */
export const VoucherRedemption = recordType({
  key: 'id',
  properties: {
    id: uuid,
    voucherId: text,
    memberId: optional(text),
    outletId: optional(text),
    campaignType: withDefault(text, 'discount'),
    voucherType: withDefault(text, 'voucher'),
    calculatedRewardAmount: withDefault(int, 0),
    finalRewardAmount: withDefault(int, 0),
    grandTotal: withDefault(int, 0),
    usesType: withDefault(text, 'global'),
    rewardStatus: withDefault(text, 'success'),
    redeemedAt: date,
    reversedAt: optional(date),
    reversedBy: optional(text),
    isSynced: withDefault(bool, false),
    transactionId: optional(text),
    memberTransactionId: optional(text),
    receiptNo: optional(text),
    voucherTitle: optional(text),
    calculationType: optional(text),
    pointsEarned: optional(int),
    usesLimit: optional(int),
    usesLeft: optional(int),
    cashbackStatus: optional(text, 'pending'),
    cashbackExpiresAt: optional(date),
    /** What is still left to spend. */
    cashbackAmount: optional(int),
    memberVoucherId: optional(text),
    isOffline: withDefault(bool, false),
    /** Never sent. It belongs to a payment that this terminal took; another may have taken one for the same bill. */
    wasMadeHere: optional(bool),
  },
  indexes: [
    // Uses are counted on these alone.
    { on: ['voucherId', 'rewardStatus', 'isSynced'] },
    { on: ['memberId', 'voucherId', 'rewardStatus', 'isSynced'] },
    { on: ['memberVoucherId', 'rewardStatus', 'isSynced'] },
    { on: ['transactionId'] },
    { on: ['id'], where: 'isSynced == false' },
  ],
  unsent: { where: 'isSynced == false' },
});
/**
 * In the three counting indexes `isSynced` comes last, so one index serves both the count of all
 * successful uses and that of the unsent ones: the first seeks on two columns of the `voucherId`
 * index, the second on three. The index on `id` has the same condition as `unsent`. SQLite takes a
 * partial index only when the query implies its condition, so the two must change together.
 * `cashbackStatus` defaults to "pending" whatever the campaign type, so that value alone does not
 * prove that there is cashback.
 */
export type VoucherRedemption = RecordOf<typeof VoucherRedemption>;

/** A copy of a voucher, given to one member. */
export const MemberVoucher = recordType({
  key: 'id',
  properties: {
    id: uuid,
    voucherId: text,
    memberId: text,
    source: withDefault(text, 'manual'),
    issuedAt: date,
    validFrom: date,
    expiresAt: optional(date),
    usesTotal: withDefault(int, 1),
    usesLeft: withDefault(int, 1),
    status: withDefault(text, 'active'),
    heldByTransactionId: optional(text),
    heldAt: optional(date),
    eventDate: optional(text),
    updatedAt: date,
  },
  indexes: [{ on: ['voucherId'] }, { on: ['memberId'] }],
});
/**
 * `usesTotal` and `usesLeft` each default to 1 on their own, so a copy good for 3 uses needs both
 * set. `validFrom` is required, while `expiresAt` may be null. The indexes find copies by voucher
 * or by member; status, dates and holds are then filtered from those rows.
 */
export type MemberVoucher = RecordOf<typeof MemberVoucher>;
