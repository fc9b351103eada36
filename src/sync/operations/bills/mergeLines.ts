import {
  type DatabaseReader,
  type TransactionV2,
  type TransItemV2,
  transactionOf,
  transItemsOf,
  type Write,
} from '@/core/database';
import { clamp, sumBy } from '@/core/numbers';
import type { Terminal } from '@/core/terminal';
import { announce } from '@/sales/operations/announcements';
import { copyLine, updateLine } from '@/sales/operations/orderLines';
import { mainBillOf, partLinesFor, partLinesOf } from '@/sales/operations/paidParts';
import { adjustStock } from '@/sales/operations/stockCounts';
import { isLive } from '@/sales/rules/billStatus';
import { claimedIdOf, isDividedFrom, mergedCopyIdOf, undoneIdOf } from '@/sales/rules/derivedIds';
import { repriceLine } from '@/sales/rules/linePricing';
import { sumQuantities } from '@/sales/rules/quantities';
import { paidUnitsOf, placePartUnits, unitsLeft } from '@/sales/rules/splitBill';
import { changesBetween, type Versions } from '../../rules/billMerge';
import { hasSettled, voidedWithTable } from '../../rules/strandedLines';
import { storeMerged } from './storeMerged';

// What this terminal did to a line that another one has changed as well is done again on the other's version. Dishes are
// followed in units, since a line can have been lowered, divided or merged into another table meanwhile.

export interface LineMerge {
  terminal: Terminal;
  tx: Write;
  /** Another terminal has made the line, and this one had not heard of it. */
  isNews(line: TransItemV2): boolean;
  /** One terminal voided these units, and the other was paid for them. */
  onVoidedAndPaid(line: TransItemV2, units: number): void;
}

/** They follow from a line's units, its bill and its closing. Whatever else was changed here is changed again. */
const CONSEQUENCES = [
  ...['status', 'endDatetime', 'transactionId', 'qty', 'subtotal', 'itemDiscAmount', 'taxDtls'],
  ...['billDiscFeat', 'billDiscParam', 'billDiscAmount', 'voucherDiscAmount'],
];

type LineVersions = Versions<TransItemV2>;

/** Its units are on other lines. What a merge took along keeps them, since a part may have paid for it. */
const emptied = (line: TransItemV2) => ({ ...repriceLine(line, { qty: 0 }), status: 'Transferred' }) as const;

const isTakenBack = ({ status }: TransItemV2) => status === 'Voided' || status === 'Refunded';

const isClosedItself = (line: TransItemV2) => line.status === 'Paid' || isTakenBack(line);

/** Units went back to stock twice, or although they were sold. Those of a part had not, if its main bill was open. */
function retakeStock(tx: Write, line: TransItemV2, units: number): void {
  const bill = transactionOf(tx, line);
  const main = bill && mainBillOf(tx, bill.id);
  if (!bill || units <= 0 || (main && !hasSettled(main, { ...line, status: 'Voided' }))) return;
  adjustStock(tx, bill, line.itemId, -units);
}

/** The lines that discounts and lowered quantities have made of this one. A "part" is a bill that is paid apart. */
function piecesOf(tx: Write, { id, transactionId }: TransItemV2): TransItemV2[] {
  const isPiece = isDividedFrom(id);
  return transItemsOf(tx, transactionId)
    .all()
    .filter((line) => isPiece(line.id));
}

/** The line that this one was divided from. */
export function wholeOf(tx: Write, piece: TransItemV2): TransItemV2 | undefined {
  const lines = transItemsOf(tx, piece.transactionId).all();
  return lines.find(({ id }) => isDividedFrom(id)(piece.id));
}

/**
 * The newest of the line's pieces that were made here, which hold the units that this terminal took off it. Payment gives
 * a piece a new time, so what was not sent yet comes first.
 */
function ownPiecesOf({ tx, isNews }: LineMerge, line: TransItemV2, taken: number): TransItemV2[] {
  const own = piecesOf(tx, line).filter((piece) => !isNews(piece));
  let held = 0;
  return own
    .toSorted((a, b) => Number(a.synced) - Number(b.synced) || b.endDatetime.getTime() - a.endDatetime.getTime())
    .filter(({ qty }) => {
      const isOfThese = held < taken;
      held = sumQuantities(held, qty);
      return isOfThese;
    });
}

/** The line that has the units now: a merge has left them to a copy on another bill. */
export function followMerges(tx: DatabaseReader, line: TransItemV2): TransItemV2 {
  const copy = line.status === 'Transferred' ? tx.get('TransItemV2', mergedCopyIdOf(line.id)) : undefined;
  return copy ? followMerges(tx, copy) : line;
}

