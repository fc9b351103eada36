/*
 * Builds the slip for a member's top-up or purchase as ESC/POS bytes. `topUpDocument` sets the
 * shop's texts around the rows from `topUpRows`, going to the left for those rows and back to the
 * centre for the footers.
 */
import type { MembershipTransaction } from '@/core/database';
import { BOLD_OFF, CENTRE, escPosDocument, FEED_AND_CUT, INITIALISE, LEFT, NORMAL_SIZE } from '../escPos';
import { WIDE_PAPER as paper } from '../paperFormat';
import { printable } from '../printable';
import {
  BLANK_LINE,
  closingLine,
  creditText,
  type MemberMovement,
  memberLine,
  memberMovementLines,
  OPENING,
  type PrintContext,
  type PrintedMember,
  type PrintType,
  pairRows,
  printTime,
  printTypeText,
  rule,
  type ShopTexts,
  shopFooters,
  shopHeaders,
  shopNameBlock,
  shortTime,
} from './parts';

export interface TopUpSlip {
  printType: PrintType;
  shop: ShopTexts;
  /** One with a bill is a purchase. */
  entry: MemberMovement & Pick<MembershipTransaction, 'receiptNo' | 'startDatetime' | 'transactionId'>;
  /** The member may have been deleted since. */
  member?: PrintedMember;
}

/**
 * A missing member or email leaves an empty text, not a missing row, and prints as a blank line.
 * Without a member there are thus three blank lines above the movement and three below it.
 */
function topUpRows(context: PrintContext, { entry, member }: TopUpSlip): string[] {
  return [
    context.screen.t(entry.transactionId ? 'transaction.purchase' : 'membershipPrintingSettings.memberTopUp'),
    member ? memberLine(context, 'memberName', member.name) : '',
    member?.email ? memberLine(context, 'email', member.email) : '',
    '',
    ...memberMovementLines(context, entry),
    '',
    member ? memberLine(context, 'totalPoints', member.memberPoints) : '',
    member ? memberLine(context, 'totalCredits', creditText(member.memberCredit)) : '',
  ];
}

const wideNumberAndDate = (number: string, date: string) => pairRows(paper, number, date);

/**
 * `numberAndDate` lets a caller lay out these two texts in its own way and keep the rest of the
 * slip. It gets the number after `printable` has been applied, and must return finished rows.
 */
export function topUpDocument(context: PrintContext, slip: TopUpSlip, numberAndDate = wideNumberAndDate): Uint8Array {
  const { shop, entry, printType } = slip;
  const number = printable(`${context.t('printingText.rcptNo')}:${entry.receiptNo}`);
  return escPosDocument(
    INITIALISE + OPENING + shopNameBlock(paper, shop),
    shopHeaders(paper, shop),
    NORMAL_SIZE + BOLD_OFF,
    [BLANK_LINE, ...numberAndDate(number, shortTime(context, entry.startDatetime)), rule(paper)],
    LEFT,
    topUpRows(context, slip),
    CENTRE,
    [rule(paper), ...shopFooters(paper, shop), BLANK_LINE],
    [closingLine(printTypeText(context, printType)), printTime(context), BLANK_LINE],
    `\n\n${FEED_AND_CUT}`,
  );
}
