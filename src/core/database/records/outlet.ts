import { bool, date, double, int, listOf, mixed, objectId, optional, text, withDefault } from '../schema/properties';
import { type RecordOf, recordType } from '../schema/recordType';

/** The signed-in company. There is none before the first sync. */
export const Company = recordType({
  key: 'id',
  properties: {
    id: text,
    created_at: date,
    short_id: text,
    company_schema: text,
    title: text,
    description: text,
    company_sign: text,
    currency: withDefault(text, 'SGD'),
    location: text,
    is_enabled_qr_ordering: withDefault(bool, true),
    is_enabled_membership: withDefault(bool, false),
    is_enabled_kds: withDefault(bool, false),
  },
});
export type Company = RecordOf<typeof Company>;

export const OutletV2 = recordType({
  key: 'id',
  properties: {
    id: text,
    /** Gives the letters of receipt numbers. */
    outlet_intId: int,
    name: text,
    description: optional(text),
    status: optional(text),
    location: optional(text),
    isMembershipEnabled: optional(bool),
    isDisablePoints: optional(bool),
    /** Points for each whole currency unit paid. */
    pointsEarnRate: double,
    pointsRedeemRate: optional(double),
    isAutoAddPointsCredit: optional(bool),
    isAutoAddPointsPayment: optional(bool),
    isPointsExpiryEnabled: optional(bool),
    pointsExpiryExtensionDays: optional(int, 0),
    /** Each {threshold, bonus}, in whole currency units. */
    creditBonusTiers: listOf(mixed),
    voucherPriorityOrder: optional(text, 'fixed-then-percentage'),
    cashbackExpiryDays: optional(int, 0),
    isEnableGrabfood: optional(bool, false),
    isEnableOperator: optional(bool, false),
    isEnableAttendance: optional(bool, false),
    grabOutletId: optional(text),
    grabAssignId: optional(text),
    /** JSON. */
    tableWording: optional(text),
    /** JSON. */
    invoiceA4Template: optional(text),
  },
});
export type OutletV2 = RecordOf<typeof OutletV2>;

export const OperatorV2 = recordType({
  key: 'id',
  properties: {
    _id: objectId,
    id: text,
    operatorNo: int,
    operatorName: text,
    /** Only ever what `hashPin` gives. */
    pin: text,
    isManager: bool,
    ableTransferTable: bool,
    ableRefunds: bool,
    ableAllVoid: bool,
    ableReprintReceipt: bool,
    ableViewTrans: bool,
    ableSplitBill: bool,
    ableDiscAmt: bool,
    ableDiscPercent: bool,
    /** Empty means every outlet. */
    outletAssigned: listOf(text),
    isAttendanceOnly: withDefault(bool, false),
  },
});
export type OperatorV2 = RecordOf<typeof OperatorV2>;

/** One terminal of the company, with its receipt texts and table mode. */
export const PosDetailsV2 = recordType({
  key: 'id',
  properties: {
    _id: objectId,
    id: text,
    id_int: int,
    POSID: text,
    POSTitle: text,
    TblAutoOnly: bool,
    TblType: text,
    TblLayoutType: text,
    rcpt_image_base64: text,
    CustDisp1: text,
    CustDisp2: text,
    Rcpt_Header1: text,
    Rcpt_Header2: text,
    Rcpt_Header3: text,
    Rcpt_Header4: text,
    Rcpt_Header5: text,
    Rcpt_Header6: text,
    Rcpt_Header7: text,
    Rcpt_Header8: text,
    Rcpt_Header9: text,
    Rcpt_Header10: text,
    Rcpt_Footer1: text,
    Rcpt_Footer2: text,
    Rcpt_Footer3: text,
    Rcpt_Footer4: text,
    Rcpt_Footer5: text,
    Rcpt_Footer6: text,
    Rcpt_Footer7: text,
    Rcpt_Footer8: text,
    Rcpt_Footer9: text,
    Rcpt_Footer10: text,
    Rcpt_Footer11: text,
    Rcpt_Footer12: text,
    created_at: optional(text),
  },
});
export type PosDetailsV2 = RecordOf<typeof PosDetailsV2>;

/** On the terminal `posId`, kitchen printer number `kpNo` goes to the printers and screens named `kpId`. */
export const KpAssignV2 = recordType({
  key: 'slNo',
  properties: {
    slNo: int,
    posId: text,
    kpNo: int,
    kpId: text,
    area: text,
  },
});
export type KpAssignV2 = RecordOf<typeof KpAssignV2>;

/** The answers to the sign-up questionnaire. */
export const OnboardingInfo = recordType({
  key: 'id',
  properties: {
    id: text,
    userId: text,
    storeName: text,
    businessName: text,
    businessPhone: text,
    countryCurrency: text,
    countryCode: withDefault(text, ''),
    businessAddress: text,
    operatingHours: text,
    storeType: text,
    needs: listOf(text),
    companyType: text,
    outletsCount: text,
    hearAboutUs: text,
    referralCode: text,
    createdAt: date,
    synced: bool,
  },
  unsent: { where: 'synced == false', owner: 'userId' },
});
export type OnboardingInfo = RecordOf<typeof OnboardingInfo>;

/** A clock-in or clock-out that waits for its upload. */
export const StaffTimePunchV2 = recordType({
  key: 'id',
  properties: {
    id: text,
    companySchema: text,
    ownedUserId: text,
    operatorId: text,
    operatorName: text,
    outletId: text,
    punchType: text,
    punchedAt: date,
    posId: text,
  },
  indexes: [{ on: ['punchedAt'] }],
  unsent: { owner: 'ownedUserId' },
});
export type StaffTimePunchV2 = RecordOf<typeof StaffTimePunchV2>;

/** What other terminals have yet to be told, since the realtime server could not be reached: the notice as JSON. */
export const WaitingNotice = recordType({ key: 'notice', properties: { notice: text }, unsent: {} });
