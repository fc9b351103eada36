import { resolveActiveOperator } from '@/core/database';
import { docketDocument, type KitchenSection, tableSlipDocument } from '../rules/documents/kitchenPapers';
import { END_OF_LABELS, labelsDocument } from '../rules/documents/labels';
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
import { holdsAnyRole, isKitchenCandidate, printerAddress, printsLabels } from '../rules/printerRoles';
import { deliver } from './delivery';
import { type Printing, readPrintContext, savedPrinters } from './printContext';
import { sendRawToPrinter } from './sender';

// Every send is in its printer's queue before the first wait, so papers come out in the order they were asked for.

/** What one kitchen-printer number has to make, and the printer ids that it goes to on this terminal. */
interface Station {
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

/** All papers of one printer travel in one connection. */
function sendPapers(
  terminal: Printing,
  stations: readonly Station[],
  papersOf: (station: Station) => Uint8Array[],
): Promise<KitchenDelivery>[] {
  return savedPrinters(terminal)
    .filter(isKitchenCandidate)
    .flatMap((printer) => {
      const served = stations.filter(({ kpIds }) => holdsAnyRole(printer, kpIds));
      if (served.length === 0) return [];
      const carried = { address: printerAddress(printer), kpNos: served.map(({ kpNo }) => kpNo) };
      return deliver(printer, concatBytes(served.flatMap(papersOf))).then((hasArrived) => ({ ...carried, hasArrived }));
    });
}

function sendLabels(
  terminal: Printing,
  stations: readonly Station[],
  status: DocketStatus,
  billId?: string,
): Promise<KitchenDelivery>[] {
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
  const labelled = stations
    .map(({ kpNo, sections }) => ({ kpNo, labels: labelsDocument(context, { ...order, sections }) }))
    .filter(({ labels }) => labels);
  if (labelled.length === 0) return [];
  const text = labelled.map(({ labels }) => labels).join('') + END_OF_LABELS;
  return printers.map(async (printer) => ({
    address: printerAddress(printer),
    kpNos: labelled.map(({ kpNo }) => kpNo),
    hasArrived: await sendRawToPrinter(printer.address, printer.port, text),
  }));
}

/** Dockets and labels; ends with the last send. Labels carry the number of `billId`, else of the open bill. */
export async function printKpDocket_ethernetEsc(
  terminal: Printing,
  kpGroups: KpGroups,
  tableName: string,
  covers: number,
  status: DocketStatus,
  isAutoTable: boolean,
  billId?: string,
): Promise<KitchenPrintResult> {
  const context = readPrintContext(terminal, 'kpPrintingLanguage');
  const stations = readStations(terminal, kpGroups);
  const order = { status, covers, table: { tableName, isAutoTable } };
  const dockets = sendPapers(terminal, stations, ({ kpIds, sections }) =>
    sections.map((section) => docketDocument(context, { ...order, ...section, kpIds })),
  );
  const labels = sendLabels(terminal, stations, status, billId);
  return kitchenPrintResult(kpGroups, await Promise.all([...dockets, ...labels]));
}

/** A table slip for each kitchen-printer number; ends with the last send. */
export async function printKpInform_ethernetEsc(
  terminal: Printing,
  kpGroups: KpGroups,
  covers: number,
  status: TableSlipStatus,
  fromTable: string,
  toTable: string,
  fromIsAuto: boolean,
  toIsAuto: boolean,
): Promise<KitchenPrintResult> {
  const context = readPrintContext(terminal, 'kpPrintingLanguage');
  const from = { tableName: fromTable, isAutoTable: fromIsAuto };
  const to = { tableName: toTable, isAutoTable: toIsAuto };
  const slips = sendPapers(terminal, readStations(terminal, kpGroups), ({ kpIds }) => [
    tableSlipDocument(context, { status, covers, from, to, kpIds }),
  ]);
  return kitchenPrintResult(kpGroups, await Promise.all(slips));
}
