import { newRecordId, type TransactionV2, transItemsOf, type WaitingDocket } from '@/core/database';
import { showNotice } from '@/core/notices';
import { perTerminal } from '@/core/terminal';
import { sleep } from '@/core/timers';
import { i18n, printedStatusWord } from '@/resources/texts';
import { onAnnouncing } from '@/sales/operations/announcements';
import { tableWordingText } from '@/tables/rules/tableLabels';
import type { PrintedTable } from '../rules/documents/parts';
import {
  groupLinesByKpNo,
  type KitchenDelivery,
  type KitchenLine,
  type KitchenPrintResult,
  type KpGroups,
  kitchenPrintResult,
} from '../rules/kitchenRouting';
import { PrintError, wordFailedPrinters, wordPrintFailure, wordUnsurePrinters } from '../rules/printError';
import { addressWithRoles, servesKitchen } from '../rules/printerRoles';
import { ABSENT_BUILT_IN_PRINTER, ABSENT_PRINTER_SDK } from './absentDevices';
import { devicePrinters, devicesOf } from './devices';
import {
  type DocketOrder,
  docketJob,
  type KitchenJob,
  sendToDevices,
  sendToNetwork,
  tableSlipJob,
} from './kitchenPapers';
import { type Printing, readPrintContext, savedPrinters } from './printContext';
import { endDocket, missedDockets, recordMiss } from './waitingDockets';

const PAUSE_MS = 200;
/** Whoever sent the order has turned to the next guest by the time a printer is given up. */
const FAILURE_BANNER_MS = 20_000;

type SentLine = KitchenLine & { id: string };

export interface DocketRequest {
  inputData: readonly SentLine[];
  /** The lines as they were sent, when these are others. */
  sentAs?: readonly SentLine[];
  openingTransId: string;
  status?: WaitingDocket['status'];
  /** These four are for table slips. */
  fromTable?: string;
  fromAutoTable?: boolean;
  toTable?: string;
  toAutoTable?: boolean;
  /** The bill on which staff will look for it, when that is another. */
  foundOn?: string;
  /** The kitchen may have it already, and reads so. */
  isAgain?: boolean;
}

/** What a terminal's kitchen screens take off its printers. Asked in the write that sends an order. */
interface KitchenScreens {
  /** Of the numbers of a new order, those that need no paper. */
  paperlessKpNos(kpNos: number[], order: { billId: string; kpGroups: KpGroups }): Iterable<number>;
  /** The kitchen-printer ids that have a screen, with or without paper. */
  shownKpIds(): readonly string[];
}

const screensOf = perTerminal(() => new Set<KitchenScreens>());

/** Returns the function that takes them back. */
export function provideKitchenScreens(terminal: Pick<Printing, 'db'>, screens: KitchenScreens): () => void {
  screensOf(terminal).add(screens);
  return () => void screensOf(terminal).delete(screens);
}

function withoutPaperless(terminal: Printing, kpGroups: KpGroups, billId: string): KpGroups {
  const onPaper = new Map(kpGroups);
  for (const screens of screensOf(terminal)) {
    try {
      for (const kpNo of screens.paperlessKpNos([...kpGroups.keys()], { billId, kpGroups })) onPaper.delete(kpNo);
    } catch (error) {
      console.error('The kitchen screens could not say what they serve, so it goes on paper:', error);
    }
  }
  return onPaper;
}

const hasKitchenPrinters = (terminal: Printing) => savedPrinters(terminal).some(servesKitchen);

function canPrint(terminal: Printing): boolean {
  const { builtIn, sdk } = devicesOf(terminal);
  return hasKitchenPrinters(terminal) || builtIn !== ABSENT_BUILT_IN_PRINTER || sdk !== ABSENT_PRINTER_SDK;
}

export function kpGroupsOf({ db }: Pick<Printing, 'db'>, lines: readonly KitchenLine[]): KpGroups {
  return groupLinesByKpNo(lines, (itemId) => db.get('ItemV2', itemId)?.kpList);
}

/** Tells staff which table the kitchen may not have heard of, and what, unless it is an order. */
export function showKitchenFailure(
  terminal: Printing,
  { status, ...table }: PrintedTable & { status: string },
  detail: string,
): void {
  const { wording, screen } = readPrintContext(terminal);
  const { t, language } = screen;
  const defaults = { table: t('transaction.table'), openNo: t('transaction.tableNo') };
  const label = tableWordingText({ wording, language, defaults, fixed: !table.isAutoTable, number: table.tableName });
  showNotice({
    title: t('printingText.printingFailed'),
    description: [label, status && printedStatusWord(status, language), detail].filter(Boolean).join(' · '),
    alertType: 'error',
    duration: FAILURE_BANNER_MS,
  });
}

