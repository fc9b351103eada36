import { newRecordId, type TransactionV2, type TransItemV2, transItemsOf, type WaitingDocket } from '@/core/database';
import { groupBy } from '@/core/lists';
import { type Notice, showNotice, withdrawNoticeWhen } from '@/core/notices';
import { sleep } from '@/core/timers';
import { i18n, printedStatusWord } from '@/resources/texts';
import { onAnnouncing } from '@/sales/operations/announcements';
import { isLive } from '@/sales/rules/billStatus';
import { wordLines } from '@/sales/rules/wordLines';
import { wordBillPlace } from '@/tables/operations/billPlace';
import {
  groupLinesByKpNo,
  type KitchenLine,
  type KitchenPrintResult,
  type KpGroups,
  kitchenPrintResult,
  linesUnder,
} from '../rules/kitchenRouting';
import { PrintError, wordFailedPrinters, wordPrintFailure, wordUnsurePrinters } from '../rules/printError';
import { addressWithRoles, SMALL_LABEL_ROLE, servesKitchen } from '../rules/printerRoles';
import { devicePrinters } from './devices';
import {
  type DocketOrder,
  deliveriesOf,
  docketJob,
  type KitchenJob,
  type KitchenSend,
  sendToDevices,
  sendToNetwork,
  tableSlipJob,
} from './kitchenPapers';
import {
  assignedKpIds,
  canPrint,
  hasOtherTill,
  isOnScreen,
  KITCHEN_BANNER_MS,
  tellOfUnserved,
  withoutPaperless,
} from './kitchenReach';
import { type Printing, savedPrinters } from './printContext';
import { isOutOfPaper } from './sender';
import {
  endDocket,
  isOrder,
  isVoid,
  linesOfDocket,
  missedDockets,
  narrowDocket,
  noteMiss,
  rolesWithout,
} from './waitingDockets';

const PAUSE_MS = 200;

type SentLine = KitchenLine & Pick<TransItemV2, 'id' | 'kitchenSentAt'>;

export interface DocketRequest {
  inputData: readonly SentLine[];
  /** The lines as they were sent, when these are others. */
  sentAs?: readonly SentLine[];
  openingTransId: string;
  status?: WaitingDocket['status'];
  /** The status of its mark, when that is another: an order that surely never came out stays a new one. */
  markedAs?: WaitingDocket['status'];
  /** These four are for table slips. */
  fromTable?: string;
  fromAutoTable?: boolean;
  toTable?: string;
  toAutoTable?: boolean;
  /** The bill on which staff will look for it, when that is another. */
  foundOn?: string;
  /** The kitchen may have it already, and reads so. */
  isAgain?: boolean;
  /** The printer roles that it is for, unless for all. */
  roles?: readonly string[];
}

export function kpGroupsOf<Line extends KitchenLine>(
  { db }: Pick<Printing, 'db'>,
  lines: readonly Line[],
): KpGroups<Line> {
  return groupLinesByKpNo(lines, (itemId) => db.get('ItemV2', itemId)?.kpList);
}

/** Tells staff which tables the kitchen may not have heard of, and what, unless it is an order or differs. */
function showKitchenFailure(
  terminal: Printing,
  papers: readonly Pick<WaitingDocket, 'transactionId' | 'status'>[],
  detail: string,
  notice: Partial<Notice> = {},
): void {
  const bills = papers.flatMap(({ transactionId }) => terminal.db.get('TransactionV2', transactionId) ?? []);
  const tables = new Set(bills.map((bill) => wordBillPlace(terminal, bill)));
  const [status, ...others] = new Set(papers.map((paper) => paper.status));
  const word = status && others.length === 0 && printedStatusWord(status, i18n.language);
  showNotice({
    title: i18n.t('printingText.printingFailed'),
    description: [[...tables].join(', '), word, detail].filter(Boolean).join(' · '),
    alertType: 'error',
    duration: KITCHEN_BANNER_MS,
    ...notice,
  });
}

