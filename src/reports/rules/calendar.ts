import dayjs, { type Dayjs } from 'dayjs';
import { type DateRange, wholeDays } from './periods';

const DAYS_IN_GRID = 6 * 7;

/** The days that can be picked: from the one before the earliest bill to tomorrow. */
export function calendarBounds(earliestBill: Date | undefined, today: Dayjs): DateRange {
  const first = earliestBill ? dayjs(earliestBill).subtract(1, 'day') : today.subtract(2, 'day');
  return wholeDays(first, today.add(1, 'day'));
}

/** Six weeks from a Sunday, so that the grid keeps its height from month to month. */
export function monthGrid(month: Dayjs): Dayjs[] {
  const first = month.startOf('month');
  return Array.from({ length: DAYS_IN_GRID }, (_, place) => first.add(place - first.day(), 'day'));
}

export function pickDay({ start, end }: Partial<DateRange>, day: Dayjs): Partial<DateRange> {
  return start && !end && !day.isBefore(start, 'day') ? wholeDays(start, day) : { start: day.startOf('day') };
}

export function isDayWithin(day: Dayjs, { start, end = start }: Partial<DateRange>): boolean {
  return start !== undefined && !day.isBefore(start, 'day') && !day.isAfter(end, 'day');
}
