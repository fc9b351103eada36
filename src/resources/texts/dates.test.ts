/*
 * Checks that a date follows its reader's language, both when one is named and when the current
 * language decides.
 */
import dayjs from 'dayjs';
import { afterEach, expect, test } from 'vitest';
import { dateText, i18n } from '.';

/**
 * Months count from 0, so 11 is December. The parts are local time, which keeps the result the
 * same in any time zone.
 */
const EVENING = new Date(2026, 11, 26, 22, 33, 5);

afterEach(() => void i18n.changeLanguage('en'));

test.each([
  ['en', '26 Dec 2026, 10:33 PM', 'Sat, 26 Dec 2026', '26/12/26 10:33PM'],
  ['cn', '2026年12月26日 22:33', '2026年12月26日 周六', '2026/12/26 22:33'],
  ['tw', '2026年12月26日 22:33', '2026年12月26日 週六', '2026/12/26 22:33'],
])('%s writes a date in its own order, on any screen', async (language, moment, day, printed) => {
  const texts = (reader?: string) => [
    dateText(EVENING, 'D MMM YYYY, h:mm A', reader),
    dateText(dayjs(EVENING), 'ddd, D MMM YYYY', reader),
    dateText(EVENING, 'DD/MM/YY hh:mmA', reader),
  ];
  // With Malay on the screen, a named reader must still get their own form.
  await i18n.changeLanguage('ms');
  expect(texts(language)).toEqual([moment, day, printed]);
  await i18n.changeLanguage(language);
  expect(texts()).toEqual([moment, day, printed]);
});
