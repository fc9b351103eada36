/*
 * Turns the lines of a sent order into stored tickets, one row for each screen that shows some of
 * them, and holds the queries on those rows. A row carries the ticket for the screen and also the
 * dockets that paper would need, so either can be produced from it later. It stays unconfirmed
 * while `ackedAt` is null. The writing functions run inside their caller's write and open none
 * themselves.
 */
import { type DatabaseReader, transItemsOf, type Write } from '@/core/database';
import { HOUR_MS } from '@/core/durations';
import type { KdsDestination } from '@/core/store';
import type { Terminal } from '@/core/terminal';
import { groupLinesByKpNo, type KpGroups } from '@/printing/rules/kitchenRouting';
import type { SendingStep } from '@/sales/operations/announcements';
import { classifyOrderType } from '../../rules/orderType';
import { outboxIdOf, pendingAgain, printInputOf } from '../../rules/outbox';
import { KDS_SYNC_WINDOW_MS } from '../../rules/protocol';
import { paperlessDockets, routeLines, stationsOf, takesOrderType } from '../../rules/routing';
import { buildKdsTicket } from '../../rules/ticketBuilding';
import { posIdentityOf } from '../place';

export type Sender = Pick<Terminal, 'db' | 'store' | 'now'>;
export type SentLines = Parameters<SendingStep>[1];

/**
 * Counted from the confirmation; the limit for unconfirmed rows counts from `createdAt`.
 */
const KEPT_CONFIRMED_MS = 24 * HOUR_MS;
const KEPT_UNCONFIRMED_MS = 48 * HOUR_MS;

const outbox = (db: DatabaseReader) => db.query('KdsOutboxV2');
const before = (now: Date, milliseconds: number) => new Date(now.getTime() - milliseconds);

/**
 * Returns a query that has not been run, so callers can narrow it by screen or age; `rowsOf` gives
 * the rows themselves.
 */
export const unconfirmed = (db: DatabaseReader) => outbox(db).where('ackedAt == nil');
export const rowsOf = (db: DatabaseReader, billId: string) => outbox(db).where('transactionId == $0', billId).all();
export const recentRows = ({ db, now }: Sender) =>
  outbox(db).where('createdAt > $0', before(now(), KDS_SYNC_WINDOW_MS));

export function ticketSourceOf({ store }: Sender) {
  const state = store.getState();
  return { posId: state.generalSetting.isSelected_POSID, deviceName: posIdentityOf(state).posName };
}

function orderTypeOf(db: DatabaseReader, { bill, lines, origin }: SentLines): string {
  // Id and name are looked for separately, so they may come from different lines: the first with a
  // positive id, and the first with a name that is not empty.
  const categoryId = lines.find(({ salesCategoryId }) => salesCategoryId > 0)?.salesCategoryId;
  const salesCategoryOrderType = db.get('SalesCategoryV2', categoryId)?.orderType;
  const salesCategoryName = lines.find((line) => line.salesCategoryName)?.salesCategoryName;
  return classifyOrderType({ ...bill, salesCategoryOrderType, salesCategoryName }, origin);
}

/** Stores a ticket for each screen that has to show some of the lines, and says how many. */
export function queueTickets(
  terminal: Sender,
  tx: Write,
  destinations: readonly KdsDestination[],
  sent: SentLines,
): number {
  const { bill, lines } = sent;
  const now = terminal.now();
  const source = ticketSourceOf(terminal);
  const layout = { posId: source.posId, assignments: tx.query('KpAssignV2').all(), destinations };
  const itemOf = (itemId: string) => tx.get('ItemV2', itemId);
  const groups = groupLinesByKpNo(lines, (itemId) => itemOf(itemId)?.kpList);
  const type = orderTypeOf(tx, sent);
  // The sent lines must already be stored on the bill, because they are counted here. Five stored
  // and two sent make an add-on; five stored and five sent do not. Unstored, two more lines on a
  // bill of two would give 2 > 2 and pass for a new order.
  const order = { bill, type, itemOf, source, isAddOn: transItemsOf(tx, bill.id).count() > lines.length };

  // A screen that does not take this order type, or that has none of the lines routed to it, gets
  // no row and is not counted.
  const routes = destinations
    .filter((destination) => takesOrderType(destination, type))
    .map((destination) => ({ destination, routed: routeLines(layout, destination, lines, groups) }))
    .filter(({ routed }) => routed.length > 0);
  for (const { destination, routed } of routes) {
    const { kdsId, role } = destination;
    const ticket = buildKdsTicket({ ...order, lines: routed, stations: stationsOf(destination) });
    const id = outboxIdOf(kdsId, ticket.ticketId);
    // The screen may hold the earlier ticket still, and would ignore all revisions up to that one's.
    const rev = (tx.get('KdsOutboxV2', id)?.rev ?? 0) + 1;
    const dockets = paperlessDockets(layout, destination, groups);
    // Replaced and not updated, so no confirmation, kitchen status or print time of the earlier
    // row lives on in the new one. The old `rev` has to be read before this: with 3 stored, the
    // new row gets 4.
    tx.delete('KdsOutboxV2', id);
    tx.create('KdsOutboxV2', {
      ...pendingAgain(now),
      id,
      kdsId,
      role,
      ticketId: ticket.ticketId,
      transactionId: bill.id,
      rev,
      payload: JSON.stringify({ ...ticket, rev, ext: { role } }),
      printInput: JSON.stringify(dockets),
      fallbackSeconds: dockets.length > 0 ? destination.fallbackSeconds : 0,
      createdAt: now,
      updatedAt: now,
    });
  }
  return routes.length;
}

/** The numbers that need no paper, because the outbox holds all their lines and none of them went to paper after all. */
export function paperlessKpNos(db: DatabaseReader, billId: string, groups: KpGroups<object>): number[] {
  const dockets = rowsOf(db, billId)
    .flatMap(printInputOf)
    .filter(({ isPrinted }) => !isPrinted);
  // The lines of one number may be spread over the dockets of several screens. If one screen holds
  // line a and another line b, a number with a and b needs no paper; if nobody holds b, the whole
  // number is left out of the result.
  const isQueued = (kpNo: number, line: object) =>
    dockets.some((docket) => docket.kpNo === kpNo && docket.lineIds.some((id) => 'id' in line && line.id === id));
  return [...groups]
    .filter(([kpNo, categories]) => [...categories.values()].flat().every((line) => isQueued(kpNo, line)))
    .map(([kpNo]) => kpNo);
}

/**
 * Returns how many rows went in both groups together, so the caller can tell whether anything
 * changed.
 */
export function purgeOutbox(tx: Write, now: Date): number {
  return (
    tx.deleteAll(outbox(tx).where('ackedAt < $0', before(now, KEPT_CONFIRMED_MS))) +
    tx.deleteAll(unconfirmed(tx).where('createdAt < $0', before(now, KEPT_UNCONFIRMED_MS)))
  );
}
