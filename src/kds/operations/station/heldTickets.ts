/*
 * Reads and writes the kitchen screen's tickets in the database, while imported rules work out the
 * new field values. Tickets are ordered by revision and progress by its time, so late or repeated
 * messages do not undo newer ones. The times of progress live in memory beside the database, and
 * housekeeping clears both.
 */
import { HOUR_MS } from '@/core/durations';
import { perTerminal, type Terminal } from '@/core/terminal';
import type { KdsProgress, KdsStatus } from '../../rules/bodies';
import { changesTheCooking, mirrored, progressed, revisedTo, snapshotOf } from '../../rules/heldTickets';
import { KDS_SYNC_WINDOW_MS, type KdsIncoming, type KdsPath, queuedDelayMs } from '../../rules/protocol';
import { buildDemoTicket } from '../../rules/sampleTickets';
import type { KdsTicket } from '../../rules/ticket';

/**
 * Just the parts of a terminal that these functions use.
 */
type Station = Pick<Terminal, 'db' | 'store' | 'now'>;

const KEPT_MS = 24 * HOUR_MS;
const DEMO_SPACING_MS = 5 * 60_000;
/** Progress that is older than the last by more than this was not overtaken: the terminal's clock was set back. */
const OVERTAKING_MS = 60_000;

/**
 * The moment that many milliseconds before the terminal's present time.
 */
const ago = ({ now }: Station, milliseconds: number) => new Date(now().getTime() - milliseconds);

interface Arrival {
  message: KdsIncoming;
  senderId: string;
  path: KdsPath;
}

export function storeTicket(
  terminal: Station,
  ticket: KdsTicket,
  { message, senderId, path }: Arrival,
): 'new' | 'changed' | 'relabelled' | 'known' {
  const { ticketId, rev } = ticket;
  return terminal.db.write((tx) => {
    // Read inside the write transaction, so the revision compared is the one being replaced.
    const held = tx.get('KdsTicketV2', ticketId);
    // With revision 4 held, 3 and 4 are both known and change nothing, while 5 is taken.
    if (held && held.rev >= rev) return 'known';
    if (held) {
      tx.update('KdsTicketV2', ticketId, revisedTo(held, ticket));
      return changesTheCooking(held, ticket) ? 'changed' : 'relabelled';
    }
    // The time spent waiting in a queue is taken off: a ticket delayed by 90 seconds counts as
    // received 90 seconds ago. The sender is kept because syncFor finds a terminal's tickets by
    // it.
    tx.create('KdsTicketV2', {
      ticketId,
      rev,
      payload: JSON.stringify(ticket),
      receivedAt: ago(terminal, queuedDelayMs(message)),
      sourceDeviceId: senderId,
      firstPath: path,
      isTest: ticket.flags.isTest,
    });
    return 'new';
  });
}

/**
 * A status for a ticket that is not held here is ignored.
 */
export function applyMirrorStatus({ db }: Station, status: KdsStatus): void {
  const held = db.get('KdsTicketV2', status.ticketId);
  if (held) db.write((tx) => tx.update('KdsTicketV2', held.ticketId, mirrored(held, status)));
}

/**
 * The time of the last progress taken for each ticket. It is not stored, so after a restart the
 * first progress is accepted whatever its time.
 */
const progressTimesOf = perTerminal(() => new Map<string, number>());

export function applyProgress(terminal: Station, progress: KdsProgress): void {
  const held = terminal.db.get('KdsTicketV2', progress.ticketId);
  if (!held) return;
  const times = progressTimesOf(terminal);
  const at = Date.parse(progress.at);
  const behindMs = (times.get(held.ticketId) ?? at) - at;
  // If the last was at 12:00:30, one from 12:00:10 is 20 seconds behind and dropped. One from
  // 11:58:30 is two minutes behind, so it is applied and becomes the new reference.
  if (behindMs > 0 && behindMs < OVERTAKING_MS) return;
  times.set(held.ticketId, at);
  const { role } = terminal.store.getState().kds.station;
  terminal.db.write((tx) => tx.update('KdsTicketV2', held.ticketId, progressed(held, progress, role, terminal.now())));
}

/** What a terminal that has come back needs: which of its tickets are here, and what became of them. */
export function syncFor(terminal: Station, posDeviceId: string) {
  const { name } = terminal.store.getState().kds.station;
  const tickets = terminal.db
    .query('KdsTicketV2')
    .where('sourceDeviceId == $0 AND isTest == false', posDeviceId)
    .where('receivedAt > $0', ago(terminal, KDS_SYNC_WINDOW_MS))
    .all();
  // Revisions cover every ticket found, statuses only those whose srev has risen above zero. Three
  // tickets with one of them bumped give three revisions and one status.
  return {
    revs: Object.fromEntries(tickets.map(({ ticketId, rev }) => [ticketId, rev])),
    statuses: tickets.filter(({ srev }) => srev > 0).map((held) => snapshotOf(held, name, terminal.now())),
  };
}

/** A finished ticket stays, however old, until the report has it. */
export function housekeep(terminal: Station): void {
  // Both conditions must hold: older than 24 hours, and uploaded, test, demo or never ready.
  const old = terminal.db
    .query('KdsTicketV2')
    .where('receivedAt < $0', ago(terminal, KEPT_MS))
    .where('uploadedAt != nil OR isTest == true OR isDemo == true OR readyAt == nil');
  terminal.db.write((tx) => tx.deleteAll(old));
  const times = progressTimesOf(terminal);
  // The negated comparison also removes an entry that is not a valid time, which would otherwise
  // stay for good.
  for (const [ticketId, at] of times) if (!(at > ago(terminal, KEPT_MS).getTime())) times.delete(ticketId);
}

export function addDemoTickets(terminal: Station, count = 4): void {
  const { logicalNames } = terminal.store.getState().kds.station;
  terminal.db.write((tx) => {
    for (let index = 0; index < count; index++) {
      const ticket = buildDemoTicket(index, logicalNames, terminal.now());
      // The first ticket is dated now and each further one five minutes earlier, so four of them
      // reach back 15 minutes. An upsert replaces a demo ticket that has the same id.
      tx.upsert('KdsTicketV2', {
        ticketId: ticket.ticketId,
        payload: JSON.stringify(ticket),
        receivedAt: ago(terminal, index * DEMO_SPACING_MS),
        sourceDeviceId: 'demo',
        firstPath: 'demo',
        isDemo: true,
      });
    }
  });
}

export function clearDemoTickets({ db }: Station): void {
  db.write((tx) => tx.deleteAll(tx.query('KdsTicketV2').where('isDemo == true')));
}