/** Ordered or sold, here or where a merge took it. A copy that was withdrawn had been paid for here. */
export function isHeld(tx: Write, line: TransItemV2): boolean {
  const holder = followMerges(tx, line);
  return isLive(holder) || holder.status === 'Transferred';
}

/** Units of the bill's parts that none of its lines stands for: they were voided elsewhere, or paid twice. */
export function surplusOfParts(tx: Write, bill: TransactionV2) {
  const lines = transItemsOf(tx, bill.id).all();
  const held = lines.filter((line) => isHeld(tx, line));
  const partLines = partLinesOf(tx, bill).filter((line) => hasSettled(bill, line));
  const { placed } = placePartUnits([...held, ...voidedWithTable(bill, lines)], partLines);
  return placed.filter(({ line }) => !line || line.status === 'Voided');
}

/**
 * A merge took this line to a copy, while another terminal closed the line itself. Both have sold the dish or taken it
 * back, and stock moved for each. An open copy is withdrawn by itself.
 */
function settleCopy(merge: LineMerge, line: TransItemV2): void {
  const { tx } = merge;
  const copy = followMerges(tx, { ...line, status: 'Transferred' });
  if (copy.id === line.id || !(isTakenBack(copy) || (isTakenBack(line) && copy.status === 'Paid'))) return;
  retakeStock(tx, copy, Math.min(copy.qty, line.qty));
  if (line.status === 'Paid' || copy.status === 'Paid') merge.onVoidedAndPaid(copy, Math.min(copy.qty, line.qty));
}

export const isOpen = (tx: DatabaseReader, line: TransItemV2) =>
  line.status === 'Unpaid' && transactionOf(tx, line)?.status === 'Unpaid';

/**
 * Whether a line whose bill was merged here was missed by whoever closed that. It is open, or has moved to a bill that
 * was closed without it since.
 */
function wasMissed(tx: Write, { mine, theirs }: LineVersions): boolean {
  const hasMoved = theirs.status === 'Unpaid' && theirs.transactionId !== mine.transactionId;
  if (!hasMoved || !transactionOf(tx, theirs)) return isOpen(tx, theirs);
  return partLinesFor(tx, [theirs.id]).length === 0;
}

function changeLine({ terminal, tx }: LineMerge, before: TransItemV2, changes: Partial<TransItemV2>): void {
  const bill = transactionOf(tx, before);
  const line = updateLine(tx, before.id, changes);
  if (bill) announce(terminal, { type: 'lineChanged', origin: 'pos', bill, before, line });
}

/**
 * Units that left the line, and that no other line has yet: another terminal's upload broke off in between. It will find
 * out by this line that they were taken back here.
 */
function claimUnits(merge: LineMerge, { known, theirs }: LineVersions, status: TransItemV2['status']): number {
  const { tx, isNews } = merge;
  const ofOthers = sumBy(piecesOf(tx, theirs).filter(isNews), ({ qty }) => qty);
  const qty = sumQuantities(known.qty, -theirs.qty, -ofOthers);
  const id = claimedIdOf(theirs.id);
  if (qty <= 0 || tx.get('TransItemV2', id)) return 0;
  copyLine(tx, repriceLine(theirs, { qty }), { id, status });
  return qty;
}

/** Gives up those units of a line not yet uploaded that another terminal has taken back meanwhile. */
export function yieldClaimedUnits(tx: Write, piece: TransItemV2): void {
  const whole = wholeOf(tx, piece);
  const claimed = whole && tx.get('TransItemV2', claimedIdOf(whole.id));
  if (!claimed) return;
  if (piece.status === 'Voided') retakeStock(tx, piece, piece.qty);
  updateLine(tx, piece.id, emptied(piece));
}

/** Takes units off the open lines that have them now, and gives how many there were not. */
function takeAgain(merge: LineMerge, { mine }: LineVersions, lines: readonly TransItemV2[], wanted: number): number {
  const wasVoidedWhole = mine.status === 'Voided' && mine.qty > 0;
  let missing = wanted;
  for (const line of lines) {
    const units = Math.min(missing, line.qty);
    if (units <= 0) continue;
    missing = sumQuantities(missing, -units);
    const qty = sumQuantities(line.qty, -units);
    const voided = { status: 'Voided', endDatetime: mine.endDatetime } as const;
    // Units that were taken off one by one stand on lines of their own, and leave an empty one behind.
    changeLine(merge, line, {
      ...(wasVoidedWhole && qty === 0 ? {} : repriceLine(line, { qty })),
      ...(qty === 0 && voided),
    });
  }
  return missing;
}

