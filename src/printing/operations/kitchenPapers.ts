import { resolveActiveOperator } from '@/core/database';
import { inIdleSlot } from '@/core/idle';
import type { Docket, KitchenSection, TableSlip } from '../rules/documents/kitchenPapers';
import { END_OF_LABELS, labelsDocument } from '../rules/documents/labels';
import type { Papers } from '../rules/documents/printJob';
import { WIDE_PAPERS } from '../rules/documents/widePapers';
import { concatBytes } from '../rules/escPos';
import {
  type DocketStatus,
  inRisingOrder,
  type KitchenDelivery,
  type KitchenPrintResult,
  type KpGroups,
  kitchenPrintResult,
  kpIdsForKpNo,
  type TableSlipStatus,
} from '../rules/kitchenRouting';
import type { Fate } from '../rules/printError';
import {
  holdsAnyRole,
  isKitchenCandidate,
  parseLogicalNames,
  printerAddress,
  printsLabels,
  SMALL_LABEL_ROLE,
} from '../rules/printerRoles';
import { deliver } from './delivery';
import { type DevicePrinter, deliverToDevice } from './devices';
import { type Printing, readPrintContext, savedPrinters } from './printContext';
import { sendRawToPrinter } from './sender';

// Every docket is in its printer's queue before the first wait, and labels are made one order after another, so papers
// come out in the order they were asked for.

/** What one kitchen-printer number has to make, and the printer ids that it goes to on this terminal. */
export interface Station {
  kpNo: number;
  kpIds: string[];
  sections: KitchenSection[];
}

/** The kitchen reads the catalogue's names. What has left the catalogue goes by the line's own. */
function readStations({ db, store }: Printing, kpGroups: KpGroups): Station[] {
  const posId = store.getState().generalSetting.isSelected_POSID;
  const assignments = db.query('KpAssignV2').all();
  return inRisingOrder(kpGroups).map(([kpNo, categories]) => ({
    kpNo,
    kpIds: kpIdsForKpNo(kpNo, posId, assignments),
    sections: inRisingOrder(categories).map(([categoryId, lines]) => ({
      categoryName: db.get('SalesCategoryV2', categoryId)?.categoryName ?? lines[0]?.salesCategoryName ?? '',
      lines: lines.map((line) => ({ ...line, titleName: db.get('ItemV2', line.itemId)?.titleName ?? line.titleName })),
    })),
  }));
}

/** All that the kitchen is to be told, read from the records at once. */
export interface KitchenJob {
  kpGroups: KpGroups;
  stations: readonly Station[];
  /** `isAgain` where the kitchen may have them already. */
  papersOf<Document>(papers: Papers<Document>, station: Station, isAgain?: boolean): Document[];
  /** Dockets come with labels, table slips do not. */
  labels?: { status: DocketStatus; billId?: string };
  /** A second try: only numbers that have nothing but labels get them again. */
  isRepeat?: boolean;
  /** Staff have asked for it again. */
  isAgain?: boolean;
  /** The printer roles that it is for, unless for all. */
  roles?: readonly string[];
}

const isForRole = ({ roles = [] }: KitchenJob, role: string) => roles.length === 0 || roles.includes(role);

/** The part of the job that a printer's roles ask for, if any. */
function shareOf(job: KitchenJob, { logicalName }: { logicalName: string }) {
  const kpIds = new Set(job.stations.flatMap((station) => station.kpIds));
  const roles = parseLogicalNames(logicalName).filter((role) => kpIds.has(role) && isForRole(job, role));
  const served = job.stations.filter((station) => station.kpIds.some((kpId) => roles.includes(kpId)));
  const documents = <Document>(papers: Papers<Document>, isAgain?: boolean) =>
    served.flatMap((station) => job.papersOf(papers, station, isAgain));
  return served.length > 0 ? { kpNos: served.map(({ kpNo }) => kpNo), roles, documents } : undefined;
}

/** One printer's share of a job, on its way. */
export interface KitchenSend extends Omit<KitchenDelivery, 'fate'> {
  /** Nothing when the printer has no such paper. */
  fate: Promise<Fate | undefined>;
}

/** They are apart because a label printer that is off is tried three times as long. */
interface KitchenSends {
  papers: KitchenSend[];
  labels: KitchenSend[];
}

export async function deliveriesOf(sends: readonly KitchenSend[]): Promise<KitchenDelivery[]> {
  const ended = await Promise.all(sends.map(async (send) => ({ ...send, fate: await send.fate })));
  return ended.flatMap(({ fate, ...carried }) => (fate ? { ...carried, fate } : []));
}

