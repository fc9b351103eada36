import dayjs from 'dayjs';
import { dateText } from '@/resources/texts';

/** A hundred years. Staff key in a row of nines for "never", which is beyond all dates. */
const LONGEST_TERM_DAYS = 36_500;

export const daysFromNow = (days: number, now: Date) =>
  dayjs(now).add(Math.min(days, LONGEST_TERM_DAYS), 'day').toDate();

export const dayText = (time: Date | string) => dateText(time, 'DD MMM YYYY');

/** From "YYYY-MM-DD". At local midnight it would be the day before in UTC. */
export const birthDateOf = (day: string) => (day ? new Date(`${day}T12:00:00Z`) : null);

/** The same day in every time zone. */
export const birthdayText = (dob: Date) => dayText(dob.toISOString().slice(0, 'YYYY-MM-DD'.length));
