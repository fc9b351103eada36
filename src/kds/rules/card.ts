/*
 * Joins a stored ticket with its parsed payload into a card and works out what the card shows.
 * cardOf makes the card once for each record object, and the other functions read from it. Those
 * that depend on the clock take the time as an argument and stand apart from cardFacts, whose
 * result changes only with the card and the station's settings. The cache of cards is the only
 * state kept.
 */
import type { KdsTicketV2 } from '@/core/database';
import { MINUTE_MS } from '@/core/durations';
import { parseJson } from '@/core/json';
import { clamp } from '@/core/numbers';
import type { KdsStationSettings } from '@/core/store';
import { type KdsTicket, type KdsTicketItem, parseLineStatuses, readTicketPayload } from './ticket';
import { type CardAction, isReadyStatus, TICKET_STATES } from './ticketStates';

type TimerTone = 'ok' | 'warn' | 'late';
type Thresholds = Pick<KdsStationSettings, 'warnMinutes' | 'lateMinutes'>;

export interface KdsBoardCard extends KdsTicketV2 {
  ticket: KdsTicket;
}

const NEW_FOR_MS = 5 * MINUTE_MS;
const LEAST_BAR = 0.04;

// biome-ignore format: a list of words reads better as a block
const ALLERGY_KEYWORDS = [
  'allergy', 'allergic', 'alergi', 'nut', 'peanut', 'kacang', 'gluten', 'shellfish', 'udang', 'seafood', 'dairy',
  'susu', 'egg', 'telur', '过敏', '花生', '海鲜', '過敏', '海鮮',
];

/**
 * Keyed by the record object itself: a changed ticket must arrive as a new object, or its old card
 * would be shown. The weak keys let a card go together with its record.
 */
const cards = new WeakMap<KdsTicketV2, KdsBoardCard | undefined>();

/** The same card for the same record, so that only what changed is drawn again. None for an unreadable ticket. */
export function cardOf(held: KdsTicketV2): KdsBoardCard | undefined {
  const ticket = readTicketPayload(held);
  // Asks `has` and not `get`, because undefined is a result worth keeping too: it marks a ticket
  // that could not be read.
  if (!cards.has(held)) cards.set(held, ticket && { ...held, ticket });
  return cards.get(held);
}

export function timerTone(receivedAt: Date, now: number, { warnMinutes, lateMinutes }: Thresholds): TimerTone {
  const minutes = (now - receivedAt.getTime()) / MINUTE_MS;
  // Both limits are inclusive, and "late" is tried first. With 8 and 15, minute 8 is "warn" and
  // minute 15 "late".
  return minutes >= lateMinutes ? 'late' : minutes >= warnMinutes ? 'warn' : 'ok';
}

/** How full the timer bar is, in steps of a hundredth. */
export function timerFraction(receivedAt: Date, now: number, lateMinutes: number): number {
  const fraction = (now - receivedAt.getTime()) / (lateMinutes * MINUTE_MS);
  // Rounded down, so the bar moves only on a full hundredth: 60 seconds of 15 minutes is 0.066 and
  // gives 0.06. The lower limit leaves a sliver to be seen from the start.
  return clamp(Math.floor(fraction * 100) / 100, LEAST_BAR, 1);
}

const twoDigits = (value: number) => String(value).padStart(2, '0');

export function formatElapsed(from: number, to: number): string {
  // A sender's or screen's clock that is behind would give a negative time, which is shown as
  // 0:00.
  const seconds = Math.max(0, Math.floor((to - from) / 1000));
  const minutes = Math.floor(seconds / 60);
  if (minutes < 60) return `${minutes}:${twoDigits(seconds % 60)}`;
  // From an hour on the seconds are dropped: 4500 seconds are 75 minutes, "1h 15m".
  return `${Math.floor(minutes / 60)}h ${twoDigits(minutes % 60)}m`;
}

