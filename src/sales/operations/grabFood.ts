/*
 * Turns an order from GrabFood into a bill that is already paid, without cart or checkout. Items
 * and modifiers are first matched to the menu by PLU code, regardless of case; then one write
 * stores the bill, the lines that were matched, and the till entry, and sends the lines on. The
 * money follows the order and not the menu, so the bill shows the full amount even when a dish
 * could not be matched.
 */
import type { DatabaseReader, ItemV2, TransactionV2, TransItemV2 } from '@/core/database';
import { i18n } from '@/resources/texts';
import { recordTillSale } from '@/till/operations/tillEntries';
import {
  GRABFOOD,
  type GrabFoodItem,
  type GrabFoodOrder,
  grabFoodBillIdOf,
  grabFoodItemAmounts,
  grabFoodLineIdOf,
  includedTax,
  pluOf,
} from '../rules/grabFood';
import { NO_ITEM_DISCOUNT } from '../rules/linePricing';
import { modifierNames } from '../rules/modifiers';
import { announce, sendLines } from './announcements';
import { blankBill } from './billCreation';
import type { Seller } from './bills';
import { lineOfItem } from './cart';
import { createTransItem } from './orderLines';

const equalIgnoringCase = (a: string, b: string) => a.toLowerCase() === b.toLowerCase();

/**
 * Both searches read only the codes, and the full item is loaded once one fits. The second filter
 * also finds longer codes, such as "cake" for "cak", so the comparison in `find` decides. An empty
 * code stops at once, as it would equal that of a dish without one.
 */
function findItemByPlu(db: DatabaseReader, pluNo: string) {
  if (!pluNo) return undefined;
  const matching = (filter: string) =>
    db
      .query('ItemV2')
      .where(filter, pluNo)
      .select(['pluNo'])
      .all()
      .find((item) => equalIgnoringCase(item.pluNo, pluNo));
  // The exact code is in an index; any other spelling takes a walk through the catalogue.
  return db.get('ItemV2', (matching('pluNo == $0') ?? matching('pluNo CONTAINS[c] $0'))?.id);
}

/** An ordered item with what the menu knows of it. */
interface Match {
  lineId: string;
  ordered: GrabFoodItem;
  item: ItemV2 | undefined;
  modifiers: string[];
  /**
   * Codes as ordered, since there is no name for them.
   */
  unknownModifiers: string[];
}

function matchItems(db: DatabaseReader, order: GrabFoodOrder): Match[] {
  const onMenu = db.query('ModifierV2').select(['pluNo', 'modifierName']).all();
  const withPlu = (plu: string) => onMenu.filter(({ pluNo }) => pluNo && equalIgnoringCase(pluNo, plu));
  // The line's id comes from the order and the position in it, so a dish that is listed twice
  // gives two separate lines.
  return order.order_items.map((ordered, position) => {
    const chosen = (ordered.sub_items ?? []).map(pluOf);
    return {
      lineId: grabFoodLineIdOf(order.order_id, position),
      ordered,
      item: findItemByPlu(db, pluOf(ordered)),
      modifiers: [...new Set(modifierNames(chosen.flatMap(withPlu).map(({ modifierName }) => modifierName)))],
      unknownModifiers: chosen.filter((plu) => withPlu(plu).length === 0),
    };
  });
}

/** Names what the guest has paid for and the menu lacks; "" when that is nothing. */
function remarkOnUnknown(order: GrabFoodOrder, matches: readonly Match[]): string {
  // An unknown dish is named alone, as "2 × PLU cak", without its modifiers. Those are listed only
  // under a dish that was found.
  const unknown = matches.flatMap(({ ordered, item, unknownModifiers }) => {
    const counted = (plu: string) => `${ordered.quantity} × PLU ${plu || '?'}`;
    return item ? unknownModifiers.map((plu) => `${counted(plu)} (${item.titleName})`) : counted(pluOf(ordered));
  });
  if (unknown.length === 0) return '';
  return i18n.t('notifier.notOnMenu', { order: order.order_number ?? order.order_id, items: unknown.join(', ') });
}

function completeTransItem_grabfood(
  terminal: Seller,
  bill: TransactionV2,
  order: GrabFoodOrder,
  { lineId, ordered, item, modifiers }: Match,
): TransItemV2 | undefined {
  // The caller drops this from the list, so the other lines are still stored.
  if (!item) return undefined;
  const salesCategories = terminal.db.query('SalesCategoryV2').all();
  // The price sent may be for one unit or for the whole quantity. For two units, 1500 and 3000
  // both become a price of 1500 and a subtotal of 3000.
  const { price, subtotal } = grabFoodItemAmounts(order, ordered);
  // Later fields replace those of the menu item, so the order's price wins. The line's tax is 0
  // because the order gives one tax amount for everything, which is kept on the bill.
  const line = {
    ...lineOfItem(item),
    ...NO_ITEM_DISCOUNT,
    id: lineId,
    pluNo: pluOf(ordered),
    price,
    qty: ordered.quantity,
    subtotal,
    itemDiscAmount: 0,
    taxDtls: [includedTax(subtotal, 0)],
    noteRemarks: ordered.item_remark ?? '',
    modifiers,
    modifierDetails: [],
    modifiersSubtotal: 0,
    salesCategoryId:
      salesCategories.find(({ categoryName }) => equalIgnoringCase(categoryName, GRABFOOD))?.categoryID ?? 0,
    salesCategoryName: GRABFOOD,
  };
  return createTransItem(terminal, bill, { ...line, status: 'Paid' }, 'grab');
}

/**
 * Records a GrabFood order as a paid bill, with its lines, stock and till entry in one write: a bill without its lines
 * would count as imported and never reach the kitchen. What the menu lacks is left out, and named in the remark.
 */
export function completeTransaction_grabfood(terminal: Seller, order: GrabFoodOrder): TransactionV2 {
  const { subtotal, tax } = order.other_info.price;
  const matches = matchItems(terminal.db, order);
  return terminal.db.write((tx) => {
    const blank = blankBill(terminal, { tableId: '', tableName: GRABFOOD, quarnTableId: 0, headCount: 1 }, false);
    // Created first and marked paid in a second step, because the announcement below needs the
    // bill as it was before payment.
    const opened = tx.create('TransactionV2', {
      ...blank,
      id: grabFoodBillIdOf(order.order_id),
      tableUserName: GRABFOOD,
    });
    // Tax is already inside the subtotal and is listed without being added: 3900 with a tax of 120
    // stays 3900.
    const bill = tx.update('TransactionV2', opened.id, {
      status: 'Paid',
      subtotal,
      grandTotal: subtotal,
      totalPayAmt: subtotal,
      taxDtls: tax && tax > 0 ? [includedTax(subtotal, tax)] : [],
      payments: [{ payMethodName: GRABFOOD, payAmt: subtotal }],
      paymentUserName: GRABFOOD,
      currency: order.other_info.currency?.code || blank.currency,
      transactionRemark: remarkOnUnknown(order, matches),
      grabOutletId: String(order.external_outlet_id),
      grabDetails: JSON.stringify(order),
    });
    const lines = matches.flatMap((match) => completeTransItem_grabfood(terminal, bill, order, match) ?? []);
    recordTillSale(terminal, bill);
    announce(terminal, { type: 'billSettled', origin: 'grab', before: opened, bill, lines });
    const lineIds = lines.map(({ id }) => id);
    // Comes after the bill has been announced as settled, so listeners know the sale before its
    // lines are sent.
    sendLines(terminal, bill, lineIds, 'grab');
    return bill;
  });
}
