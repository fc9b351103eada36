/*
 * Describes how rows of the tables behind checkout become local records: payment options,
 * sub-functions, refund types and promotional codes. Each mapping pairs a `keyOf` for the row's
 * key with a `toRecord` that reads typed columns, many of them with a fallback for a missing
 * value. Payment options alone draw on two rows, their own and that of the method they belong to.
 */
import { isRecord } from '@/core/json';
import { columnsOf, entriesOf, toJsonText } from './columns';
import type { RowMapping } from './rowMapping';

/** Expects the option's row of `payment_methods` as a member of that name. */
export const PAYMENT_OPTION_ROWS: RowMapping<'PaymentMethodV2'> = {
  table: 'payment_options',
  type: 'PaymentMethodV2',
  // Falls back to 0 just as quarnSubFuncId does below, so that key and record stay in step.
  keyOf: (row) => row.id_int ?? 0,
  toRecord(row) {
    // Checked first, because the image, the function's number and the currencies are read from
    // that member. Without it the row is refused rather than stored half empty.
    if (!isRecord(row.payment_methods)) throw new TypeError('its payment method is missing');
    const { text, number, flag } = columnsOf(row);
    const method = columnsOf(row.payment_methods);
    return {
      id: text('id'),
      titleName: text('name', ''),
      icon: '',
      imageUrl: method.text('image_base64', ''),
      quarnSubFuncId: number('id_int', 0),
      quarnFuncId: method.number('quarnFuncId', 0),
      isActive: flag('isActive_pos'),
      hasChange: flag('hasChange', true),
      coverPrice: number('coverPrice', 0),
      currencySupported: method.texts('currency_supported'),
      store_id: text('store_id', ''),
      client_id: text('client_id', ''),
      terminal_id: text('terminal_id', ''),
      secret_key: text('secret_key', ''),
      private_key: text('pg_private_key', ''),
      public_key: text('pg_public_key', ''),
      extra_info: entriesOf(row.extra_info).map(toJsonText),
    };
  },
};

export const SUB_FUNCTION_ROWS: RowMapping<'SubFunctionV2'> = {
  table: 'sub_functions',
  type: 'SubFunctionV2',
  // Keyed by the number, while the row's id is kept only as `_id`.
  keyOf: (row) => row.subFuncId,
  toRecord(row) {
    const { text, number, flag } = columnsOf(row);
    return {
      _id: text('id'),
      subFuncId: number('subFuncId'),
      funcId: number('funcId'),
      funcTitle: text('funcTitle', ''),
      funcTitle_cn: text('funcTitle_cn', ''),
      parameter: number('parameter', 0),
      feature: number('feature', 0),
      exemptType: number('exemptType', 0),
      remarks: text('remarks', ''),
      maxDiscount: text('maxDiscount', ''),
      isActive: flag('isActive'),
    };
  },
};

export const REFUND_TYPE_ROWS: RowMapping<'RefundTypesV2'> = {
  table: 'refund_types',
  type: 'RefundTypesV2',
  // The row's id is stored as refundId; the record has no property called id.
  keyOf: (row) => row.id,
  toRecord(row) {
    const { text } = columnsOf(row);
    return {
      refundId: text('id'),
      refundDesc: text('refund_desc', ''),
      refundDesc_cn: text('refund_desc_chinese', ''),
    };
  },
};

export const PROMO_CODE_ROWS: RowMapping<'PromoCodeV2'> = {
  table: 'promotional_codes',
  type: 'PromoCodeV2',
  keyOf: (row) => row.id,
  toRecord(row) {
    const { text, number, flag } = columnsOf(row);
    // Null, "" and a missing column all mean no date. Text that cannot be read as a date gives an
    // invalid Date here and does not throw.
    const date = (column: string) => (row[column] ? new Date(text(column)) : null);
    // `||` makes an empty discount_type a percentage too, not just a missing one. A code counts as
    // active unless its column says otherwise, since that flag falls back to true.
    return {
      id: text('id'),
      title: text('title', ''),
      description: text('description', ''),
      promo_code: text('promo_code', ''),
      discount_percentage: number('discount_percentage', 0),
      discount_amount: number('discount_amount', 0),
      discount_type: text('discount_type', '') || 'Percentage',
      is_period_enabled: flag('is_period_enabled'),
      is_discount_active: flag('is_discount_active', true),
      start_date: date('start_date'),
      end_date: date('end_date'),
      time_used: number('time_used', 0),
    };
  },
};
