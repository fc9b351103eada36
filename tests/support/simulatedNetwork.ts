import type { Json } from '@standins/http';
import { KitchenRelay, type RelayClient } from '@standins/realtime/kitchenRelay';
import { onTestFinished } from 'vitest';
import type { RealtimeSocket } from '@/core/backend';
import { connectShell, shell } from '@/core/desktop/connection';
import { Emitter } from '@/core/desktop/emitter';
import type { Shell, TcpEvent } from '@/core/desktop/shellInterface';
import type { SeededRandom } from './seededRandom';

// The local network and the way to the relay, on the test's timers: hours pass in a moment, and the same seed loses
// the same messages.

interface End {
  peerId: string;
  /** The address that was called. */
  host: string;
  /** When the last bytes sent from here arrive: a stream keeps its order. */
  arrivesAt: number;
}

/** Serves the page's TCP sockets until the test ends. */
export function simulateLan(random: SeededRandom) {
  const listeners = new Map<string, (event: TcpEvent) => void>();
  const servers = new Map<string, string>();
  const ends = new Map<string, End>();
  const cutHosts = new Set<string>();
  const emit = (id: string, event: TcpEvent) => listeners.get(id)?.(event);
  const lan = {
    maxDelayMs: 5,
    /** Pulls a host's cable: its connections fall silent for good, and nobody is told. */
    cut(host: string) {
      cutHosts.add(host);
      for (const [id, end] of ends) if (end.host === host) ends.delete(id);
    },
    mend: (host: string) => void cutHosts.delete(host),
  };

  function carry(id: string, event: TcpEvent) {
    const end = ends.get(id);
    if (!end) return;
    const now = performance.now();
    end.arrivesAt = Math.max(end.arrivesAt, now + random.between(1, lan.maxDelayMs));
    setTimeout(() => ends.has(end.peerId) && emit(end.peerId, event), end.arrivesAt - now);
  }

  function connect(id: string, host: string, port: number) {
    if (cutHosts.has(host) || !listeners.has(id)) return;
    const serverId = servers.get(`${host}:${port}`);
    const failure = { name: 'Error', message: `connect ECONNREFUSED ${host}`, code: 'ECONNREFUSED' };
    if (!serverId) return emit(id, { type: 'error', failure });
    const socketId = `${id}:accepted`;
    ends.set(id, { peerId: socketId, host, arrivesAt: 0 }).set(socketId, { peerId: id, host, arrivesAt: 0 });
    emit(serverId, { type: 'connection', socketId, endpoints: { remoteAddress: '::ffff:127.0.0.1' } });
    emit(id, { type: 'connect', endpoints: {} });
  }

  const calls: Record<string, (id: string, argument: never) => unknown> = {
    'tcp:connect': (id, { host, port }: { host: string; port: number }) => setTimeout(connect, 1, id, host, port),
    'tcp:write'(id, bytes: Uint8Array) {
      const cutAt = random.between(0, bytes.length);
      for (const piece of [bytes.slice(0, cutAt), bytes.slice(cutAt)]) carry(id, { type: 'data', bytes: piece });
    },
    'tcp:end': (id) => carry(id, { type: 'close' }),
    'tcp:close'(id) {
      carry(id, { type: 'close' });
      ends.delete(id);
    },
    'tcp:listen'(id, { host, port }: { host: string; port: number }) {
      servers.set(`${host}:${port}`, id);
      queueMicrotask(() => emit(id, { type: 'listening', address: host, port }));
    },
    'tcp:stop-listening'(id) {
      for (const [address, serverId] of servers) if (serverId === id) servers.delete(address);
    },
  };
  connectShell({
    facts: shell.facts,
    call: async (name: string, id: string, argument: never) => void calls[name]?.(id, argument),
    listen(_topic: string, id: string, listener: (event: TcpEvent) => void) {
      listeners.set(id, listener);
      return () => listeners.delete(id);
    },
  } as unknown as Shell);
  onTestFinished(() => connectShell());
  return lan;
}

/** A device's realtime socket, with nothing behind it but the stand-in relay. */
class RelaySocket {
  connected = false;
  readonly #events = new (class extends Emitter<Record<string, [unknown?]>> {
    tell = this.emit;
  })();
  readonly #client: RelayClient = {
    emit: (event, payload) =>
      queueMicrotask(() => this.connected && this.#events.tell(event, structuredClone(payload))),
  };

  constructor(private readonly relay: KitchenRelay) {}

  on(event: string, listener: (payload?: unknown) => void): this {
    this.#events.on(event, listener);
    return this;
  }

  off(event: string, listener: (payload?: unknown) => void): this {
    this.#events.off(event, listener);
    return this;
  }

  emit(event: string, payload: object, reply?: (answer: Json) => void): void {
    const answer = this.relay.receive(this.#client, event, JSON.parse(JSON.stringify(payload)));
    queueMicrotask(() => reply?.(answer));
  }

  setConnected(connected: boolean): void {
    if (connected === this.connected) return;
    this.connected = connected;
    if (!connected) this.relay.leave(this.#client);
    this.#events.tell(connected ? 'connect' : 'disconnect');
  }
}

export function simulateCloud(random: SeededRandom) {
  const relay = new KitchenRelay({
    objectionTo: () => undefined,
    carry(deliver) {
      const copies = random.chance(cloud.lossAndDoubling) ? random.pick([0, 2]) : 1;
      for (let copy = 0; copy < copies; copy++) setTimeout(deliver, random.between(10, cloud.maxDelayMs));
    },
  });
  const cloud = {
    maxDelayMs: 50,
    lossAndDoubling: 0,
    openSocket: () => new RelaySocket(relay) as unknown as RealtimeSocket & Pick<RelaySocket, 'setConnected'>,
  };
  return cloud;
}
