/*
 * Checks the rules of the board and the facts of a card against tables of cases, without a store
 * or a screen. Times are minutes or seconds counted from the epoch, at which each card is
 * received, so a plain number of milliseconds serves as the present moment. The tickets go through
 * readTicket, and the rules thus see them as parsed from a payload.
 */
import { expect, test } from 'vitest';
import { allDayTotals, bumpBarCommand, filterBoard, inColumns, isOnBoard, pickupSideOf } from './board';
import {
  cardFacts,
  formatElapsed,
  type KdsBoardCard,
  mentionsAllergy,
  startInSeconds,
  timerFraction,
  timerTone,
} from './card';
import { readTicket } from './ticket';

const MINUTE = 60_000;
const at = (minutes: number) => new Date(minutes * MINUTE);
const RICE = { lineId: 'rice', name: 'Rice', qty: 2, prepTimeSec: 600 };
/**
 * Tea takes 360 seconds less than rice, and that is how long it waits at the start.
 */
const TEA = { lineId: 'tea', name: 'Tea', qty: 1, prepTimeSec: 240 };
const VOIDED = { ext: { orderVoided: true } };

/** Received at minute 0. */
function card(held: Partial<KdsBoardCard> = {}, ticket: object = {}): KdsBoardCard {
  // Fields in `ticket` come last and replace the defaults, `order` as a whole.
  const read = readTicket({ ticketId: 'A', rev: 1, order: {}, items: [RICE, TEA], ...ticket });
  return {
    status: 'new',
    itemStatus: '{}',
    remoteDone: '[]',
    receivedAt: at(0),
    ticket: read,
    ...held,
  } as KdsBoardCard;
}

// After 60 seconds the bar is 60 / 900 = 0.066, cut to 0.06, and tea waits 600 - 240 - 60 = 300. A
// moment before the receipt counts as 0:00, and the bar does not fall below 0.04.
test.each([
  [-1, '0:00', 'ok', 0.04, 360],
  [60, '1:00', 'ok', 0.06, 300],
  [360, '6:00', 'ok', 0.4, 0],
  [720, '12:00', 'warn', 0.8, 0],
  [900, '15:00', 'late', 1, 0],
  [3599, '59:59', 'late', 1, 0],
  [4500, '1h 15m', 'late', 1, 0],
])('after %i s a ticket shows %s, is %s, and its quick dish waits', (seconds, elapsed, tone, bar, teaWaits) => {
  const [own, now] = [card(), seconds * 1000];
  expect([
    formatElapsed(0, now),
    timerTone(at(0), now, { warnMinutes: 8, lateMinutes: 15 }),
    timerFraction(at(0), now, 15),
    own.ticket.items.map((item) => startInSeconds(item, own, now)),
  ]).toEqual([elapsed, tone, bar, [0, teaWaits]]);
});

// Keywords match inside words and in either case: "Coconut" counts because of "nut". The fourth
// note is found by its last two characters, as the dish before them is not in the list.
test.each([
  ['No PEANUT', '', true],
  ['', 'Coconut', true],
  ['海鲜过敏', '', true],
  ['對蝦過敏', '', true],
  ['less ice', 'Large', false],
])('the note "%s" with "%s" speaks of an allergy: %s', (note, name, expected) => {
  expect(mentionsAllergy({ note, modifiers: [{ name }] })).toBe(expected);
});

const BOTH_DONE = '{"rice":"done","tea":"done"}';
// In two steps a new card must first be started, even with every line done. A voided line leaves
// the count, so one done line of one is all. Lines done on other screens count for expo alone, and
// an `itemStatus` of "null" is read as nothing done.
test.each([
  [card({ itemStatus: BOTH_DONE }), 'prep', 'two_step', { action: 'start', isAllDone: false }],
  [card({ itemStatus: '{"rice":"done","tea":"voided"}' }), 'prep', 'one_step', { lineCount: 1, isAllDone: true }],
  [card({ remoteDone: '["tea"]' }), 'expo', 'two_step', { action: 'served', doneCount: 1, isUntouched: false }],
  [card({ remoteDone: '["tea"]', itemStatus: 'null' }), 'prep', 'one_step', { doneCount: 0, isUntouched: true }],
  [card({ status: 'ready', itemStatus: BOTH_DONE }), 'prep', 'one_step', { action: 'undo', isAllDone: false }],
  [card({ status: 'ready' }, VOIDED), 'expo', 'one_step', { action: 'dismiss', lineCount: 0 }],
] as const)('card %#', (own, role, bumpMode, expected) => {
  // toMatchObject compares just the fields that a case names.
  expect(cardFacts(own, { role, bumpMode })).toMatchObject(expected);
});

