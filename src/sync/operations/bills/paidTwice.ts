import { billsListing, type DatabaseReader, type TransactionV2, type TransItemV2, transItemsOf } from '@/core/database';
import { groupBy } from '@/core/lists';
import { formatMoney, proportion } from '@/core/money';
import { sumBy } from '@/core/numbers';
import type { Terminal } from '@/core/terminal';
import { i18n } from '@/resources/texts';
import { changeBill } from '@/sales/operations/bills';
import { mainBillOf, partLinesFor, partLinesOf } from '@/sales/operations/paidParts';
import { wasPaidBack } from '@/sales/rules/billStatus';
import { mergedCopyIdOf } from '@/sales/rules/derivedIds';
import { totalOfLine } from '@/sales/rules/linePricing';
import { surplusNoteOf, withPaymentNotes } from '../../rules/paymentNotes';
import { unitsPaidTwice } from '../../rules/strandedLines';
import { billIdsOf } from './lineSearches';
import { originalsOf } from './mendOpenBills';
import { warnOfBill } from './paidElsewhere';

// Two terminals can each take money for the same dish. Where one did so in a part, or before a merge, both are sales. The
// one that took the later payment tells its staff, who can refund it.

/** Adds the bills that have the dishes of this one after any merges. Two may each have been merged into the other. */
function addBillsServing(db: DatabaseReader, billId: string, served: Set<string>): void {
  if (served.has(billId)) return;
  served.add(billId);
  const lineIds = transItemsOf(db, billId).keys();
  const copies = lineIds.flatMap((id) => db.get('TransItemV2', mergedCopyIdOf(id)) ?? []);
  for (const id of billIdsOf(copies)) addBillsServing(db, id, served);
}

/** The lines on other bills that may have been paid for the dishes of these. */
function linesBeside(db: DatabaseReader, bill: TransactionV2, lines: readonly TransItemV2[]): TransItemV2[] {
  const originals = lines.flatMap(({ id }) => originalsOf(db, id));
  const ofParts = partLinesFor(
    db,
    originals.map(({ id }) => id),
  );
  return [...new Set([...originals, ...ofParts, ...partLinesOf(db, bill)])];
}

function tellOf(terminal: Terminal, paid: TransactionV2, twice: ReturnType<typeof unitsPaidTwice>): string[] {
  const { db, store } = terminal;
  const isOwn = paid.wasSoldHere && paid.posId === store.getState().generalSetting.isSelected_POSID;
  // Until the back end has it, another payment may hold.
  if (!isOwn || !paid.synced || paid.status !== 'Paid') return [];
  // No bill lists it any more: it was refunded elsewhere, which is on its way.
  if (twice.some(({ line }) => line.splitFromId) && !billsListing(db, paid.id).exists()) return [];
  const ofBill = sumBy(transItemsOf(db, paid.id).all(), totalOfLine);
  const items = twice.map(({ line, units }) => {
    const share = proportion(paid.grandTotal, proportion(totalOfLine(line), units, line.qty), ofBill);
    return `${units} × ${line.titleName} (${formatMoney(share)})`;
  });
  const note = surplusNoteOf(items.toSorted().join(', '));
  if (paid.transactionRemark.includes(note)) return [];
  let told = paid.transactionRemark;
  const news = items.filter((item) => {
    const before = told;
    told = told.replace(item, '');
    return told === before;
  });
  changeBill(terminal, paid, 'remark', { transactionRemark: withPaymentNotes(paid.transactionRemark, [note]) });
  if (news.length > 0) warnOfBill(paid, i18n.t('notifier.voidedAndPaid', { items: news.join(', ') }), 'changedTwice');
  return [paid.id];
}

/** Looks for such payments around these bills, and gives the bills that changed. */
export function tellOfDoubleSales(terminal: Terminal, billIds: Iterable<string>): string[] {
  const { db } = terminal;
  const served = new Set<string>();
  for (const id of billIds) addBillsServing(db, mainBillOf(db, id)?.id ?? id, served);
  return [...served].flatMap((id) => {
    const bill = db.get('TransactionV2', id);
    // The bill that it was merged into has its dishes now.
    if (!bill || bill.status === 'Transferred') return [];
    const lines = transItemsOf(db, id).all();
    // Its payment is on its way, and with it the list of its parts.
    if (bill.status === 'Unpaid' && lines.some(({ status }) => status === 'Paid')) return [];
    const ordered = wasPaidBack(bill) ? lines : lines.filter(({ status }) => status !== 'Voided');
    const orderedUnitsOf = (line: TransItemV2) => originalsOf(db, line.id).at(-1)?.qty ?? line.qty;
    const twice = unitsPaidTwice(ordered, linesBeside(db, bill, lines), orderedUnitsOf);
    return [...groupBy(twice, ({ line }) => line.transactionId)].flatMap(([paidId, units]) => {
      const paid = db.get('TransactionV2', paidId);
      return paid ? tellOf(terminal, paid, units) : [];
    });
  });
}
