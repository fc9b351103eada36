import { type DatabaseReader, newRecordId, type WaitingDocket, type Write } from '@/core/database';
import { perTerminal } from '@/core/terminal';
import { countUnits } from '@/sales/rules/quantities';
import type { Fate } from '../rules/printError';
import type { Printing } from './printContext';

/** What staff have to deal with. What is still printing is not among it. */
const missed = (db: DatabaseReader) => db.query('WaitingDocket').where("state != 'printing'").sort('createdAt');

/** Those of one bill, or of all. */
export function missedDockets(db: DatabaseReader, billId?: string): readonly WaitingDocket[] {
  return (billId ? missed(db).where('transactionId == $0', billId) : missed(db)).all();
}

/** All missed dockets, the oldest first, for screens that follow them. */
export const missedDocketsLive = perTerminal(({ db }: Pick<Printing, 'db'>) => missed(db).live());

/** How many dishes the kitchen may not know of. A lost void or move counts as one. */
export function countMissedDishes({ db }: Pick<Printing, 'db'>, billId: string): number {
  const ofBill = missedDocketsLive({ db })
    .current()
    .filter(({ transactionId }) => transactionId === billId);
  const [orders, others] = [ofBill.filter(({ status }) => !status), ofBill.filter(({ status }) => status)];
  const lineIds = new Set(orders.flatMap((docket) => docket.lineIds));
  return countUnits([...lineIds].flatMap((id) => db.get('TransItemV2', id) ?? [])) + others.length;
}

/** A fate that is worse than that of the paper's other printers. */
export function recordMiss({ db }: Pick<Printing, 'db'>, docketId: string, state: Exclude<Fate, 'printed'>): void {
  const docket = db.isOpen && db.get('WaitingDocket', docketId);
  if (docket && docket.state !== 'failed') db.write((tx) => tx.update('WaitingDocket', docketId, { state }));
}

/** Nothing was missed by any printer. */
export function endDocket({ db }: Pick<Printing, 'db'>, docketId: string): void {
  const docket = db.isOpen && db.get('WaitingDocket', docketId);
  if (docket && docket.state === 'printing') db.write((tx) => tx.delete('WaitingDocket', docketId));
}

/** Staff have told the kitchen themselves. */
export function dismissDockets({ db }: Pick<Printing, 'db'>, billId: string): void {
  db.write((tx) => {
    for (const { id } of missedDockets(tx, billId)) tx.delete('WaitingDocket', id);
  });
}

/** For a paper that another part of the program has printed, and of which nobody can tell whether it came out. */
export function noteUnknownDocket(tx: Write, transactionId: string, lineIds: readonly string[], createdAt: Date): void {
  tx.create('WaitingDocket', { id: newRecordId(), transactionId, lineIds, state: 'unknown', createdAt });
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
