import {
  bool,
  date,
  double,
  embedded,
  int,
  listOf,
  mixed,
  optional,
  text,
  uuid,
  withDefault,
} from '../schema/properties';
import { type RecordOf, recordType } from '../schema/recordType';

export const Membership = recordType({
  key: 'id',
  properties: {
    id: uuid,
    name: text,
    phone: text,
    email: optional(text),
    dob: optional(date),
    memberCredit: withDefault(int, 0),
    memberPoints: withDefault(int, 0),
    expiredPoints: withDefault(int, 0),
    pointsExpiry: optional(date),
    isPointsActive: withDefault(bool, true),
    memberRegisteredAt: date,
    memberUpdatedAt: optional(date),
    registerOutletId: optional(uuid),
    registerOutletName: optional(text),
    isSynced: withDefault(bool, false),
    /** Each {itemId, itemName, qty, expiryDate}. */
    storedItems: listOf(mixed),
    /** Never sent. While a change waits for upload: the balance before it, and any upload without an answer. */
    seen: optional(text),
    /** Never sent. The changes of this terminal that the back end may lack, until staff have looked. */
    inDoubt: optional(text),
  },
  indexes: [{ on: ['phone'] }, { on: ['id'], where: 'isSynced == false' }],
  unsent: { where: 'isSynced == false' },
});
export type Membership = RecordOf<typeof Membership>;

export const MembershipPayment = embedded({
  payMethodName: text,
  payAmt: int,
  /** The redemption whose cashback paid this. */
  cashbackId: optional(text),
  /** The refund has given the cashback back. */
  isReturned: optional(bool),
});
export type MembershipPayment = RecordOf<typeof MembershipPayment>;

/** An entry in the journal of members' credit, points and rewards. */
export const MembershipTransaction = recordType({
  key: 'id',
  properties: {
    id: uuid,
    transactionId: optional(text),
    memberId: optional(uuid),
    receiptNo: text,
    startDatetime: date,
    grandTotal: int,
    status: text,
    payments: listOf(MembershipPayment),
    currency: text,
    paymentUserName: text,
    isSynced: bool,
    outletId: optional(uuid),
    creditEarned: optional(int),
    creditSpent: optional(int),
    pointsEarned: optional(int),
    pointsSpent: optional(int),
    rewardType: optional(text),
    voucherId: optional(uuid),
    calculatedRewardAmount: optional(double),
    finalRewardAmount: optional(double),
    rewardStatus: optional(text),
    rewardIssuedAt: optional(date),
    rewardReversedAt: optional(date),
    reversedRewardAmount: optional(double),
    /** Never sent. Another terminal may have taken a payment for the same bill. */
    wasMadeHere: optional(bool),
  },
  indexes: [
    { on: ['memberId', 'startDatetime'] },
    { on: ['transactionId'] },
    { on: ['receiptNo'] },
    { on: ['outletId', 'startDatetime', 'status'] },
    { on: ['id'], where: 'isSynced == false' },
  ],
  unsent: { where: 'isSynced == false' },
});
export type MembershipTransaction = RecordOf<typeof MembershipTransaction>;
