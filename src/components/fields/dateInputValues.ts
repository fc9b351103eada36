import dayjs from 'dayjs';

export type DateMode = 'date' | 'time' | 'datetime';

const PATTERNS = { date: 'YYYY-MM-DD', time: 'HH:mm', datetime: 'YYYY-MM-DD[T]HH:mm' };

const copyOrNow = (date: Date | undefined) => (date && !Number.isNaN(date.getTime()) ? new Date(date) : new Date());

/** In local time, as a native field wants it. */
export function formatDateInputValue(date: Date | undefined, mode: DateMode): string {
  return dayjs(copyOrNow(date)).format(PATTERNS[mode]);
}

/** What the field's text does not say is taken from `fallback`. */
export function parseDateInputValue(value: string, mode: DateMode, fallback: Date | undefined): Date {
  const date = copyOrNow(fallback);
  const [day, time] = mode === 'time' ? ['', value] : value.split('T');
  if (day) {
    const [year = 0, month = 1, dayOfMonth = 1] = day.split('-').map(Number);
    // In one call, or a fallback on the 31st runs over into the next month.
    date.setFullYear(year, month - 1, dayOfMonth);
  }
  if (time) {
    const [hours = 0, minutes = 0] = time.split(':').map(Number);
    date.setHours(hours, minutes, 0, 0);
  }
  return date;
}
