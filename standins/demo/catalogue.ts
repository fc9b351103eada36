/*
 * Turns the demo menu into rows for taxes, sales categories, modifiers, items and stock, and can
 * make numbered copies for a very large menu. ENTRIES flattens the menu once, and both
 * seedCatalogue and largeMenuRows pass its entries through itemRow. Ids are derived from names by
 * demoId, which is how rows built separately refer to each other.
 */
import type { Records } from '../backend/records';
import type { Values } from '../backend/tables';
import { demoId } from './ids';
import {
  CHINESE_MODIFIER_NAMES,
  MENU,
  type MenuCategory,
  type MenuItem,
  MODIFIERS,
  type PriceRule,
  STATIONS,
  type Traits,
} from './menu';
import { drawPicture } from './pictures/picture';

interface Entry {
  item: MenuItem;
  id: string;
  plu: number;
  category: MenuCategory;
  categoryNo: number;
  traits: Traits;
}

const SERVICE_CHARGE = { id: demoId('tax', 'Service Charge'), id_int: 1, name: 'Service Charge', tax_percentage: 10 };
const SERVICE_TAX = { id: demoId('tax', 'SST'), id_int: 2, name: 'SST', tax_percentage: 6 };

/**
 * The number joins category and position: the third item of the second category gets 2 * 100 + 3 =
 * 203. A category has room for 100 items; the 101st would take the next one's first number. An
 * item's own traits override its category's.
 */
const ENTRIES: Entry[] = MENU.flatMap((category, categoryIndex) =>
  category.items.map((item, index) => ({
    item,
    id: demoId('item', item[0]),
    plu: (categoryIndex + 1) * 100 + index + 1,
    category,
    categoryNo: categoryIndex + 1,
    traits: { ...category.traits, ...item[4] },
  })),
);

/** An EAN-13 from the range that shops may use for themselves. */
function barcodeOf(plu: number): string {
  // For 101 the twelve digits are 200000000101. Weighted 1 and 3 in turn they add up to 8, so the
  // check digit is 2. The outer remainder turns a 10 into 0 when the sum already ends in 0.
  const digits = `200${String(plu).padStart(9, '0')}`;
  const sum = [...digits].reduce((total, digit, index) => total + Number(digit) * (index % 2 ? 3 : 1), 0);
  return `${digits}${(10 - (sum % 10)) % 10}`;
}

function scheduledPrice({ percentOff, ...period }: PriceRule, price: number) {
  // Rounds the reduced price to a multiple of 10: 1250 at 15 percent off is 1062.5, which becomes
  // 1060.
  return { ...period, price: Math.round((price * (100 - percentOff)) / 1000) * 10 };
}

function itemRow({ item, id, plu, category, categoryNo, traits }: Entry, pictures: boolean): Values<'items'> {
  const [name, description, price, dish] = item;
  // The production cost is 26 to 38 percent of the price, varied by number: 101 leaves 3 when
  // divided by 7, so a price of 1000 costs 320. Retail goods differ in three ways: no discount, no
  // service charge, and a barcode. An item marked neverStocked counts stock too, though that mark
  // alone brings it no stock row.
  return {
    id,
    plu_no: String(plu),
    title_name: name,
    description,
    price,
    production_cost: Math.round((price * (26 + (plu % 7) * 2)) / 100),
    category_id: demoId('category', category.name),
    category_id_int: categoryNo,
    box_color: category.color,
    image_base64: pictures ? drawPicture(dish, category.color, plu) : null,
    kpList: category.station ? [STATIONS[category.station]] : [],
    prep_time_minutes: category.prepMinutes,
    has_stock_count: traits.stock !== undefined || traits.neverStocked === true,
    is_sold_out: traits.soldOut ?? false,
    isOpenItem: traits.openPrice ?? false,
    isOpenQuantity: traits.openQuantity ?? false,
    isItemDepositable: traits.depositable ?? false,
    isDiscountable: !traits.retail,
    excludedTaxId: traits.retail ? [SERVICE_CHARGE.id] : [],
    barcodes: traits.retail ? [barcodeOf(plu)] : [],
    assigned_outlet_id: [],
    isActive_scheduledPrice: traits.rule !== undefined,
    scheduled_price_settings: traits.rule ? [scheduledPrice(traits.rule, price)] : [],
  };
}

