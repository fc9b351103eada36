import type { ItemV2, ScheduledPrice } from '@/core/database';
import { toFiniteNumber } from '@/core/money';

export type ScheduledItem = Pick<ItemV2, 'price' | 'isActiveScheduledPrice' | 'scheduledPriceSettings'>;

const WEEKDAYS = ['sun', 'mon', 'tue', 'wed', 'thu', 'fri', 'sat'];
const TIME = /^([01]\d|2[0-3]):[0-5]\d$/;

function minuteOfDay(text: string): number | undefined {
  const time = text.trim();
  return TIME.test(time) ? Number(time.slice(0, 2)) * 60 + Number(time.slice(3)) : undefined;
}

/** The weekday is always today's, also after midnight in a window that began the evening before. */
function isInForce(slot: ScheduledPrice, now: Date): boolean {
  const [start, end] = [minuteOfDay(slot.start), minuteOfDay(slot.end)];
  const isToday = slot.days.some((day) => day.trim().slice(0, 3).toLowerCase() === WEEKDAYS[now.getDay()]);
  if (!isToday || start === undefined || end === undefined) return false;
  const minute = now.getHours() * 60 + now.getMinutes();
  return end <= start ? minute >= start || minute < end : minute >= start && minute < end;
}

/** The item's unit price at that local time: that of the first slot in force, else its base price. */
export function resolveScheduledPrice(item: ScheduledItem, now: Date): number {
  const slot = item.isActiveScheduledPrice ? item.scheduledPriceSettings.find((s) => isInForce(s, now)) : undefined;
  return Math.round(toFiniteNumber((slot ?? item).price));
}
