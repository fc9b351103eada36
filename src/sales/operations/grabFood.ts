import type { DatabaseReader, TransactionV2, TransItemV2 } from '@/core/database';
import { recordTillSale } from '@/till/operations/tillEntries';
import { GRABFOOD, type GrabFoodItem, type GrabFoodOrder, grabFoodItemAmounts, includedTax } from '../rules/grabFood';
import { NO_ITEM_DISCOUNT } from '../rules/linePricing';
import { type ModifierChoice, modifierNames } from '../rules/modifiers';
import { SalesError } from '../rules/salesError';
import { announce, sendLines } from './announcements';
import { blankBill } from './billCreation';
import type { Seller } from './bills';
import { lineOfItem } from './cart';
import { createTransItem } from './orderLines';

const equalIgnoringCase = (a: string, b: string) => a.toLowerCase() === b.toLowerCase();

function findItemByPlu(db: DatabaseReader, pluNo: string) {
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

function completeTransItem_grabfood(
  terminal: Seller,
  bill: TransactionV2,
  order: GrabFoodOrder,
  ordered: GrabFoodItem,
  modifiers: readonly ModifierChoice[],
): TransItemV2 {
  const item = findItemByPlu(terminal.db, ordered.plu_number);
  if (!item) throw new SalesError('itemNotFound');
  const salesCategories = terminal.db.query('SalesCategoryV2').all();
  const { price, subtotal } = grabFoodItemAmounts(order, ordered);
  const line = {
    ...lineOfItem(item),
    ...NO_ITEM_DISCOUNT,
    pluNo: ordered.plu_number,
    price,
    qty: ordered.quantity,
    subtotal,
    itemDiscAmount: 0,
    taxDtls: [includedTax(subtotal, 0)],
    noteRemarks: ordered.item_remark ?? '',
    modifiers: [...new Set(modifierNames(modifiers))],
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
 * would count as imported and never reach the kitchen. `modifiersOf` names what was chosen for an item.
 */
export function completeTransaction_grabfood<Item extends GrabFoodItem>(
  terminal: Seller,
  order: GrabFoodOrder<Item>,
  modifiersOf: (item: Item) => readonly ModifierChoice[],
): TransactionV2 {
  const { subtotal, tax = 0 } = order.other_info.price;
  return terminal.db.write((tx) => {
    const blank = blankBill(terminal, { tableId: '', tableName: GRABFOOD, quarnTableId: 0, headCount: 1 }, false);
    const opened = tx.create('TransactionV2', { ...blank, tableUserName: GRABFOOD });
    const bill = tx.update('TransactionV2', opened.id, {
      status: 'Paid',
      subtotal,
      grandTotal: subtotal,
      totalPayAmt: subtotal,
      taxDtls: tax > 0 ? [includedTax(subtotal, tax)] : [],
      payments: [{ payMethodName: GRABFOOD, payAmt: subtotal }],
      paymentUserName: GRABFOOD,
      currency: order.other_info.currency?.code || blank.currency,
      grabOutletId: String(order.external_outlet_id),
      grabDetails: JSON.stringify(order),
    });
    const lines = order.order_items.map((item) =>
      completeTransItem_grabfood(terminal, bill, order, item, modifiersOf(item)),
    );
    recordTillSale(terminal, bill);
    announce(terminal, { type: 'billSettled', origin: 'grab', before: opened, bill, lines });
    const lineIds = lines.map(({ id }) => id);
    sendLines(terminal, bill, lineIds, 'grab');
    return bill;
  });
}
