import { type IncomingEvents, RECONNECTION_DELAY_MS } from '@/core/backend';
import { onAppActiveChange } from '@/core/desktop';
import { stopAll } from '@/core/stopAll';
import type { Terminal } from '@/core/terminal';
import { readBillNotice, readDataNotice, readQrOrder, readSender } from '../rules/realtimePayloads';
import { syncTransactionsSupa_byId } from './billPull';
import { createDebouncer, type Debouncer } from './debouncer';
import { currentGeneration } from './generation';
import { createQrOrderQueue, type QrOrderQueue } from './qrOrders';
import { logFailure, reportSyncFailure } from './syncFailures';

/** What a notice says beyond its table. Without `id`, anything in the table may have changed. */
export interface ChangedRecords {
  id?: string;
  outletIds: string[];
}

export type NoticePull = (terminal: Terminal, changed: ChangedRecords) => Promise<unknown>;

/** The pull for each table name that notices use. "membership_transaction" also serves that table's own notice. */
export type NoticePulls = ReadonlyMap<string, NoticePull>;

interface Room {
  schema: string;
  outletId: string;
}

const MEMBER_JOURNAL = 'membership_transaction';

async function pullChangedTables(terminal: Terminal, pulls: NoticePulls, payload: unknown): Promise<void> {
  const { dbTable, id, outlet_ids } = readDataNotice(payload);
  const generation = currentGeneration(terminal);
  for (const name of dbTable) {
    if (!generation.isCurrent()) return;
    const pull = pulls.get(name);
    if (!pull) console.warn('⚠️ No sync function for table:', name);
    try {
      await pull?.(terminal, { id: id || undefined, outletIds: outlet_ids });
    } catch (error) {
      logFailure(`❌ Sync failed for ${name}`, error);
      reportSyncFailure('socket', name, error);
    }
  }
}

function noticeHandlers(terminal: Terminal, pulls: NoticePulls, debouncer: Debouncer, qrOrders: QrOrderQueue) {
  const fromOthers = (handle: (payload: unknown) => void) => (payload: unknown) => {
    if (readSender(payload).senderId !== terminal.backend.realtimeSocket.id) handle(payload);
  };

  // A bill is always pulled with its lines, so both kinds of notice share one wait.
  const pullBills = fromOthers((payload) => {
    const billIds = readBillNotice(payload).transactionId;
    if (billIds.length === 0) console.warn('⚠️ No transactionId provided in socket data');
    for (const id of billIds) {
      debouncer.schedule(`bill:${id}`, () => {
        syncTransactionsSupa_byId(terminal, id).catch((error) => logFailure('Update sync failed:', error));
      });
    }
  });

  const pullMemberJournal = () => {
    const pull = pulls.get(MEMBER_JOURNAL)?.(terminal, { outletIds: [] });
    pull?.catch((error) => logFailure('Membership transaction sync failed:', error));
  };

  return new Map<keyof IncomingEvents, (payload: unknown) => void>([
    ['receive_new_order', (payload) => qrOrders.receive(readQrOrder(payload))],
    ['update_transaction', pullBills],
    ['update_transaction_item', pullBills],
    ['update_membership_transaction', fromOthers(() => debouncer.schedule(MEMBER_JOURNAL, pullMemberJournal))],
    ['update_data', fromOthers((payload) => void pullChangedTables(terminal, pulls, payload))],
  ]);
}

/** Stays in the room, across lost connections, until the returned function is called. */
function listenInRoom(terminal: Terminal, room: Room, pulls: NoticePulls, qrOrders: QrOrderQueue): () => void {
  const socket = terminal.backend.realtimeSocket;
  const debouncer = createDebouncer();
  const handlers = noticeHandlers(terminal, pulls, debouncer, qrOrders);

  const join = () => void socket.emit('join_outlet', room);
  const enter = () => (socket.connected ? join() : void socket.connect());
  // The library gives up when the server itself ends or refuses the connection.
  const insist = () => void (socket.active || debouncer.schedule('connect', enter, RECONNECTION_DELAY_MS));

  for (const [event, handler] of handlers) socket.on(event, handler);
  socket.on('connect', join).on('connect', qrOrders.resume).on('disconnect', insist).on('connect_error', insist);
  const stopFollowingApp = onAppActiveChange((isActive) => isActive && enter());
  enter();
  qrOrders.resume();

  return () => {
    for (const [event, handler] of handlers) socket.off(event, handler);
    socket.off('connect', join).off('connect', qrOrders.resume).off('disconnect', insist).off('connect_error', insist);
    stopFollowingApp();
    debouncer.cancelAll();
    qrOrders.pause();
    socket.disconnect();
  };
}

/** Keeps the socket in the selected outlet's room while online and signed in, and turns its notices into pulls. */
export function startRealtimeListener(terminal: Terminal, pulls: NoticePulls): () => void {
  const { store, backend } = terminal;
  let room: Room = { schema: '', outletId: '' };
  let qrOrders = createQrOrderQueue(terminal);
  let leave: (() => void) | undefined;

  function leaveRoom() {
    leave?.();
    leave = undefined;
  }

  function follow() {
    const { outletAuth, generalSetting } = store.getState();
    const wanted = { schema: outletAuth.companySchema, outletId: generalSetting.selectedOutlet_id };
    if (wanted.schema !== room.schema || wanted.outletId !== room.outletId) {
      leaveRoom();
      room = wanted;
      qrOrders = createQrOrderQueue(terminal);
    }
    if (room.schema && room.outletId && backend.isAppOnline()) leave ??= listenInRoom(terminal, room, pulls, qrOrders);
    else leaveRoom();
  }

  const stop = stopAll(store.subscribe(follow), backend.onOnlineChange(follow), leaveRoom);
  follow();
  // The socket connects when it is made, before anybody knows whether there is a room.
  if (!leave) backend.realtimeSocket.disconnect();
  return stop;
}
