/*
 * Decides which cards the board and the pickup display show, how they are filtered and laid out,
 * what is left to cook and what a key of the bump bar means. The functions keep no state: each
 * works from the cards, the choice and the time it is given. A card therefore leaves the board or
 * the display only when these are asked again with a later `now`.
 */
import { MINUTE_MS } from '@/core/durations';
import { clamp } from '@/core/numbers';
import { sumQuantities } from '@/sales/rules/quantities';
import type { KdsBoardCard } from './card';
import { liveItemsOf, parseLineStatuses } from './ticket';
import { TICKET_STATES } from './ticketStates';

const BOARD_FILTER_TABS = ['all', 'dine_in', 'takeaway', 'pickup', 'delivery'] as const;
export type BoardTab = (typeof BOARD_FILTER_TABS)[number];

export const COLUMN_WIDTH = 280;
const TEST_SHOWN_MS = 2 * MINUTE_MS;
const CALLED_FOR_MS = 10 * MINUTE_MS;

export const isOpen = ({ status }: KdsBoardCard) => TICKET_STATES[status].isOpen;

export function isOnBoard(card: KdsBoardCard, now: number, autoClearMinutes: number): boolean {
  // Comes first, so that a test ticket goes after two minutes whatever its status.
  if (card.isTest && now - card.receivedAt.getTime() > TEST_SHOWN_MS) return false;
  if (card.status !== 'ready' || !card.readyAt) return isOpen(card);
  // A negative setting counts as 0, which clears the card as soon as time has moved past the bump.
  return now - card.readyAt.getTime() <= Math.max(0, autoClearMinutes) * MINUTE_MS;
}

/** Where the pickup display shows the order's number, if at all. */
export function pickupSideOf(card: KdsBoardCard, now: number): 'preparing' | 'ready' | undefined {
  // A voided order has no live items, so its number is not called.
  if (liveItemsOf(card.ticket).length === 0) return undefined;
  // The 0 has no effect, since a card with status "ready" does not get here. The call is for the
  // test ticket's limit and for the open states.
  if (!card.remoteReady && card.status !== 'ready') return isOnBoard(card, now, 0) ? 'preparing' : undefined;
  // Counted from the latest of the three, a missing one being 0. An order received at minute 0 and
  // ready elsewhere at 40 is called until just before 50.
  const since = Math.max(...[card.receivedAt, card.statusAt, card.remoteReadyAt].map((at) => at?.getTime() ?? 0));
  return (isOpen(card) || card.status === 'ready') && now - since < CALLED_FOR_MS ? 'ready' : undefined;
}

const boardOrderTypeGroup = (type: string) => (type === 'grab' ? 'delivery' : type);

export interface BoardFilter {
  station?: string;
  tab: BoardTab;
}

/** A choice holds only while it leaves something to show. Tabs are offered only where there is a choice. */
export function filterBoard(cards: readonly KdsBoardCard[], chosen: BoardFilter) {
  const stations = [...new Set(cards.flatMap(({ ticket }) => ticket.stations))].sort();
  // A station that no card names any more becomes undefined, and the filter below then lets every
  // card through.
  const station = stations.find((id) => id === chosen.station);
  const atStation = cards.filter(({ ticket }) => !station || ticket.stations.includes(station));
  const under = (tab: BoardTab) =>
    atStation.filter(({ ticket }) => tab === 'all' || boardOrderTypeGroup(ticket.order.type) === tab);
  const filled = BOARD_FILTER_TABS.map((tab) => ({ tab, count: under(tab).length })).filter(({ count }) => count > 0);
  // "all" is filled whenever there is a card, so it takes three entries to have two kinds of order
  // to choose between.
  const tabs = filled.length > 2 ? filled : [];
  const tab = tabs.some(({ tab }) => tab === chosen.tab) ? chosen.tab : 'all';
  return { stations, station, tabs, tab, shown: under(tab) };
}

/** The reading order runs across the columns, then down. */
export function inColumns<Card>(cards: readonly Card[], length: number): Card[][] {
  // Five cards in three columns give [1, 4], [2, 5] and [3]. A column without cards stays as an
  // empty list.
  return Array.from({ length }, (_, column) => cards.filter((_card, index) => index % length === column));
}

/** How much of each dish is still to be cooked, the most first. */
export function allDayTotals(cards: readonly KdsBoardCard[]): { name: string; qty: number }[] {
  const totals = new Map<string, number>();
  for (const card of cards.filter(isOpen)) {
    const statuses = parseLineStatuses(card.itemStatus);
    for (const { lineId, name, qty } of liveItemsOf(card.ticket)) {
      // Added up by name, so the same dish on several lines or tickets makes one total.
      if (statuses[lineId] !== 'done') totals.set(name, sumQuantities(totals.get(name) ?? 0, qty));
    }
  }
  return [...totals]
    .map(([name, qty]) => ({ name, qty }))
    .sort((a, b) => b.qty - a.qty || a.name.localeCompare(b.name));
}

type BumpBarCommand = { select: number } | 'bump' | 'recall';

export function bumpBarCommand(key: string, selected: number, cardCount: number): BumpBarCommand | undefined {
  const select = (index: number) => ({ select: clamp(index, 0, cardCount - 1) });
  // Keys count from 1 and cards from 0. "0" is left out here because it recalls.
  if (/^[1-9]$/.test(key)) return select(Number(key) - 1);
  if (key === 'ArrowRight') return select(selected + 1);
  if (key === 'ArrowLeft') return select(selected - 1);
  if (key === 'Enter' || key === ' ') return 'bump';
  return key === '0' || key === 'Backspace' ? 'recall' : undefined;
}
