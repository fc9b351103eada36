import { io, type Socket } from 'socket.io-client';

export interface BillNotice {
  outlet_id: string;
  transactionId: string[];
  itemIds: string[];
  senderId?: string;
  /** The number of an order that has just been sent to the kitchen. The order itself follows. */
  tableName?: string;
}

interface DataNotice {
  schema: string;
  outlet_ids: string;
  type: 'update';
  dbTable: string[];
  id?: string;
}

/** Asks the server to deliver `data` as the event `event` to the terminals of those outlets. */
export interface RelayEnvelope {
  event: keyof IncomingEvents;
  outletIds: string;
  data: object;
}

type Reply = (reply: unknown) => void;

interface OutgoingEvents {
  join_outlet(room: { schema: string; outletId: string }): void;
  update_transaction(notice: BillNotice): void;
  update_transaction_item(notice: BillNotice): void;
  update_data(notice: DataNotice): void;
  event(envelope: RelayEnvelope): void;
  'kds:join'(device: object, reply: Reply): void;
  'kds:msg'(envelope: object, reply: Reply): void;
  'kds:devices'(request: object, reply: Reply): void;
  'kds:announce'(changes: object): void;
}

/** Payloads come from outside: whoever listens checks their shape. */
export type IncomingEvents = Record<
  | 'receive_new_order'
  | 'update_transaction'
  | 'update_transaction_item'
  | 'update_membership_transaction'
  | 'update_data'
  | 'payment_status_updated'
  | 'einvoice_status_changed'
  | 'kds:msg'
  | 'kds:presence',
  (payload: unknown) => void
>;

export type RealtimeSocket = Socket<IncomingEvents, OutgoingEvents>;

export const RECONNECTION_DELAY_MS = 2000;

export function openRealtimeSocket(url: string, secretKey: string): RealtimeSocket {
  // Given no address, the library would knock at the page's own origin.
  const socket: RealtimeSocket = io(url || 'https://unset.invalid', {
    transports: ['websocket'],
    auth: { secretKey },
    autoConnect: url !== '',
    reconnection: url !== '',
    reconnectionDelay: RECONNECTION_DELAY_MS,
    reconnectionDelayMax: RECONNECTION_DELAY_MS,
    forceNew: true,
  });
  socket.on('connect', () => console.log('✅ Connected to server:', socket.id));
  socket.on('connect_error', (error) => console.log('❌ Connection Error:', error.message));
  return socket;
}
