/*
 * Puts a guest's order on a bill and tells the outlet about it. placeQrOrder prices the lines from
 * the company's items, modifiers and taxes, finds or opens the bill, notes the member and the
 * requested vouchers on it, and stores the lines under the bill's id. All of it goes through one
 * Records, so the tenant given there decides whose menu and whose bills are used.
 */
import { asList } from '../http';
import { stamp } from './columns';
import type { Announce } from './functions';
import type { Records } from './records';
import type { Row, Values } from './tables';

/** What the guest's link names. */
export type QrPlace = { tableId: string } | { transactionId: string };

/**
 * Carries names and ids only: prices and taxes are looked up when the order is placed, so the
 * caller cannot set them.
 */
export type QrOrder = QrPlace & {
  lines: { itemId: string; quantity?: number; modifiers?: string[]; remarks?: string }[];
  member_id?: string;
  /** Members' copies that the guests ask for. The bill holds them from then on. */
  requested_vouchers?: { memberVoucherId: string; voucherId: string; memberId: string }[];
  /** False stores the order without telling the terminals, as when the notice gets lost. */
  announce?: boolean;
};

/** The payload of "receive_new_order". */
type QrOrderNotice = {
  transactionId: string;
  itemIds: string[];
  outletName: string | null;
  tableName: string | null;
  receiptNo: string | null;
};

const SOURCE = 'QR Ordering';

/**
 * Turns a lookup that found nothing into an error naming what is missing. Only undefined counts as
 * missing; null is passed through.
 */
function required<Found>(found: Found | undefined, what: string): Found {
  if (found === undefined) throw new Error(`The QR order needs ${what}, which the company does not have.`);
  return found;
}

/**
 * The values of a new, empty bill for this table. The account and the schema together lead to the
 * company, which supplies the currency.
 */
function billHeading(records: Records, table: Row<'tables'>): Values<'transactions'> {
  const owner = records.first('user_companies', {
    user_id: records.tenant.userId,
    company_schema: records.tenant.schema,
  });
  // Counts the bills from this source, whatever their status: after two of them the next is
  // "#QR-0000003".
  const number = records.rows('transactions', { source_platform: SOURCE }).length + 1;
  return {
    outlet_id: table.outlet_id,
    outlet_name: records.first('outlets', { id: table.outlet_id ?? '' })?.name,
    table_id: table.id,
    table_number: table.table_number,
    invoice_number: `#QR-${String(number).padStart(7, '0')}`,
    currency: records.first('companies', { id: owner?.company_id ?? '' })?.currency,
    status: 'Unpaid',
    source_platform: SOURCE,
    tablePosName: SOURCE,
    paymentPosName: '',
    pax: 1,
    isAutoTable: false,
    subtotal_amount: 0,
    grand_total_amount: 0,
    round_off_amount: 0,
    totalPayAmt: 0,
    changeAmt: 0,
    billDiscFeat: 0,
    billDiscParam: 0,
    billDiscAmount: 0,
    payment_details: [],
    tax_amount_details: [],
  };
}

/**
 * A tax applies if the sales category lists its id_int and the item does not exclude its id, which
 * are two different keys. Each tax is reckoned on the same amount, not on top of another, and
 * rounded to a whole number: 995 at 6 percent is 59.7 and becomes 60. Every entry is stored as
 * JSON text.
 */
function taxLines(records: Records, category: Row<'sales_categories'>, item: Row<'items'>, amount: number): string[] {
  return records
    .rows('tax')
    .filter((tax) => category.taxId_int?.includes(tax.id_int) && !item.excludedTaxId?.includes(tax.id))
    .map(({ id_int, name, tax_percentage, isInclusive, isAppliedToNett, isDiscInclusive }) =>
      JSON.stringify({
        taxCode: id_int,
        taxRate: tax_percentage,
        taxableAmt: amount,
        amount: Math.round((amount * (tax_percentage ?? 0)) / 100),
        titleName: name,
        isInclusive,
        isAppliedToNett,
        isDiscInclusive,
      }),
    );
}

/**
 * Works out one line without storing anything; the bill's id, outlet and currency are added by
 * placeQrOrder. An unknown item or modifier throws.
 */