/** On the network, the SDK and the built-in printer. Nothing when the terminal has no kitchen printer on any of them. */
async function printOnEveryPath(terminal: Printing, job: KitchenJob, onStart?: () => void) {
  const { papers, labels } = sendToNetwork(terminal, job);
  const isUnderWay = papers.length + labels.length > 0;
  if (isUnderWay) onStart?.();
  const others = (await devicePrinters(terminal)).filter(servesKitchen);
  if (!hasKitchenPrinters(terminal) && others.length === 0) return undefined;
  const onDevices = sendToDevices(others, job);
  if (!isUnderWay && onDevices.length > 0) onStart?.();
  return {
    papers: Promise.all([...papers, ...onDevices]).then((deliveries) => deliveries.flat()),
    labels: Promise.all(labels),
  };
}

/** Prints ready groups and shows nothing: the caller learns what became of each number. */
export async function printKpReceipt(
  terminal: Printing,
  kpGroups: KpGroups,
  order: DocketOrder,
): Promise<KitchenPrintResult> {
  if (kpGroups.size === 0) {
    console.warn('Invalid printing data provided.');
    return { outcomes: new Map(), failedAddresses: [], unknownAddresses: [] };
  }
  const sends = await printOnEveryPath(terminal, docketJob(terminal, kpGroups, order));
  if (!sends) throw new PrintError('noKitchenPrinter');
  const papers = await sends.papers;
  const dependsOnLabels = [...kpGroups.keys()].some((kpNo) => !papers.some(({ kpNos }) => kpNos.includes(kpNo)));
  const labels = dependsOnLabels ? await sends.labels : [];
  await sleep(PAUSE_MS);
  return kitchenPrintResult(kpGroups, [...papers, ...labels]);
}

/** The stations whose dishes nobody will hear of, by their kitchen-printer ids. */
function stationsWithoutPrinter(terminal: Printing, job: KitchenJob, { outcomes }: KitchenPrintResult): string[] {
  const shown = [...screensOf(terminal)].flatMap((screens) => screens.shownKpIds());
  return job.stations
    .filter(({ kpNo, kpIds }) => outcomes.get(kpNo) === 'no printer' && !kpIds.some((id) => shown.includes(id)))
    .flatMap(({ kpIds }) => kpIds);
}

const isOrder = (status: string) => status === '' || status === 'Reprint';

function jobOf(terminal: Printing, bill: TransactionV2, kpGroups: KpGroups, request: DocketRequest): KitchenJob {
  const { status = '', fromTable = '', toTable = '', isAgain } = request;
  const { headCount: covers, isAutoTable } = bill;
  if (status !== 'Change Table' && status !== 'Merge Table') {
    return docketJob(terminal, kpGroups, { table: bill, covers, status, billId: bill.id, isAgain });
  }
  const from = { tableName: fromTable, isAutoTable: request.fromAutoTable ?? isAutoTable };
  const to = { tableName: toTable, isAutoTable: request.toAutoTable ?? isAutoTable };
  return tableSlipJob(terminal, kpGroups, { from, to, covers, status, isAgain });
}

interface DuePaper {
  bill: TransactionV2;
  request: DocketRequest;
  kpGroups: KpGroups;
  /** The numbers whose station learns of it in no other way. */
  needed: KpGroups;
  docketId: string;
}

/** Ends with the docket's sends, and never fails. */
async function printDocket(terminal: Printing, due: DuePaper): Promise<void> {
  const { bill, request, kpGroups, needed, docketId } = due;
  const { status = '' } = request;
  const { t } = i18n;
  const named = (addresses: readonly string[]) =>
    addresses.map((address) => addressWithRoles(address, savedPrinters(terminal), t));
  const report = (detail: string) => detail && showKitchenFailure(terminal, { ...bill, status }, detail);
  const miss = (state: 'failed' | 'unknown') => recordMiss(terminal, docketId, state);
  try {
    const job = jobOf(terminal, bill, kpGroups, request);
    const announce = () => showNotice({ title: t('notifier.printingKP'), alertType: 'success' });
    const sends = await printOnEveryPath(terminal, job, announce);
    const ended: KitchenDelivery[] = [];
    for (const deliveries of sends ? [sends.papers, sends.labels] : []) {
      const latest = await deliveries;
      for (const { fate, kpNos } of latest) {
        if (fate !== 'printed' && kpNos.some((kpNo) => needed.has(kpNo))) miss(fate);
      }
      const { failedAddresses, unknownAddresses } = kitchenPrintResult(kpGroups, latest);
      report(wordFailedPrinters(named(failedAddresses), t));
      report(wordUnsurePrinters(named(unknownAddresses), t));
      ended.push(...latest);
    }
    if (sends && isOrder(status)) {
      const stations = stationsWithoutPrinter(terminal, job, kitchenPrintResult(kpGroups, ended)).join(', ');
      if (stations) {
        miss('failed');
        report(t('printingText.noPrinterFor', { stations }));
      }
    }
  } catch (error) {
    console.error('Kitchen printing failed:', error);
    miss('failed');
    report(wordPrintFailure(error, t));
  }
  endDocket(terminal, docketId);
}

