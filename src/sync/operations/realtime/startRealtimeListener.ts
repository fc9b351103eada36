import { type IncomingEvents, RECONNECTION_DELAY_MS } from '@/core/backend';
import { onAppActiveChange } from '@/core/desktop';
import { stopAll } from '@/core/stopAll';
import { type RootState, watchStore } from '@/core/store';
import type { Terminal } from '@/core/terminal';
import { createDebouncer, type Debouncer } from '@/core/timers';
import { onAnnouncement } from '@/sales/operations/announcements';
import { openBillId } from '@/sales/operations/openBill';
import { keepNumberUnique } from '@/sales/operations/quickDrafts';
import {
  QUIET_MS,
  readBillNotice,
  readDataNotice,
  readJournalNotice,
  readQrOrder,
  readSender,
} from '../../rules/realtimePayloads';
import { syncMissedClosings, syncOpenBills, syncTransactionsSupa_byId } from '../bills/billPull';
import { rescueStrandedLines } from '../bills/billUpload';
import { currentGeneration } from '../foundations/generation';
import { logFailure, reportSyncFailure } from '../foundations/syncFailures';
import { syncNewMembers } from '../members/memberPull';
import { endKitchenDuty } from './qrMemory';
import { createQrOrderQueue, feedsKitchen, type QrOrderQueue } from './qrOrders';
import { recallNotices, sendWaitingNotices } from './realtimeNotices';

/** What a notice says beyond its table. Without `id`, anything in the table may have changed. */
interface ChangedRecords {
  id?: string;
  /** The entries that a burst of the member journal's own notices named. */
  ids?: string[];
  outletIds: string[];
}

export type NoticePull = (terminal: Terminal, changed: ChangedRecords) => Promise<unknown>;

/** The pull for each table name that notices use. "membership_transaction" also serves that table's own notice. */
export type NoticePulls = ReadonlyMap<string, NoticePull>;

interface Room {
  schema: string;
  outletId: string;
}

/** One stay in a room. */
interface Visit {
  terminal: Terminal;
  qrOrders: QrOrderQueue;
  debouncer: Debouncer;
  isOver: boolean;
}

const MEMBER_JOURNAL = 'membership_transaction';
const CATCH_UP_AGAIN_MS = 30_000;

/** The server keeps no notices. This does their work for bills, and goes on doing it while none can arrive. */
function catchUpSoon(visit: Visit, delayMs?: number): void {
  const { terminal, qrOrders, debouncer } = visit;
  async function catchUp() {
    try {
      await qrOrders.receiveUnnoticed();
      await syncOpenBills(terminal);
      await rescueStrandedLines(terminal);
      await syncMissedClosings(terminal);
      await syncNewMembers(terminal);
      if (terminal.backend.realtimeSocket.connected) return;
    } catch (error) {
      logFailure('Catching up on missed notices failed:', error);
    }
    catchUpSoon(visit, CATCH_UP_AGAIN_MS);
  }
  // A timer of its own for each delay, so that a late one does not put off an early one.
  if (!visit.isOver) debouncer.schedule(`catchUp:${delayMs}`, () => void catchUp(), delayMs);
}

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

function noticeHandlers(visit: Visit, pulls: NoticePulls) {
  const { terminal, debouncer, qrOrders } = visit;
  const fromOthers = (handle: (payload: unknown) => void) => (payload: unknown) => {
    if (readSender(payload).senderId !== terminal.backend.realtimeSocket.id) handle(payload);
  };

  // A bill is always pulled with its lines, so both kinds of notice share one wait.
  const pullBills = fromOthers((payload) => {
    const { transactionId: billIds, tableName } = readBillNotice(payload);
    if (tableName) {
      const openId = openBillId(terminal);
      // The open order's own dishes may have been sent elsewhere: then its docket bears that number.
      if (!billIds.includes(openId)) keepNumberUnique(terminal, openId, tableName);
      return;
    }
    if (billIds.length === 0) console.warn('⚠️ No transactionId provided in socket data');
    for (const id of billIds) {
      debouncer.schedule(`bill:${id}`, () => {
        syncTransactionsSupa_byId(terminal, id).catch((error) => {
          logFailure('Update sync failed:', error);
          catchUpSoon(visit, CATCH_UP_AGAIN_MS);
        });
      });
    }
  });

  const namedEntries: string[] = [];
  const pullMemberJournal = fromOthers((payload) => {
    namedEntries.push(...readJournalNotice(payload).membershipTransactionIds);
    debouncer.schedule(MEMBER_JOURNAL, () => {
      const pull = pulls.get(MEMBER_JOURNAL)?.(terminal, { ids: namedEntries.splice(0), outletIds: [] });
      pull?.catch((error) => logFailure('Membership transaction sync failed:', error));
    });
  });

  return new Map<keyof IncomingEvents, (payload: unknown) => void>([
    ['receive_new_order', (payload) => qrOrders.receive(readQrOrder(payload))],
    ['update_transaction', pullBills],
    ['update_transaction_item', pullBills],
    ['update_membership_transaction', pullMemberJournal],
    ['update_data', fromOthers((payload) => void pullChangedTables(terminal, pulls, payload))],
  ]);
}

