/*
 * Maps the back end's company, outlet, `pos_details`, operator and `kp_assigns` rows to local
 * records. Columns read through `columnsOf` throw when their kind is wrong, and their fallbacks
 * replace only null or missing values. Others are converted by `textOf`, `toFiniteNumber` or a
 * comparison with true, and so accept looser input. The outlet's membership settings come from a
 * function of their own, which lets its other users read the same columns with the same defaults.
 */
import { isRecord } from '@/core/json';
import { knownCurrency, toFiniteNumber } from '@/core/money';
import { columnsOf, entriesOf, type Row, textOf, toJsonText } from './columns';
import type { RowMapping } from './rowMapping';

/**
 * The first entry is the default, both for outlet records and in `voucherPriorityOf`, so the order
 * of this list matters.
 */
const VOUCHER_ORDERS = ['fixed-then-percentage', 'percentage-then-fixed', 'campaign-order'] as const;

export const COMPANY_ROWS: RowMapping<'Company'> = {
  table: 'companies',
  type: 'Company',
  keyOf: (row) => row.id,
  toRecord(row) {
    const { text } = columnsOf(row);
    // A missing `created_at` becomes the start of 1970, since `new Date('')` would be an invalid
    // date.
    return {
      id: text('id'),
      created_at: new Date(textOf(row.created_at) || 0),
      short_id: textOf(row.short_id),
      company_schema: text('company_schema', ''),
      title: text('title', ''),
      description: text('description', ''),
      company_sign: text('company_sign', ''),
      // An unknown one leaves the last good one in force.
      currency: knownCurrency(textOf(row.currency)),
      location: text('location', ''),
      is_enabled_qr_ordering: Boolean(row.is_enabled_qr_ordering),
      is_enabled_membership: Boolean(row.is_enabled_membership),
      is_enabled_kds: row.is_enabled_kds === true,
    };
  },
};

/** What both the outlet's record and the store hold of its membership rules. */
export function membershipSettingsOf(row: Row) {
  // A rate of 0 is kept, as the fallback of 1 applies only to null or a missing column. The two
  // automatic additions are on unless the row says false; the other flags are off unless it says
  // true.
  const { number, flag } = columnsOf(row);
  // Tiers keep whatever other fields they have; only the threshold and the bonus are replaced by
  // numbers. Entries that are no records are dropped.
  return {
    isMembershipEnabled: flag('isMembershipEnabled'),
    isDisablePoints: flag('isDisablePoints'),
    pointsEarnRate: number('pointsEarnRate', 1),
    pointsRedeemRate: number('pointsRedeemRate', 1),
    isAutoAddPointsCredit: flag('isAutoAddPointsCredit', true),
    isAutoAddPointsPayment: flag('isAutoAddPointsPayment', true),
    pointsExpiryExtensionDays: number('pointsExpiryExtensionDays', 0),
    isPointsExpiryEnabled: flag('isPointsExpiryEnabled'),
    cashbackExpiryDays: toFiniteNumber(row.cashbackExpiryDays),
    creditBonusTiers: entriesOf(row.creditBonusTiers)
      .filter(isRecord)
      .map((tier) => ({ ...tier, threshold: toFiniteNumber(tier.threshold), bonus: toFiniteNumber(tier.bonus) })),
  };
}

export function voucherPriorityOf(row: Row) {
  // An unknown or missing order gives the first one, so the result is one of the three.
  // `OUTLET_ROWS` in contrast stores any text it finds.
  return VOUCHER_ORDERS.find((order) => order === row.voucherPriorityOrder) ?? VOUCHER_ORDERS[0];
}

export const OUTLET_ROWS: RowMapping<'OutletV2'> = {
  table: 'outlets',
  type: 'OutletV2',
  keyOf: (row) => row.id,
  toRecord(row) {
    const { text, flag } = columnsOf(row);
    // `parseInt` reads leading digits, so "12b" gives 12. An empty text gives NaN, which `||`
    // turns into 0.
    return {
      id: text('id'),
      outlet_intId: Number.parseInt(textOf(row.outlet_intId), 10) || 0,
      name: text('name', 'Unknown'),
      description: text('description', ''),
      status: text('status', 'Inactive'),
      location: text('location', 'Unknown'),
      ...membershipSettingsOf(row),
      voucherPriorityOrder: text('voucherPriorityOrder', VOUCHER_ORDERS[0]),
      isEnableGrabfood: flag('isEnableGrabfood'),
      isEnableOperator: flag('isEnableOperator'),
      isEnableAttendance: flag('isEnableAttendance'),
      grabOutletId: text('grab_outlet_id', ''),
      grabAssignId: text('grab_assign_id', ''),
      tableWording: toJsonText(row.table_wording),
      invoiceA4Template: toJsonText(row.invoice_a4_template),
    };
  },
};

