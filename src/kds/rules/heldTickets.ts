/*
 * Works out what changes on a held ticket when a cook presses something, the order is revised,
 * another screen reports its status or progress comes in. The functions write nothing: they return
 * the changed columns, and an empty object means that nothing changes. Those for presses and
 * revisions leave statusAt alone; nextStatusTime gives a time later than the held one, which
 * matters because mirrored drops whatever is not newer. snapshotOf and toTicketLogRow turn the
 * ticket into a message and a report row.
 */
import type { KdsTicketV2 } from '@/core/database';
import type { KdsRole, KdsStationSettings } from '@/core/store';
import { sumQuantities } from '@/sales/rules/quantities';
import type { KdsProgress, KdsStatus } from './bodies';
import { type KdsTicket, parseLineStatuses, readTicketPayload, stringifyLineStatuses } from './ticket';
import { type CardAction, isReadyStatus, TICKET_STATES } from './ticketStates';

// What happens to a ticket on a kitchen screen. Each step gives the properties that change.

export type TicketChange = (held: KdsTicketV2, now: Date) => Partial<KdsTicketV2>;

export const toggledLine =
  (lineId: string): TicketChange =>
  (held, now) => {
    const statuses = parseLineStatuses(held.itemStatus);
    // A line without a status counts as pending, so its first press makes it done and the second
    // pending again.
    const itemStatus = JSON.stringify({ ...statuses, [lineId]: statuses[lineId] === 'done' ? 'pending' : 'done' });
    return held.status === 'new' ? { itemStatus, status: 'in_progress', startedAt: now } : { itemStatus };
  };

/** Back on the board. When it is finished again, the report gets the new times. */
const REOPENED = { readyAt: null, uploadedAt: null };

/**
 * Line marks stay as they are. A ticket that was never started goes back to new.
 */
export const restored: TicketChange = (held) => ({ ...REOPENED, status: held.startedAt ? 'in_progress' : 'new' });

/**
 * Served straight from cooking, a ticket gets the same moment as its ready time; an earlier ready
 * time is kept.
 */
export const served: TicketChange = (held, now) => ({ status: 'served', servedAt: now, readyAt: held.readyAt ?? now });

const PRESSED: Record<CardAction, TicketChange> = {
  dismiss: () => ({ status: 'voided' }),
  undo: restored,
  served,
  start: (held, now) => ({ status: 'in_progress', startedAt: held.startedAt ?? now }),
  ready: (_held, now) => ({ status: 'ready', readyAt: now }),
};

export const bumped =
  (mode: KdsStationSettings['bumpMode']): TicketChange =>
  (held, now) => {
    // A voided order can only be dismissed, whatever its status or the bump mode.
    const isVoided = readTicketPayload(held)?.ext.orderVoided;
    const action = isVoided ? 'dismiss' : TICKET_STATES[held.status].bump?.[mode];
    return action ? PRESSED[action](held, now) : {};
  };

/** Statuses are ordered by this time, and the one held may come from a screen whose clock runs ahead. */
export function nextStatusTime({ statusAt }: KdsTicketV2, now: Date): Date {
  // With 10:00:05.000 held and a clock at 10:00:00.000 the result is 10:00:05.001.
  return new Date(Math.max(now.getTime(), (statusAt?.getTime() ?? 0) + 1));
}

/** Whether the cooks have to look at the ticket again. */
export function changesTheCooking(held: KdsTicketV2, ticket: KdsTicket): boolean {
  const before = readTicketPayload(held);
  // Whole items are compared in their order, so a changed note or a moved line counts, but a new
  // table label does not.
  const essence = ({ items, ext }: KdsTicket) => JSON.stringify([items, Boolean(ext.orderVoided)]);
  return !before || essence(before) !== essence(ticket);
}

export function revisedTo(held: KdsTicketV2, ticket: KdsTicket): Partial<KdsTicketV2> {
  const reopens = isReadyStatus(held.status) && changesTheCooking(held, ticket);
  return { rev: ticket.rev, payload: JSON.stringify(ticket), ...(reopens && { ...REOPENED, status: 'in_progress' }) };
}

/** Another screen's status for the same ticket: the newer one wins. */
export function mirrored(held: KdsTicketV2, { status, items, at }: KdsStatus): Partial<KdsTicketV2> {
  const statusAt = new Date(at);
  // Equal times are dropped too, so a repeated status changes nothing.
  if (held.statusAt && held.statusAt >= statusAt) return {};
  const taken = { status, itemStatus: stringifyLineStatuses(items), statusAt };
  if (!isReadyStatus(status)) return { ...taken, ...REOPENED };
  // For a ticket reported as served, statusAt is no ready time, so without a held one readyAt
  // stays null.
  return { ...taken, readyAt: held.readyAt ?? (status === 'ready' ? statusAt : null) };
}

export function progressed(held: KdsTicketV2, progress: KdsProgress, role: KdsRole, now: Date): Partial<KdsTicketV2> {
  const remoteReady = role === 'pickup' ? progress.readyForPickup : progress.allReady;
  // Repeated reports keep the first time; a report of not ready clears it, so the next round gets
  // its own.
  const remoteReadyAt = remoteReady ? (held.remoteReadyAt ?? now) : null;
  return { remoteDone: JSON.stringify(progress.doneLines), remoteReady, remoteReadyAt };
}

export function snapshotOf(held: KdsTicketV2, by: string, now: Date): KdsStatus {
  const ticket = readTicketPayload(held);
  const statuses = parseLineStatuses(held.itemStatus);
  // Lines come from the payload, so marks of lines no longer on it are left out.
  return {
    ticketId: held.ticketId,
    transactionId: ticket?.order.transactionId ?? '',
    srev: held.srev,
    status: held.status,
    items: (ticket?.items ?? []).map(({ lineId, voided }) => ({
      lineId,
      status: voided ? 'voided' : (statuses[lineId] ?? 'pending'),
      at: null,
    })),
    by,
    at: (held.statusAt ?? now).toISOString(),
  };
}

/** The ticket's columns in the kitchen report. */
export function toTicketLogRow(held: KdsTicketV2) {
  const { order, items = [] } = readTicketPayload(held) ?? {};
  const cooked = items.filter(({ voided }) => !voided);
  // An unreadable payload still gives a row, with blanks and no items. Received at 12:00:00 and
  // ready at 12:07:30 makes 450 prep seconds.
  return {
    ticket_id: held.ticketId,
    transaction_id: order?.transactionId ?? '',
    order_type: order?.type ?? '',
    label: order?.label ?? '',
    received_at: held.receivedAt.toISOString(),
    started_at: held.startedAt?.toISOString() ?? null,
    ready_at: held.readyAt?.toISOString() ?? null,
    prep_seconds: held.readyAt && Math.round((held.readyAt.getTime() - held.receivedAt.getTime()) / 1000),
    item_count: sumQuantities(0, ...cooked.map(({ qty }) => qty)),
    items: cooked.map(({ itemId = '', name, qty }) => ({ item_id: itemId, name, qty })),
  };
}
