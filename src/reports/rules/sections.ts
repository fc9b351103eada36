import type { PrintReportRow } from '@/printing/rules/documents/reportSlip';
import type { IconName } from '@/resources/icons';
import { type DateRange, formatReportDateRange } from './periods';

export interface ReportSectionRow {
  label: string;
  qty?: string | number;
  /** Already formatted. */
  value?: string | number;
  /** The value is a name, a date or a reason: it may wrap, and keeps its blanks on paper. */
  isWords?: boolean;
  indent?: boolean;
  /** Holds over `indent`. */
  indentLevel?: number;
  emphasize?: boolean;
  heading?: boolean;
}

export interface ReportSection {
  title: string;
  icon?: IconName;
  rows: readonly ReportSectionRow[];
}

export interface ReportTile {
  label: string;
  /** Already formatted. */
  value: string | number;
  isWords?: boolean;
  /** Under the value. */
  note?: string;
  tone?: 'accent' | 'danger';
}

interface FigureCell {
  text: string | number;
  isBold?: boolean;
  /** A muted cell holds words in place of a figure. */
  tone?: 'muted' | 'danger';
}

/** A name and its four figures. */
export interface FigureLine {
  key: string;
  name: string;
  /** The name is that of no person. */
  isMuted?: boolean;
  note: string;
  cells: readonly FigureCell[];
}

export interface FigureTable extends Omit<ReportSection, 'rows'> {
  /** Of the names, then of each cell. */
  headings: readonly string[];
  lines: readonly FigureLine[];
  /** In place of the lines when there is none. */
  empty: string;
}

/** A report's figures in words, for the screen and for paper. */
export interface ReportView {
  tiles: readonly ReportTile[];
  /** These two stand under the tiles. */
  warning?: string;
  note?: string;
  sections?: readonly ReportSection[];
  table?: FigureTable;
  printData: PrintReportRow[];
}

/** The range is English on paper, whatever the screen's language. */
export function rangeRow(title: string, range: DateRange): PrintReportRow {
  return { title, info: formatReportDateRange(range), isWords: true };
}

/** The same sections as the report slip takes them. */
export function toPrintRows(sections: readonly ReportSection[]): PrintReportRow[] {
  return sections.flatMap(({ title, rows }) => [
    { subject: title },
    ...rows.map(({ label, qty, value = '', isWords }) => ({ title: label, qty, info: String(value), isWords })),
  ]);
}
