/*
 * Writes papers as text with OPOS escapes for a printer SDK, instead of as ESC/POS bytes. Small
 * helpers put a style prefix before each row and a line end after it, and the paper functions join
 * such pieces into one text; a QR code stands as an item of its own between texts. The wording and
 * figures come from the builders that the byte papers use as well, called with this module's own
 * `paper`. `SDK_PAPERS` offers the functions by the name of the paper.
 */
import {
  formatColumns3x16,
  formatColumns7x20x11,
  formatColumns11x8,
  formatColumns12x13x13,
  formatColumns23x16,
  OPOS,
} from '../columns';
import { DRAWER_PULSE } from '../escPos';
import { type PaperFormat, WIDE_PAPER } from '../paperFormat';
import { billLineRows, paymentRows, statusRow, sumRows, taxHeads, taxRows, totalRow } from './billParts';
import { type KitchenPaper, kitchenLineRows, kitchenTable, kitchenTexts, tableMove } from './kitchenPapers';
import {
  closingLine,
  halfOf,
  type PrintContext,
  printTime,
  printTypeText,
  rule,
  type ShopTexts,
  sentenceRows,
  shopFooters,
  shopHeaders,
  shopRows,
  tableLine,
  wrapped,
} from './parts';
import type { Papers } from './printJob';
import type { QrSlip } from './qrSlip';
import type { Receipt } from './receipt';
import { reportBody, reportTitle } from './reportSlip';
import { SAMPLE_LINK, SAMPLE_SHOP, SAMPLE_THANKS, STARS, sampleSaleRows } from './sampleReceipt';

/** Texts with OPOS escapes, and the QR codes between them. The SDK cuts after each document. */
export type SdkDocument = readonly (string | { qrCode: string })[];

/**
 * One character for each byte, as the SDK takes text. The last is 0xfa, above ASCII, so sending
 * this string as UTF-8 would turn it into two bytes and spoil the command.
 */
export const SDK_DRAWER_PULSE = String.fromCharCode(...DRAWER_PULSE);

/**
 * Shared builders take their columns from the format they are given, so replacing a few here
 * changes the layout without a second set of builders. This `total` serves the sample sale;
 * `receipt` swaps in `formatColumns11x8` for the total of a bill.
 */
const paper: PaperFormat = {
  ...WIDE_PAPER,
  total: WIDE_PAPER.sum,
  tax: formatColumns12x13x13,
  pair: formatColumns23x16,
  kitchenItem: formatColumns3x16,
};

/**
 * The prefix is repeated for each row, with one blank after it. A row of nothing but blanks is
 * emptied, so `normal('')` still gives a line end and serves as the blank line.
 */
const lines = (prefix: string, rows: readonly string[]) =>
  rows.map((row) => `${prefix} ${row.trim() && row}\r\n`).join('');
const normal = (...rows: string[]) => lines(OPOS.normal, rows);
const kitchenNormal = (...rows: string[]) => lines(OPOS.kitchenNormal, rows);
/**
 * Unlike `lines`, this puts no blank after the prefix and keeps a row of blanks as it is.
 */
const flush = (prefix: string, ...rows: string[]) => rows.map((row) => `${prefix}${row}\r\n`).join('');
const shopLines = (prefix: string, rows: readonly string[]) => flush(prefix, ...rows.map((row) => `${row} `));

/**
 * An empty name gives no row at all, and the extra line feed comes only with a second name.
 */
function shopNameLines({ CustDisp1, CustDisp2 }: ShopTexts): string {
  const line = (prefix: string, text: string) => text && shopLines(prefix, shopRows(halfOf(paper), text));
  return line(OPOS.heading, CustDisp1) + line(OPOS.boldWide, CustDisp2) + (CustDisp2 && '\n');
}

function taxSummary(context: PrintContext, { bill, withTaxSummary }: Receipt): string {
  if (!withTaxSummary || bill.taxDtls.length === 0) return '';
  const table = normal(rule({ width: 25 }), paper.tax(...taxHeads(context)), ...taxRows(paper, bill), rule(paper, '='));
  return lines(OPOS.wide, [context.t('printingText.taxSummary')]) + table;
}

