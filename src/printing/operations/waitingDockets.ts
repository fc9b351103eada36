import { type DatabaseReader, newRecordId, type TransItemV2, type WaitingDocket, type Write } from '@/core/database';
import { perTerminal } from '@/core/terminal';
import { isSameDish, lookupLine } from '@/kds/rules/billFamily';
import { readBillFamily } from '@/sales/operations/billFamily';
import { countUnits } from '@/sales/rules/quantities';
import { holdsAnyRole } from '../rules/printerRoles';
import { type Printing, savedPrinters } from './printContext';

/** The printers' roles, and the lines on their paper. */
type Share = Pick<WaitingDocket, 'roles' | 'lineIds'>;

/** Whether it has dishes cooked, and changes none. */
export const isOrder = (status: WaitingDocket['status']) => status === '' || status === 'Reprint';

export const isVoid = (status: WaitingDocket['status']) => status === 'Voided' || status === 'Voided Table';

/** What staff have to deal with. What is still printing is not among it. */
const missed = (db: DatabaseReader) => db.query('WaitingDocket').where("state != 'printing'").sort('createdAt');

/** Those of one bill, or of all. */
export function missedDockets(db: DatabaseReader, billId?: string): readonly WaitingDocket[] {
  return (billId ? missed(db).where('transactionId == $0', billId) : missed(db)).all();
}

/** All missed dockets, the oldest first, for screens that follow them. */
export const missedDocketsLive = perTerminal(({ db }: Pick<Printing, 'db'>) => missed(db).live());

/** What it tells the kitchen. Of an order that is what the guests still want, on whichever bill it is by now. */
export function linesOfDocket(db: DatabaseReader, { status, lineIds }: WaitingDocket): TransItemV2[] {
  const lines = lineIds.flatMap((id) => db.get('TransItemV2', id) ?? []);
  if (!isOrder(status)) return lines;
  return lines.flatMap((line) => {
    const { qty = 0, noteRemarks = '' } = lookupLine(readBillFamily(db, line.transactionId), line.id) ?? {};
    return qty > 0 ? { ...line, qty, noteRemarks } : [];
  });
}

/** How many dishes the kitchen may not know of. A lost void or move counts as one. */
export function countMissedDishes({ db }: Pick<Printing, 'db'>, billId: string): number {
  const ofBill = missedDocketsLive({ db })
    .current()
    .filter(({ transactionId }) => transactionId === billId);
  const orders = ofBill.filter(({ status }) => isOrder(status));
  const dishes = new Map(orders.flatMap((docket) => linesOfDocket(db, docket)).map((line) => [line.id, line]));
  return countUnits([...dishes.values()]) + ofBill.length - orders.length;
}

/**
 * The printer roles whose stations surely never had this dish. An order that was missed while it was being printed again
 * counts for none, and neither does a role with a second printer, which may have had it.
 */
export function rolesWithout(terminal: Printing, lineId: string): string[] {
  const { db } = terminal;
  function hasDish({ lineIds }: WaitingDocket): boolean {
    // All of them were sent on one bill.
    const family = readBillFamily(db, db.get('TransItemV2', lineIds[0])?.transactionId ?? '');
    return lineIds.some((id) => isSameDish(family, id, lineId));
  }
  return missedDockets(db)
    .filter((docket) => docket.status === '' && docket.state === 'failed' && hasDish(docket))
    .flatMap(({ roles }) => roles)
    .filter((role) => savedPrinters(terminal).filter((printer) => holdsAnyRole(printer, [role])).length < 2);
}

/**
 * One printer's share of a docket that is under way did not come out, or nobody can tell. Answers whether that matters to
 * anybody: a voided dish is no loss, nor is its void where nobody had heard of it.
 */
export function noteMiss(
  terminal: Printing,
  docketId: string,
  miss: Share & Pick<WaitingDocket, 'state'> & Partial<Pick<WaitingDocket, 'address'>>,
): boolean {
  const { db } = terminal;
  const docket = db.isOpen && db.get('WaitingDocket', docketId);
  if (!docket) return false;
  const isKnown = (lineId: string) => {
    const without = rolesWithout(terminal, lineId);
    return miss.roles.length === 0 || miss.roles.some((role) => !without.includes(role));
  };
  const lineIds = isVoid(docket.status) ? miss.lineIds.filter(isKnown) : miss.lineIds;
  if (lineIds.length === 0) return false;
  const mark = { ...docket, ...miss, lineIds, id: newRecordId() };
  db.write((tx) => tx.create('WaitingDocket', mark));
  endEmptyMarks(terminal);
  return linesOfDocket(db, mark).length > 0;
}

/** Some of its printers are done: a program that stops now leaves the others' share. */
export function narrowDocket({ db }: Pick<Printing, 'db'>, docketId: string, share: Share): void {
  if (db.isOpen && db.get('WaitingDocket', docketId)) db.write((tx) => tx.update('WaitingDocket', docketId, share));
}

/** All its printers are done. */
export function endDocket({ db }: Pick<Printing, 'db'>, docketId: string): void {
  if (!db.isOpen || !db.get('WaitingDocket', docketId)) return;
  db.write((tx) => tx.delete('WaitingDocket', docketId));
  endEmptyMarks({ db });
}

/**
 * For orders of which everything has been voided, here or on another terminal. While a void is on its way they stay, since
 * they tell that its dishes are unknown.
 */
export function endEmptyMarks({ db }: Pick<Printing, 'db'>): void {
  const underWay = db.query('WaitingDocket').where("state == 'printing'").all();
  const awaited = underWay.filter(({ status }) => isVoid(status)).map(({ transactionId }) => transactionId);
  const empty = missedDockets(db).filter(
    (docket) => !awaited.includes(docket.transactionId) && linesOfDocket(db, docket).length === 0,
  );
  if (empty.length === 0) return;
  db.write((tx) => {
    for (const { id } of empty) tx.delete('WaitingDocket', id);
  });
}

/** Staff have told the kitchen themselves. */
export function dismissDockets({ db }: Pick<Printing, 'db'>, billId: string): void {
  db.write((tx) => {
    for (const { id } of missedDockets(tx, billId)) tx.delete('WaitingDocket', id);
  });
}

/** For bills that another terminal has merged. */
export function followMergedBills({ db }: Pick<Printing, 'db'>): () => void {
  return db.onChange('TransactionV2', () => {
    for (const { transactionId } of db.query('WaitingDocket').all()) {
      const bill = db.get('TransactionV2', transactionId);
      const targetId = bill?.status === 'Transferred' && bill.transferredToTransId;
      if (targetId) db.write((tx) => takeAlongDockets(tx, transactionId, targetId));
    }
  });
}

/** The bill has been merged into another. */
export function takeAlongDockets(tx: Write, billId: string, targetId: string): void {
  for (const { id } of tx.query('WaitingDocket').where('transactionId == $0', billId).all()) {
    tx.update('WaitingDocket', id, { transactionId: targetId });
  }
}
