import { companyOf, type Database, dataOwnerOf, openSetAside, setAsideDatabases } from '@/core/database';
import { FILE_SUFFIXES } from '@/core/database/engine/connection';
import type { TerminalServices } from '@/core/openTerminal';
import type { Terminal } from '@/core/terminal';
import { currentOwnerId } from '@/sync/operations/foundations/companyScope';
import { adoptRecords, type EarlierRecords, waitingRecords } from './keptRecords';

type Services = Pick<TerminalServices, 'databaseFiles' | 'secretBox'>;

/** What a damaged file still gives. */
function attempt<Result>(read: () => Result): Result | undefined {
  try {
    return read();
  } catch (error) {
    console.error('A part of the earlier data cannot be read:', error);
    return undefined;
  }
}

/** Null when it belongs to a company that only an earlier release could name. */
function readEarlier(earlier: Database, fileName: string, { store }: Terminal): EarlierRecords | null {
  const { companyId } = store.getState().outletAuth;
  const owner = attempt(() => dataOwnerOf(earlier));
  const company = attempt(() => companyOf(earlier).first());
  if (!owner && company && company.id !== companyId) return null;
  const ownerId = owner ?? currentOwnerId(store.getState());
  const parked = attempt(() => earlier.query('ParkedRecord').where('ownerId != $0', ownerId).all()) ?? [];
  return { fileName, ownerId, records: waitingRecords(earlier, attempt), parked };
}

/**
 * Takes over what waits for upload in databases that were set aside, and says how many sales that were. The files stay,
 * under a name that tells them apart.
 */
export async function takeOverSetAside(terminal: Terminal, services: Services): Promise<number> {
  const { db } = terminal;
  const { databaseFiles: files, secretBox } = services;
  let sales = 0;
  for (const fileName of currentOwnerId(terminal.store.getState()) ? setAsideDatabases(files) : []) {
    try {
      if (!db.get('TakenOverFile', fileName)) {
        const earlier = await openSetAside({ files, secretBox }, fileName);
        const found = readEarlier(earlier, fileName, terminal);
        earlier.close();
        if (!found) continue;
        adoptRecords(db, found);
        sales += found.records.filter(([type]) => type === 'TransactionV2').length;
      }
      for (const suffix of FILE_SUFFIXES) {
        if (files.exists(fileName + suffix)) files.rename(fileName + suffix, `taken-over-${fileName}${suffix}`);
      }
      db.write((tx) => tx.delete('TakenOverFile', fileName));
    } catch (error) {
      // It is tried again at the next start.
      console.error(`The unsent records of ${fileName} could not be taken over:`, error);
    }
  }
  return sales;
}
