import { type DatabaseReader, type ItemV2, newObjectId, newRecordId } from '@/core/database';
import {
  ADD_CART_ITEM,
  type CartLine,
  CLEAR_CART_ITEM,
  REMOVE_CART_ITEM,
  SET_CART_OWNER,
  UPDATE_CART_ITEM,
} from '@/core/store';
import { i18n } from '@/resources/texts';
import { findEqualLine, modifierFields } from '../rules/cartLines';
import {
  DISCOUNT,
  divideForDiscount,
  type ItemDiscount,
  NO_BILL_DISCOUNT,
  priceLine,
  repriceLine,
} from '../rules/linePricing';
import {
  MODIFIER_DETAIL_TYPE,
  type ModifierChoice,
  type ModifierDetail,
  modifierName,
  parseModifierDetails,
} from '../rules/modifiers';
import { sumQuantities } from '../rules/quantities';
import { SalesError } from '../rules/salesError';
import { resolveScheduledPrice, type ScheduledItem } from '../rules/scheduledPrice';
import { availableStockQty } from '../rules/stock';
import { sendLines } from './announcements';
import { requireUnpaidBill, type Seller } from './bills';
import { createTransItem } from './orderLines';
import { startOrder } from './quickDrafts';
import { findItemStock } from './stockCounts';

export interface ItemChoice extends Partial<ItemDiscount> {
  itemId: string;
  qty: number;
  noteRemarks?: string;
  modifiers?: readonly ModifierChoice[];
  /** The one chosen on the ordering screen when not given. */
  salesCategoryId?: number;
  /** The item's price at this moment when not given. */
  price?: number;
}

export type CartLineEdit = ItemDiscount &
  Pick<CartLine, 'id' | 'qty' | 'noteRemarks'> & { modifiers: readonly ModifierChoice[] };

/** All that a line asks of its item. */
export type MenuItem = ScheduledItem &
  Pick<ItemV2, 'id' | 'pluNo' | 'titleName' | 'desc' | 'categoryNo' | 'isDiscountable' | 'excludedTaxId'>;

const newIdentity = () => ({ id: newRecordId(), _id: newObjectId() });

/** By number, then among those the line has already, then by name: names are not unique. */
function lookUpModifiers(db: DatabaseReader, choices: readonly ModifierChoice[], onLine: ModifierDetail[] = []) {
  const detailOf = (choice: ModifierChoice): ModifierDetail => {
    const name = modifierName(choice);
    const numbered = typeof choice === 'string' ? undefined : db.get('ModifierV2', choice.modifierNo);
    const known = onLine.findIndex((detail) => detail.name === name);
    const [kept] = numbered || known < 0 ? [] : onLine.splice(known, 1);
    if (kept) return kept;
    const modifier = numbered ?? db.query('ModifierV2').where('modifierName == $0', name).first();
    return { id: modifier?.id ?? '', name, price: modifier?.modifierPrice ?? 0, type: MODIFIER_DETAIL_TYPE };
  };
  return modifierFields(choices.filter(modifierName).map(detailOf));
}

/** What a line takes from its item, with a new id and no bill discount. */
export function lineOfItem(item: MenuItem) {
  const { id: itemId, pluNo, titleName, desc, categoryNo, isDiscountable } = item;
  const noBillDiscount = { ...NO_BILL_DISCOUNT, billDiscAmount: 0 };
  return { ...newIdentity(), itemId, pluNo, titleName, desc, categoryNo, isDiscountable, ...noBillDiscount };
}

export function newCartLine({ db, store, now }: Seller, item: MenuItem, choice: ItemChoice): CartLine {
  const { salesCategoryId = store.getState().generalState.salesCategoryId } = choice;
  const salesCategory = db.get('SalesCategoryV2', salesCategoryId);
  const taxes = db.query('TaxV2').where('taxCode IN $0', salesCategory?.taxCode ?? []);
  const terms = {
    price: choice.price ?? resolveScheduledPrice(item, now()),
    qty: choice.qty,
    ...lookUpModifiers(db, choice.modifiers ?? []),
    itemDiscFeat: choice.itemDiscFeat ?? 0,
    itemDiscParam: choice.itemDiscParam ?? 0,
    taxDtls: taxes.all().filter((tax) => !item.excludedTaxId.includes(tax.id)),
  };
  return {
    ...lineOfItem(item),
    ...terms,
    ...priceLine(terms),
    noteRemarks: choice.noteRemarks ?? '',
    salesCategoryId,
    salesCategoryName: salesCategory?.categoryName ?? '',
    startDatetime: now().toISOString(),
    endDatetime: now().toISOString(),
    status: 'Unpaid',
  };
}

