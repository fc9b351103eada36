import {
  bool,
  detached,
  double,
  embedded,
  int,
  listOf,
  objectId,
  optional,
  text,
  withDefault,
} from '../schema/properties';
import { type RecordOf, recordType } from '../schema/recordType';

/** Times are "HH:mm"; an end at or before the start spans midnight. */
export const ScheduledPrice = embedded({
  start: text,
  end: text,
  days: listOf(text),
  label: text,
  price: double,
});
export type ScheduledPrice = RecordOf<typeof ScheduledPrice>;

export const ItemV2 = recordType({
  key: 'id',
  properties: {
    _id: objectId,
    id: text,
    pluNo: text,
    titleName: text,
    desc: text,
    price: int,
    hasStockCount: bool,
    stockQty: double,
    categoryNo: int,
    imageUrl: text,
    boxColor: text,
    isOpenItem: bool,
    isOpenQuantity: bool,
    isDiscountable: bool,
    kpList: listOf(int),
    /** Read it with `picturePiecesOf`: a large picture lies in pieces instead, and this is empty. */
    imageBase64: detached(withDefault(text, '')),
    /** Never sent. Length and hash of the picture last pulled: it changes when, and only when, the picture does. */
    imageFingerprint: optional(text),
    excludedTaxId: listOf(optional(text)),
    isActiveScheduledPrice: optional(bool, false),
    isSoldOut: optional(bool, false),
    prepTimeMinutes: optional(int, 0),
    scheduledPriceSettings: listOf(ScheduledPrice),
    isItemDepositable: optional(bool, false),
    /** Empty means every outlet. */
    assignedOutletId: listOf(optional(text)),
    productionCost: withDefault(int, 0),
    barcodes: listOf(text),
  },
  indexes: [
    { on: ['pluNo'] },
    { on: ['id'], where: 'isSoldOut == true' },
    { on: ['titleName'], where: 'isItemDepositable == true' },
    { on: ['categoryNo'], isCovering: true },
    // All that a search of an outlet's menu looks at.
    { on: ['titleName', 'assignedOutletId'] },
  ],
  indexedLists: ['barcodes'],
});
export type ItemV2 = RecordOf<typeof ItemV2>;

/** Never sent. Part of a picture of up to 16 million characters, which in one write would freeze the page for seconds. */
export const ItemPicturePiece = recordType({
  key: 'id',
  properties: {
    id: text,
    imageFingerprint: text,
    position: int,
    base64: detached(withDefault(text, '')),
  },
  indexes: [{ on: ['imageFingerprint'] }],
});

export const CategoryV2 = recordType({
  key: 'id',
  properties: {
    _id: objectId,
    id: text,
    categoryNo: int,
    titleName: text,
    groupNo: optional(int),
    categorySortingNo: int,
    isVisible: withDefault(bool, true),
  },
});
export type CategoryV2 = RecordOf<typeof CategoryV2>;

export const ModifierV2 = recordType({
  key: 'modifierNo',
  properties: {
    _id: objectId,
    id: optional(text),
    modifierNo: int,
    pluNo: optional(text),
    modifierName: text,
    modifierName_CN: text,
    modifierPrice: optional(int),
  },
});
export type ModifierV2 = RecordOf<typeof ModifierV2>;

/** An item with links offers only their modifiers; one without offers all. */
export const RelItemModifierV2 = recordType({
  key: 'id',
  properties: {
    id: text,
    itemId: text,
    /** The modifier's `id`, not its number. */
    modifierId: text,
  },
  indexes: [{ on: ['itemId'] }],
});
export type RelItemModifierV2 = RecordOf<typeof RelItemModifierV2>;

/** The count of one item in one outlet. */
export const ItemStockV2 = recordType({
  key: 'id',
  properties: {
    id: text,
    item_id: text,
    outlet_id: text,
    stock_qty: double,
    synced: bool,
    /** Never sent. Units sold beyond a count of 0, whose return puts nothing back on the shelf. */
    oversold: withDefault(double, 0),
    /** Never sent. The back end's count at the last pull or accepted push, and its `updated_at`. */
    seenQty: optional(double),
    seenAt: optional(text),
    /** Never sent. Count and `updated_at` of a push that has had no answer, and may have arrived all the same. */
    unansweredPush: optional(text),
  },
  indexes: [{ on: ['item_id', 'outlet_id'] }, { on: ['id'], where: 'synced == false' }],
  unsent: { where: 'synced == false' },
});
export type ItemStockV2 = RecordOf<typeof ItemStockV2>;

/** An order type, which decides the taxes of a line. */
export const SalesCategoryV2 = recordType({
  key: 'categoryID',
  properties: {
    _id: objectId,
    categoryID: int,
    categoryName: text,
    categoryName_cn: text,
    isStayOn: bool,
    isPrintCustomer: bool,
    isHomeDelivery: bool,
    hasTimeFrame: bool,
    isActive: bool,
    taxCode: listOf(optional(int)),
    orderType: optional(text),
  },
});
export type SalesCategoryV2 = RecordOf<typeof SalesCategoryV2>;

export const TaxV2 = recordType({
  key: 'taxCode',
  properties: {
    _id: objectId,
    id: text,
    titleName: text,
    /** Percent, such as 6 or 6.5. */
    taxRate: double,
    taxCode: int,
    isInclusive: bool,
    isAppliedToNett: bool,
    isDiscInclusive: bool,
  },
});
export type TaxV2 = RecordOf<typeof TaxV2>;
