import { parseJson } from '@/core/json';

type Columns<Name extends string, Value> = { [Column in Name]?: Value | null };

/** What an invoice reads of a row of the back end's `transaction_items`. */
export type InvoiceLineRecord = Columns<
  'item_name' | 'status' | 'completed_at' | 'salesCategoryName' | 'remarks' | 'itemDiscType',
  string
> &
  Columns<'quantity' | 'subtotal_amount' | 'itemDiscParam' | 'itemDiscAmount' | 'billDiscAmount', number> & {
    modifiers?: readonly unknown[] | null;
    /** In no row of the back end: it has the item's price, and none of the modifiers'. */
    unit_price?: number;
    /** Missing when the item has left the catalogue. */
    items?: Columns<'title_name', string> | null;
  };

/** A row of the back end's `transactions` with its joins: the shape from which the dashboard draws, too. */
export type InvoiceRecord = Columns<
  | 'transaction_id'
  | 'invoice_number'
  | 'created_at'
  | 'completed_at'
  | 'status'
  | 'currency'
  | 'billDiscType'
  | 'table_number'
  | 'table_id',
  string
> &
  Columns<
    | 'subtotal_amount'
    | 'grand_total_amount'
    | 'round_off_amount'
    | 'changeAmt'
    | 'billDiscParam'
    | 'billDiscAmount'
    | 'voucher_disc_before_tax'
    | 'voucher_disc_after_tax',
    number
  > & {
    tax_amount_details?: unknown;
    payment_details?: unknown;
    outlets?: Columns<'name', string> | null;
    tables?: Columns<'table_number', string> | null;
    paidSplitTransIds?: readonly string[] | null;
    transaction_items: readonly InvoiceLineRecord[];
  };

/** The entries of a tax or payment list, which the back end keeps as JSON texts. */
export function parseTaxDetails(list: unknown): Record<string, unknown>[] {
  if (!Array.isArray(list)) return [];
  return list
    .map((entry) => (typeof entry === 'string' ? parseJson(entry) : entry))
    .filter((entry) => typeof entry === 'object' && entry !== null);
}

export function toIntOrZero(value: unknown): number {
  return Number.parseInt(String(value), 10) || 0;
}
