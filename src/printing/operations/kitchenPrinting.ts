import { transItemsOf } from '@/core/database';
import { showNotice } from '@/core/notices';
import { perTerminal } from '@/core/terminal';
import { sleep } from '@/core/timers';
import { i18n } from '@/resources/texts';
import { tableWordingText } from '@/tables/rules/tableLabels';
import type { PrintedTable } from '../rules/documents/parts';
import {
  type DocketStatus,
  groupLinesByKpNo,
  type KitchenLine,
  type KitchenPrintResult,
  type KpGroups,
  kitchenPrintResult,
  type TableSlipStatus,
} from '../rules/kitchenRouting';
import { PrintError, wordFailedPrinters, wordPrintFailure } from '../rules/printError';
import { addressWithRoles, servesKitchen } from '../rules/printerRoles';
import { devicePrinters } from './devices';
import {
  type DocketOrder,
  docketJob,
  type KitchenJob,
  type KitchenSends,
  sendToDevices,
  sendToNetwork,
  tableSlipJob,
} from './kitchenPapers';
import { type Printing, readPrintContext, savedPrinters } from './printContext';

const PAUSE_MS = 200;
/** Whoever sent the order has turned to the next guest by the time a printer is given up. */
const FAILURE_BANNER_MS = 20_000;

export interface DocketRequest {
  inputData: readonly KitchenLine[];
  openingTransId: string;
  status?: DocketStatus | TableSlipStatus;
  /** These three are for table slips. */
  fromTable?: string;
  toTable?: string;
  toAutoTable?: boolean;
}

/** Of the numbers of a new order, those that kitchen screens serve without paper. Asked after the order's commit. */
type PaperlessKpNos = (kpNos: number[], order: { billId: string; kpGroups: KpGroups }) => Iterable<number>;

const paperlessSources = perTerminal(() => new Set<PaperlessKpNos>());

/** Returns the function that takes it back. */
export function providePaperlessKpNos(terminal: Pick<Printing, 'db'>, source: PaperlessKpNos): () => void {
  paperlessSources(terminal).add(source);
  return () => void paperlessSources(terminal).delete(source);
}

function withoutPaperless(terminal: Printing, kpGroups: KpGroups, billId: string): KpGroups {
  const onPaper = new Map(kpGroups);
  for (const source of paperlessSources(terminal)) {
    try {
      for (const kpNo of source([...kpGroups.keys()], { billId, kpGroups })) onPaper.delete(kpNo);
    } catch (error) {
      console.error('The kitchen screens could not say what they serve, so it goes on paper:', error);
    }
  }
  return onPaper;
}

export const hasKitchenPrinters = (terminal: Printing) => savedPrinters(terminal).some(servesKitchen);

export function kpGroupsOf({ db }: Pick<Printing, 'db'>, lines: readonly KitchenLine[]): KpGroups {
  return groupLinesByKpNo(lines, (itemId) => db.get('ItemV2', itemId)?.kpList);
}

/** Tells staff which table the kitchen may not have heard of. */
export function showKitchenFailure(terminal: Printing, table: PrintedTable, detail: string): void {
  const { wording, screen } = readPrintContext(terminal);
  const { t, language } = screen;
  const defaults = { table: t('transaction.table'), openNo: t('transaction.tableNo') };
  const label = tableWordingText({ wording, language, defaults, fixed: !table.isAutoTable, number: table.tableName });
  showNotice({
    title: t('printingText.printingFailed'),
    description: `${label} · ${detail}`,
    alertType: 'error',
    duration: FAILURE_BANNER_MS,
  });
}

