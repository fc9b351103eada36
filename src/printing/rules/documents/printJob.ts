import type { Docket, TableSlip } from './kitchenPapers';
import type { PrintContext } from './parts';
import type { QrSlip } from './qrSlip';
import type { Receipt } from './receipt';
import type { PrintReportRow, ReportType } from './reportSlip';
import type { TopUpSlip } from './topUpSlip';

/** The documents of one kind of printer, in the form that it takes them. Not every kind has the last two. */
export interface Papers<Document> {
  receipt(context: PrintContext, receipt: Receipt): Document;
  report(context: PrintContext, type: ReportType, rows: readonly PrintReportRow[]): Document;
  docket(context: PrintContext, docket: Docket): Document;
  tableSlip(context: PrintContext, slip: TableSlip): Document;
  topUp?(context: PrintContext, slip: TopUpSlip): Document;
  qrSlip?(context: PrintContext, slip: QrSlip): Document;
}

/** What is to be printed, on whichever kind of printer it comes to. */
export type PrintJob = <Document>(papers: Papers<Document>) => (Document | undefined)[];
