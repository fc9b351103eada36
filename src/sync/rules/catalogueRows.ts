/*
 * Describes how rows of the catalogue tables become local records: categories, modifiers and their
 * links to items, sales categories, taxes and stock. Each mapping names its table and record type,
 * reads a row's key with `keyOf` and converts the row with `toRecord`. Converting may also give
 * null or throw, where a row is of no use as a record.
 */
import { toFiniteNumber } from '@/core/money';
import { columnsOf, type Row, textOf } from './columns';
import type { RowMapping } from './rowMapping';

export const CATEGORY_ROWS: RowMapping<'CategoryV2'> = {
  table: 'categories',
  type: 'CategoryV2',
  keyOf: (row) => row.id,
  // Visibility is read from either spelling of the column, isVisible first. Only an explicit false
  // hides a category: null or no column at all leaves it visible.
  toRecord(row) {
    const { text } = columnsOf(row);
    return {
      id: text('id'),
      categoryNo: toFiniteNumber(row.category_no),
      categorySortingNo: toFiniteNumber(row.categorySortingNo),
      titleName: text('name', ''),
      groupNo: 0,
      isVisible: (row.isVisible ?? row.is_visible) !== false,
    };
  },
};

export const MODIFIER_ROWS: RowMapping<'ModifierV2'> = {
  table: 'modifiers',
  type: 'ModifierV2',
  // The key is the number and not the id, for which the record accepts "".
  keyOf: (row) => row.modifierNo,
  toRecord(row) {
    const { text, number } = columnsOf(row);
    return {
      id: text('id', ''),
      modifierNo: number('modifierNo'),
      pluNo: textOf(row.plu_no),
      modifierName: text('name', ''),
      modifierName_CN: text('name_chinese', ''),
      modifierPrice: number('additional_pricing', 0),
    };
  },
};

/**
 * Without an id of its own, a link is known by its two ends, such as "item1:mod2". `keyOf` and the
 * record's id share this function and so cannot differ.
 */
const linkKeyOf = (row: Row) => textOf(row.id) || `${row.item_id}:${row.modifier_id}`;

export const MODIFIER_LINK_ROWS: RowMapping<'RelItemModifierV2'> = {
  table: 'rel_items_modifiers',
  type: 'RelItemModifierV2',
  keyOf: linkKeyOf,
  // A link that lacks either end gives null instead of a record.
  toRecord(row) {
    const [itemId, modifierId] = [textOf(row.item_id), textOf(row.modifier_id)];
    return itemId && modifierId ? { id: linkKeyOf(row), itemId, modifierId } : null;
  },
};

export const SALES_CATEGORY_ROWS: RowMapping<'SalesCategoryV2'> = {
  table: 'sales_categories',
  type: 'SalesCategoryV2',
  keyOf: (row) => row.id,
  toRecord(row) {
    const { text, number, numbers, flag } = columnsOf(row);
    // The last four flags are not read from the row but fixed at false. An orderType that is not
    // text becomes null.
    return {
      categoryID: number('id'),
      categoryName: text('categoryName', ''),
      categoryName_cn: text('categoryName_cn', ''),
      isActive: flag('isActive'),
      taxCode: numbers('taxId_int'),
      orderType: typeof row.orderType === 'string' ? row.orderType : null,
      isStayOn: false,
      isPrintCustomer: false,
      isHomeDelivery: false,
      hasTimeFrame: false,
    };
  },
};

export const TAX_ROWS: RowMapping<'TaxV2'> = {
  table: 'tax',
  type: 'TaxV2',
  // The same column becomes the record's taxCode, so key and code agree.
  keyOf: (row) => row.id_int,
  toRecord(row) {
    const { text, number, flag } = columnsOf(row);
    // Both limits are allowed: 0 and 100 pass, 100.5 throws.
    const taxRate = number('tax_percentage');
    // No bill can be worked out with any other.
    if (taxRate < 0 || taxRate > 100) throw new TypeError('tax_percentage must be between 0 and 100');
    return {
      id: text('id', ''),
      titleName: text('name', ''),
      taxRate,
      taxCode: number('id_int'),
      isInclusive: flag('isInclusive'),
      isAppliedToNett: flag('isAppliedToNett'),
      isDiscInclusive: flag('isDiscInclusive'),
    };
  },
};

export const STOCK_ROWS: RowMapping<'ItemStockV2'> = {
  table: 'rel_item_stock',
  type: 'ItemStockV2',
  keyOf: (row) => row.id,
  toRecord(row) {
    const { text, number } = columnsOf(row);
    // Goes into both stock_qty and seenQty, so a freshly pulled record shows no difference between
    // the two and counts as synced.
    const qty = number('stock_qty', 0);
    return {
      id: text('id'),
      item_id: text('item_id'),
      outlet_id: text('outlet_id'),
      stock_qty: qty,
      seenQty: qty,
      seenAt: text('updated_at', ''),
      synced: true,
    };
  },
};
