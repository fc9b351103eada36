import { isValiError } from 'valibot';
import { type TransactionV2, type TransItemV2, transactionOf, transItemsOf, type Write } from '@/core/database';
import type { Terminal } from '@/core/terminal';
import { updateBill } from '@/sales/operations/bills';
import { updateLine } from '@/sales/operations/orderLines';
import { mainBillOf } from '@/sales/operations/paidParts';
import { adjustStock } from '@/sales/operations/stockCounts';
import { isLive, wasPaidBack } from '@/sales/rules/billStatus';
import { mergedFromIdOf } from '@/sales/rules/derivedIds';
import { knownVersionOf } from '@/sales/rules/knownVersion';
import {
  changesBetween,
  holderOf,
  isSecondPayment,
  mergeBills,
  OF_GATEWAY,
  pick,
  type Versions,
} from '../../rules/billMerge';
import type { Row } from '../../rules/columns';
import { setLocalData_transactions, setLocalData_transItems } from '../../rules/pulledBillRows';
import { successorIdOf } from '../../rules/strandedLines';
import { LINE_COLUMNS, versionsOfBill, versionsOfLine } from '../../rules/versions';
import { afterBillsArrived, afterLinesArrived } from './arrivals';
import { withoutSpentUnits } from './mendOpenBills';
import {
  followMerges,
  isPaidInParts,
  keepClosing,
  type LineMerge,
  redoChanges,
  settlePiece,
  undoVoid,
  wholeOf,
} from './mergeLines';
import { afterBillMerged, afterBillReplaced } from './overruledBills';
import { noteVoidedAndPaid, type Surplus, tellOfSurplus } from './paidTwice';
import { keepUnitsOfParts, type LostUnits, noteLostUnits } from './partUnits';
import { settleSecondPayment } from './secondPayment';
import { storeMerged } from './storeMerged';

// An upload that finds the back end changed takes that version and puts this terminal's unsent changes on top of it.

/** A row that makes no sense, to the checks or to the database, is skipped; a disk that cannot write fails the pull. */
export function forEachRow(table: string, keyColumn: string, rows: readonly Row[], store: (row: Row) => void): void {
  for (const row of rows) {
    try {
      store(row);
    } catch (error) {
      if (!isValiError(error) && !(error instanceof TypeError)) throw error;
      console.error(`Skipping row ${row[keyColumn]} of ${table}:`, error.message);
    }
  }
}

/** For a bill without unsent changes. Says whether the row changed something. */
export function storeBill(terminal: Terminal, tx: Write, row: Row): boolean {
  const local = tx.get('TransactionV2', String(row.transaction_id));
  const pulled = setLocalData_transactions(row, terminal.now(), local);
  // The back end has yet to hear of a payment that is under way here.
  const own = local?.gatewayAttempt && !pulled.paymentGatewayType ? pick(local, OF_GATEWAY) : {};
  const bill = tx.upsert('TransactionV2', { ...pulled, ...own });
  if (local && bill !== local) {
    afterBillReplaced(terminal, tx, local, bill);
    tellOfSurplus(terminal, tx, local, bill);
  }
  return bill !== local;
}

/** The bill was refunded where this line had not arrived. */
function followRefund(tx: Write, line: TransItemV2): void {
  const bill = transactionOf(tx, line);
  if (!bill || !wasPaidBack(bill)) return;
  updateLine(tx, line.id, {
    status: bill.status === 'Refunded' ? 'Refunded' : 'Voided',
    endDatetime: bill.endDatetime,
  });
  if (mainBillOf(tx, bill.id)?.status !== 'Unpaid') adjustStock(tx, bill, line.itemId, line.qty);
}

/** As `storeBill`. Gives the line when the row changed something. */
export function storeLine(terminal: Terminal, tx: Write, row: Row, lost: LostUnits): TransItemV2 | undefined {
  const local = tx.get('TransItemV2', String(row.id));
  const line = tx.upsert('TransItemV2', setLocalData_transItems(row, terminal.now(), local));
  if (!local && line.status === 'Paid') followRefund(tx, line);
  noteLostUnits(tx, lost, local, line);
  return line === local ? undefined : line;
}

function mergeBill(terminal: Terminal, tx: Write, mine: TransactionV2, row: Row) {
  const versions = versionsOfBill(mine, row, terminal.now());
  storeMerged(versions.theirs, mergeBills(versions), (changes) => tx.update('TransactionV2', mine.id, changes));
  afterBillMerged(terminal, tx, versions);
  tellOfSurplus(terminal, tx, mine, tx.get('TransactionV2', mine.id) ?? mine);
  return versions;
}

/**
 * Another terminal has closed the bill without this line, and moved it to a new one. Nobody knew there that it was paid.
 */
function wasPaidBeforeMoved(tx: Write, { known, mine, theirs }: Versions<TransItemV2>): boolean {
  const isOpen = theirs.status === 'Unpaid' && transactionOf(tx, theirs)?.status === 'Unpaid';
  return isOpen && theirs.transactionId !== known.transactionId && known.status === 'Unpaid' && mine.status === 'Paid';
}

/** A bill that took over from a closed one, and whose lines have all been paid elsewhere, would keep its table held. */
function closeEmptySuccessors(tx: Write, places: ReadonlySet<string>): void {
  for (const closedId of places) {
    const id = successorIdOf(closedId);
    const isOpen = places.has(id) && tx.get('TransactionV2', id)?.status === 'Unpaid';
    if (isOpen && !transItemsOf(tx, id).exists())
      updateBill(tx, id, { status: 'Transferred', transferredToTransId: closedId });
  }
}

