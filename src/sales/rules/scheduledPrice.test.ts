/*
 * Pins down which timed price an item gets at a given local moment, and when its base price
 * stands.
 */
import { expect, it } from 'vitest';
import { resolveScheduledPrice } from './scheduledPrice';

const slot = (start: string, end: string, day: string, price: number) => ({
  start,
  end,
  days: [day],
  label: '',
  price,
});

/**
 * Order matters: on Monday at 13:59 both the 990 and the 800 slot are in force, and the first one
 * wins.
 */
const item = {
  price: 1250,
  isActiveScheduledPrice: true,
  scheduledPriceSettings: [
    slot('11:00', '14:00', ' MONDAY', 990),
    slot('12:00', '15:00', 'mon', 800),
    slot('22:00', '02:00', 'Fri', 700.5),
    slot('9:00', '17:00', 'Tue', 600),
    slot('08:00', '08:00', 'Sun', 500),
  ],
};

// Without a zone, `Date` reads these times as local, which is how the rule reads weekday and hour.
// 700.5 is expected as 701, since prices are rounded.
it.each([
  ['Monday at the start', '2025-03-03T11:00', 990],
  ['the first slot that matches', '2025-03-03T13:59', 990],
  ['the end is not included', '2025-03-03T15:00', 1250],
  ['a one-digit hour never matches', '2025-03-04T12:00', 1250],
  ['Friday night', '2025-03-07T23:30', 701],
  ['Friday before dawn', '2025-03-07T01:00', 701],
  ['not Saturday before dawn', '2025-03-08T01:00', 1250],
  ['equal times mean all day', '2025-03-09T07:59', 500],
])('%s', (_name, localTime, price) => {
  expect(resolveScheduledPrice(item, new Date(localTime))).toBe(price);
});

it('keeps the base price while the schedule is off', () => {
  expect(resolveScheduledPrice({ ...item, isActiveScheduledPrice: false }, new Date('2025-03-03T11:00'))).toBe(1250);
});