// Finished cards are cleared after 2 minutes here, and minute 22 is still within that for a bump
// at 20. The pickup display calls a number for less than 10 minutes: ready at 40, it is shown at
// 49 and gone at 50, though the open card stays on the board.
test.each([
  ['an open one', card(), 500, true, 'preparing'],
  ['a test ticket', card({ isTest: true }), 2.1, false, undefined],
  ['one just bumped', card({ status: 'ready', readyAt: at(20), statusAt: at(20) }), 22, true, 'ready'],
  ['one bumped earlier', card({ status: 'ready', readyAt: at(20), statusAt: at(20) }), 30, false, undefined],
  ['one that took long to cook', card({ remoteReady: true, remoteReadyAt: at(40) }), 49, true, 'ready'],
  ['one never collected', card({ remoteReady: true, remoteReadyAt: at(40) }), 50, true, undefined],
  ['a collected one', card({ status: 'served', remoteReady: true, readyAt: at(1) }), 1, false, undefined],
  ['a voided one', card({ remoteReady: true }, VOIDED), 1, true, undefined],
])('%s, on the board and on the pickup display', (_, own, minutes, isShown, side) => {
  expect([isOnBoard(own, minutes * MINUTE, 2), pickupSideOf(own, minutes * MINUTE)]).toEqual([isShown, side]);
});

test('tabs come with the second kind of order, and a choice that shows nothing gives way', () => {
  const of = (type: string, station: string) => card({}, { order: { type }, stations: [station] });
  const cards = [of('dine_in', 'Wok'), of('qr', 'Wok'), of('grab', 'Bar')];
  const seen = (chosen: Parameters<typeof filterBoard>[1]) => {
    const { tabs, tab, shown } = filterBoard(cards, chosen);
    return [tabs.map((entry) => `${entry.tab} ${entry.count}`).join(), tab, shown.length];
  };
  // No ticket is for "Grill", so the station is ignored. The "qr" order has no tab of its own and
  // is counted under "all".
  expect(seen({ tab: 'delivery', station: 'Grill' })).toEqual(['all 3,dine_in 1,delivery 1', 'delivery', 1]);
  // At "Wok" only "all" and "dine_in" have cards, which is no choice, so the tabs go and both
  // orders are shown.
  expect(seen({ tab: 'dine_in', station: 'Wok' })).toEqual(['', 'all', 2]);
  expect(inColumns([1, 2, 3, 4, 5], 3)).toEqual([[1, 4], [2, 5], [3]]);
});

test('the all-day totals count what is still to be cooked', () => {
  // Rice is left on the first and last card, 2 + 2, and tea on the second as well, 1 + 1 + 1. The
  // finished and the voided card add nothing.
  const cards = [card(), card({ itemStatus: '{"rice":"done"}' }), card({ status: 'ready' }), card({}, VOIDED), card()];
  expect(allDayTotals(cards)).toEqual([
    { name: 'Rice', qty: 4 },
    { name: 'Tea', qty: 3 },
  ]);
});

test('the bump bar stays among the cards', () => {
  // From the first of three cards, "5" asks for index 4 and gets 2, and the left arrow asks for -1
  // and gets 0.
  const commands = ['5', 'ArrowRight', 'ArrowLeft', ' ', 'Backspace', 'a'].map((key) => bumpBarCommand(key, 0, 3));
  expect(commands).toEqual([{ select: 2 }, { select: 1 }, { select: 0 }, 'bump', 'recall', undefined]);
});