/** All papers of one printer travel in one connection. */
export function sendToNetwork(terminal: Printing, job: KitchenJob): KitchenSends {
  const printers = savedPrinters(terminal).filter(isKitchenCandidate);
  const papers = printers.flatMap((printer) => {
    const share = shareOf(job, printer);
    if (!share) return [];
    const { kpNos, roles, documents } = share;
    const bytes = (isAgain?: boolean) => concatBytes(documents(WIDE_PAPERS, isAgain));
    const fate = deliver(printer, bytes(), () => bytes(true), job.isAgain);
    return { address: printerAddress(printer), kpNos, roles, fate };
  });
  const hasDocket = ({ kpIds }: Station) => printers.some((printer) => holdsAnyRole(printer, kpIds));
  const labelled = job.stations.filter((station) => !job.isRepeat || !hasDocket(station));
  const { labels } = job;
  const hasLabels = labels && isForRole(job, SMALL_LABEL_ROLE);
  return { papers, labels: hasLabels ? sendLabels(terminal, labelled, labels.status, labels.billId) : [] };
}

/** These print no labels. */
export function sendToDevices(printers: readonly DevicePrinter[], job: KitchenJob): KitchenSend[] {
  return printers.flatMap((printer) => {
    const share = shareOf(job, printer);
    if (!share) return [];
    const { documents, ...carried } = share;
    const fate = deliverToDevice(printer, documents).then(([arrival]) => arrival?.fate);
    return { address: printer.address, ...carried, fate };
  });
}

function sendLabels(
  terminal: Printing,
  stations: readonly Station[],
  status: DocketStatus,
  billId?: string,
): KitchenSend[] {
  const printers = savedPrinters(terminal).filter(printsLabels);
  if (printers.length === 0) return [];
  const { db, store } = terminal;
  const { userAuth, openTrans } = store.getState();
  const operators = db.query('OperatorV2').all();
  const { operatorInUse } = resolveActiveOperator({
    outlets: [],
    selectedOutletId: null,
    operators,
    session: userAuth,
  });
  const receiptNo = db.get('TransactionV2', billId ?? openTrans.transactionId)?.receiptNo ?? '';
  const order = { status, receiptNo, operatorName: operatorInUse?.operatorName ?? '' };

  const context = readPrintContext(terminal, 'kpPrintingLanguage');
  const labelled = stations.filter(({ sections }) => sections.some(({ lines }) => lines.some(({ qty }) => qty >= 1)));
  if (labelled.length === 0) return [];
  // Letters that must be drawn take their time, for which neither the next tap nor the dockets are to wait.
  const text = inIdleSlot(() => {
    const documents = labelled.map(({ sections }) => labelsDocument(context, { ...order, sections }));
    return documents.join('') + END_OF_LABELS;
  });
  return printers.map((printer) => ({
    address: printerAddress(printer),
    kpNos: labelled.map(({ kpNo }) => kpNo),
    roles: [SMALL_LABEL_ROLE],
    fate: text.then((labels) => sendRawToPrinter(printer.address, printer.port, labels)),
  }));
}

export interface DocketOrder extends Pick<Docket, 'table' | 'covers'>, Pick<KitchenJob, 'isRepeat' | 'roles'> {
  status: DocketStatus;
  /** Labels carry this bill's number, else the open one's. */
  billId?: string;
  isAgain?: boolean;
}

export function docketJob(terminal: Printing, kpGroups: KpGroups, order: DocketOrder): KitchenJob {
  const { table, covers, status, billId, isRepeat, roles } = order;
  const context = readPrintContext(terminal, 'kpPrintingLanguage');
  const bill = terminal.db.get('TransactionV2', billId);
  // A delivery order's remark names what the guest has paid for and the menu lacks.
  const remark = bill?.grabOutletId ? bill.transactionRemark : '';
  return {
    kpGroups,
    stations: readStations(terminal, kpGroups),
    papersOf: (papers, { kpIds, sections }, isAgain = order.isAgain) =>
      sections.map((section) => papers.docket(context, { table, covers, status, isAgain, remark, ...section, kpIds })),
    labels: { status, billId },
    isRepeat,
    isAgain: order.isAgain || status === 'Reprint',
    roles,
  };
}

interface TableMove extends Pick<TableSlip, 'from' | 'to' | 'covers' | 'isAgain'>, Pick<KitchenJob, 'roles'> {
  status: TableSlipStatus;
}

/** A table slip for each kitchen-printer number. */
export function tableSlipJob(terminal: Printing, kpGroups: KpGroups, move: TableMove): KitchenJob {
  const context = readPrintContext(terminal, 'kpPrintingLanguage');
  return {
    kpGroups,
    stations: readStations(terminal, kpGroups),
    papersOf: (papers, { kpIds }, isAgain = move.isAgain) => [papers.tableSlip(context, { ...move, isAgain, kpIds })],
    isAgain: move.isAgain,
    roles: move.roles,
  };
}

async function printOnNetwork(terminal: Printing, job: KitchenJob): Promise<KitchenPrintResult> {
  const { papers, labels } = sendToNetwork(terminal, job);
  return kitchenPrintResult(job.kpGroups, await deliveriesOf([...papers, ...labels]));
}

export const printKpDocket_ethernetEsc = (terminal: Printing, kpGroups: KpGroups, order: DocketOrder) =>
  printOnNetwork(terminal, docketJob(terminal, kpGroups, order));

export const printKpInform_ethernetEsc = (terminal: Printing, kpGroups: KpGroups, move: TableMove) =>
  printOnNetwork(terminal, tableSlipJob(terminal, kpGroups, move));
