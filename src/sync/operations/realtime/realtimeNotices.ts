import type { BillNotice, RealtimeSocket, RelayEnvelope } from '@/core/backend';
import { MINUTE_MS } from '@/core/durations';
import { perTerminal, type Terminal } from '@/core/terminal';

type Announcer = Pick<Terminal, 'db' | 'backend'>;
type OutletTerminal = Announcer & Pick<Terminal, 'store'>;

/** More than a busy day's bills. What is dropped beyond it, the others find at their daily comparison. */
const MOST_WAITING = 1000;

/** A connection can be dead for most of a minute before anybody knows, and swallows what is sent meanwhile. */
const sentLately = perTerminal(() => [] as { notices: RelayEnvelope[]; at: number }[]);

function keep({ db }: Pick<Terminal, 'db'>, notices: readonly RelayEnvelope[]): void {
  if (notices.length === 0 || !db.isOpen) return;
  db.write((tx) => {
    for (const notice of notices) tx.upsert('WaitingNotice', { notice: JSON.stringify(notice) });
    for (const oldest of tx.query('WaitingNotice').keys().slice(0, -MOST_WAITING)) tx.delete('WaitingNotice', oldest);
  });
}

/** Sends now what can be sent now. The rest waits, in the form of `notices`, until the socket is connected again. */
function announce(terminal: Announcer, notices: RelayEnvelope[], send: (socket: RealtimeSocket) => void): void {
  const { isAppOnline, realtimeSocket } = terminal.backend;
  if (!isAppOnline() || !realtimeSocket.connected) {
    keep(terminal, notices);
    return;
  }
  send(realtimeSocket);
  const [lately, at] = [sentLately(terminal), performance.now()];
  while (lately[0] && at - lately[0].at > MINUTE_MS) lately.shift();
  lately.push({ notices, at });
}

/** Tells the terminals of the named outlet. */
export function relayNotice(terminal: Announcer, notice: RelayEnvelope): void {
  announce(terminal, [notice], (socket) => socket.emit('event', notice));
}

/** Tells the outlet's other terminals that these bills, or lines of theirs, are new in the back end. */
export function announceBills(
  terminal: OutletTerminal,
  event: 'update_transaction' | 'update_transaction_item',
  notice: BillNotice,
): void {
  const { outlet_id, transactionId } = notice;
  // One for each bill, so that none waits twice. A bill is always pulled with its lines.
  const notices = transactionId.map((id) => {
    const data: BillNotice = { outlet_id, transactionId: [id], itemIds: [] };
    return { event: 'update_transaction', outletIds: outlet_id, data } as const;
  });
  announce(terminal, notices, (socket) => {
    const data = { ...notice, senderId: socket.id };
    const isHere = outlet_id === terminal.store.getState().generalSetting.selectedOutlet_id;
    return isHere ? socket.emit(event, data) : socket.emit('event', { event, outletIds: outlet_id, data });
  });
}

/** Tells the outlet's other terminals that these back-end tables, or one record of them, changed. */
export function broadcastDataUpdate(
  terminal: OutletTerminal,
  { schema, dbTable, id }: { schema: string; dbTable: string[]; id?: string },
): void {
  if (!schema || schema === 'public') return;
  const data = { schema, outlet_ids: '', type: 'update', dbTable, ...(id && { id }) } as const;
  const outletIds = terminal.store.getState().generalSetting.selectedOutlet_id;
  announce(terminal, [{ event: 'update_data', outletIds, data }], (socket) => socket.emit('update_data', data));
}

/** What the connection that has just ended may have swallowed is to be sent again. */
export function recallNotices(terminal: Pick<Terminal, 'db'>): void {
  keep(
    terminal,
    sentLately(terminal)
      .splice(0)
      .flatMap(({ notices }) => notices),
  );
}

/** On a connected socket. The server takes each to its outlet, whichever this terminal is in by now. */
export function sendWaitingNotices({ db, backend: { realtimeSocket } }: Announcer): void {
  const waiting = db.query('WaitingNotice').keys();
  if (waiting.length === 0) return;
  for (const text of waiting) {
    const notice: RelayEnvelope = JSON.parse(text);
    realtimeSocket.emit('event', { ...notice, data: { ...notice.data, senderId: realtimeSocket.id } });
  }
  db.write((tx) => {
    for (const text of waiting) tx.delete('WaitingNotice', text);
  });
}
