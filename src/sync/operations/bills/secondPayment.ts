import { type TransactionV2, type TransItemV2, transItemsOf, type Write } from '@/core/database';
import { formatMoney } from '@/core/money';
import { sumBy } from '@/core/numbers';
import type { Terminal } from '@/core/terminal';
import { withoutSharedCharge } from '@/gateways/rules/billFields';
import { reverseOwnEntriesOfBill } from '@/members/operations/reversal';
import { i18n } from '@/resources/texts';
import { createBillFrom } from '@/sales/operations/billCreation';
import { updateBill } from '@/sales/operations/bills';
import { updateLine } from '@/sales/operations/orderLines';
import { priceBill } from '@/sales/rules/billPricing';
import { hasVoucherDiscount, isLive } from '@/sales/rules/billStatus';
import { besideIdOf } from '@/sales/rules/derivedIds';
import { DISCOUNT, repriceLine } from '@/sales/rules/linePricing';
import { withdrawOwnRedemptions } from '@/vouchers/operations/redemptions';
import { holderOf, type Versions } from '../../rules/billMerge';
import { partsOfPayment, paymentNoteOf, withPaymentNotes } from '../../rules/paymentNotes';
import { warnOfBill } from '../activity/staffWarnings';
import { tryPushRedemptions } from '../vouchers/redemptionUpload';
import { followMerges } from './mergeLines';

// Two terminals took money for one bill, and the other's reached the back end first. This one's is given back, except
// what it paid for dishes that the other terminal had never heard of.

const NO_SHARES = { billDiscFeat: 0, billDiscParam: 0, billDiscAmount: 0, voucherDiscAmount: null };

const netOf = ({ subtotal, itemDiscAmount }: TransItemV2) => subtotal - itemDiscAmount;

/** The lines that the first payment did not cover: those that make up what it lacks, and the newest ones of several. */
function linesNotCovered(tx: Write, bill: TransactionV2): TransItemV2[] {
  const lines = transItemsOf(tx, bill.id).where("status == 'Paid'").sort('startDatetime', 'desc').all();
  const lacking = sumBy(lines, netOf) - bill.subtotal;
  // Terminals' clocks differ, so the newest lines alone need not be the ones.
  const choices = new Map<number, TransItemV2[]>([[0, []]]);
  // A payment stamps bill and lines with one time.
  const isOfFirst = ({ endDatetime }: TransItemV2) => endDatetime.getTime() === bill.endDatetime.getTime();
  for (const line of lines.filter((one) => !isOfFirst(one))) {
    for (const [amount, chosen] of [...choices]) {
      const more = amount + netOf(line);
      if (more <= lacking && !choices.has(more)) choices.set(more, [...chosen, line]);
    }
  }
  return choices.get(lacking) ?? [];
}

/** Another terminal had merged the line's bill, and the copy is asked for or paid. Says whether it was so. */
function yieldToCopy(tx: Write, line: TransItemV2): boolean {
  const copy = followMerges(tx, { ...line, status: 'Transferred' });
  if (copy.id === line.id || !isLive(copy)) return false;
  updateLine(tx, line.id, { status: 'Transferred', ...NO_SHARES });
  return true;
}

/** Undoes what this terminal's payment did to a member and to vouchers, and says whether there was anything. */
export function withdrawBookings(terminal: Terminal, tx: Write, billId: string): boolean {
  const reversed = reverseOwnEntriesOfBill(terminal, billId) + withdrawOwnRedemptions(terminal, billId);
  tx.afterCommit(() => void tryPushRedemptions(terminal));
  return reversed > 0;
}

