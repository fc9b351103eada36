/*
 * Runs a Socket.IO server on a plain HTTP server and passes events on to the terminals of an
 * outlet. A connection must show the secret, then `attend` records all that it sends and wires its
 * handlers. Notices and envelopes meet in `deliver`, and these and the kitchen relay's messages
 * pass through `carry`, where the current fault may lose or delay them. Reachability works one
 * level lower, on the TCP connections, so it also cuts requests that `serveOthers` would answer.
 */
import { createServer, type RequestListener } from 'node:http';
import type { Socket as Connection } from 'node:net';
import { Server, type Socket } from 'socket.io';
import { asObject, asText, type Json, type JsonObject, listen } from '../http';
import { KitchenRelay, type RelayRefusal } from './kitchenRelay';

export interface RealtimeFault {
  /** Notices and kitchen messages are accepted and never delivered. */
  drop?: boolean;
  /**
   * Zero or none delivers at once.
   */
  delayMs?: number;
  /** The kitchen relay lets nobody join. */
  relayOff?: boolean;
}

/** An event that a terminal sent. */
interface SeenEvent {
  event: string;
  payload: Json;
  socketId: string;
}

const NOTICES = ['update_transaction', 'update_transaction_item', 'update_data'];
const RELAY_EVENTS = ['kds:join', 'kds:msg', 'kds:devices', 'kds:announce'];
/** The protocol's own events, which it refuses to send. */
const RESERVED = ['', 'connect', 'connect_error', 'disconnect', 'disconnecting', 'newListener', 'removeListener'];
const EVENTS_KEPT = 10_000;

const roomOf = (outletId: string) => `outlet:${outletId}`;
/**
 * Socket.IO puts each socket into a room named after its own id, which is no outlet.
 */
const outletRooms = (socket: Socket) => [...socket.rooms].filter((room) => room !== socket.id);

/** The realtime server: one room an outlet. */
export class RealtimeServer {
  readonly events: SeenEvent[] = [];
  fault: RealtimeFault = {};
  /** Answers the requests that are not the socket's own. */
  serveOthers: RequestListener = (_request, response) => response.writeHead(404).end();
  private reachable = true;
  /**
   * Looks the handler up at each request, so that `serveOthers` can be replaced after the start.
   */
  private readonly http = createServer((request, response) => this.serveOthers(request, response));
  private readonly io = new Server(this.http, { serveClient: false });
  private readonly connections = new Set<Connection>();
  private readonly delayed = new Set<NodeJS.Timeout>();
  private readonly relay: KitchenRelay;

  constructor(secret: string, objectionToJoin: (join: JsonObject) => RelayRefusal | undefined) {
    this.relay = new KitchenRelay({
      // The fault is read at each join, so switching it affects later joins and not the members
      // already there.
      objectionTo: (join) => (this.fault.relayOff ? 'kds_unavailable' : objectionToJoin(join)),
      carry: (deliver) => this.carry(deliver),
    });
    this.http.on('connection', (connection) => {
      if (!this.reachable) return void connection.destroy();
      this.connections.add(connection);
      connection.once('close', () => this.connections.delete(connection));
    });
    this.io.use(({ handshake }, next) =>
      next(handshake.auth.secretKey === secret ? undefined : new Error('Authentication error')),
    );
    this.io.on('connection', (socket) => this.attend(socket));
  }

  listen(): Promise<string> {
    return listen(this.http);
  }

  announce(outletIds: Json | undefined, event: string, data: Json): void {
    // Takes one id or a list: "a" and ["a"] both give ["a"], and whatever is not text falls out.
    const ids = [outletIds].flat().filter((id) => typeof id === 'string');
    this.deliver(ids.map(roomOf), event, data);
  }

  joined(outletId: string): number {
    return this.io.sockets.adapter.rooms.get(roomOf(outletId))?.size ?? 0;
  }

  /** Cuts the wire without a goodbye, so that clients come back by themselves. */
  cut(): void {
    // The server learns of a broken connection only later. Leaving the rooms first makes `joined`
    // right at once and keeps events from going to sockets that are about to end.
    for (const socket of this.io.sockets.sockets.values()) for (const room of outletRooms(socket)) socket.leave(room);
    for (const connection of this.connections) connection.destroy();
  }

  setReachable(reachable: boolean): void {
    // Set before the cut, so that a client that comes back at once is already turned away.
    this.reachable = reachable;
    if (!reachable) this.cut();
  }

  async stop(): Promise<void> {
    // Delayed events are dropped first, so none fires after the close. Breaking the connections
    // then keeps the close from waiting for clients that stay connected.
    for (const timer of this.delayed) clearTimeout(timer);
    this.setReachable(false);
    await this.io.close();
  }

  private attend(socket: Socket): void {
    socket.onAny((event: string, payload: Json = null) => {
      // `push` gives the new length, so the 10,001st event pushes out the oldest.
      if (this.events.push({ event, payload, socketId: socket.id }) > EVENTS_KEPT) this.events.shift();
    });
    socket.on('join_outlet', (payload?: Json) => {
      const outletId = asText(asObject(payload).outletId);
      // A terminal is in one outlet at a time; a join without an outlet id leaves it in none.
      for (const room of outletRooms(socket)) socket.leave(room);
      if (outletId) socket.join(roomOf(outletId));
    });
    for (const event of NOTICES) {
      // The rooms are those at the time of the notice, so a terminal that has joined no outlet
      // reaches nobody.
      socket.on(event, (payload: Json = null) => this.deliver(outletRooms(socket), event, payload, socket.id));
    }
    for (const event of RELAY_EVENTS) {
      socket.on(event, (payload?: Json, reply?: unknown) => {
        const answer = this.relay.receive(socket, event, payload);
        if (typeof reply === 'function') reply(answer);
      });
    }
    // Also runs for sockets that never joined the relay, where it changes nothing.
    socket.on('disconnect', () => this.relay.leave(socket));
    socket.on('event', (envelope?: Json) => {
      const { event, outletIds, data = null } = asObject(envelope);
      this.announce(outletIds, asText(event), data);
    });
  }

  private deliver(rooms: string[], event: string, data: Json, senderId = ''): void {
    // An empty list of rooms would mean everybody.
    if (!rooms.length || RESERVED.includes(event)) return;
    // Who receives it is settled when this runs. After a delay, a terminal that has left the room
    // in the meantime misses the event. One that is in several of the rooms gets it once.
    this.carry(() => this.io.to(rooms).except(senderId).emit(event, data));
  }

  private carry(emit: () => void): void {
    if (this.fault.drop) return;
    if (!this.fault.delayMs) return void emit();
    const timer = setTimeout(() => {
      this.delayed.delete(timer);
      emit();
    }, this.fault.delayMs);
    this.delayed.add(timer);
  }
}
