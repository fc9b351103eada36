import {
  companyOf,
  type Database,
  openSetAside,
  setAsideDatabases,
  type TransItemV2,
  transItemsOf,
} from '@/core/database';
import { FILE_SUFFIXES } from '@/core/database/engine/connection';
import { isDiskFull, isHeld } from '@/core/errors';
import type { TerminalServices } from '@/core/openTerminal';
import type { Terminal } from '@/core/terminal';
import { lacksLines } from '@/sales/rules/billTotals';
import { currentOwnerId } from '@/sync/operations/foundations/companyScope';
import type { Losses } from '../rules/wordLosses';
import { adoptRecords, type EarlierRecords, type Regained, waitingRecords } from './keptRecords';

type Services = Pick<TerminalServices, 'databaseFiles' | 'secretBox'>;

/** Null when it belongs to a company that only an earlier release could name. */
function readEarlier(earlier: Database, fileName: string, { store }: Terminal): EarlierRecords | null {
  const { companyId } = store.getState().outletAuth;
  const owner = earlier.query('DataOwner').first();
  const company = companyOf(earlier).first();
  if (!owner && company && company.id !== companyId) return null;
  // What is parked for the account that was in is out of date: the records themselves have been in use since.
  const parked = earlier
    .query('ParkedRecord')
    .where('ownerId != $0', owner?.userId ?? '')
    .all();
  const unnamedOwner = { userId: currentOwnerId(store.getState()), companyId: '' };
  return { fileName, owner: owner ?? unnamedOwner, records: waitingRecords(earlier), parked };
}

export function lossesAmong(db: Database, { billIds, lostDishes }: Regained): Losses {
  const bills = db.query('TransactionV2').where("status == 'Paid' AND id IN $0", billIds).all();
  const incomplete = bills.filter((bill) => lacksLines(bill, transItemsOf(db, bill.id).all()));
  return { incomplete: incomplete.map(({ receiptNo }) => receiptNo), lostDishes };
}

/**
 * Takes over what waits for upload in databases that were set aside, and says how many sales that were and what is lost.
 * The files stay, under a name that tells them apart.
 */
export async function takeOverSetAside(terminal: Terminal, services: Services) {
  const { db } = terminal;
  const { databaseFiles: files, secretBox } = services;
  const billIds: string[] = [];
  const lostDishes: TransItemV2[] = [];
  let isUnreadable = false;
  for (const fileName of currentOwnerId(terminal.store.getState()) ? setAsideDatabases(files) : []) {
    try {
      if (!db.get('TakenOverFile', fileName)) {
        const earlier = await openSetAside({ files, secretBox }, fileName);
        const found = readEarlier(earlier, fileName, terminal);
        earlier.close();
        if (!found) continue;
        const regained = adoptRecords(db, found);
        billIds.push(...regained.billIds);
        lostDishes.push(...regained.lostDishes);
      }
      for (const suffix of FILE_SUFFIXES) {
        if (files.exists(fileName + suffix)) files.rename(fileName + suffix, `taken-over-${fileName}${suffix}`);
      }
      db.write((tx) => tx.delete('TakenOverFile', fileName));
    } catch (error) {
      // It is tried again at the next start, but told only at the first, which still waits for its sync.
      isUnreadable ||= terminal.store.getState().outletAuth.newLogin && !isHeld(error) && !isDiskFull(error);
      console.error(`The unsent records of ${fileName} could not be taken over:`, error);
    }
  }
  return { sales: billIds.length, isUnreadable, ...lossesAmong(db, { billIds, lostDishes }) };
}