/** Stays in the room, across lost connections, until the returned function is called. */
function listenInRoom(terminal: Terminal, room: Room, pulls: NoticePulls, qrOrders: QrOrderQueue): () => void {
  const socket = terminal.backend.realtimeSocket;
  const debouncer = createDebouncer(QUIET_MS);
  // The upload takes long enough for another counter to give the same number to its guest.
  const stopTellingNumbers = onAnnouncement(terminal, 'linesSent', ({ bill }) => {
    if (!bill.isAutoTable || bill.isTest || !socket.connected) return;
    const { id, outletId: outlet_id, tableName } = bill;
    socket.emit('update_transaction', { outlet_id, transactionId: [id], itemIds: [], tableName, senderId: socket.id });
  });
  const visit = { terminal, qrOrders, debouncer, isOver: false };
  const handlers = noticeHandlers(visit, pulls);

  const join = () => {
    socket.emit('join_outlet', room);
    sendWaitingNotices(terminal);
  };
  const enter = () => (socket.connected ? join() : void (socket.active || socket.connect()));
  const rejoin = () => {
    recallNotices(terminal);
    join();
  };
  const catchUp = () => {
    qrOrders.resume();
    catchUpSoon(visit);
  };
  const lose = () => {
    insist();
    catchUpSoon(visit, CATCH_UP_AGAIN_MS);
  };
  // The library gives up when the server itself ends or refuses the connection.
  const insist = () => void (socket.active || debouncer.schedule('connect', enter, RECONNECTION_DELAY_MS));

  for (const [event, handler] of handlers) socket.on(event, handler);
  socket.on('connect', rejoin).on('connect', catchUp).on('disconnect', lose).on('connect_error', insist);
  const stopFollowingApp = onAppActiveChange((isActive) => isActive && enter());
  const stopFollowingDuty = watchStore(terminal.store, feedsKitchen, catchUp);
  enter();
  catchUp();

  return () => {
    visit.isOver = true;
    for (const [event, handler] of handlers) socket.off(event, handler);
    socket.off('connect', rejoin).off('connect', catchUp).off('disconnect', lose).off('connect_error', insist);
    stopTellingNumbers();
    stopFollowingApp();
    stopFollowingDuty();
    debouncer.cancelAll();
    qrOrders.pause();
    socket.disconnect();
  };
}

function roomOf({ outletAuth, generalSetting }: RootState): Room {
  return { schema: outletAuth.companySchema, outletId: generalSetting.selectedOutlet_id };
}

/** Keeps the socket in the selected outlet's room while online and signed in, and turns its notices into pulls. */
export function startRealtimeListener(terminal: Terminal, pulls: NoticePulls): () => void {
  const { store, backend } = terminal;
  let room = roomOf(store.getState());
  let qrOrders = createQrOrderQueue(terminal, room);
  let leave: (() => void) | undefined;

  function leaveRoom() {
    leave?.();
    leave = undefined;
  }

  function follow() {
    const wanted = roomOf(store.getState());
    if (wanted.schema !== room.schema || wanted.outletId !== room.outletId) {
      leaveRoom();
      endKitchenDuty(terminal, room);
      room = wanted;
      qrOrders = createQrOrderQueue(terminal, room);
    }
    if (room.schema && room.outletId && backend.isAppOnline()) leave ??= listenInRoom(terminal, room, pulls, qrOrders);
    else leaveRoom();
  }

  const stop = stopAll(
    store.subscribe(follow),
    watchStore(store, feedsKitchen, () => endKitchenDuty(terminal, room)),
    backend.onOnlineChange(follow),
    leaveRoom,
  );
  follow();
  // The socket connects when it is made, before anybody knows whether there is a room.
  if (!leave) backend.realtimeSocket.disconnect();
  return stop;
}
