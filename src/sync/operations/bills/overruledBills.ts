import { type TransactionV2, transItemsOf, type Write } from '@/core/database';
import { formatMoney } from '@/core/money';
import type { Terminal } from '@/core/terminal';
import { gatewayPaymentOf } from '@/gateways/rules/billFields';
import { i18n } from '@/resources/texts';
import { adjustStock } from '@/sales/operations/stockCounts';
import { hasNamedPayment } from '@/sales/rules/billStatus';
import { recordTillPaymentChange } from '@/till/operations/tillEntries';
import { holderOf, isSecondCorrection, isSecondPayment, isSecondReversal, type Versions } from '../../rules/billMerge';
import { warnOfBill } from '../activity/staffWarnings';
import { withdrawBookings } from './secondPayment';

// What is left to do when another terminal's version of a bill takes the place of this one's.

/** A merge that was undone needs no word: the other table is no longer charged for the dishes. */
function wasVoidUndone(before: TransactionV2, now: TransactionV2): boolean {
  const isPaid = now.status === 'Paid' || now.status === 'Split' || hasNamedPayment(now);
  return isPaid && before.status === 'Voided' && !hasNamedPayment(before);
}

/** Two terminals took the same order from a platform, and its dishes from stock. They leave the kitchen once. */
function returnDoubledStock(tx: Write, bill: TransactionV2): void {
  for (const { itemId, qty } of transItemsOf(tx, bill.id).where("status == 'Paid'").all())
    adjustStock(tx, bill, itemId, qty);
}

/** A part that was taken back has left its units to its open bill. Voided elsewhere meanwhile, that will not sell them. */
function returnUnitsOfParts(tx: Write, { known, mine, theirs }: Versions<TransactionV2>): void {
  const [open, closed] = mine.status === 'Unpaid' ? [mine, theirs] : [theirs, mine];
  if (open.status !== 'Unpaid' || closed.status !== 'Voided') return;
  const wasTakenBack = (id: string) => known.paidSplitTransIds.includes(id) && !open.paidSplitTransIds.includes(id);
  const partLines = tx.query('TransItemV2').where('transactionId IN $0', closed.paidSplitTransIds.filter(wasTakenBack));
  for (const { itemId, qty } of partLines.all()) adjustStock(tx, known, itemId, qty);
}

/** For a bill whose upload had gone through. Vouchers can settle one alone, and money taken elsewhere then takes their place. */
export function afterBillReplaced(terminal: Terminal, tx: Write, before: TransactionV2, now: TransactionV2): void {
  const wasSettledByVouchers = before.status === 'Paid' && !hasNamedPayment(before) && hasNamedPayment(now);
  const hadBookings = wasSettledByVouchers && withdrawBookings(terminal, tx, now.id);
  const tell = (title: string) => tx.afterCommit(() => warnOfBill(terminal, now, title));
  if (wasVoidUndone(before, now)) tell(i18n.t('notifier.voidUndone'));
  if (hadBookings) tell(i18n.t('notifier.bookingsUndone'));
}

/** Till entries stay: the money is in the drawer. */
export function afterBillMerged(terminal: Terminal, tx: Write, versions: Versions<TransactionV2>): void {
  const { known, mine, theirs } = versions;
  returnUnitsOfParts(tx, versions);
  if (isSecondCorrection(versions)) recordTillPaymentChange(terminal, mine, known);
  if (holderOf(versions) !== 'theirs') return;
  if (mine.grabOutletId && known.status === 'Unpaid') {
    returnDoubledStock(tx, mine);
  } else if (isSecondReversal(versions)) {
    // A gateway gives a charge back only once.
    const charge = gatewayPaymentOf(mine);
    const amount = mine.totalPayAmt - mine.changeAmt - (charge?.isNamed ? charge.amount : 0);
    const title = i18n.t('notifier.secondRefund', { amount: formatMoney(amount) });
    if (amount > 0) tx.afterCommit(() => warnOfBill(terminal, theirs, title, 'changedTwice'));
  } else if (!isSecondPayment(versions)) {
    afterBillReplaced(terminal, tx, mine, theirs);
  }
}
