/*
 * Gathers what a document shows from the database and the store, and passes it to the builder that
 * turns it into bytes. Receipts and top-up slips take two steps: a read function collects the
 * data, and a command function renders it. A missing bill or entry becomes undefined in the first
 * step and empty bytes in the second. Missing details of the shop are an error instead.
 */
import { type PosDetailsV2, transItemsOf } from '@/core/database';
import { buildEinvoiceReceiptBlock } from '@/invoice/rules/einvoiceReceipt';
import { entriesOfBill } from '@/members/operations/memberRecords';
import { entryOfPayment } from '@/members/rules/billEntry';
import { restOfBill } from '@/sales/operations/paidParts';
import { ownLines, withTotals } from '@/sales/rules/billTotals';
import { sampleLabelDocument } from '../rules/documents/labels';
import type { PrintType } from '../rules/documents/parts';
import { type Receipt, receiptDocument } from '../rules/documents/receipt';
import { sampleReceiptDocument } from '../rules/documents/sampleReceipt';
import { type TopUpSlip, topUpDocument } from '../rules/documents/topUpSlip';
import { PrintError } from '../rules/printError';
import { type Printing, readPrintContext, selectedPos } from './printContext';

// None of these waits for anything: a moment later the bill may be voided, moved or no longer open.

function requirePos(terminal: Printing): PosDetailsV2 {
  // Throws a `PrintError` with a code of its own, so that staff can be told the reason. Callers
  // need no check for undefined.
  const pos = selectedPos(terminal);
  if (!pos) throw new PrintError('noPosDetails');
  return pos;
}

/**
 * A null, missing or empty id gives undefined without a lookup.
 */
const memberOf = ({ db }: Printing, memberId?: string | null) =>
  memberId ? db.get('Membership', memberId) : undefined;

/**
 * The bill is looked up before the shop. An unknown bill therefore gives undefined even on a
 * terminal without a selected POS, where a known bill throws.
 */
export function readReceipt(terminal: Printing, billId: string, printType: PrintType): Receipt | undefined {
  const { db, store } = terminal;
  const bill = db.get('TransactionV2', billId);
  if (!bill) return undefined;
  const lines = ownLines(bill, transItemsOf(db, billId).all());
  const { generalSetting, einvoice } = store.getState();
  // The member is reached through the journal entry of this payment. `membership` below is filled
  // only when both the entry and its member are found; otherwise the receipt is built without it.
  const movement = entryOfPayment(bill, entriesOfBill(db, billId).all());
  const member = memberOf(terminal, movement?.memberId);
  // `bill` and `lines` come as a pair from one source, so that the totals fit the lines: from
  // `restOfBill` when it returns something, else from the bill with its own lines.
  return {
    printType,
    shop: requirePos(terminal),
    ...(restOfBill(db, bill) ?? { bill: withTotals(bill, lines), lines }),
    membership: member && movement && { member, movement },
    einvoice: buildEinvoiceReceiptBlock(bill, printType, readPrintContext(terminal).t, einvoice),
    withCategoryHeadings: generalSetting.enablePrintSalesCategory,
    withTaxSummary: generalSetting.enablePrintTaxSummary,
  };
}

/** No bytes when there is no such bill. */
export function receipt_escCommand(terminal: Printing, billId: string, printType: PrintType): Uint8Array {
  const receipt = readReceipt(terminal, billId, printType);
  return receipt ? receiptDocument(readPrintContext(terminal), receipt) : new Uint8Array();
}

/**
 * A slip is made even when the member is not found, and `member` is then undefined. As with
 * receipts, the shop is asked for only once the entry exists.
 */
export function readTopUp(terminal: Printing, entryId: string, printType: PrintType): TopUpSlip | undefined {
  const entry = terminal.db.get('MembershipTransaction', entryId);
  return entry && { printType, shop: requirePos(terminal), entry, member: memberOf(terminal, entry.memberId) };
}

/** The slip of a member's top-up. No bytes when the journal has no such entry. */
export function receipt_membershipTrans_escCommand(
  terminal: Printing,
  entryId: string,
  printType: PrintType,
): Uint8Array {
  const slip = readTopUp(terminal, entryId, printType);
  return slip ? topUpDocument(readPrintContext(terminal), slip) : new Uint8Array();
}

/**
 * Needs only the print context: no bill is read, and `requirePos` is not called here.
 */
export const sampleReceipt_escCommand = (terminal: Printing) => sampleReceiptDocument(readPrintContext(terminal));

export const sampleSmallLabel_zplCommand = (terminal: Printing) => sampleLabelDocument(readPrintContext(terminal));