function receipt(context: PrintContext, sale: Receipt): SdkDocument {
  const { t } = context;
  const { bill, shop, printType, einvoice } = sale;
  // The pieces are joined with nothing between them, so each must bring its own prefixes and line
  // ends. The number row gets a copy of the context whose `now` is the end of the bill, while the
  // last row keeps the time of printing.
  const text = [
    shopNameLines(shop) + normal('') + shopLines(OPOS.normal, shopHeaders(paper, shop)) + normal(''),
    lines(OPOS.wide, wrapped(halfOf(paper), tableLine(context, bill, 'spaced'))),
    normal(
      '',
      formatColumns7x20x11(
        `${t('printingText.pax')}: ${bill.headCount}`,
        `${t('printingText.op')}: ${bill.tableUserName}`,
        `${t('printingText.pos')}:${context.posId}`,
      ),
      paper.pair(`${t('printingText.rcptNo')}: ${bill.receiptNo}`, printTime({ ...context, now: bill.endDatetime })),
      rule(paper),
    ),
    normal(...billLineRows(context, paper, sale.lines, sale.withCategoryHeadings), rule(paper)),
    normal(...sumRows(context, paper, bill, sale.lines), rule(paper)),
    lines(OPOS.boldWide, [totalRow(context, { ...paper, total: formatColumns11x8 }, bill)]),
    normal(statusRow(context, bill), ...paymentRows(context, paper, bill, printType), rule(paper, '=')),
    taxSummary(context, sale),
    shopLines(OPOS.normal, shopFooters(paper, shop)),
    `${normal('', closingLine(printTypeText(context, printType)), printTime(context))}\n\n\n`,
  ].join('');
  // Without an e-invoice the document is a single text. With one it has three items, since the
  // code must be an item of its own: the receipt with the e-invoice wording, the code, and the
  // final feed.
  if (!einvoice) return [text];
  return [text + normal(...sentenceRows(paper, einvoice.lines)), { qrCode: einvoice.url }, '\r\n\n\n'];
}

/**
 * `lines` is renamed to `wording` here, as it would otherwise hide the module's `lines` helper.
 */
function qrSlip(context: PrintContext, { shop, title, lines: wording, url, bill }: QrSlip): SdkDocument {
  const { t } = context;
  const above = [
    shop ? shopNameLines(shop) : '',
    `${shopLines(OPOS.boldWide, wrapped(halfOf(paper), title || t('printingText.qrOrderingTitle')))}\n${normal('')}`,
    bill ? normal(paper.pair(`${t('printingText.rcptNo')}: ${bill.receiptNo}`, tableLine(context, bill, 'colon'))) : '',
    `${normal(rule(paper))}\n`,
    normal(...sentenceRows(paper, wording.length > 0 ? wording : [t('printingText.scanToOrder')])),
  ];
  // With a bill, the slip shows when that bill started; without one, or without a start time, it
  // shows the context's `now`. `qrSlipDocument` passes the context on unchanged.
  const time = printTime({ ...context, now: bill?.startDatetime ?? context.now });
  return [above.join(''), { qrCode: url }, `${normal('', rule(paper), time)}\n\n`];
}

/**
 * The frame that dockets and table slips share. `headings` go below the printer ids in the same
 * style and are wrapped here, while `body` is inserted as it is and must already have its prefixes
 * and line ends.
 */
function kitchenSlip(context: PrintContext, slip: KitchenPaper, headings: string[], table: string, body: string) {
  const { statusRows, kpIds, covers, cashier } = kitchenTexts(context, slip);
  const pieces = [
    flush(OPOS.kitchenStatus, ...statusRows),
    flush(OPOS.kitchenWide, ...[kpIds, ...headings].flatMap((text) => wrapped(halfOf(paper), text))),
    kitchenNormal('') + flush(OPOS.kitchenTable, ...wrapped(halfOf(paper), table)) + kitchenNormal('', rule(paper)),
    body,
    kitchenNormal(rule(paper), covers, '', cashier, printTime(context), ''),
  ];
  return [`${pieces.join('')}\n\n`];
}

/** The receipt's text and its QR code; the drawer opens between the two. */
export function sdkSampleReceipt({ screen }: PrintContext): { text: string; qrCode: string } {
  const text = [
    lines(OPOS.boldTall, SAMPLE_SHOP.slice(0, 2)),
    normal(...SAMPLE_SHOP.slice(2), '') + lines(OPOS.wide, ['Table: T005']),
    normal(formatColumns7x20x11('Pax: 2', 'OP: Test Cashier', 'POS: POS002')),
    normal(paper.pair('Receipt: #A1-0000050', '21/08/2026, 12:45'), ...sampleSaleRows(paper)),
    normal(STARS, ...SAMPLE_THANKS, '欢迎光临 下次再来 谢谢！', STARS, screen.t('printingText.poweredBy'), ''),
  ].join('');
  return { text, qrCode: SAMPLE_LINK };
}

/**
 * `topUp` is not among these papers, so code that picks a paper by name has to allow for its
 * absence.
 */
export const SDK_PAPERS: Papers<SdkDocument> = {
  receipt,
  qrSlip,
  report(context, type, rows) {
    const title = reportTitle(context, type);
    return [`${normal(title, ...reportBody(context, paper, rows), closingLine(title), printTime(context))}\n\n\n`];
  },
  docket(context, docket) {
    const items = lines(OPOS.kitchenWide, kitchenLineRows(paper, docket));
    const table = kitchenTable(context, docket.table, 'colon');
    return kitchenSlip(context, docket, [docket.categoryName], table, items);
  },
  // The table line names the table that was left, and the move itself takes the place of the
  // items. There is no category, so the printer ids stand without a heading below them.
  tableSlip(context, slip) {
    const move = lines(OPOS.kitchenWide, wrapped(halfOf(paper), tableMove(context, slip)));
    return kitchenSlip(context, slip, [], kitchenTable(context, slip.from, 'colon'), move);
  },
};
