import dayjs from 'dayjs';
import type { Translate } from '@/resources/texts';

/** 20261221 for 21 December 2026, in local time. */
export function dayKeyOf(date: Date): number {
  return date.getFullYear() * 10_000 + (date.getMonth() + 1) * 100 + date.getDate();
}

interface DaySection {
  /** The time of its first row. */
  readonly day: Date;
  /** Where its rows begin among all. */
  readonly start: number;
  count: number;
}

/** Of rows that are sorted by their time. */
export function daySectionsOf<Row>(rows: readonly Row[], timeOf: (row: Row) => Date): DaySection[] {
  const sections: DaySection[] = [];
  let lastKey: number | undefined;
  for (const [start, row] of rows.entries()) {
    const day = timeOf(row);
    const key = dayKeyOf(day);
    const section = sections.at(-1);
    if (section && key === lastKey) section.count++;
    else sections.push({ day, start, count: 1 });
    lastKey = key;
  }
  return sections;
}

function patternOf(daysAhead: number) {
  if (daysAhead < -6 || daysAhead >= 7) return 'sameElse';
  if (daysAhead < -1) return 'lastWeek';
  if (daysAhead < 0) return 'lastDay';
  if (daysAhead < 1) return 'sameDay';
  return daysAhead < 2 ? 'nextDay' : 'nextWeek';
}

/** "Today, 21 December", "Last Friday, 18 December", and so on. */
export function dayLabelOf(day: Date, today: Date, t: Translate): string {
  return dayjs(day).format(t(`time.${patternOf(dayjs(day).diff(dayjs(today).startOf('day'), 'day', true))}`));
}
