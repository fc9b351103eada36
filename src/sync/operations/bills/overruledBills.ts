import { type TransactionV2, type TransItemV2, transItemsOf, type Write } from '@/core/database';
import { formatMoney } from '@/core/money';
import type { Terminal } from '@/core/terminal';
import { reverseOwnEntriesOfBill } from '@/members/operations/reversal';
import { i18n } from '@/resources/texts';
import { updateBill } from '@/sales/operations/bills';
import { updateLine } from '@/sales/operations/orderLines';
import { adjustStock } from '@/sales/operations/stockCounts';
import { hasNamedPayment } from '@/sales/rules/billStatus';
import { withdrawOwnRedemptions } from '@/vouchers/operations/redemptions';
import { type Row, textOf } from '../../rules/columns';
import { partsOfPayment, paymentNoteOf } from '../../rules/paymentNotes';
import { isClosedUnpaid, isSecondPayment, isSecondRecordOfOrder } from '../../rules/statusOrder';
import { tryPushRedemptions } from '../vouchers/redemptionUpload';
import { warnOfBill } from './paidElsewhere';

// What is left to do when another terminal's version of a bill takes the place of this one's.

const NO_SHARES = { billDiscFeat: 0, billDiscParam: 0, billDiscAmount: 0, voucherDiscAmount: null };

export const secondPaymentNoteOf = (bill: TransactionV2) => paymentNoteOf(bill, (amount) => formatMoney(amount));

/** Until the row names it, the local bill is the only record of a second payment, and must not be replaced. */
export function awaitsPaymentNote(local: TransactionV2, row: Row | undefined): boolean {
  return isSecondPayment(local, row) && !textOf(row?.transaction_remarks).includes(secondPaymentNoteOf(local));
}

/** A banner has room for one matter: the guest's money, or the member's. */
function whatIsToGiveBack(local: TransactionV2) {
  const { fromGuest, charge, cashback } = partsOfPayment(local, (amount) => formatMoney(amount));
  return {
    guest: [
      fromGuest && i18n.t('notifier.secondPayment', { payment: fromGuest }),
      charge && i18n.t('notifier.secondCharge', charge),
    ],
    member: cashback && i18n.t('notifier.secondCashback', { amount: cashback }),
  };
}

function whatWasUndone(local: TransactionV2, bill: TransactionV2): string | undefined {
  const isPaid = bill.status === 'Paid' || hasNamedPayment(bill);
  if (local.status === 'Transferred' && (isPaid || bill.status === 'Split')) return i18n.t('notifier.mergeUndone');
  if (!isPaid) return undefined;
  if (local.status === 'Voided' && isClosedUnpaid(local)) return i18n.t('notifier.voidUndone');
  const wasBeingSplit = bill.paidSplitTransIds.length > 0 && ['Unpaid', 'Split'].includes(local.status);
  return wasBeingSplit && hasNamedPayment(bill) ? i18n.t('notifier.splitUndone') : undefined;
}

/** The second payment's lines count as unpaid: those that the first one covers follow the back end, the rest move on. */
function reopenLines(tx: Write, billId: string): void {
  const paidHere = transItemsOf(tx, billId).where("status == 'Paid' AND synced == false").keys();
  for (const id of paidHere) updateLine(tx, id, { status: 'Unpaid', ...NO_SHARES });
}

/** Both terminals took the order's dishes from stock, and they leave the kitchen once. */
function returnDoubledStock(tx: Write, bill: TransactionV2): void {
  for (const { itemId, qty } of transItemsOf(tx, bill.id).where("status == 'Paid'").all())
    adjustStock(tx, bill, itemId, qty);
}

/** Money was taken for these parts, whatever has become of their bill. */
function keepPaidParts(tx: Write, local: TransactionV2, bill: TransactionV2): TransactionV2 {
  const unlisted = local.paidSplitTransIds.filter((id) => !bill.paidSplitTransIds.includes(id));
  if (unlisted.length === 0) return bill;
  return updateBill(tx, bill.id, { paidSplitTransIds: [...bill.paidSplitTransIds, ...unlisted] });
}

/** Undoes what this terminal's payment did to a member and to vouchers, and says whether there was anything. */
function withdrawBookings(terminal: Terminal, tx: Write, billId: string): boolean {
  const reversed = reverseOwnEntriesOfBill(terminal, billId) + withdrawOwnRedemptions(terminal, billId);
  tx.afterCommit(() => void tryPushRedemptions(terminal));
  return reversed > 0;
}

/** In the write in which `bill`, made of `row`, has replaced `local`. Till entries stay: the money is in the drawer. */
export function afterBillReplaced(
  terminal: Terminal,
  tx: Write,
  local: TransactionV2,
  bill: TransactionV2,
  row: Row,
): void {
  const cameSecond = isSecondPayment(local, row);
  if (cameSecond) reopenLines(tx, bill.id);
  if (!local.synced && isSecondRecordOfOrder(local, row)) returnDoubledStock(tx, bill);
  // Vouchers can settle a bill without any payment, and money taken elsewhere then takes their place.
  const wasSettledWithoutMoney = local.status === 'Paid' && !hasNamedPayment(local) && hasNamedPayment(bill);
  const hadBookings = (cameSecond || wasSettledWithoutMoney) && withdrawBookings(terminal, tx, bill.id);
  const undone = whatWasUndone(local, local.synced ? bill : keepPaidParts(tx, local, bill));
  const owed = cameSecond && local.status === 'Paid' ? whatIsToGiveBack(local) : undefined;
  function warn(sentences: (string | false | undefined)[]): void {
    const description = sentences.filter(Boolean).join(' ');
    if (description) tx.afterCommit(() => warnOfBill(bill, description));
  }
  warn(owed?.guest ?? [undone]);
  warn([owed?.member, hadBookings && i18n.t('notifier.bookingsUndone')]);
}

/** For a paid line that has overruled a void, which gave its stock back. Whoever settles between the two calls this. */
export function retakeStock(tx: Write, line: TransItemV2): void {
  const bill = tx.get('TransactionV2', line.transactionId);
  if (bill) adjustStock(tx, bill, line.itemId, -line.qty);
}
