import { startTestStandins } from '@tests/support/terminal';
import { decode } from 'fast-png';
import { expect, it } from 'vitest';
import { signInText, type TableName } from '../index';

it('holds together: every reference leads to a row', async () => {
  const standins = await startTestStandins();
  const valuesOf = (place: `${TableName}.${string}`) => {
    const [table, column] = place.split('.') as [TableName, string];
    // `flatMap` opens up columns that hold lists, so their entries are compared one by one.
    return standins.rows(standins.demo, table).flatMap((row) => Reflect.get(row, column));
  };
  for (const [from, to] of [
    ['items.category_id', 'categories.id'],
    ['items.category_id_int', 'categories.category_no'],
    ['items.kpList', 'kp_assigns.kpNo'],
    ['items.excludedTaxId', 'tax.id'],
    ['rel_items_modifiers.modifier_id', 'modifiers.id'],
    ['modifiers.id', 'rel_items_modifiers.modifier_id'],
    ['rel_item_stock.item_id', 'items.id'],
    ['sales_categories.taxId_int', 'tax.id_int'],
    ['payment_options.paymentMethod_id', 'payment_methods.id'],
    ['tables.section_id', 'table_sections.id'],
    ['outlets.id', 'till_settings.outlet_id'],
    ['pos_details.pos_id', 'kp_assigns.posId'],
    ['member_vouchers.voucher_id', 'vouchers.id'],
    ['member_vouchers.member_id', 'membership.id'],
  ] as const) {
    // An empty column would pass the next check, because a list of nothing is contained in any
    // list.
    expect(valuesOf(from).length, from).toBeGreaterThan(0);
    // Modifiers are checked in both directions, so each must also be used by some item.
    expect(valuesOf(to), from).toEqual(expect.arrayContaining(valuesOf(from)));
  }
  expect(new Set(valuesOf('items.plu_no')).size).toBe(102);
  expect(valuesOf('items.barcodes')).toContain('2000000011011');
  for (const pin of valuesOf('operators.pin')) expect(signInText()).toContain(`PIN ${pin}`);
});

it('has the same items at every start, and a picture of its own for each', async () => {
  const [plain, drawn] = [await startTestStandins(), await startTestStandins({ pictures: true })];
  const items = drawn.rows(drawn.demo, 'items');
  // Comparing the lists as they are also checks the order of the items.
  expect(items.map(({ id }) => id)).toEqual(plain.rows(plain.demo, 'items').map(({ id }) => id));
  // Equal pictures would merge in the set and make it smaller than the list.
  expect(new Set(items.map(({ image_base64 }) => image_base64)).size).toBe(items.length);
  expect(decode(Buffer.from(items[0]!.image_base64!, 'base64'))).toMatchObject({ width: 320, height: 160 });
}, 60_000);
