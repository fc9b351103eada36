import { companyOf, type DatabaseReader, type TransactionV2, type TransItemV2, transItemsOf } from '@/core/database';
import type { Terminal } from '@/core/terminal';
import { entriesOfBill } from '@/members/operations/memberRecords';
import { entryOfPayment } from '@/members/rules/billEntry';
import { resolveLogoDataUrl } from '@/printing/operations/logoDownload';
import { i18n } from '@/resources/texts';
import { priceBill } from '@/sales/rules/billPricing';
import { isClosedUnpaid } from '@/sales/rules/billStatus';
import { toTransactionRow, toTransItemRow } from '@/sync/rules/billRows';
import type { InvoiceInput } from '../rules/buildInvoice';
import { type InvoiceLineRecord, listedLines } from '../rules/data/invoiceRecord';
import { toInvoiceLanguage } from '../rules/invoiceTexts';

/** The rows are never sent, and no invoice prints their owner. */
const NO_OWNER = '';

export const invoiceRowOf = (bill: TransactionV2) => toTransactionRow(bill, NO_OWNER);

const closingOf = ({ status, endDatetime }: TransactionV2 | TransItemV2) => ({
  status,
  completed_at: endDatetime.toISOString(),
});

/**
 * The totals of a bill that nobody has paid, where its stored ones will not do: those are 0, or of its last
 * pre-settlement, until it is paid.
 */
export function unsettledTotalsOf(db: DatabaseReader, bill: TransactionV2) {
  if (bill.status !== 'Unpaid' && !isClosedUnpaid(bill)) return undefined;
  const lines = transItemsOf(db, bill.id)
    .all()
    .map((line) => ({ ...line, ...closingOf(line) }));
  const { subtotal, billDiscAmount, taxDtls, roundOff, grandTotal } = priceBill(listedLines(closingOf(bill), lines), {
    ...bill,
    voucherDiscountCents: bill.voucherDiscAfterTax ?? 0,
    voucherDiscountBeforeTaxCents: bill.voucherDiscBeforeTax ?? 0,
  });
  const isSettled = bill.status !== 'Unpaid' && subtotal === bill.subtotal && grandTotal === bill.grandTotal;
  return isSettled ? undefined : { subtotal, billDiscAmount, taxDtls, roundOff, grandTotal };
}

function linesOf(db: DatabaseReader, bill: TransactionV2): InvoiceLineRecord[] {
  return transItemsOf(db, bill.id)
    .sort('startDatetime')
    .all()
    .map((line) => ({
      ...toTransItemRow(line, NO_OWNER, bill.outletId),
      items: { title_name: db.get('ItemV2', line.itemId)?.titleName },
    }));
}

/** That of the oldest terminal that has one, so that all terminals print the same. */
function storedReceiptLogo(db: DatabaseReader): string | undefined {
  const withLogo = db.query('PosDetailsV2').where("rcpt_image_base64 != ''").sort('created_at').all();
  return (withLogo.find((pos) => pos.created_at) ?? withLogo[0])?.rcpt_image_base64;
}

function memberNameOf(db: DatabaseReader, bill: TransactionV2): string | undefined {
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
  const outlet = db.get('OutletV2', bill.outletId || store.getState().generalSetting.selectedOutlet_id);
  const table = bill.isAutoTable ? undefined : db.get('TableV2', bill.tableId);
  return {
    transaction: {
      ...invoiceRowOf({ ...bill, ...unsettledTotalsOf(db, bill) }),
      outlets: outlet && { name: outlet.name },
      tables: table && { table_number: table.titleName },
      transaction_items: linesOf(db, bill),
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