function pricedLine(records: Records, line: QrOrder['lines'][number]): Values<'transaction_items'> {
  const { itemId, quantity = 1, modifiers = [], remarks = '' } = line;
  const item = required(records.first('items', { id: itemId }), `the item ${itemId}`);
  // The category meant for QR orders is preferred, and the first one stands in when there is none.
  // It decides which taxes apply.
  const category = required(
    records.first('sales_categories', { orderType: 'qr' }) ?? records.first('sales_categories'),
    'a sales category',
  );
  // Modifiers raise the price of a single unit before the quantity is applied: an item at 1000
  // with modifiers of 150 and 50 costs 1200, and two of them 2400. A modifier named twice is
  // charged twice.
  const unitPrice = modifiers
    .map((name) => required(records.first('modifiers', { name }), `the modifier ${name}`))
    .reduce((sum, modifier) => sum + (modifier.additional_pricing ?? 0), item.price ?? 0);
  const subtotal = Math.round(unitPrice * quantity);
  return {
    item_id: item.id,
    item_pluNo: item.plu_no,
    item_name: item.title_name,
    item_price: item.price,
    quantity,
    modifiers,
    remarks,
    subtotal_amount: subtotal,
    tax_amount_details: taxLines(records, category, item, subtotal),
    isDiscountable: item.isDiscountable,
    salesCategoryId: category.id,
    salesCategoryName: category.categoryName,
    order_type: category.categoryName,
    status: 'Unpaid',
    source_platform: SOURCE,
  };
}

/**
 * Several guests can order on one bill. Their voucher requests are appended to those already
 * noted, while a later member_id replaces the earlier one. The list is built from the bill as it
 * was read, so the bill passed in must be current.
 */
function noteGuest(records: Records, bill: Row<'transactions'>, { member_id, requested_vouchers }: QrOrder): void {
  const { transaction_id } = bill;
  if (member_id) records.update('transactions', { transaction_id }, { member_id });
  if (!requested_vouchers) return;
  const all = [...asList(bill.requested_vouchers), ...requested_vouchers];
  records.update('transactions', { transaction_id }, { requested_vouchers: all });
  // Ties each requested copy to this bill. An id that matches no copy changes nothing and raises
  // no error.
  const hold = { held_by_transaction_id: transaction_id, held_at: stamp(), updated_at: stamp() };
  for (const { memberVoucherId } of requested_vouchers)
    records.update('member_vouchers', { id: memberVoucherId }, hold);
}

/**
 * A named bill must still be unpaid, otherwise the order fails instead of opening a new one. A
 * table is more lenient: its oldest unpaid bill is used, and a new one is added only if there is
 * none.
 */
function billAt(records: Records, place: QrPlace): Row<'transactions'> {
  if ('transactionId' in place) {
    const bill = records.first('transactions', { transaction_id: place.transactionId, status: 'Unpaid' });
    return required(bill, `the open bill ${place.transactionId}`);
  }
  const table = required(records.first('tables', { id: place.tableId }), `the table ${place.tableId}`);
  return (
    records.first('transactions', { table_id: table.id, status: 'Unpaid' }) ??
    records.add('transactions', billHeading(records, table))
  );
}

/** Does what the online ordering service does: the lines join the named bill or the table's open one, or open one. */
export function placeQrOrder(records: Records, announce: Announce, order: QrOrder): QrOrderNotice {
  // Comes before the bill is looked up, because pricing can throw: an order with an unknown item
  // then leaves no empty bill and no held vouchers behind.
  const priced = order.lines.map((line) => pricedLine(records, line));
  const bill = billAt(records, order);
  noteGuest(records, bill, order);
  const { transaction_id, outlet_id, currency } = bill;
  // The stored rows come back with their ids, which the notice needs.
  const lines = records.seed(
    'transaction_items',
    priced.map((line) => ({ ...line, transaction_id, outlet_id, currency })),
  );
  const notice = {
    transactionId: transaction_id,
    itemIds: lines.map(({ id }) => id),
    outletName: bill.outlet_name,
    tableName: bill.table_number,
    receiptNo: bill.invoice_number,
  };
  // Sent after the lines are stored, so a terminal that reacts at once can find them. Only an
  // explicit false keeps it back, and the caller gets the notice either way.
  if (order.announce !== false) announce(outlet_id ?? [], 'receive_new_order', notice);
  return notice;
}