/** There were not enough units left for these pieces: a discount loses its units first, then a void of what was `paid`. */
function cutPieces(merge: LineMerge, pieces: readonly TransItemV2[], units: number, paid?: TransItemV2): void {
  const { tx } = merge;
  let missing = units;
  for (const piece of pieces.toSorted((a, b) => Number(isLive(b)) - Number(isLive(a)))) {
    const cut = Math.min(missing, piece.qty);
    if (cut <= 0) continue;
    missing = sumQuantities(missing, -cut);
    if (piece.status === 'Voided') {
      retakeStock(tx, piece, cut);
      if (paid) merge.onVoidedAndPaid(paid, cut);
    }
    const qty = sumQuantities(piece.qty, -cut);
    updateLine(tx, piece.id, qty > 0 ? repriceLine(piece, { qty }) : emptied(piece));
  }
}

/**
 * Of the units that this terminal took off the line, those that an upload without an answer has taken off already. Since
 * then another terminal may have changed the row, but no unit is lost: what no other line accounts for was taken here.
 */
function unitsTakenBefore({ tx, isNews }: LineMerge, { known, mine, theirs }: LineVersions, all: number): number {
  if (!mine.offered) return 0;
  if (isTakenBack(mine)) return tx.get('TransItemV2', undoneIdOf(mine.id)) ? all : 0;
  const ofOthers = sumBy(piecesOf(tx, mine).filter(isNews), ({ qty }) => qty);
  return clamp(sumQuantities(known.qty, -ofOthers, -theirs.qty), 0, all);
}

/** Prices, notes and discounts are changed again where the units are now. */
function redoTerms(merge: LineMerge, { known, mine }: LineVersions, holder: TransItemV2): void {
  const terms = Object.fromEntries(
    Object.entries(changesBetween(known, mine)).filter(([name]) => !CONSEQUENCES.includes(name)),
  );
  if (isLive(mine) && Object.keys(terms).length > 0)
    changeLine(merge, holder, repriceLine({ ...holder, ...terms }, { qty: holder.qty }));
}

const wasTakenBackHere = ({ mine }: LineVersions) => isTakenBack(mine) && mine.qty > 0;

/** Takes units off the `open` lines again. Those that are on none of them were paid or taken back elsewhere. */
function redoTaking(
  merge: LineMerge,
  versions: LineVersions,
  { taken, open, ownPieces }: { taken: number; open: readonly TransItemV2[]; ownPieces: readonly TransItemV2[] },
): void {
  const { tx } = merge;
  const { known, mine, theirs } = versions;
  const holder = followMerges(tx, theirs);
  const current = open.flatMap(({ id }) => tx.get('TransItemV2', id) ?? []);
  const missing = takeAgain(merge, versions, current, taken);
  const wasSplit = transactionOf(tx, holder)?.status === 'Split';
  const isPaid = (holder.status === 'Paid' || wasSplit) && known.status === 'Unpaid';
  if (wasTakenBackHere(versions)) {
    const claimed = mine.offered ? 0 : Math.min(missing, claimUnits(merge, versions, mine.status));
    // A void of the bill has left what its parts have paid where it was.
    const paid = sumBy(partLinesFor(tx, [theirs.id]), ({ status, qty }) => (status === 'Paid' ? qty : 0));
    retakeStock(tx, theirs, sumQuantities(missing, -claimed, -paid));
    if (isPaid && missing > 0 && mine.status === 'Voided') merge.onVoidedAndPaid(theirs, missing);
    return;
  }
  const { transactionId } = open[0] ?? theirs;
  for (const piece of ownPieces) if (piece.transactionId !== transactionId) updateLine(tx, piece.id, { transactionId });
  cutPieces(
    merge,
    ownPieces.flatMap(({ id }) => tx.get('TransItemV2', id) ?? []).map((piece) => followMerges(tx, piece)),
    missing,
    isPaid ? holder : undefined,
  );
}