/** Seconds until a dish is to be started, so that it is ready together with the slowest of its order. */
export function startInSeconds(item: KdsTicketItem, { ticket, receivedAt }: KdsBoardCard, now: number): number {
  if (!item.prepTimeSec) return 0;
  // A voided dish holds up no other. The leading 0 is for an order without items, where Math.max
  // would give -Infinity.
  const longest = Math.max(0, ...ticket.items.map(({ voided, prepTimeSec }) => (voided ? 0 : (prepTimeSec ?? 0))));
  const elapsed = Math.max(0, now - receivedAt.getTime()) / 1000;
  // With a slowest dish of 600 seconds, one of 240 waits 360 at first and 300 after a minute. From
  // 0 on it is due.
  return Math.max(0, Math.ceil(longest - item.prepTimeSec - elapsed));
}

export function mentionsAllergy({ note, modifiers }: Pick<KdsTicketItem, 'note' | 'modifiers'>): boolean {
  const words = [note, ...modifiers.map(({ name }) => name)].join(' ').toLowerCase();
  // Finds a keyword inside a longer word as well, as "nut" in "coconut". The text is in lower case
  // by now, so the keywords must be too.
  return ALLERGY_KEYWORDS.some((keyword) => words.includes(keyword));
}

export const isRecent = ({ receivedAt }: KdsBoardCard, now: number) => now - receivedAt.getTime() < NEW_FOR_MS;

export const labelOf = ({ order }: KdsTicket) => order.label || order.receiptNo || '—';

/** The receipt number, when it says more than the label. */
export function receiptBeside({ order, flags }: KdsTicket): string {
  // Without a label, labelOf already shows the receipt number, and it is not repeated here.
  return order.label && order.label !== order.receiptNo && !flags.isTest ? order.receiptNo : '';
}

export interface CardLine {
  item: KdsTicketItem;
  isDone: boolean;
  isVoid: boolean;
}

/** All of a card that does not depend on the time. */
export function cardFacts(card: KdsBoardCard, { role, bumpMode }: Pick<KdsStationSettings, 'role' | 'bumpMode'>) {
  const { ticket, status } = card;
  const isFinished = isReadyStatus(status);
  const isOrderVoided = ticket.ext.orderVoided === true;
  const statuses = parseLineStatuses(card.itemStatus);
  // The parsed value may be something other than a list. Wrapped and flattened, a list gives its
  // entries and a lone null just one entry that matches no line.
  const doneElsewhere = role === 'expo' ? [parseJson(card.remoteDone)].flat() : [];
  const lines = ticket.items.map(
    (item): CardLine => ({
      item,
      isDone: statuses[item.lineId] === 'done' || doneElsewhere.includes(item.lineId),
      isVoid: isOrderVoided || item.voided || statuses[item.lineId] === 'voided',
    }),
  );
  // Voided lines count neither as done nor as to be done, so a voided order has a count of 0.
  const counted = lines.filter(({ isVoid }) => !isVoid);
  const doneCount = counted.filter(({ isDone }) => isDone).length;

  function actionOf(): CardAction {
    // Stands before the check for a finished card: a voided order can only be dismissed, not
    // undone.
    if (isOrderVoided) return 'dismiss';
    if (isFinished) return 'undo';
    if (role === 'expo') return 'served';
    return TICKET_STATES[status].bump?.[bumpMode] ?? 'dismiss';
  }
  const action = actionOf();
  // `isAllDone` needs an action that finishes the card, so a new card whose next step is "start"
  // does not qualify even with every line done. The check for more than 0 keeps a card without
  // live lines from passing as 0 of 0.
  return {
    lines,
    isFinished,
    isOrderVoided,
    action,
    doneCount,
    lineCount: counted.length,
    isAllDone: (action === 'ready' || action === 'served') && doneCount > 0 && doneCount === counted.length,
    isUntouched: status === 'new' && !isOrderVoided && doneCount === 0,
    isCooking: status === 'in_progress' && !isOrderVoided && doneCount === 0,
    areStationsReady: role === 'expo' && card.remoteReady && !isFinished && !isOrderVoided,
  };
}
