/*
 * Turns a bill, its lines and the shop's texts into the ESC/POS bytes of a receipt.
 * `receiptDocument` fixes the order from the logo down to the cut and fills it with rows from
 * shared builders. Size, bold and alignment are printer modes that last until the next command, so
 * moving a chunk can change how the text after it looks. The optional blocks give an empty list or
 * `undefined` when they have nothing to show, and then leave no blank line behind.
 */
import type { TransactionV2, TransItemV2 } from '@/core/database';
import type { EinvoiceReceiptBlock } from '@/invoice/rules/einvoiceReceipt';
import {
  BOLD_OFF,
  buildQrCommand,
  CENTRE,
  DOUBLE_SIZE,
  DOUBLE_WIDTH,
  escPosDocument,
  FEED_AND_CUT,
  INITIALISE,
  LEFT,
  NORMAL_SIZE,
} from '../escPos';
import { tryLogoRaster } from '../logoRaster';
import { formatEscColumns8x18x12, type PaperFormat, WIDE_PAPER as paper } from '../paperFormat';
import { billLineRows, paymentRows, statusRow, sumRows, taxHeads, taxRows, totalRow } from './billParts';
import {
  BLANK_LINE,
  closingLine,
  halfOf,
  type MemberMovement,
  memberLine,
  memberMovementLines,
  OPENING,
  type PrintContext,
  type PrintedMember,
  type PrintType,
  printTime,
  printTypeText,
  rule,
  type ShopTexts,
  sentenceRows,
  shopFooters,
  shopHeaders,
  shopNameBlock,
  shortTime,
  tableLine,
  wrapped,
} from './parts';

export interface Receipt {
  printType: PrintType;
  shop: ShopTexts;
  bill: TransactionV2;
  lines: readonly TransItemV2[];
  membership?: { member: PrintedMember; movement: MemberMovement };
  einvoice: EinvoiceReceiptBlock | null;
  withCategoryHeadings: boolean;
  withTaxSummary: boolean;
}

function taxSummary(context: PrintContext, { bill, withTaxSummary }: Receipt): string[] {
  if (!withTaxSummary || bill.taxDtls.length === 0) return [];
  return [
    context.t('printingText.taxSummary'),
    rule({ width: 25 }),
    paper.tax(...taxHeads(context)),
    ...taxRows(paper, bill),
    rule(paper, '='),
  ];
}

/**
 * Alignment lasts until it is changed, so `CENTRE` before the closing rule keeps the footers below
 * from printing at the left. Printers take an alignment command at the start of a line, which is
 * why both stand in front of their row.
 */
export function memberBlock(context: PrintContext, format: PaperFormat, { membership }: Receipt): string[] {
  if (!membership) return [];
  const { member, movement } = membership;
  return [
    LEFT + memberLine(context, 'memberName', member.name),
    ...(member.email ? [memberLine(context, 'email', member.email)] : []),
    ...memberMovementLines(context, movement),
    CENTRE + rule(format, '='),
  ];
}

/**
 * The result is already encoded, and the outer `escPosDocument` copies such bytes unchanged. A
 * `url` that is too long for a QR code throws here and stops the whole receipt.
 */
export function einvoiceBlock(format: PaperFormat, { einvoice }: Receipt): Uint8Array | undefined {
  if (!einvoice) return undefined;
  return escPosDocument(CENTRE, sentenceRows(format, einvoice.lines), buildQrCommand(einvoice.url), '\n');
}

/** The receipt, a reprint of it, or the bill before payment. */
export function receiptDocument(context: PrintContext, receipt: Receipt): Uint8Array {
  const { t } = context;
  const { bill, shop, printType } = receipt;
  // The table line is wrapped to `halfOf(paper)` because both sizes set before it print characters
  // twice as wide. `NORMAL_SIZE` must follow before the column rows, which are laid out for single
  // width.
  return escPosDocument(
    INITIALISE,
    tryLogoRaster(shop.rcpt_image_base64),
    OPENING + shopNameBlock(paper, shop),
    [...shopHeaders(paper, shop), BLANK_LINE],
    context.language === 'cn' ? DOUBLE_SIZE : DOUBLE_WIDTH,
    wrapped(halfOf(paper), tableLine(context, bill, 'spaced')),
    NORMAL_SIZE + BOLD_OFF,
    [
      formatEscColumns8x18x12(
        `${t('printingText.pax')}:${bill.headCount}`,
        `${t('printingText.op')}:${bill.tableUserName}`,
        `${t('printingText.pos')}:${context.posId}`,
      ),
      paper.pair(`${t('printingText.rcptNo')}:${bill.receiptNo}`, shortTime(context, bill.endDatetime)),
      rule(paper),
      ...billLineRows(context, paper, receipt.lines, receipt.withCategoryHeadings),
      rule(paper),
      ...sumRows(context, paper, bill, receipt.lines),
      rule(paper),
      totalRow(context, paper, bill),
      statusRow(context, bill),
      ...paymentRows(context, paper, bill, printType),
      rule(paper, '='),
      ...taxSummary(context, receipt),
      ...memberBlock(context, paper, receipt),
      ...shopFooters(paper, shop),
      BLANK_LINE,
      closingLine(printTypeText(context, printType)),
      printTime(context),
      BLANK_LINE,
    ],
    einvoiceBlock(paper, receipt),
    `\n\n${FEED_AND_CUT}`,
  );
}
