import { dateText } from '@/resources/texts';
import { escPosDocument, FEED_AND_CUT, INITIALISE } from '../escPos';
import { type PaperFormat, WIDE_PAPER } from '../paperFormat';
import { BLANK_LINE, closingLine, OPENING, type PrintContext, printTime, rule, sectionHeading } from './parts';

/** A heading, a row, or a heading with a row below it. */
export interface PrintReportRow {
  subject?: string;
  title?: string;
  /** 0 leaves the column blank. */
  qty?: string | number;
  /** Already formatted. A figure loses its blanks and stays on one line. */
  info?: string;
  /** `info` is a name, a date or a reason: it keeps its blanks and wraps. */
  isWords?: boolean;
}

const REPORT_TITLES = {
  'Sales Report': 'printingText.SalesReport',
  'Sales Category Report': 'printingText.SalesCategoryReport',
  'Items Report': 'printingText.ItemsReport',
  'Profit Report': 'printingText.ProfitReport',
  'Staff Report': 'printingText.StaffReport',
  'Membership Report': 'printingText.MembershipReport',
  'Live Till Summary': 'printingText.LiveTillSummary',
  'Till Closure Report': 'printingText.TillClosureReport',
} as const;

export type ReportType = keyof typeof REPORT_TITLES;

export const reportTitle = ({ t }: PrintContext, type: ReportType) => t(REPORT_TITLES[type]);

/** All between the title and the closing line. */
export function reportBody(context: PrintContext, paper: PaperFormat, rows: readonly PrintReportRow[]): string[] {
  const { t, language, userName, posId, now } = context;
  return [
    BLANK_LINE,
    paper.pair(`${t('printingText.op')}:${userName}`, `${t('printingText.pos')}:${posId}`),
    paper.pair(`${t('printingText.rcptNo')}:${t('printingText.report')}`, dateText(now, 'DD/MM/YYYY, HH:mm', language)),
    rule(paper),
    paper.reportFigure(t('printingText.qty'), t('printingText.type'), t('printingText.amount')),
    rule(paper),
    ...rows.flatMap(({ subject, title, qty, info = '', isWords }) => [
      ...(subject ? sectionHeading(paper, subject) : []),
      ...(title ? [paper[isWords ? 'reportWords' : 'reportFigure'](String(qty || ''), title, info)] : []),
    ]),
    BLANK_LINE,
  ];
}

export function reportDocument(context: PrintContext, type: ReportType, rows: readonly PrintReportRow[]): Uint8Array {
  const title = reportTitle(context, type);
  return escPosDocument(
    INITIALISE + OPENING,
    [title, ...reportBody(context, WIDE_PAPER, rows), closingLine(title), printTime(context), BLANK_LINE],
    `\n\n\n\n${FEED_AND_CUT}`,
  );
}
