import { runWhenIdle } from '@/core/idle';
import { stopAll } from '@/core/stopAll';
import { i18n } from '@/resources/texts';
import { type Announcement, type Origin, onAnnouncements, onSendingLines } from '@/sales/operations/announcements';
import { gbkCodes } from '../rules/gbk';
import { type DocketRequest, hasKitchenPrinters, kpGroupsOf, setKPDocket, showKitchenFailure } from './kitchenPrinting';
import type { Printing } from './printContext';

/** Lines of QR orders are only announced while their own switch is on. */
function goesOnPaper({ store }: Printing, origin: Origin): boolean {
  return origin !== 'grab' || store.getState().generalSetting.isEnabled_printKp_platformIntegration;
}

function paperFor(terminal: Printing, heard: Announcement): DocketRequest | undefined {
  if (!('lines' in heard)) return undefined;
  const docket = { inputData: heard.lines, openingTransId: heard.bill.id };
  switch (heard.type) {
    case 'linesSent':
      return goesOnPaper(terminal, heard.origin) ? docket : undefined;
    case 'linesVoided':
      return heard.cause === 'itself' || heard.cause === 'allItems' ? { ...docket, status: 'Voided' } : undefined;
    case 'billMoved':
      return { ...docket, status: 'Change Table', fromTable: heard.before.tableName, toTable: heard.bill.tableName };
    case 'billMerged': {
      const to = { toTable: heard.target.tableName, toAutoTable: heard.target.isAutoTable === true };
      return { ...docket, ...to, status: 'Merge Table', fromTable: heard.before.tableName };
    }
    default:
      return undefined;
  }
}

/** The paper may have come out all the same, so it is for staff to look and reprint. */
function reportInterruptedDockets(terminal: Printing): void {
  const { db } = terminal;
  const marks = db.query('WaitingDocket');
  const billIds = new Set(marks.all().map(({ transactionId }) => transactionId));
  for (const bill of [...billIds].flatMap((id) => db.get('TransactionV2', id) ?? [])) {
    showKitchenFailure(terminal, bill, i18n.t('printingText.interrupted'));
  }
  if (billIds.size > 0) db.write((tx) => tx.deleteAll(marks));
}

/** Prints what the kitchen must know of each sale: new lines, voided ones and moved tables. */
export function startKitchenDispatch(terminal: Printing): () => void {
  const { db } = terminal;
  reportInterruptedDockets(terminal);

  async function print(heard: Announcement) {
    const request = paperFor(terminal, heard);
    if (!request) return;
    await setKPDocket(terminal, request);
    const markId = heard.type === 'linesSent' && heard.lines[0]?.id;
    if (markId && db.isOpen && db.get('WaitingDocket', markId)) db.write((tx) => tx.delete('WaitingDocket', markId));
  }

  return stopAll(
    runWhenIdle(gbkCodes, { timeout: 10_000 }).cancel,
    onSendingLines(terminal, (tx, { bill, lines, origin }) => {
      const [first] = lines;
      const mayPrint = goesOnPaper(terminal, origin) && hasKitchenPrinters(terminal);
      if (first && mayPrint && kpGroupsOf(terminal, lines).size > 0) {
        tx.upsert('WaitingDocket', { id: first.id, transactionId: bill.id });
      }
    }),
    onAnnouncements(terminal, (heard) => {
      print(heard).catch((error) => console.error('Kitchen printing failed:', error));
    }),
  );
}
