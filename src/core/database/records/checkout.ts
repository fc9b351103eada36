import { bool, date, double, int, listOf, objectId, optional, sealed, text, withDefault } from '../schema/properties';
import { type RecordOf, recordType } from '../schema/recordType';

export const PaymentMethodV2 = recordType({
  key: 'quarnSubFuncId',
  properties: {
    _id: objectId,
    id: text,
    titleName: text,
    icon: text,
    imageUrl: text,
    quarnSubFuncId: int,
    /** 1 cash, 2 card, 3 online gateway, 4 voucher. */
    quarnFuncId: int,
    isActive: bool,
    hasChange: bool,
    coverPrice: int,
    currencySupported: listOf(text),
    store_id: optional(text),
    client_id: optional(text),
    terminal_id: optional(text),
    /** Written plain; `db.read('PaymentMethodV2', key, 'secret_key')` opens it. Likewise `private_key`. */
    secret_key: sealed(optional(text)),
    private_key: sealed(optional(text)),
    public_key: optional(text),
    extra_info: listOf(optional(text)),
  },
});
export type PaymentMethodV2 = RecordOf<typeof PaymentMethodV2>;

/** A discount option of the back office. */
export const SubFunctionV2 = recordType({
  key: 'subFuncId',
  properties: {
    _id: text,
    subFuncId: int,
    /** 24 item discount, 25 bill discount. */
    funcId: int,
    funcTitle: text,
    funcTitle_cn: text,
    /** Minor units or whole percent; 0 lets the operator enter it. */
    parameter: int,
    /** 1 amount, 2 percentage. */
    feature: int,
    exemptType: int,
    remarks: optional(text),
    maxDiscount: text,
    isActive: bool,
  },
});
export type SubFunctionV2 = RecordOf<typeof SubFunctionV2>;

export const PromoCodeV2 = recordType({
  key: 'id',
  properties: {
    id: text,
    title: text,
    description: text,
    promo_code: text,
    /** A fraction: 0.1 is 10 %. */
    discount_percentage: double,
    discount_amount: int,
    discount_type: optional(text),
    is_period_enabled: withDefault(bool, false),
    is_discount_active: withDefault(bool, true),
    start_date: optional(date),
    end_date: optional(date),
    time_used: optional(int),
  },
});
export type PromoCodeV2 = RecordOf<typeof PromoCodeV2>;

/** A reason for a refund. */
export const RefundTypesV2 = recordType({
  key: 'refundId',
  properties: {
    _id: objectId,
    refundId: text,
    refundDesc: text,
    refundDesc_cn: text,
  },
});
export type RefundTypesV2 = RecordOf<typeof RefundTypesV2>;
