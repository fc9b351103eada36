import { printedStatusWord } from '@/resources/texts';
import { modifierNames } from '@/sales/rules/modifiers';
import { DOUBLE_SIZE, DOUBLE_WIDTH, escPosDocument, FEED_AND_CUT, INITIALISE } from '../escPos';
import type { DocketStatus, KitchenLine, TableSlipStatus } from '../kitchenRouting';
import { type PaperFormat, WIDE_PAPER } from '../paperFormat';
import { printable } from '../printable';
import {
  BLANK_LINE,
  OPENING,
  type PrintContext,
  type PrintedTable,
  printTime,
  rule,
  tableLine,
  wrapped,
} from './parts';

/** The lines of one kitchen-printer number and one sales category, under the names that the kitchen reads. */
export interface KitchenSection {
  categoryName: string;
  lines: readonly KitchenLine[];
}

export interface KitchenPaper {
  status: DocketStatus | TableSlipStatus;
  kpIds: readonly string[];
  covers: number;
  /** The kitchen may have it already. */
  isAgain?: boolean;
}

export type Docket = KitchenPaper & KitchenSection & { table: PrintedTable; remark?: string };
export type TableSlip = KitchenPaper & { from: PrintedTable; to: PrintedTable };

/** What differs between the ESC/POS kitchen papers of two widths. */
export interface KitchenFrame {
  paper: PaperFormat;
  opening: string;
  /** At double width. */
  line: { width: number };
  ending: string;
}

const WIDE_FRAME: KitchenFrame = {
  paper: WIDE_PAPER,
  opening: OPENING,
  line: { width: 21 },
  ending: `\n\n${FEED_AND_CUT}`,
};

export const kitchenTable = (context: PrintContext, table: PrintedTable, style: 'colon' | 'spaced') =>
  tableLine(context, table, style, 'printingText.tbl');

export const tableMove = (context: PrintContext, { from, to }: TableSlip) =>
  [from, to].map((table) => kitchenTable(context, table, 'spaced')).join(' >> ');

/** What stands above and below on every kitchen paper. */
export function kitchenTexts({ t, language, userName }: PrintContext, paper: KitchenPaper) {
  const { status, kpIds, covers, isAgain } = paper;
  const statuses = new Set([isAgain ? 'Reprint' : '', status].filter(Boolean));
  return {
    statusRows: [...statuses].map((each) => printable(`--${printedStatusWord(each, language)}--`)),
    kpIds: printable(`${t('printingText.kpid')}: ${kpIds.join(',')}`),
    covers: printable(`${t('printingText.covers')}: ${covers}`),
    cashier: printable(`${t('printingText.cashierOp')}: ${userName}`),
  };
}

export function kitchenLineRows(paper: PaperFormat, { lines, remark }: Docket): string[] {
  const dishes = lines.flatMap(({ qty, titleName, noteRemarks, modifiers }) => [
    paper.kitchenItem(qty ? String(qty) : '', titleName),
    ...(noteRemarks ? [paper.kitchenItem('', `*${noteRemarks}`)] : []),
    ...modifierNames(modifiers).map((name) => paper.kitchenItem('', `+${name}`)),
  ]);
  // Set apart, or it would read as a note on the last dish.
  return remark ? [...dishes, BLANK_LINE, paper.kitchenItem('!!', remark)] : dishes;
}

function kitchenDocument(
  context: PrintContext,
  paper: KitchenPaper,
  frame: KitchenFrame,
  above: string[],
  body: string[],
) {
  const { statusRows, kpIds, covers, cashier } = kitchenTexts(context, paper);
  const fitted = (...texts: string[]) => texts.flatMap((text) => wrapped(frame.line, text));
  const line = DOUBLE_WIDTH + rule(frame.line);
  return escPosDocument(
    INITIALISE + frame.opening + DOUBLE_SIZE,
    [...fitted(...statusRows, kpIds, ...above), BLANK_LINE, line],
    DOUBLE_SIZE,
    [...body, line, ...fitted(covers, cashier), printTime(context), BLANK_LINE],
    frame.ending,
  );
}

export function docketDocument(context: PrintContext, docket: Docket, frame = WIDE_FRAME): Uint8Array {
  const above = [docket.categoryName, BLANK_LINE, kitchenTable(context, docket.table, 'colon')];
  return kitchenDocument(context, docket, frame, above, kitchenLineRows(frame.paper, docket));
}

export function tableSlipDocument(context: PrintContext, slip: TableSlip, frame = WIDE_FRAME): Uint8Array {
  const above = [BLANK_LINE, kitchenTable(context, slip.from, 'colon')];
  return kitchenDocument(context, slip, frame, above, wrapped(frame.line, tableMove(context, slip)));
}