/** In one banner, which leaves once staff have dealt with all of them. */
export function showMissedDockets(
  terminal: Printing,
  readMissed: () => readonly WaitingDocket[],
  detail: string,
  { key, title }: { key: string; title?: string },
): void {
  showKitchenFailure(terminal, readMissed(), detail, { key, ...(title && { title }) });
  withdrawNoticeWhen(
    () => readMissed().length === 0,
    key,
    (listener) => terminal.db.onChange('WaitingDocket', listener),
  );
}

function showPrinterFailure(terminal: Printing, address: string): void {
  const { db } = terminal;
  const { t } = i18n;
  const readMissed = () => missedDockets(db).filter((docket) => docket.address === address);
  const wordPrinters = readMissed().some(({ state }) => state === 'unknown') ? wordUnsurePrinters : wordFailedPrinters;
  const detail = wordPrinters([addressWithRoles(address, savedPrinters(terminal), t)], t);
  const title = t(isOutOfPaper(address) ? 'printingText.printerOffline' : 'printingText.printingFailed');
  showMissedDockets(terminal, readMissed, detail, { title, key: `printer ${address}` });
}

/** On the network, the SDK and the built-in printer. */
async function printOnEveryPath(terminal: Printing, job: KitchenJob, onStart?: () => void) {
  const { papers, labels } = sendToNetwork(terminal, job);
  const isUnderWay = papers.length + labels.length > 0;
  if (isUnderWay) onStart?.();
  const onDevices = sendToDevices((await devicePrinters(terminal)).filter(servesKitchen), job);
  if (!isUnderWay && onDevices.length > 0) onStart?.();
  return { papers: [...papers, ...onDevices], labels };
}

/** Prints ready groups and shows nothing: the caller learns what became of each number. */
export async function printKpReceipt(
  terminal: Printing,
  kpGroups: KpGroups,
  order: DocketOrder,
): Promise<KitchenPrintResult> {
  if (kpGroups.size === 0) {
    console.warn('Invalid printing data provided.');
    return { outcomes: new Map(), deliveries: [] };
  }
  if (!canPrint(terminal)) throw new PrintError('noKitchenPrinter');
  const sends = await printOnEveryPath(terminal, docketJob(terminal, kpGroups, order));
  const papers = await deliveriesOf(sends.papers);
  const dependsOnLabels = [...kpGroups.keys()].some((kpNo) => !papers.some(({ kpNos }) => kpNos.includes(kpNo)));
  const labels = dependsOnLabels ? await deliveriesOf(sends.labels) : [];
  await sleep(PAUSE_MS);
  return kitchenPrintResult(kpGroups, [...papers, ...labels]);
}

function jobOf(terminal: Printing, bill: TransactionV2, kpGroups: KpGroups, request: DocketRequest): KitchenJob {
  const { status = '', fromTable = '', toTable = '', isAgain, roles } = request;
  const { headCount: covers, isAutoTable } = bill;
  if (status !== 'Change Table' && status !== 'Merge Table') {
    return docketJob(terminal, kpGroups, { table: bill, covers, status, billId: bill.id, isAgain, roles });
  }
  const from = { tableName: fromTable, isAutoTable: request.fromAutoTable ?? isAutoTable };
  const to = { tableName: toTable, isAutoTable: request.toAutoTable ?? isAutoTable };
  return tableSlipJob(terminal, kpGroups, { from, to, covers, status, isAgain, roles });
}

interface DuePaper {
  bill: TransactionV2;
  request: DocketRequest;
  kpGroups: KpGroups<SentLine>;
  /** The numbers whose station learns of it in no other way. */
  needed: KpGroups;
  docketId: string;
}

