import type { PrintReportRow } from '@/printing';
import type { IconName } from '@/resources/icons';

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

/** The same sections as the report slip takes them. */
export function toPrintRows(sections: readonly ReportSection[]): PrintReportRow[] {
  return sections.flatMap(({ title, rows }) => [
    { subject: title },
    ...rows.map(({ label, qty, value = '', isWords }) => ({ title: label, qty, info: String(value), isWords })),
  ]);
}
