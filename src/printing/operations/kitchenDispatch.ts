/*
 * Turns what the sale announces into requests for kitchen paper. Each announcement goes through
 * paperFor, which builds a request for setKPDocket or returns undefined when nothing is to be
 * printed. Starting first reports the dockets that an earlier run left unfinished, then connects
 * the listeners; the function it returns stops them all.
 */
import { runWhenIdle } from '@/core/idle';
import { stopAll } from '@/core/stopAll';
import { watchStore } from '@/core/store';
import { i18n } from '@/resources/texts';
import { type Announcement, type Origin, onAnnouncing } from '@/sales/operations/announcements';
import { gbkCodes } from '../rules/gbk';
import { type DocketRequest, setKPDocket, showMissedDockets } from './kitchenPrinting';
import { noticeKitchen } from './kitchenReach';
import type { Printing } from './printContext';
import { endEmptyMarks, followMergedBills, takeAlongDockets } from './waitingDockets';

/** Lines of QR orders are only announced while their own switch is on. */
function goesOnPaper({ store }: Printing, origin: Origin): boolean {
  // Read anew for each announcement, so the switch takes effect without a restart.
  return origin !== 'grab' || store.getState().generalSetting.isEnabled_printKp_platformIntegration;
}

function paperFor(terminal: Printing, heard: Announcement): DocketRequest | undefined {
  if (!('lines' in heard)) return undefined;
  const docket = { inputData: heard.lines, openingTransId: heard.bill.id };
  switch (heard.type) {
    case 'linesSent':
      return goesOnPaper(terminal, heard.origin) ? docket : undefined;
    case 'linesVoided':
      // A void of the whole bill prints nothing from here; withVoidedTableDocket is the way to
      // such a slip.
      return heard.cause === 'bill' ? undefined : { ...docket, status: 'Voided', sentAs: heard.before };
    case 'billMoved': {
      const { tableName: fromTable, isAutoTable } = heard.before;
      const from = { fromTable, fromAutoTable: isAutoTable === true };
      return { ...docket, ...from, status: 'Change Table', toTable: heard.bill.tableName };
    }
    case 'billMerged': {
      const { id: foundOn, tableId, tableName: toTable, isAutoTable } = heard.target;
      // The dishes go where they went before.
      if (heard.before.tableId === tableId) return undefined;
      const to = { toTable, toAutoTable: isAutoTable === true, foundOn };
      return { ...docket, ...to, status: 'Merge Table', fromTable: heard.before.tableName };
    }
    default:
      return undefined;
  }
}

/** The paper may have come out all the same, so it is for staff to look and reprint. */
function reportInterruptedDockets(terminal: Printing): void {
  const { db } = terminal;
  const interrupted = db.query('WaitingDocket').where("state == 'printing'").all();
  if (interrupted.length === 0) return;
  db.write((tx) => {
    // The new state also keeps a second start from finding these records and reporting them twice.
    for (const { id } of interrupted) tx.update('WaitingDocket', id, { state: 'unknown' });
  });
  endEmptyMarks(terminal);
  // Looked up afresh, since records can disappear in the meantime; what has been settled must not
  // be named.
  const readMissed = () => interrupted.filter(({ id }) => db.get('WaitingDocket', id));
  if (readMissed().length === 0) return;
  showMissedDockets(terminal, readMissed, i18n.t('printingText.interrupted'), { key: 'interrupted' });
}

/** Prints what the kitchen must know of each sale: new lines, voided ones and moved tables. */
export function startKitchenDispatch(terminal: Printing): () => void {
  // Has to run before the listeners are connected, or a docket just being sent would pass for an
  // interrupted one.
  reportInterruptedDockets(terminal);
  return stopAll(
    runWhenIdle(gbkCodes, { timeout: 10_000 }).cancel,
    followMergedBills(terminal),
    terminal.db.onChange('TransItemV2', () => endEmptyMarks(terminal)),
    watchStore(
      terminal.store,
      ({ savedPrinterSlice, kds }) => [savedPrinterSlice.printers, kds.destinations],
      () => noticeKitchen(terminal),
    ),
    terminal.db.onChange('KpAssignV2', () => noticeKitchen(terminal)),
    onAnnouncing(terminal, (tx, heard) => {
      // Uses the announcement's own transaction, so waiting dockets change bills along with the
      // merge. It is needed even when both bills share a table and no slip is printed.
      if (heard.type === 'billMerged') takeAlongDockets(tx, heard.bill.id, heard.target.id);
      const request = paperFor(terminal, heard);
      // Not awaited, so the sale goes on while the paper is printed.
      if (request) void setKPDocket(terminal, request);
    }),
  );
}