/** On a board a void shows by itself, unless the till that had sent the dish is closed. */
function tellOfUnheardVoid(terminal: Printing, { bill, request }: DuePaper): void {
  const { status = '', inputData } = request;
  const foreign = inputData.filter(({ kitchenSentAt }) => !kitchenSentAt);
  if (!isVoid(status) || foreign.length === 0 || hasOtherTill(terminal, bill)) return;
  const title = i18n.t('printingText.tellKitchen');
  showKitchenFailure(terminal, [{ transactionId: bill.id, status }], wordLines(foreign), { title });
}

/** Ends with the docket's sends, and never fails. What a printer misses is marked at once, with its stations alone. */
async function printDocket(terminal: Printing, due: DuePaper): Promise<void> {
  const { bill, request, kpGroups, needed, docketId } = due;
  const { status = '', inputData, isAgain } = request;
  const { t } = i18n;
  const underWay = new Set<KitchenSend>();

  function carriedBy(...sends: KitchenSend[]) {
    const kpNos = sends.flatMap((send) => send.kpNos).filter((kpNo) => needed.has(kpNo));
    const lineIds = kpNos.flatMap((kpNo) => linesUnder(kpGroups, kpNo)).map(({ id }) => id);
    return { roles: [...new Set(sends.flatMap(({ roles }) => roles))], lineIds: [...new Set(lineIds)] };
  }

  async function follow(send: KitchenSend): Promise<readonly number[]> {
    const fate = await send.fate;
    underWay.delete(send);
    const isMissed = fate && fate !== 'printed';
    if (isMissed && noteMiss(terminal, docketId, { state: fate, address: send.address, ...carriedBy(send) }))
      showPrinterFailure(terminal, send.address);
    if (underWay.size > 0) narrowDocket(terminal, docketId, carriedBy(...underWay));
    return fate ? send.kpNos : [];
  }

  try {
    const job = jobOf(terminal, bill, kpGroups, request);
    const announce = () => showNotice({ title: t('notifier.printingKP'), alertType: 'success' });
    const { papers, labels } = await printOnEveryPath(terminal, job, announce);
    for (const send of [...papers, ...labels]) underWay.add(send);
    const taken = (await Promise.all([...underWay].map(follow))).flat();
    if (isAgain && taken.length === 0) throw new PrintError('noKitchenPrinter');
    const untaken = isAgain ? [] : job.stations.filter(({ kpNo }) => needed.has(kpNo) && !taken.includes(kpNo));
    const unseen = untaken.filter((station) => !isOnScreen(terminal, station));
    if (isOrder(status)) tellOfUnserved(terminal, unseen, status === 'Reprint');
    else if (unseen.length < untaken.length) tellOfUnheardVoid(terminal, due);
  } catch (error) {
    console.error('Kitchen printing failed:', error);
    noteMiss(terminal, docketId, {
      state: 'failed',
      roles: request.roles ?? [],
      lineIds: inputData.map(({ id }) => id),
    });
    showKitchenFailure(terminal, [{ transactionId: bill.id, status }], wordPrintFailure(error, t));
  }
  endDocket(terminal, docketId);
}

async function markAndPrint(terminal: Printing, request: DocketRequest): Promise<void> {
  const { db, now } = terminal;
  const { inputData, sentAs = inputData, openingTransId, status = '', markedAs = status, foundOn, roles } = request;
  const { fromTable, fromAutoTable, toTable, toAutoTable } = request;
  const bill = db.get('TransactionV2', openingTransId);
  if (!bill) return;
  // What changes an order is printed for stations with screens too, whose tickets follow by themselves.
  const needed = withoutPaperless(terminal, kpGroupsOf(terminal, sentAs), bill.id);
  const kpGroups = status ? kpGroupsOf(terminal, inputData) : needed;
  if (kpGroups.size === 0) return;
  await new Promise<void>((resolve) => {
    db.write((tx) => {
      const docketId = newRecordId();
      if (needed.size > 0 && canPrint(terminal)) {
        const lineIds = inputData.map(({ id }) => id);
        const slip = { fromTable, fromAutoTable, toTable, toAutoTable };
        const docket = {
          transactionId: foundOn ?? bill.id,
          status: markedAs,
          lineIds,
          roles,
          ...slip,
          createdAt: now(),
        };
        tx.create('WaitingDocket', { id: docketId, ...docket });
      }
      tx.afterCommit(() => resolve(printDocket(terminal, { bill, request, kpGroups, needed, docketId })));
    });
  });
}