/** On the network, the SDK and the built-in printer. Nothing when the terminal has no kitchen printer on any of them. */
async function printOnEveryPath(
  terminal: Printing,
  job: KitchenJob,
  onStart?: () => void,
): Promise<KitchenSends | undefined> {
  const hasOwn = hasKitchenPrinters(terminal);
  const { papers, labels } = sendToNetwork(terminal, job);
  if (hasOwn) onStart?.();
  const others = (await devicePrinters(terminal)).filter(servesKitchen);
  if (!hasOwn && others.length === 0) return undefined;
  if (!hasOwn) onStart?.();
  return { papers: Promise.all([papers, sendToDevices(others, job)]).then((paths) => paths.flat()), labels };
}

/** Prints ready groups and shows nothing: the caller learns what became of each number. */
export async function printKpReceipt(
  terminal: Printing,
  kpGroups: KpGroups,
  order: DocketOrder,
): Promise<KitchenPrintResult> {
  if (kpGroups.size === 0) {
    console.warn('Invalid printing data provided.');
    return { outcomes: new Map(), failedAddresses: [] };
  }
  const sends = await printOnEveryPath(terminal, docketJob(terminal, kpGroups, order));
  if (!sends) throw new PrintError('noKitchenPrinter');
  const papers = await sends.papers;
  const dependsOnLabels = [...kpGroups.keys()].some((kpNo) => !papers.some(({ kpNos }) => kpNos.includes(kpNo)));
  const labels = dependsOnLabels ? await sends.labels : [];
  await sleep(PAUSE_MS);
  return kitchenPrintResult(kpGroups, [...papers, ...labels]);
}

/** Tells the kitchen of these lines on paper, and staff how that went. Ends with its sends, and never fails. */
export async function setKPDocket(terminal: Printing, request: DocketRequest): Promise<void> {
  const { inputData, openingTransId, status = '', fromTable = '', toTable = '' } = request;
  const bill = terminal.db.get('TransactionV2', openingTransId);
  if (!bill?.headCount || !bill.tableName) return;
  const covers = bill.headCount;
  const isAutoTable = bill.isAutoTable === true;
  try {
    const allGroups = kpGroupsOf(terminal, inputData);
    const groups = status ? allGroups : withoutPaperless(terminal, allGroups, bill.id);
    if (groups.size === 0) return;
    const from = { tableName: fromTable, isAutoTable };
    const to = { tableName: toTable, isAutoTable: request.toAutoTable ?? isAutoTable };
    const job =
      status === 'Change Table' || status === 'Merge Table'
        ? tableSlipJob(terminal, groups, { from, to, covers, status })
        : docketJob(terminal, groups, { table: bill, covers, status, billId: bill.id });
    const announce = () => showNotice({ title: i18n.t('notifier.printingKP'), alertType: 'success' });
    const sends = await printOnEveryPath(terminal, job, announce);
    for (const deliveries of sends ? [sends.papers, sends.labels] : []) {
      const { failedAddresses } = kitchenPrintResult(groups, await deliveries);
      const failed = failedAddresses.map((address) => addressWithRoles(address, savedPrinters(terminal)));
      if (failed.length > 0) showKitchenFailure(terminal, bill, wordFailedPrinters(failed, i18n.t));
    }
  } catch (error) {
    console.error('Kitchen printing failed:', error);
    showKitchenFailure(terminal, bill, wordPrintFailure(error, i18n.t));
  }
}

const unvoidedLines = ({ db }: Printing, billId: string) => transItemsOf(db, billId).where("status != 'Voided'").all();

export function reprintKitchenDocket(terminal: Printing, billId: string): Promise<void> {
  return setKPDocket(terminal, {
    inputData: unvoidedLines(terminal, billId),
    openingTransId: billId,
    status: 'Reprint',
  });
}

/**
 * Runs the step that voids a table's bill, and then tells the kitchen of the lines as they were before it. A voided
 * bill prints nothing by itself: a cancelled split voids bills whose dishes are still wanted.
 */
export function withVoidedTableDocket(terminal: Printing, billId: string, voidBill: () => void): void {
  const inputData = unvoidedLines(terminal, billId);
  voidBill();
  void setKPDocket(terminal, { inputData, openingTransId: billId, status: 'Voided Table' });
}