export const POS_ROWS: RowMapping<'PosDetailsV2'> = {
  table: 'pos_details',
  type: 'PosDetailsV2',
  keyOf: (row) => row.id,
  toRecord(row) {
    const { text, optionalText, number, flag } = columnsOf(row);
    // Builds the column name from the line number: `header(3)` reads `rcpt_header3`. A missing
    // line is an empty text.
    const header = (line: number) => text(`rcpt_header${line}`, '');
    const footer = (line: number) => text(`rcpt_footer${line}`, '');
    // Also decides the layout when the row names none. There `||` is needed besides the fallback,
    // because the column may hold "" and not only null: "" with this flag on gives `auto_table`,
    // with it off `normal_list`.
    const isAutoOnly = flag('tableNumber_auto');
    return {
      id: text('id'),
      id_int: number('id_int', 0),
      POSID: text('pos_id'),
      POSTitle: text('pos_title', ''),
      TblAutoOnly: isAutoOnly,
      TblType: text('table_type', ''),
      TblLayoutType: text('table_layout_type', '') || (isAutoOnly ? 'auto_table' : 'normal_list'),
      rcpt_image_base64: text('rcpt_image_base64', ''),
      created_at: optionalText('created_at') ?? null,
      CustDisp1: text('custDisp1', ''),
      CustDisp2: text('custDisp2', ''),
      Rcpt_Header1: header(1),
      Rcpt_Header2: header(2),
      Rcpt_Header3: header(3),
      Rcpt_Header4: header(4),
      Rcpt_Header5: header(5),
      Rcpt_Header6: header(6),
      Rcpt_Header7: header(7),
      Rcpt_Header8: header(8),
      Rcpt_Header9: header(9),
      Rcpt_Header10: header(10),
      Rcpt_Footer1: footer(1),
      Rcpt_Footer2: footer(2),
      Rcpt_Footer3: footer(3),
      Rcpt_Footer4: footer(4),
      Rcpt_Footer5: footer(5),
      Rcpt_Footer6: footer(6),
      Rcpt_Footer7: footer(7),
      Rcpt_Footer8: footer(8),
      Rcpt_Footer9: footer(9),
      Rcpt_Footer10: footer(10),
      Rcpt_Footer11: footer(11),
      Rcpt_Footer12: footer(12),
    };
  },
};

/** Expects `pinHash` added to the row; the PIN itself is never read here. */
export const OPERATOR_ROWS: RowMapping<'OperatorV2'> = {
  table: 'operators',
  type: 'OperatorV2',
  keyOf: (row) => row.id,
  toRecord(row) {
    // `pinHash` has no fallback, so a row to which it was not added throws instead of storing an
    // operator without a PIN. In `outlet_assigned` nulls are skipped, but any other entry that is
    // no text throws.
    const { text, texts, number } = columnsOf(row);
    return {
      id: text('id'),
      operatorNo: number('operatorNo', 0),
      operatorName: text('operatorName', ''),
      pin: text('pinHash'),
      // An unset right is no right. Skipping the row would leave the operator with the rights of before.
      isManager: row.isManager === true,
      ableTransferTable: row.ableTransferTable === true,
      ableRefunds: row.ableRefunds === true,
      ableAllVoid: row.ableAllVoid === true,
      ableReprintReceipt: row.ableReprintReceipt === true,
      ableViewTrans: row.ableViewTrans === true,
      ableSplitBill: row.ableSplitBill === true,
      ableDiscAmt: row.ableDiscAmt === true,
      ableDiscPercent: row.ableDiscPercent === true,
      outletAssigned: texts('outlet_assigned'),
      isAttendanceOnly: row.isAttendanceOnly === true,
    };
  },
};

export const KP_ASSIGN_ROWS: RowMapping<'KpAssignV2'> = {
  table: 'kp_assigns',
  type: 'KpAssignV2',
  // Converted just like `slNo` in the record, so that "4" and 4 lead to the same key and the key
  // matches what is stored.
  keyOf: (row) => toFiniteNumber(row.slNo),
  // No column is required here: a `kpNo` of "none" becomes 0, a numeric `posId` of 2 becomes "2",
  // and missing texts become "".
  toRecord: (row) => ({
    slNo: toFiniteNumber(row.slNo),
    posId: textOf(row.posId),
    kpNo: toFiniteNumber(row.kpNo),
    kpId: textOf(row.kpId),
    area: textOf(row.area),
  }),
};