/** A void goes only where the dish may be known: others would take the same dish of another order off the stove. */
function forThoseConcerned(terminal: Printing, request: DocketRequest): DocketRequest[] {
  if (!isVoid(request.status ?? '')) return [request];
  const groups = groupBy(request.inputData, ({ id }) => rolesWithout(terminal, id).join('\n'));
  return [...groups].flatMap(([without, inputData]) => {
    if (!without) return { ...request, inputData };
    const all = [...assignedKpIds(terminal), SMALL_LABEL_ROLE];
    const roles = all.filter((role) => !without.split('\n').includes(role));
    return roles.length > 0 ? { ...request, inputData, roles } : [];
  });
}

/**
 * Tells the kitchen of these lines on paper, and staff how that went. Called in the write that makes it due, it leaves
 * its mark there and prints after the commit. Ends with its sends, and never fails: a fault here must not stop the
 * selling.
 */
export async function setKPDocket(terminal: Printing, request: DocketRequest): Promise<void> {
  try {
    await Promise.all(forThoseConcerned(terminal, request).map((each) => markAndPrint(terminal, each)));
  } catch (error) {
    console.error('Kitchen printing failed:', error);
  }
}

function repeatOf({ db }: Printing, docket: WaitingDocket): DocketRequest[] {
  const { transactionId: openingTransId, fromTable, fromAutoTable, toTable, toAutoTable, roles } = docket;
  const inputData = linesOfDocket(db, docket);
  if (inputData.length === 0) return [];
  const status = isOrder(docket.status) ? 'Reprint' : docket.status;
  const markedAs = docket.state === 'failed' ? docket.status : status;
  const from = { fromTable, fromAutoTable: fromAutoTable ?? undefined };
  const to = { toTable, toAutoTable: toAutoTable ?? undefined };
  return [{ inputData, openingTransId, status, markedAs, ...from, ...to, roles, isAgain: true }];
}

async function printAgain(terminal: Printing, billId: string, dishes: 'missed' | 'all'): Promise<void> {
  if (!canPrint(terminal)) {
    const [title, description] = [i18n.t('printingText.printingFailed'), i18n.t('printingText.noPrinterFound')];
    return showNotice({ title, description, alertType: 'error' });
  }
  const printing = terminal.db.write((tx) => {
    const missed = missedDockets(tx, billId);
    for (const { id } of missed) tx.delete('WaitingDocket', id);
    const orders = missed.filter(({ status }) => isOrder(status));
    // First what no longer holds: the dishes are printed as they are now.
    const changes = missed.filter((docket) => !orders.includes(docket)).flatMap((docket) => repeatOf(terminal, docket));
    const inputData = transItemsOf(tx, billId).all().filter(isLive);
    const all = { inputData, openingTransId: billId, status: 'Reprint' } as const;
    const wanted = dishes === 'all' ? [all] : orders.flatMap((docket) => repeatOf(terminal, docket));
    return [...changes, ...wanted].map((request) => setKPDocket(terminal, request));
  });
  await Promise.all(printing);
}

/** Prints all that is on the bill again, after the voids and moves of it that the kitchen may have missed. */
export const reprintKitchenDocket = (terminal: Printing, billId: string) => printAgain(terminal, billId, 'all');

/** Prints what the kitchen may have missed of the bill, at the printers that it missed there. */
export const reprintMissedDockets = (terminal: Printing, billId: string) => printAgain(terminal, billId, 'missed');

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
