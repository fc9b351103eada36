import { bool, date, int, optional, text, withDefault } from '../schema/properties';
import { type RecordOf, recordType } from '../schema/recordType';

export const TillSettingsV2 = recordType({
  key: 'outletId',
  properties: {
    outletId: text,
    companySchema: text,
    /** JSON. */
    settings: text,
    fetchedAt: date,
  },
});
export type TillSettingsV2 = RecordOf<typeof TillSettingsV2>;

/** One shift of one terminal's cash drawer. Counts, `settings` and `summary` are JSON texts. */
export const TillSessionV2 = recordType({
  key: 'id',
  properties: {
    id: text,
    companySchema: text,
    ownedUserId: text,
    sessionCode: text,
    outletId: text,
    outletName: text,
    posId: text,
    posTitle: text,
    status: text,
    openedAt: date,
    openedById: optional(text),
    openedByName: text,
    openingFloat: int,
    openingCount: optional(text),
    openingExpected: optional(int),
    openingNote: optional(text),
    closedAt: optional(date),
    closedById: optional(text),
    closedByName: optional(text),
    expectedCash: optional(int),
    countedCash: optional(int),
    variance: optional(int),
    closingCount: optional(text),
    cashLeft: optional(int),
    varianceNote: optional(text),
    approvedById: optional(text),
    approvedByName: optional(text),
    settings: optional(text),
    summary: optional(text),
    openedHere: bool,
    /** The closing that stands is this terminal's, and counts the entries that it holds. */
    closedHere: withDefault(bool, false),
    openUploaded: bool,
    closeUploaded: bool,
    /** Another terminal had closed the session before this one's close arrived. */
    closeRejected: bool,
  },
  indexes: [{ on: ['outletId', 'posId', 'openedAt'] }, { on: ['outletId', 'posId'], where: "status == 'open'" }],
  // As `isTillSessionPendingUpload` says it of one record.
  unsent: {
    where: `(openedHere == true AND openUploaded == false)
      OR (status == 'closed' AND closeUploaded == false AND closeRejected == false)`,
    owner: 'ownedUserId',
  },
});
export type TillSessionV2 = RecordOf<typeof TillSessionV2>;

/** An event that moves money or opens the drawer. `payments` and `bill` are JSON texts. */
export const TillEntryV2 = recordType({
  key: 'id',
  properties: {
    id: text,
    companySchema: text,
    ownedUserId: text,
    sessionId: text,
    outletId: text,
    posId: text,
    entryType: text,
    transactionId: optional(text),
    membershipTransactionId: optional(text),
    receiptNo: optional(text),
    payments: text,
    /** The signed effect on the cash in the drawer. */
    cashAmount: int,
    bill: optional(text),
    reason: optional(text),
    note: optional(text),
    operatorId: optional(text),
    operatorName: text,
    approvedByName: optional(text),
    createdAt: date,
    uploaded: bool,
  },
  indexes: [
    { on: ['sessionId', 'createdAt'] },
    { on: ['transactionId'] },
    { on: ['createdAt'], where: 'uploaded == false' },
  ],
  unsent: { where: 'uploaded == false', owner: 'ownedUserId' },
});
export type TillEntryV2 = RecordOf<typeof TillEntryV2>;
