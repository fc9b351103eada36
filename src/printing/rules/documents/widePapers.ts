import { docketDocument, tableSlipDocument } from './kitchenPapers';
import type { Papers } from './printJob';
import { qrSlipDocument } from './qrSlip';
import { receiptDocument } from './receipt';
import { reportDocument } from './reportSlip';
import { topUpDocument } from './topUpSlip';

/** The 80 mm papers of network printers. */
export const WIDE_PAPERS: Papers<Uint8Array> = {
  receipt: receiptDocument,
  report: reportDocument,
  docket: docketDocument,
  tableSlip: tableSlipDocument,
  topUp: topUpDocument,
  qrSlip: qrSlipDocument,
};
