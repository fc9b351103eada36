import { printedStatusWord } from '@/resources/texts';
import { modifierNames } from '@/sales/rules/modifiers';
import { DOUBLE_SIZE, DOUBLE_WIDTH, escPosDocument, FEED_AND_CUT, INITIALISE } from '../escPos';
import type { DocketStatus, KitchenLine, TableSlipStatus } from '../kitchenRouting';
import { type PaperFormat, WIDE_PAPER } from '../paperFormat';
import { printable } from '../printable';
import { BLANK_LINE, OPENING, type PrintContext, type PrintedTable, printTime, rule, tableLine } from './parts';

/** The lines of one kitchen-printer number and one sales category, under the names that the kitchen reads. */
export interface KitchenSection {
  categoryName: string;
  lines: readonly KitchenLine[];
}

interface KitchenPaper {
  status: DocketStatus | TableSlipStatus;
  kpIds: readonly string[];
  covers: number;
}

export type Docket = KitchenPaper & KitchenSection & { table: PrintedTable };
export type TableSlip = KitchenPaper & { from: PrintedTable; to: PrintedTable };

const KITCHEN_RULE = DOUBLE_WIDTH + rule({ width: 21 });

const kitchenTable = (context: PrintContext, table: PrintedTable, style: 'colon' | 'spaced') =>
  tableLine(context, table, style, 'printingText.tbl');

function headRows({ t, language }: PrintContext, { status, kpIds }: KitchenPaper): string[] {
  const statusRows = status ? [`--${printedStatusWord(status, language)}--`] : [];
  return [...statusRows, `${t('printingText.kpid')}: ${kpIds.join(',')}`].map((row) => printable(row));
}

function footRows(context: PrintContext, { covers }: KitchenPaper): string[] {
  const { t, userName } = context;
  const rows = [`${t('printingText.covers')}: ${covers}`, `${t('printingText.cashierOp')}: ${userName}`];
  return [...rows.map((row) => printable(row)), printTime(context)];
}

function kitchenLineRows(paper: PaperFormat, lines: readonly KitchenLine[]): string[] {
  return lines.flatMap(({ qty, titleName, noteRemarks, modifiers }) => [
    paper.kitchenItem(qty ? String(qty) : '', titleName),
    ...(noteRemarks ? [paper.kitchenItem('', `*${noteRemarks}`)] : []),
    ...modifierNames(modifiers).map((name) => paper.kitchenItem('', `+${name}`)),
  ]);
}

function kitchenDocument(context: PrintContext, paper: KitchenPaper, above: string[], body: string[]): Uint8Array {
  return escPosDocument(
    INITIALISE + OPENING + DOUBLE_SIZE,
    [...headRows(context, paper), ...above, BLANK_LINE, KITCHEN_RULE],
    DOUBLE_SIZE,
    [...body, KITCHEN_RULE, ...footRows(context, paper), BLANK_LINE],
    `\n\n${FEED_AND_CUT}`,
  );
}

export function docketDocument(context: PrintContext, docket: Docket): Uint8Array {
  const above = [printable(docket.categoryName), BLANK_LINE, kitchenTable(context, docket.table, 'colon')];
  return kitchenDocument(context, docket, above, kitchenLineRows(WIDE_PAPER, docket.lines));
}

export function tableSlipDocument(context: PrintContext, slip: TableSlip): Uint8Array {
  const move = [slip.from, slip.to].map((table) => kitchenTable(context, table, 'spaced')).join(' >> ');
  return kitchenDocument(context, slip, [BLANK_LINE, kitchenTable(context, slip.from, 'colon')], [move]);
}
