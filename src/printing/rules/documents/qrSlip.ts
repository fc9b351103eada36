/*
 * Builds the ESC/POS bytes of a slip around a QR code, with the shop's names above it and the
 * bill's number and table where these are given. An absent `shop` or `bill` reaches
 * `escPosDocument` as `undefined` and adds no bytes, so the other chunks keep their order.
 */
import type { TransactionV2 } from '@/core/database';
import { BOLD_OFF, buildQrCommand, escPosDocument, FEED_AND_CUT, INITIALISE } from '../escPos';
import { WIDE_PAPER as paper } from '../paperFormat';
import {
  BLANK_LINE,
  OPENING,
  type PrintContext,
  type PrintedTable,
  pairRows,
  printTime,
  rule,
  type ShopTexts,
  sentenceRows,
  shopNames,
  tableLine,
  wrapped,
} from './parts';

export interface QrSlip {
  shop?: ShopTexts;
  /** Without a title and lines it invites the guest to order. */
  title: string;
  lines: readonly string[];
  url: string;
  bill?: PrintedTable & Pick<TransactionV2, 'receiptNo' | 'startDatetime'>;
}

/**
 * A `url` above 2953 UTF-8 bytes makes `buildQrCommand` throw, and then there is no slip at all.
 */
export function qrSlipDocument(context: PrintContext, { shop, title, lines, url, bill }: QrSlip): Uint8Array {
  const { t } = context;
  return escPosDocument(
    INITIALISE + OPENING,
    shop && shopNames(paper, shop),
    [...wrapped(paper, title || t('printingText.qrOrderingTitle')), BOLD_OFF],
    bill && pairRows(paper, `${t('printingText.rcptNo')}: ${bill.receiptNo}`, tableLine(context, bill, 'colon')),
    [rule(paper), ''],
    sentenceRows(paper, lines.length > 0 ? lines : [t('printingText.scanToOrder')]),
    buildQrCommand(url),
    ['', rule(paper), printTime(context), BLANK_LINE],
    `\n\n\n\n${FEED_AND_CUT}`,
  );
}