async function markAndPrint(terminal: Printing, request: DocketRequest): Promise<void> {
  const { db, now } = terminal;
  const { inputData, sentAs = inputData, openingTransId, status = '', foundOn } = request;
  const { fromTable, fromAutoTable, toTable, toAutoTable } = request;
  const bill = db.get('TransactionV2', openingTransId);
  if (!bill || !canPrint(terminal)) return;
  // What changes an order is printed for stations with screens too, whose tickets follow by themselves.
  const needed = withoutPaperless(terminal, kpGroupsOf(terminal, sentAs), bill.id);
  const kpGroups = status ? kpGroupsOf(terminal, inputData) : needed;
  if (kpGroups.size === 0) return;
  await new Promise<void>((resolve) => {
    db.write((tx) => {
      const docketId = newRecordId();
      const lineIds = inputData.map(({ id }) => id);
      const slip = { fromTable, fromAutoTable, toTable, toAutoTable };
      const docket = { id: docketId, transactionId: foundOn ?? bill.id, status, lineIds, ...slip, createdAt: now() };
      if (needed.size > 0) tx.create('WaitingDocket', docket);
      tx.afterCommit(() => resolve(printDocket(terminal, { bill, request, kpGroups, needed, docketId })));
    });
  });
}

/**
 * Tells the kitchen of these lines on paper, and staff how that went. Called in the write that makes it due, it leaves
 * its mark there and prints after the commit. Ends with its sends, and never fails: a fault here must not stop the
 * selling.
 */
export const setKPDocket = (terminal: Printing, request: DocketRequest): Promise<void> =>
  markAndPrint(terminal, request).catch((error) => console.error('Kitchen printing failed:', error));

const unvoidedLines = ({ db }: Printing, billId: string) => transItemsOf(db, billId).where("status != 'Voided'").all();

/** A void or a move that the kitchen may have missed. Missed orders are among the dishes that a reprint lists. */
function repeatOf({ db }: Printing, docket: WaitingDocket): DocketRequest[] {
  const inputData = docket.lineIds.flatMap((id) => db.get('TransItemV2', id) ?? []);
  const [line] = inputData;
  if (!line || isOrder(docket.status)) return [];
  const { status, fromTable, fromAutoTable, toTable, toAutoTable, transactionId: foundOn } = docket;
  const from = { fromTable, fromAutoTable: fromAutoTable ?? undefined };
  const to = { toTable, toAutoTable: toAutoTable ?? undefined };
  return [{ inputData, openingTransId: line.transactionId, status, ...from, ...to, foundOn, isAgain: true }];
}

/** Prints what is on the bill again, after the voids and moves of it that the kitchen may have missed. */
export async function reprintKitchenDocket(terminal: Printing, billId: string): Promise<void> {
  const { db } = terminal;
  const missed = missedDockets(db, billId);
  if (missed.length > 0 && !canPrint(terminal)) {
    const [title, description] = [i18n.t('printingText.printingFailed'), i18n.t('printingText.noPrinterFound')];
    return showNotice({ title, description, alertType: 'error' });
  }
  const dishes = { inputData: unvoidedLines(terminal, billId), openingTransId: billId, status: 'Reprint' } as const;
  const printing = db.write((tx) => {
    for (const { id } of missed) tx.delete('WaitingDocket', id);
    return [...missed.flatMap((docket) => repeatOf(terminal, docket)), dishes].map((request) =>
      setKPDocket(terminal, request),
    );
  });
  await Promise.all(printing);
}

/**
 * Runs the step that voids a table's bill, and tells the kitchen of the dishes that went with it. A voided bill prints
 * nothing by itself: a cancelled split voids bills whose dishes are still wanted.
 */
export function withVoidedTableDocket(terminal: Printing, billId: string, voidBill: () => void): void {
  const stop = onAnnouncing(terminal, (_, heard) => {
    if (heard.type !== 'linesVoided' || heard.bill.id !== billId) return;
    const { lines: inputData, before: sentAs } = heard;
    void setKPDocket(terminal, { inputData, sentAs, openingTransId: billId, status: 'Voided Table' });
  });
  try {
    voidBill();
  } finally {
    stop();
  }
}
