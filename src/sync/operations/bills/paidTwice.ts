import {
  billsListing,
  type DatabaseReader,
  type TransactionV2,
  type TransItemV2,
  transactionOf,
  transItemsOf,
  type Write,
} from '@/core/database';
import { groupBy } from '@/core/lists';
import { formatMoney, proportion } from '@/core/money';
import { sumBy } from '@/core/numbers';
import type { Terminal } from '@/core/terminal';
import { i18n } from '@/resources/texts';
import { changeBill } from '@/sales/operations/bills';
import { mainBillOf, partLinesFor, partLinesOf } from '@/sales/operations/paidParts';
import { round5 } from '@/sales/rules/billPricing';
import { wasPaidBack } from '@/sales/rules/billStatus';
import { mergedCopyIdOf } from '@/sales/rules/derivedIds';
import { repriceLine, totalOfLine } from '@/sales/rules/linePricing';
import { notNotedIn, surplusIn, withSurplusNoted } from '../../rules/paymentNotes';
import { unitsPaidTwice } from '../../rules/strandedLines';
import { warnOfBill } from '../activity/staffWarnings';
import { billIdsOf } from './lineSearches';
import { originalsOf } from './mendOpenBills';
import { followMerges } from './mergeLines';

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

/** Units of a line that were paid for beyond what is ordered. */
export interface Surplus {
  line: TransItemV2;
  units: number;
}

/** Each as "1 × Tea ($4.50)", by what the bill has cost, and as coins can pay it. For a free dish nobody is owed anything. */
function wordSurplus(db: DatabaseReader, paid: TransactionV2, surplus: readonly Surplus[]): string[] {
  const ofBill = sumBy(transItemsOf(db, paid.id).where("status == 'Paid'").all(), totalOfLine);
  return surplus.flatMap(({ line, units }) => {
    const priced = line.qty > 0 ? line : repriceLine(line, { qty: units });
    const cost = proportion(totalOfLine(priced), units, priced.qty);
    if (cost === 0) return [];
    // All that the bill had may have moved to others.
    const share = ofBill > 0 ? proportion(paid.grandTotal, cost, ofBill) : cost;
    return `${units} × ${line.titleName} (${formatMoney(round5(share))})`;
  });
}

const isTakenHere = ({ store }: Pick<Terminal, 'store'>, { wasSoldHere, posId }: TransactionV2) =>
  wasSoldHere && posId === store.getState().generalSetting.isSelected_POSID;

/** Whichever terminal has found out and noted it on the bill: the one that holds the money tells its staff. */
export function tellOfSurplus(terminal: Terminal, tx: Write, before: TransactionV2, now: TransactionV2): void {
  const news = notNotedIn(before.transactionRemark, surplusIn(now.transactionRemark));
  if (news.length === 0 || !isTakenHere(terminal, now)) return;
  const title = i18n.t('notifier.voidedAndPaid', { items: news.join(', ') });
  tx.afterCommit(() => warnOfBill(terminal, now, title, 'changedTwice'));
}

function noteSurplus(terminal: Terminal, paid: TransactionV2, surplus: readonly Surplus[]): boolean {
  const news = notNotedIn(paid.transactionRemark, wordSurplus(terminal.db, paid, surplus));
  if (news.length === 0) return false;
  const transactionRemark = withSurplusNoted(paid.transactionRemark, news);
  terminal.db.write((tx) =>
    tellOfSurplus(terminal, tx, paid, changeBill(terminal, paid, 'remark', { transactionRemark })),
  );
  return true;
}

/** The bill that has the money for a line: its own, or the last part that has paid for it. */
function payingBillOf(tx: Write, ordered: TransItemV2): TransactionV2 | undefined {
  const line = followMerges(tx, ordered);
  const bill = transactionOf(tx, line);
  if (bill?.status === 'Paid') return bill;
  const parts = partLinesFor(tx, [line.id]).flatMap((partLine) => transactionOf(tx, partLine) ?? []);
  const paid = parts.filter(({ status }) => status === 'Paid');
  return paid.toSorted((a, b) => a.endDatetime.getTime() - b.endDatetime.getTime()).at(-1) ?? bill;
}

/** One terminal took dishes off, and another was paid for them before it had heard of that. */
export function noteVoidedAndPaid(terminal: Terminal, tx: Write, surplus: readonly Surplus[]): void {
  const counted = surplus.filter(({ units }) => units > 0);
  for (const [paidId, ofBill] of groupBy(counted, ({ line }) => payingBillOf(tx, line)?.id ?? '')) {
    const paid = tx.get('TransactionV2', paidId);
    if (paid) noteSurplus(terminal, paid, ofBill);
  }
}

function tellOf(terminal: Terminal, paid: TransactionV2, twice: readonly Surplus[]): string[] {
  const { db } = terminal;
  // Until the back end has it, another payment may hold.
  if (!isTakenHere(terminal, paid) || !paid.synced || paid.status !== 'Paid') return [];
  // No bill lists it any more: it was refunded elsewhere, which is on its way.
  if (twice.some(({ line }) => line.splitFromId) && !billsListing(db, paid.id).exists()) return [];
  return noteSurplus(terminal, paid, twice) ? [paid.id] : [];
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
