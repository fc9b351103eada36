/*
 * Makes up what guests order and which discounts they get, drawing on the seeded chance that is
 * passed in. Orders at a table and deliveries share one choice of items, which keeps to what the
 * menu and the stock can serve. Nothing is written here: the callers get plain values to hand to
 * the sales operations.
 */
import type { SeededRandom } from '@tests/support/seededRandom';
import type { Database, ItemV2 } from '@/core/database';
import type { Seller } from '@/sales/operations/bills';
import type { ItemChoice } from '@/sales/operations/cart';
import { findItemStock } from '@/sales/operations/stockCounts';
import type { GrabFoodOrder } from '@/sales/rules/grabFood';
import { DISCOUNT } from '@/sales/rules/linePricing';
import { availableStockQty } from '@/sales/rules/stock';

/**
 * Both the limit for a drawn quantity and the stock an item must have to be offered, so the two
 * cannot drift apart.
 */
const MOST_OF_ONE_ITEM = 3;

function modifiersOf(db: Database, item: ItemV2) {
  const linked = db.query('RelItemModifierV2').where('itemId == $0', item.id).all();
  const ids = linked.map(({ modifierId }) => modifierId);
  return db.query('ModifierV2').where('id IN $0', ids).all();
}

/** A few different items that are in stock and not in the cart yet. */
function someItems({ db, store }: Seller, { between, pick }: SeededRandom): ItemV2[] {
  const { generalSetting, cartList } = store.getState();
  const menu = db.query('ItemV2').where('isSoldOut != true').all();
  // The set drops items drawn twice, so six draws may give four items. The filter below can take
  // away more, even all of them.
  const wanted = new Set(Array.from({ length: between(1, 6) }, () => pick(menu)));
  return [...wanted].filter((item) => {
    const stock = findItemStock(db, item.id, generalSetting.selectedOutlet_id);
    // Only counted items can be short. With 2 left an item is passed over, although a guest might
    // have wanted just 1, because the quantity is drawn later.
    const isShort = item.hasStockCount && availableStockQty(item, stock?.stock_qty) < MOST_OF_ONE_ITEM;
    return !isShort && !cartList.cartItems.some(({ itemId }) => itemId === item.id);
  });
}

export function someDiscount({ chance, pick }: SeededRandom): [feature: number, parameter: number] {
  return chance(0.5) ? [DISCOUNT.percentage, pick([7, 10, 29, 50])] : [DISCOUNT.amount, pick([100, 333, 5000])];
}

/** What a party asks for. */
export function someChoices(terminal: Seller, random: SeededRandom): ItemChoice[] {
  const { between, chance, pick } = random;
  const salesCategoryId = pick(terminal.db.query('SalesCategoryV2').keys());
  return someItems(terminal, random).map((item) => ({
    itemId: item.id,
    salesCategoryId,
    qty: item.isOpenQuantity ? between(25, 175) / 100 : between(1, MOST_OF_ONE_ITEM),
    price: item.isOpenItem ? between(500, 4000) : undefined,
    noteRemarks: chance(0.1) ? 'No peanuts' : '',
    modifiers: modifiersOf(terminal.db, item)
      .filter(() => chance(0.2))
      .map(({ modifierName, modifierNo }) => ({ name: modifierName, modifierNo })),
  }));
}

export function someDelivery(terminal: Seller, random: SeededRandom): GrabFoodOrder {
  const order_items = someItems(terminal, random).map(({ pluNo, price }) => ({
    plu_number: pluNo,
    quantity: random.between(1, MOST_OF_ONE_ITEM),
    price,
  }));
  // Has to match the lines above: two at 1,200 and one at 500 make 2,900.
  const subtotal = order_items.reduce((total, { price, quantity }) => total + price * quantity, 0);
  return {
    order_id: crypto.randomUUID(),
    external_outlet_id: 'demo',
    order_items,
    other_info: { price: { subtotal } },
  };
}
