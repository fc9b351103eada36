import dayjs, { type Dayjs } from 'dayjs';
import { dateText, type Translate } from '@/resources/texts';

/** From the first millisecond of a local day to the last one of the same or a later day. */
export interface DateRange {
  start: Dayjs;
  end: Dayjs;
}

export const REPORT_PERIODS = ['Today', '1D', '1W', '1M', '3M', '1Y'] as const;

export type ReportPeriod = (typeof REPORT_PERIODS)[number];

export function wholeDays(first: Dayjs, last = first): DateRange {
  return { start: first.startOf('day'), end: last.endOf('day') };
}

export function presetDateRange(period: string, today = dayjs()): DateRange {
  switch (period) {
    case '1D':
      return wholeDays(today.subtract(1, 'day'));
    case '1W':
      return wholeDays(today.subtract(6, 'day'), today);
    case '1M':
      return wholeDays(today.subtract(1, 'month'), today);
    case '3M':
      return wholeDays(today.subtract(3, 'month'), today);
    case '1Y':
      return wholeDays(today.subtract(1, 'year'), today);
    default:
      return wholeDays(today);
  }
}

/** With `t` in the screen's language; without, in English, as paper has it. */
export function formatReportDateRange({ start, end }: Partial<DateRange>, t?: Translate, today = dayjs()): string {
  if (!start || !end) return 'Select Date Range';
  const text = (day: Dayjs) => dateText(day, 'MMM D, YYYY', t ? undefined : 'en');
  if (!start.isSame(end, 'day')) return `${text(start)} - ${text(end)}`;
  if (start.isSame(today, 'day')) return `${t?.('time.today') ?? 'Today'} (${text(start)})`;
  if (start.isSame(today.subtract(1, 'day'), 'day')) return `${t?.('time.yesterday') ?? 'Yesterday'} (${text(start)})`;
  return text(start);
}