function seedTaxes(records: Records): void {
  records.seed(
    'tax',
    [SERVICE_CHARGE, SERVICE_TAX].map((tax) => ({ ...tax, isDiscInclusive: true })),
  );
  // These are the id_int values of the taxes seeded above; takeaway leaves out the service charge.
  const atTable = [SERVICE_CHARGE.id_int, SERVICE_TAX.id_int];
  records.seed('sales_categories', [
    { categoryName: 'Dine In', categoryName_cn: '堂食', orderType: 'dine_in', taxId_int: atTable },
    { categoryName: 'Takeaway', categoryName_cn: '外带', orderType: 'takeaway', taxId_int: [SERVICE_TAX.id_int] },
    { categoryName: 'QR Order', categoryName_cn: '扫码点餐', orderType: 'qr', taxId_int: atTable },
  ]);
}

function seedModifiers(records: Records): void {
  // The numbering runs on across the groups, M1, M2 and so forth. The id depends on the name
  // alone, so a name used in two groups would give the same id twice.
  records.seed(
    'modifiers',
    Object.values(MODIFIERS)
      .flatMap((group) => Object.entries(group))
      .map(([name, additional_pricing], index) => ({
        id: demoId('modifier', name),
        plu_no: `M${index + 1}`,
        name,
        name_chinese: CHINESE_MODIFIER_NAMES[name] ?? null,
        additional_pricing,
      })),
  );
  // An item names whole groups, and gets one link for each modifier in them.
  records.seed(
    'rel_items_modifiers',
    ENTRIES.flatMap(({ id, traits }) =>
      (traits.modifiers ?? [])
        .flatMap((group) => Object.keys(MODIFIERS[group]))
        .map((name) => ({ id: demoId(id, name), item_id: id, modifier_id: demoId('modifier', name) })),
    ),
  );
}

export function seedCatalogue(records: Records, outletIds: string[], pictures: boolean): void {
  seedTaxes(records);
  records.seed(
    'categories',
    MENU.map(({ name }) => ({ id: demoId('category', name), name, isVisible: true })),
  );
  records.seed(
    'items',
    ENTRIES.map((entry) => itemRow(entry, pictures)),
  );
  seedModifiers(records);
  // Each tracked item gets a row per outlet. The test is for undefined, so a stock of 0 still gets
  // its row.
  records.seed(
    'rel_item_stock',
    ENTRIES.filter(({ traits }) => traits.stock !== undefined).flatMap(({ id, traits }) =>
      outletIds.map((outlet_id) => ({ id: demoId(id, outlet_id), item_id: id, outlet_id, stock_qty: traits.stock })),
    ),
  );
}

const LARGE_MENU_SIZE = 50_000;

/** Numbered copies of the dishes, which bring the menu to 50,000 items. The same ones at every call. */
export function largeMenuRows(): Values<'items'>[] {
  // Rounds up, so there are at least enough copies; the surplus is cut off at the end.
  const rounds = Array.from({ length: Math.ceil(LARGE_MENU_SIZE / ENTRIES.length) }, (_, round) => round + 1);
  const copies = rounds.flatMap((round) =>
    ENTRIES.map(({ item: [name, ...rest], ...entry }): Entry => {
      const copyName = `${name} ${round}`;
      // The round goes in front of the old number: 203 in round 3 becomes 30203, clear of the
      // originals as long as those stay below 10,000. Empty traits leave the copies without stock,
      // barcodes, modifiers or scheduled prices.
      return {
        ...entry,
        item: [copyName, ...rest],
        id: demoId('item', copyName),
        plu: round * 10_000 + entry.plu,
        traits: {},
      };
    }),
  );
  // Leaves room for the original dishes, so that they and the copies together make up the full
  // size.
  return copies.slice(0, LARGE_MENU_SIZE - ENTRIES.length).map((entry) => itemRow(entry, false));
}
