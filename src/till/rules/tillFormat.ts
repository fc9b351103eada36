/*
 * Turns till amounts, times and variances into display text. createTillFormat binds the translator
 * and the currency once, and the describe functions take what they need from the result.
 */
import dayjs from 'dayjs';
import { formatMoneyWithSymbol } from '@/core/money';
import { dateText, type Translate } from '@/resources/texts';
import { classifyVariance, type moneyOf } from './tillSummary';

export function createTillFormat(t: Translate, currency: string) {
  return {
    t,
    currency,
    money: (amount: number) => formatMoneyWithSymbol(amount, currency),
    dateTime: (time: Date | string) => dateText(time, 'D MMM YYYY, h:mm A'),
    time: (time: Date | string) => dateText(time, 'h:mm A'),
  };
}

export type TillFormat = ReturnType<typeof createTillFormat>;

/**
 * A variance within tolerance is reported without its amount. With a tolerance of 50, -50 reads as
 * balanced and -51 as short by 51: the wording carries the sign, so the amount drops it.
 */
export function describeVariance(variance: number, tolerance: number, { t, money }: TillFormat): string {
  const status = classifyVariance(variance, tolerance);
  if (status === 'balanced') return t('till.balanced');
  return t(status === 'over' ? 'till.overBy' : 'till.shortBy', { amount: money(Math.abs(variance)) });
}

/** "Cash 30.00, Card 10.00" */
export function describeMoney(amounts: ReturnType<typeof moneyOf>, { t, money }: Pick<TillFormat, 't' | 'money'>) {
  return amounts.map(({ name = t('till.cash'), amount }) => `${name} ${money(amount)}`).join(', ');
}

interface Shift {
  openedAt: Date;
  openedByName: string;
  closedAt: Date | null;
  closedByName: string | null;
}

/** "9:00 AM – 5:30 PM · Aisha → Ben" */
export function describeShift({ openedAt, openedByName, closedAt, closedByName }: Shift, { time }: TillFormat): string {
  // An open shift has no end; one closed on another day also shows the date.
  const end =
    closedAt && (dayjs(closedAt).isSame(openedAt, 'day') ? time(closedAt) : dateText(closedAt, 'D MMM, h:mm A'));
  // The closer is named only when different from the opener.
  const people = closedByName && closedByName !== openedByName ? `${openedByName} → ${closedByName}` : openedByName;
  return `${time(openedAt)}${end ? ` – ${end}` : ''} · ${people}`;
}