/** Gives the version that had arrived without an answer. */
function mergeLine(merge: LineMerge, mine: TransItemV2, row: Row, isClosedHere: boolean): TransItemV2 | undefined {
  const original = merge.tx.get('TransItemV2', mergedFromIdOf(mine.id));
  const { arrived, ...read } = versionsOfLine(mine, row, merge.terminal.now(), original);
  const versions = { ...read, known: withoutSpentUnits(read, merge.tx) };
  const changed = Object.keys(changesBetween(versions.known, versions.theirs));
  const isUntouched = !changed.some((name) => name in LINE_COLUMNS);
  // Once it has arrived, whoever took the part settles a void.
  const isVoiding = mine.status === 'Voided' && versions.theirs.status !== 'Voided';
  if (wasPaidBeforeMoved(merge.tx, versions))
    storeMerged(versions.theirs, mine, (changes) => merge.tx.update('TransItemV2', mine.id, changes));
  else if (isUntouched && isVoiding && isPaidInParts(merge.tx, mine)) undoVoid(merge, versions);
  // What no other terminal has touched is sent as it is.
  else if (isUntouched) {
    const result = { ...versions.theirs, ...changesBetween(versions.known, mine) };
    storeMerged(versions.theirs, result, (changes) => merge.tx.update('TransItemV2', mine.id, changes));
  }
  // What parts have paid stays unpaid on a bill that is closed.
  else if (isClosedHere && mine.status !== 'Unpaid') keepClosing(merge, versions);
  else redoChanges(merge, versions);
  return arrived;
}

export function mergeSales(terminal: Terminal, tx: Write, billRows: readonly Row[], lineRows: readonly Row[]): void {
  const bills = new Map<string, ReturnType<typeof mergeBill>>();
  forEachRow('transactions', 'transaction_id', billRows, (row) => {
    const local = tx.get('TransactionV2', String(row.transaction_id));
    if (local && !local.synced) bills.set(local.id, mergeBill(terminal, tx, local, row));
    else storeBill(terminal, tx, row);
  });
  const isClosedHere = (billId: string) => {
    const versions = bills.get(billId);
    if (versions) return holderOf(versions) === 'mine';
    // Nobody else can have closed what the back end does not have yet.
    const bill = tx.get('TransactionV2', billId);
    return bill !== undefined && bill.status !== 'Unpaid' && !knownVersionOf(bill);
  };

  /**
   * Lines go up before their bill, and one that has moved to a new bill here was still on its old one there. So a payment is
   * on its way, and neither a void nor a merge will hold against it.
   */
  const isBeingPaid = (mine: TransItemV2, row: Row) =>
    row.status === 'Paid' && !isLive(mine) && (bills.get(mine.transactionId)?.theirs.status ?? 'Unpaid') === 'Unpaid';

  const voidedAndPaid: Surplus[] = [];
  const added = new Map<string, TransItemV2>();
  const merge: LineMerge = {
    terminal,
    tx,
    isNews: ({ id }) => added.has(id),
    onVoidedAndPaid(line, units) {
      const { mine, theirs } = bills.get(line.transactionId) ?? {};
      // A bill that was voided as a whole has a banner of its own.
      if (mine?.status !== 'Voided' && theirs?.status !== 'Voided') voidedAndPaid.push({ line, units });
    },
  };

  // What this terminal does again may concern lines that it did not have yet.
  const unsent: Row[] = [];
  const places = new Set<string>();
  const arrivedLines: TransItemV2[] = [];
  const lost: LostUnits = new Map();
  forEachRow('transaction_items', 'id', lineRows, (row) => {
    const local = tx.get('TransItemV2', String(row.id));
    if (local && !local.synced) return void unsent.push(row);
    const line = storeLine(terminal, tx, row, lost);
    if (line && !local) added.set(line.id, line);
  });
  forEachRow('transaction_items', 'id', unsent, (row) => {
    const mine = tx.get('TransItemV2', String(row.id));
    if (!mine || mine.synced) return;
    for (const { transactionId } of [mine, knownVersionOf(mine) ?? mine]) places.add(transactionId);
    places.add(String(row.transaction_id));
    const arrived = mergeLine(merge, mine, row, isClosedHere(mine.transactionId) && !isBeingPaid(mine, row));
    if (arrived) arrivedLines.push(arrived);
    noteLostUnits(tx, lost, mine, tx.get('TransItemV2', mine.id) ?? mine);
  });
  closeEmptySuccessors(tx, places);
  for (const piece of added.values()) {
    if (!isClosedHere(piece.transactionId)) continue;
    const whole = wholeOf(tx, piece);
    if (whole && whole.status !== 'Unpaid') settlePiece(merge, whole, followMerges(tx, piece));
  }
  for (const versions of bills.values()) if (isSecondPayment(versions)) settleSecondPayment(terminal, tx, versions);
  keepUnitsOfParts(tx, lost);
  noteVoidedAndPaid(terminal, tx, voidedAndPaid);
  afterLinesArrived(terminal, tx, arrivedLines);
  afterBillsArrived(
    terminal,
    tx,
    [...bills.values()].flatMap(({ arrived }) => arrived ?? []),
  );
}