/** For a line whose bill this terminal has not closed: the back end's version, with this terminal's changes. */
export function redoChanges(merge: LineMerge, versions: LineVersions): void {
  const { tx } = merge;
  const { known, mine, theirs } = versions;
  const wasTakenBack = wasTakenBackHere(versions);
  const all = isLive(known) ? sumQuantities(known.qty, wasTakenBack ? 0 : -mine.qty) : 0;
  const taken = sumQuantities(all, -unitsTakenBefore(merge, versions, all));
  const ownPieces = wasTakenBack ? [] : ownPiecesOf(merge, mine, all);
  const isOwnPiece = ({ id }: TransItemV2) => ownPieces.some((piece) => piece.id === id);
  storeMerged(theirs, theirs, (changes) => tx.update('TransItemV2', theirs.id, changes));

  // Its copy goes on standing for it.
  if (mine.status === 'Transferred' && wasMissed(tx, versions) && tx.get('TransItemV2', mergedCopyIdOf(mine.id))) {
    changeLine(merge, theirs, { status: 'Transferred' });
    return;
  }

  // Made here after the line had changed, the copy bears its changes, and is merged itself.
  if (mine.status === 'Transferred' && theirs.status === 'Transferred') return;
  if (mine.status === 'Transferred' && isClosedItself(theirs)) settleCopy(merge, theirs);
  const holder = followMerges(tx, theirs);
  const siblings = piecesOf(tx, theirs).filter((line) => !isOwnPiece(line));
  const open = [holder, ...siblings.map((line) => followMerges(tx, line))].filter((line) => isOpen(tx, line));
  if (open[0] === holder) redoTerms(merge, versions, holder);
  if (taken > 0) redoTaking(merge, versions, { taken, open, ownPieces });
}

/** For a line that was closed here together with its bill, whose closing holds. */
export function keepClosing(merge: LineMerge, { known, mine, theirs }: LineVersions): void {
  const { tx } = merge;
  const wasTakenBack = isLive(known) && isTakenBack(theirs);
  if (theirs.status === 'Transferred' && isClosedItself(mine)) settleCopy(merge, mine);
  if (mine.status === 'Transferred' && isClosedItself(theirs)) settleCopy(merge, theirs);
  if (wasTakenBack && mine.status !== 'Transferred') retakeStock(tx, mine, theirs.qty);
  const divided = wasTakenBack && mine.status === 'Transferred' ? sumQuantities(known.qty, -mine.qty) : 0;
  if (divided > 0) {
    const pieces = ownPiecesOf(merge, mine, divided).map((piece) => followMerges(tx, piece));
    cutPieces(merge, pieces, divided);
  }
  if (wasTakenBack && isLive(mine)) {
    if (theirs.status === 'Voided') merge.onVoidedAndPaid(mine, theirs.qty);
    const id = undoneIdOf(mine.id);
    if (!tx.get('TransItemV2', id)) copyLine(tx, emptied(mine), { id });
  }

  // Voided or merged with its bill, of which the other terminal had taken some units already.
  const gone = isLive(mine) ? 0 : sumQuantities(known.qty, -theirs.qty);
  const kept = gone > 0 ? repriceLine(mine, { qty: theirs.qty }) : mine;
  const result = wasTakenBack && !isLive(mine) ? theirs : kept;
  if (isTakenBack(mine) && !wasTakenBack && !mine.offered) claimUnits(merge, { known, mine, theirs }, mine.status);
  storeMerged(theirs, result, (changes) => tx.update('TransItemV2', theirs.id, changes));
  const copy = gone > 0 && mine.status === 'Transferred' ? tx.get('TransItemV2', mergedCopyIdOf(mine.id)) : undefined;
  if (copy && isOpen(tx, copy)) takeAgain(merge, { known, mine, theirs }, [copy], gone);
}

/** Another terminal has closed the bill, and this line was paid in its parts before it could be voided. */
export function isPaidInParts(tx: Write, line: TransItemV2): boolean {
  const bill = transactionOf(tx, line);
  if (!bill || line.qty <= 0) return false;
  const paying = surplusOfParts(tx, bill).filter((units) => (units.line ?? line).id === line.id);
  const partLines = paying.map(({ partLine, qty }) => ({ ...partLine, qty }));
  return unitsLeft(line, paidUnitsOf([line], partLines)) === 0;
}

/** For a void that came too late. Units that had been taken off before are on other lines. */
export function undoVoid(merge: LineMerge, { mine, theirs }: LineVersions): void {
  const { status, endDatetime } = theirs;
  storeMerged(theirs, { ...mine, status, endDatetime }, (changes) =>
    merge.tx.update('TransItemV2', theirs.id, changes),
  );
  retakeStock(merge.tx, theirs, mine.qty);
  merge.onVoidedAndPaid(theirs, mine.qty);
}

/** A line that another terminal has made of one that was closed here with its bill, in the same units. */
export function settlePiece(merge: LineMerge, closed: TransItemV2, piece: TransItemV2): void {
  const { tx } = merge;
  if (closed.status === 'Transferred') return;
  if (piece.status === 'Voided') {
    retakeStock(tx, piece, piece.qty);
    if (closed.status === 'Paid') merge.onVoidedAndPaid(piece, piece.qty);
  }
  if (closed.status === 'Paid') updateLine(tx, piece.id, emptied(piece));
  else if (piece.status === 'Unpaid') updateLine(tx, piece.id, { status: 'Voided', endDatetime: closed.endDatetime });
}
