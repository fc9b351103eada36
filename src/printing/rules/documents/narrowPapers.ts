import { formatColumns } from '../columnLayout';
import {
  BOLD,
  BOLD_OFF,
  CENTRE,
  CHINESE_MODE,
  DOUBLE_WIDTH,
  escPosDocument,
  FEED_AND_CUT,
  INITIALISE,
  INTERNATIONAL_SET,
  LEFT,
  NORMAL_SIZE,
} from '../escPos';
import { builtInLogoRaster, tryLogoRaster } from '../logoRaster';
import {
  figure,
  formatEscColumns11x10,
  name,
  type PaperFormat,
  quantity,
  remark,
  reportFormats,
  taxFormat,
} from '../paperFormat';
import { billLineRows, paymentRows, statusRow, sumRows, taxHeads, taxRows, totalRow } from './billParts';
import { docketDocument, type KitchenFrame, tableSlipDocument } from './kitchenPapers';
import {
  BLANK_LINE,
  closingLine,
  halfOf,
  OPENING,
  type PrintContext,
  printTime,
  printTypeText,
  rule,
  shopFooters,
  shopHeaders,
  shopNames,
  shortTime,
  tableLine,
  wrapped,
} from './parts';
import type { Papers } from './printJob';
import { einvoiceBlock, memberBlock, type Receipt } from './receipt';
import { type PrintReportRow, type ReportType, reportBody, reportTitle } from './reportSlip';
import { SAMPLE_SHOP, SAMPLE_THANKS, STARS, sampleSaleRows } from './sampleReceipt';
import { topUpDocument } from './topUpSlip';

// The 58 mm papers of a handheld terminal's built-in printer.

export const formatEsc58Columns4x19x7 = (qty: string, title: string, price: string) =>
  formatColumns({ columns: [quantity(4), name(19), figure(7, 'grow')] }, qty, title, price);

/** Printed at double width. */
export const formatEsc58Columns3x12 = (qty: string, title: string) =>
  formatColumns({ columns: [quantity(3), { width: 12, overflow: 'break' }], continuation: '\r\n' }, qty, title);

const formatEsc58Columns18x12 = (left: string, right: string) =>
  formatColumns({ columns: [{ width: 18, overflow: 'break', borrows: true }, figure(12, 'break')] }, left, right);

const formatEsc58Columns14x16 = (left: string, right: string) =>
  formatColumns({ columns: [remark(14), { ...remark(16), align: 'right' }] }, left, right);

const formatEsc58TaxHeader12x8x8 = (...heads: string[]) =>
  formatColumns(
    { columns: [remark(12), { ...remark(8), align: 'centre' }, { ...remark(8), align: 'right' }], gap: '  ' },
    ...heads,
  );

const paper: PaperFormat = {
  width: 32,
  item: formatEsc58Columns4x19x7,
  sum: formatEsc58Columns18x12,
  total: formatEscColumns11x10,
  tax: taxFormat(12, 9),
  pair: formatEsc58Columns14x16,
  kitchenItem: formatEsc58Columns3x12,
  ...reportFormats(13),
};

const LOGO_LIMITS = { maxWidth: 100, maxHeight: 100 };
const NARROW_OPENING = CHINESE_MODE + INTERNATIONAL_SET + CENTRE + BOLD;
const ENDING = `\n\n\n${FEED_AND_CUT}`;

const DOCKET_FRAME: KitchenFrame = { paper, opening: `\n${NARROW_OPENING}`, line: { width: 16 }, ending: ENDING };

function taxSummary(context: PrintContext, { bill, withTaxSummary }: Receipt): string[] {
  if (!withTaxSummary || bill.taxDtls.length === 0) return [];
  const heads = formatEsc58TaxHeader12x8x8(...taxHeads(context));
  return [context.t('printingText.taxSummary'), rule({ width: 17 }), heads, ...taxRows(paper, bill), rule(paper, '=')];
}

function receipt_escCommand_sunmi(context: PrintContext, receipt: Receipt): Uint8Array {
  const { t } = context;
  const { bill, shop, printType } = receipt;
  return escPosDocument(
    INITIALISE,
    tryLogoRaster(shop.rcpt_image_base64, LOGO_LIMITS),
    NARROW_OPENING,
    [...shopNames(paper, shop), ...shopHeaders(paper, shop), BLANK_LINE],
    DOUBLE_WIDTH,
    wrapped(halfOf(paper), tableLine(context, bill, 'spaced')),
    NORMAL_SIZE + BOLD_OFF,
    [
      paper.sum(`${t('printingText.op')}:${bill.tableUserName}`, `${t('printingText.pos')}:${context.posId}`),
      paper.sum(`${t('printingText.rcptNo')}:${bill.receiptNo}`, `${t('printingText.pax')}:${bill.headCount}`),
      LEFT + shortTime(context, bill.endDatetime),
      CENTRE + rule(paper),
      ...billLineRows(context, paper, receipt.lines, receipt.withCategoryHeadings),
      rule(paper),
      ...sumRows(context, paper, bill, receipt.lines, ''),
      rule(paper),
      totalRow(context, paper, bill),
      statusRow(context, bill),
      ...paymentRows(context, paper, bill, printType, ''),
      rule(paper, '='),
      ...taxSummary(context, receipt),
      ...memberBlock(context, paper, receipt),
      ...shopFooters(paper, shop),
      BLANK_LINE,
    ],
    [closingLine(printTypeText(context, printType), 5), printTime(context), BLANK_LINE],
    einvoiceBlock(paper, receipt),
    ENDING,
  );
}

/** With its comma the time would lose its last digit. */
const REPORT_PAPER: PaperFormat = { ...paper, pair: (left, right) => paper.pair(left, right.replace(', ', ' ')) };

function report(context: PrintContext, type: ReportType, rows: readonly PrintReportRow[]): Uint8Array {
  return escPosDocument(
    `${INITIALISE}\n${NARROW_OPENING}`,
    [type, ...reportBody(context, REPORT_PAPER, rows), closingLine(reportTitle(context, type), 5)],
    [printTime(context), BLANK_LINE, ''],
    ENDING,
  );
}

export function sampleReceipt_escCommand_sunmi({ screen }: PrintContext): Uint8Array {
  return escPosDocument(
    INITIALISE,
    builtInLogoRaster(LOGO_LIMITS),
    NARROW_OPENING,
    [...SAMPLE_SHOP, BLANK_LINE, 'Table: T005'],
    BOLD_OFF,
    [
      paper.pair('OP: Test Cashier', 'POS: POS002'),
      paper.pair('Receipt: #A1-0000050', 'Pax: 2'),
      paper.pair('21/08/2026 12:45', ''),
      ...sampleSaleRows({ ...paper, sum: paper.pair }),
      ...[STARS, ...SAMPLE_THANKS, '欢迎光临 下次再来 谢谢!', '# Test Print Receipt #', STARS],
      screen.t('printingText.poweredBy'),
      BLANK_LINE,
    ],
    ENDING,
  );
}

export const NARROW_PAPERS: Papers<Uint8Array> = {
  receipt: receipt_escCommand_sunmi,
  report,
  docket: (context, docket) => docketDocument(context, docket, DOCKET_FRAME),
  tableSlip: (context, slip) => tableSlipDocument(context, slip, { ...DOCKET_FRAME, opening: OPENING }),
  topUp: (context, slip) => topUpDocument(context, slip, (number, date) => [LEFT + number, date]),
};
