/*
 * Gathers from the local database what drawing one bill's invoice takes. The bill's lines are read
 * once and serve twice: to fill in the totals and to become the printed items. Amounts and dates
 * stay raw, since the drawing code formats them. The database reads happen in one synchronous run
 * before the only await, that for the logo, so no write can fall between them.
 */
import { companyOf, type DatabaseReader, type TransactionV2, type TransItemV2, transItemsOf } from '@/core/database';
import type { Terminal } from '@/core/terminal';
import { entriesOfBill } from '@/members/operations/memberRecords';
import { entryOfPayment } from '@/members/rules/billEntry';
import { resolveLogoDataUrl } from '@/printing/operations/logoDownload';
import { i18n } from '@/resources/texts';
import { withTotals } from '@/sales/rules/billTotals';
import { unitTotal } from '@/sales/rules/linePricing';
import { toTransactionRow, toTransItemRow } from '@/sync/rules/billRows';
import type { InvoiceInput } from '../rules/buildInvoice';
import type { InvoiceLineRecord } from '../rules/data/invoiceRecord';
import { toInvoiceLanguage } from '../rules/invoiceTexts';

/** The rows are never sent, and no invoice prints their owner. */
const NO_OWNER = '';

export const invoiceRowOf = (bill: TransactionV2) => toTransactionRow(bill, NO_OWNER);

/**
 * Sorted by start time, so that the items reach the invoice in a fixed order. No line is left out
 * here by status; which ones print is decided later, from the status of the bill.
 */
const linesOf = (db: DatabaseReader, bill: TransactionV2) => transItemsOf(db, bill.id).sort('startDatetime').all();

/** Whether the bill is stored without the totals that its invoice shows. */
export const lacksTotals = (db: DatabaseReader, bill: TransactionV2) => withTotals(bill, linesOf(db, bill)) !== bill;

function lineRowOf(db: DatabaseReader, bill: TransactionV2, line: TransItemV2): InvoiceLineRecord {
  // The spread comes first so that the two fields below win over the row's own. When the item no
  // longer exists, title_name is undefined and the invoice prints the name stored on the line.
  return {
    ...toTransItemRow(line, NO_OWNER, bill.outletId),
    unit_price: unitTotal(line),
    items: { title_name: db.get('ItemV2', line.itemId)?.titleName },
  };
}

/** That of the oldest terminal that has one, so that all terminals print the same. */
function storedReceiptLogo(db: DatabaseReader): string | undefined {
  const withLogo = db.query('PosDetailsV2').where("rcpt_image_base64 != ''").sort('created_at').all();
  // An undated terminal counts only when no dated one has a logo, wherever the sort puts it.
  return (withLogo.find((pos) => pos.created_at) ?? withLogo[0])?.rcpt_image_base64;
}

function memberNameOf(db: DatabaseReader, bill: TransactionV2): string | undefined {
  // A bill can have several member entries; the one of its payment names the member.
  const memberId = entryOfPayment(bill, entriesOfBill(db, bill.id).all())?.memberId;
  return memberId ? db.get('Membership', memberId)?.name : undefined;
}

/** All that a bill's invoice is drawn from; null when the bill is not on this terminal. */
export async function collectInvoiceInput(
  { db, store }: Pick<Terminal, 'db' | 'store'>,
  transactionId: string,
): Promise<InvoiceInput | null> {
  const bill = db.get('TransactionV2', transactionId);
  if (!bill) return null;
  const lines = linesOf(db, bill);
  // A bill without an outlet takes the one selected in the settings.
  const outlet = db.get('OutletV2', bill.outletId || store.getState().generalSetting.selectedOutlet_id);
  // For an automatic table no row is looked up, which leaves the label to the record's own table
  // number.
  const table = bill.isAutoTable ? undefined : db.get('TableV2', bill.tableId);
  return {
    transaction: {
      ...invoiceRowOf(withTotals(bill, lines)),
      outlets: outlet && { name: outlet.name },
      tables: table && { table_number: table.titleName },
      transaction_items: lines.map((line) => lineRowOf(db, bill, line)),
    },
    outlet: outlet && {
      template: outlet.invoiceA4Template,
      tableWording: outlet.tableWording,
      location: outlet.location === 'Unknown' ? null : outlet.location,
    },
    company: companyOf(db).first(),
    memberName: memberNameOf(db, bill),
    splitInvoiceNos: bill.paidSplitTransIds.flatMap((id) => db.get('TransactionV2', id)?.receiptNo || []),
    language: toInvoiceLanguage(i18n.language),
    receiptLogo: outlet?.invoiceA4Template ? undefined : await resolveLogoDataUrl({ base64: storedReceiptLogo(db) }),
  };
}