function joined(earlier: CartLine, added: CartLine): CartLine {
  const { id, _id, startDatetime } = earlier;
  return repriceLine({ ...added, id, _id, startDatetime }, { qty: sumQuantities(earlier.qty, added.qty) });
}

function requireQuantity(qty: number): void {
  if (!(qty > 0 && Number.isFinite(qty))) throw new SalesError('badQuantity');
}

/** The item's lines in the cart count together, whatever their notes and discounts. */
function requireStock({ db, store }: Seller, item: ItemV2 | undefined, addedQty: number): void {
  if (!item?.hasStockCount) return;
  const { cartList, generalSetting } = store.getState();
  const inCart = cartList.cartItems.filter(({ itemId }) => itemId === item.id).map(({ qty }) => qty);
  const stock = findItemStock(db, item.id, generalSetting.selectedOutlet_id);
  if (sumQuantities(addedQty, ...inCart) > availableStockQty(item, stock?.stock_qty))
    throw new SalesError('outOfStock');
}

export function addToCart(terminal: Seller, choice: ItemChoice): void {
  const { db, store } = terminal;
  const { cartList, openTrans } = store.getState();
  const item = db.get('ItemV2', choice.itemId);
  if (!item) throw new SalesError('itemNotFound');
  if (item.isSoldOut) throw new SalesError('soldOut', i18n.t('kds.soldOut.cannotAdd', { name: item.titleName }));
  requireQuantity(choice.qty);
  requireStock(terminal, item, choice.qty);

  const added = newCartLine(terminal, item, choice);
  const equal = item.isOpenQuantity ? undefined : findEqualLine(cartList.cartItems, added);
  store.dispatch(equal ? UPDATE_CART_ITEM(joined(equal, added)) : ADD_CART_ITEM(added));
  if (cartList.cartItems.length === 0) store.dispatch(SET_CART_OWNER(openTrans));
}

/** `discountQty` units get the edit's discount, on a line of their own when they are not all. */
export function updateCartListItem(terminal: Seller, edit: CartLineEdit, discountQty?: number): void {
  const { db, store, now } = terminal;
  const cart = () => store.getState().cartList.cartItems;
  const before = cart().find(({ id }) => id === edit.id);
  if (!before) return;
  requireQuantity(edit.qty);
  const item = db.get('ItemV2', before.itemId);
  // Stock that others have taken since must not keep staff from lowering a line.
  if (edit.qty > before.qty) requireStock(terminal, item, sumQuantities(edit.qty, -before.qty));
  const { kept, discounted } = divideForDiscount(edit, discountQty);
  const edited = {
    ...before,
    ...lookUpModifiers(db, edit.modifiers, parseModifierDetails(before.modifierDetails)),
    noteRemarks: edit.noteRemarks,
    endDatetime: now().toISOString(),
  };
  // Priced before anything changes: a discount that cannot be worked out must not cost the line its units.
  const part = discounted && repriceLine({ ...edited, ...newIdentity() }, discounted);
  store.dispatch(UPDATE_CART_ITEM(repriceLine(edited, kept)));
  if (!part) return;

  // A fixed discount counts once a line, so joining two such lines would drop one of them.
  const standsAlone = part.itemDiscFeat === DISCOUNT.amount || item?.isOpenQuantity;
  const equal = standsAlone ? undefined : findEqualLine(cart(), part);
  store.dispatch(equal ? UPDATE_CART_ITEM(joined(equal, part)) : ADD_CART_ITEM(part));
}

export function deleteCartListItem({ store }: Seller, { id }: Pick<CartLine, 'id'>): void {
  store.dispatch(REMOVE_CART_ITEM({ id }));
}

export function deleteAllCartItems({ store }: Seller): void {
  store.dispatch(CLEAR_CART_ITEM());
}

/** Turns the cart into order lines and sends them to the kitchen. On any failure the cart stays as it was. */
export function submitCart(terminal: Seller, billId: string): void {
  const { cartList } = terminal.store.getState();
  if (cartList.cartItems.length === 0) return;
  terminal.db.write((tx) => {
    // Ahead of every announcement, so that nobody sees a line both in the cart and on the bill.
    tx.afterCommit(() => deleteAllCartItems(terminal));
    startOrder(terminal, billId);
    const bill = requireUnpaidBill(tx, billId);
    const lineIds = cartList.cartItems.map((line) => createTransItem(terminal, bill, line, 'pos').id);
    sendLines(terminal, bill, lineIds, 'pos');
  });
}