/** Moves the lines to a paid bill of their own, and gives the payment that is left to give back. */
function keepPaymentFor(terminal: Terminal, tx: Write, mine: TransactionV2, lines: readonly TransItemV2[]) {
  const [payment] = mine.payments;
  const isPercentage = mine.billDiscFeat === DISCOUNT.percentage;
  const share = sumBy(lines, ({ billDiscAmount }) => billDiscAmount);
  const terms = isPercentage ? mine : { billDiscFeat: DISCOUNT.amount, billDiscParam: share };
  const {
    lines: _,
    discountableSubtotal,
    taxAmount,
    voucherBaseCents,
    voucherBaseBeforeTaxCents,
    ...figures
  } = priceBill(lines, terms);
  const id = besideIdOf(mine);
  const { paymentUserName, posId, currency, endDatetime, quarnSubFuncId } = mine;
  // The first payment's bill has the guests.
  createBillFrom(terminal, { ...mine, headCount: 0 }, id);
  updateBill(tx, id, {
    ...{ paymentUserName, posId, currency, endDatetime, quarnSubFuncId },
    ...figures,
    billDiscFeat: figures.billDiscAmount > 0 ? terms.billDiscFeat : DISCOUNT.none,
    billDiscParam: figures.billDiscAmount > 0 ? terms.billDiscParam : 0,
    status: 'Paid',
    payments: [{ payMethodName: payment?.payMethodName ?? '', payAmt: figures.grandTotal }],
    totalPayAmt: figures.grandTotal,
  });
  for (const line of lines) updateLine(tx, line.id, { transactionId: id });
  const payAmt = mine.totalPayAmt - mine.changeAmt - figures.grandTotal;
  return { ...mine, payments: [{ payMethodName: payment?.payMethodName ?? '', payAmt }], changeAmt: 0 };
}

/** Whether staff can give back a part of the payment: one method, and nothing of a member, a voucher or a gateway. */
function isDivisible(mine: TransactionV2): boolean {
  const { fromGuest, fromBalance, cashback, charge } = partsOfPayment(mine, String);
  const isOther = fromBalance || cashback || charge || hasVoucherDiscount(mine);
  return mine.status === 'Paid' && mine.payments.length === 1 && fromGuest !== '' && !isOther;
}

/** A banner has room for one matter: the guest's money, or the member's. */
function tellStaff(terminal: Terminal, tx: Write, owed: TransactionV2, hadBookings: boolean): void {
  const { fromGuest, charge, cashback } = partsOfPayment(owed, (amount) => formatMoney(amount));
  const ofGuest = [
    fromGuest && i18n.t('notifier.secondPayment', { payment: fromGuest }),
    charge && i18n.t('notifier.secondCharge', charge),
  ];
  const ofMember = [
    cashback && i18n.t('notifier.secondCashback', { amount: cashback }),
    hadBookings && i18n.t('notifier.bookingsUndone'),
  ];
  for (const sentences of owed.status === 'Paid' ? [ofGuest, ofMember] : [ofMember.slice(1)]) {
    const title = sentences.filter(Boolean).join(' · ');
    if (title) tx.afterCommit(() => warnOfBill(terminal, owed, title));
  }
}

/** In the write in which the bill and its lines have taken the first payment. Till entries stay: the money is there. */
export function settleSecondPayment(terminal: Terminal, tx: Write, versions: Versions<TransactionV2>): void {
  const { mine, theirs } = versions;
  const bill = tx.get('TransactionV2', mine.id);
  if (!bill) return;
  const noteOf = (payment: TransactionV2) => paymentNoteOf(payment, (amount) => formatMoney(amount));
  if (holderOf(versions) === 'mine') {
    // The first payment had been given back, so this one is the only one.
    updateBill(tx, bill.id, { transactionRemark: withPaymentNotes(bill.transactionRemark, [noteOf(theirs)]) });
    return;
  }
  const hadBookings = withdrawBookings(terminal, tx, mine.id);
  // Payment has cut their taxes to what its discount left.
  const lines = linesNotCovered(tx, bill)
    .filter((line) => !yieldToCopy(tx, line))
    .map((line) => repriceLine(line, { qty: line.qty }));
  const isKept = lines.length > 0 && !hadBookings && isDivisible(mine);
  const owed = isKept ? keepPaymentFor(terminal, tx, mine, lines) : mine;
  // What cannot stay paid is asked for again, on a bill that the search for missed lines opens.
  if (!isKept) for (const { id, taxDtls } of lines) updateLine(tx, id, { status: 'Unpaid', taxDtls, ...NO_SHARES });
  // The first payment may have covered none of it.
  if (isKept && sumBy(owed.payments, ({ payAmt }) => payAmt) === 0) return;
  const twice = withoutSharedCharge(owed, theirs);
  if (twice.payments.length === 0) return;
  updateBill(tx, bill.id, { transactionRemark: withPaymentNotes(bill.transactionRemark, [noteOf(twice)]) });
  tellStaff(terminal, tx, twice, hadBookings);
}
