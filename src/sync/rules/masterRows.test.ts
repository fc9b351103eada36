/*
 * Feeds the row mappings and the item helpers with odd but possible input, such as nulls, texts
 * for numbers and wrong shapes, and pins what comes out. The mappings share one table of cases,
 * since all of them are called through `toRecord`. The item helpers have tests of their own,
 * because they return problems or batches besides a record.
 */
import { expect, it } from 'vitest';
import { CATEGORY_ROWS, MODIFIER_LINK_ROWS, SALES_CATEGORY_ROWS } from './catalogueRows';
import { PAYMENT_OPTION_ROWS, PROMO_CODE_ROWS } from './checkoutRows';
import { SECTION_ROWS } from './floorPlanRows';
import { batchesByPictureSize, normaliseItemRow } from './itemRows';
import { KP_ASSIGN_ROWS, OUTLET_ROWS, POS_ROWS } from './outletRows';

/**
 * One good kind with two bad values inside: the section must keep the wall, lose the point "x" and
 * leave the thickness undefined. Given without a list around it, the same wall must yield no
 * decor.
 */
const wall = { kind: 'wall', points: [1, 'x', 2], thickness: 'thick' };
/**
 * `pos_id` has no fallback in the mapping, so a case without it would throw before reaching the
 * column it is about.
 */
const pos = { id_int: 1, pos_id: 'POS1' };

// Each case holds a mapping, the odd columns and the part of the record they should lead to.
// Several pin the difference between empty and zero: a `pointsEarnRate` of 0 must stay 0, while
// the missing `pointsRedeemRate` becomes 1.
it.each([
  [OUTLET_ROWS, { outlet_intId: '12b' }, { outlet_intId: 12, voucherPriorityOrder: 'fixed-then-percentage' }],
  [OUTLET_ROWS, { outlet_intId: '', pointsEarnRate: 0 }, { outlet_intId: 0, pointsEarnRate: 0, pointsRedeemRate: 1 }],
  [
    OUTLET_ROWS,
    { table_wording: { a: 1 }, invoice_a4_template: '{}' },
    { tableWording: '{"a":1}', invoiceA4Template: '{}' },
  ],
  [POS_ROWS, { ...pos, table_layout_type: '', tableNumber_auto: true }, { TblLayoutType: 'auto_table' }],
  [
    POS_ROWS,
    { ...pos, rcpt_footer12: 'Bye' },
    { TblLayoutType: 'normal_list', Rcpt_Footer12: 'Bye', Rcpt_Header1: '' },
  ],
  [
    CATEGORY_ROWS,
    { name: 'Tea', category_no: '3', isVisible: null, is_visible: false },
    { categoryNo: 3, isVisible: false },
  ],
  [CATEGORY_ROWS, { name: 'Tea', isVisible: null, is_visible: null }, { isVisible: true }],
  [
    SECTION_ROWS,
    { is_active: true, layout_json: [null, { kind: 'fountain' }, wall] },
    { decor: [{ kind: 'wall', points: [1, 2], thickness: undefined }] },
  ],
  [SECTION_ROWS, { is_active: true, layout_json: wall }, { decor: [] }],
  [MODIFIER_LINK_ROWS, { id: null, item_id: 'tea', modifier_id: 'ice' }, { id: 'tea:ice' }],
  [PAYMENT_OPTION_ROWS, { name: 'Cash', id_int: null, payment_methods: {} }, { quarnSubFuncId: 0, hasChange: true }],
  [SALES_CATEGORY_ROWS, { id: 1, categoryName: 'In', isActive: true, orderType: 2 }, { orderType: null, taxCode: [] }],
  [KP_ASSIGN_ROWS, { slNo: '4', posId: 2, kpNo: 'none' }, { slNo: 4, posId: '2', kpNo: 0, kpId: '' }],
  [
    PROMO_CODE_ROWS,
    { end_date: '2027-01-01T00:00:00+00:00' },
    { discount_type: 'Percentage', is_discount_active: true, start_date: null, end_date: new Date('2027-01-01') },
  ],
])('maps an odd row (%#)', (mapping, row, record) => {
  // The default id comes first so that a case can override it, as the modifier link does with
  // null. `toMatchObject` ignores fields that a case does not list.
  expect(mapping.toRecord({ id: 'id', ...row })).toMatchObject(record);
});

it('makes what it can of an item, and says what it left out', () => {
  // The picture is one character over the limit. Of the three timed prices, the blank one and the
  // null are left out, which makes the two in the message.
  const { item, problems } = normaliseItemRow({
    id: 7,
    price: '12.5',
    kpList: ['3'],
    prep_time_minutes: -2,
    barcodes: ['b', null, '', 'a'],
    excludedTaxId: [1, null],
    image_base64: 'x'.repeat(16_000_001),
    scheduled_price_settings: [{ start: '10:00', price: ' ' }, { days: ['Mon', null], price: '90' }, null],
  });
  expect(item).toMatchObject({
    id: '7',
    price: 13,
    kpList: [3],
    prepTimeMinutes: 0,
    barcodes: ['a', 'b'],
    excludedTaxId: ['1', null],
    imageBase64: '',
    isDiscountable: true,
    scheduledPriceSettings: [{ start: '', days: ['Mon'], price: 90 }],
  });
  expect(problems).toEqual(['image over 16 MB left out', '2 timed price rule(s) without a price left out']);
  // A title alone is not enough: without an id there is no item.
  expect(normaliseItemRow({ title_name: 'Tea' })).toEqual({ item: null, problems: ['no id'] });
});

it('cuts a page of items by the size of their pictures', () => {
  // Each row has an id, so `item` is never null here.
  const items = [4, 0, 6, 30, 1].map((size) => normaliseItemRow({ id: 'id', image_base64: 'x'.repeat(size) }).item!);
  // 4 + 0 + 6 is exactly 10 and stays together; 30 is over the limit by itself, and the 1 after it
  // no longer fits.
  expect(batchesByPictureSize(items, 10).map((batch) => batch.length)).toEqual([3, 1, 1]);
});
