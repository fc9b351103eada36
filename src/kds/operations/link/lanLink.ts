import { type TcpSocket, TcpSocketModule } from '@/core/desktop';
import { denialReason, pingIdOf } from '../../rules/bodies';
import { KdsFrameDecoder } from '../../rules/frames';
import {
  type KdsAddress,
  type KdsEnvelope,
  type KdsIncoming,
  type KdsPosIdentity,
  kdsBackoffMs,
  makeHelloBody,
  makeKdsMessage,
} from '../../rules/protocol';
import { CONNECT_TIMEOUT_MS, probeKds, writeFrame } from './requests';

export type KdsLinkState = 'idle' | 'connecting' | 'connected' | 'offline' | 'denied';

interface KdsLinkTarget extends KdsAddress {
  kdsId: string;
  token: string;
}

interface KdsLinkEvents {
  /** The state or the round-trip time. */
  onChange(): void;
  onMessage(message: KdsIncoming): void;
}

const HANDSHAKE_TIMEOUT_MS = 8000;
const MAX_RETRY_MS = 3000;
const PING_EVERY_MS = 15_000;
const SILENCE_LIMIT_MS = 45_000;
const SILENCE_AT_NUDGE_MS = 20_000;
const PINGS_KEPT = 10;

/** The kept connection from a terminal to one kitchen screen. It retries for ever, unless that screen refuses it. */
export class KdsLanLink {
  state: KdsLinkState = 'idle';
  /** Why it is offline or denied. */
  detail = '';
  lastRttMs?: number;
  /** It has failed since it was last connected. The moment that a first attempt takes is nothing to warn of. */
  isDown = false;

  #socket?: TcpSocket;
  /** By the wall clock, which also runs while the machine sleeps. */
  #lastSeenAt = 0;
  #attempts = 0;
  #pings: { pingId: string; sentAt: number }[] = [];
  /** Whatever the link is waiting for: the connection, the welcome, the next ping or the next attempt. */
  #timer?: ReturnType<typeof setTimeout>;

  constructor(
    private target: KdsLinkTarget,
    private identity: KdsPosIdentity,
    private readonly events: KdsLinkEvents,
  ) {}

  start(): void {
    this.#attempts = 0;
    this.#connect();
  }

  stop(): void {
    this.#hangUp();
    this.#setState('idle');
  }

  /** A new address or token starts afresh, also after a refusal. */
  update(target: KdsLinkTarget, identity: KdsPosIdentity): void {
    const isSame = (['ip', 'port', 'token'] as const).every((name) => target[name] === this.target[name]);
    this.target = target;
    this.identity = identity;
    if (!isSame && this.state !== 'idle') this.start();
  }

  send(envelope: KdsEnvelope): boolean {
    return this.state === 'connected' && this.#socket !== undefined && writeFrame(this.#socket, envelope);
  }

  /** The network or the window has come back: do not wait for the timers. */
  nudge(): void {
    if (this.state === 'offline') this.start();
    else if (this.state === 'connected' && this.#silenceMs() > SILENCE_AT_NUDGE_MS) this.#lost('went quiet');
  }

  #silenceMs(): number {
    return Math.abs(Date.now() - this.#lastSeenAt);
  }

  #setState(state: KdsLinkState, detail = ''): void {
    this.state = state;
    this.detail = detail;
    if (state !== 'connecting') this.isDown = state !== 'connected';
    this.events.onChange();
  }

  #after(delayMs: number, action: () => void): void {
    clearTimeout(this.#timer);
    this.#timer = setTimeout(action, delayMs);
  }

  #hangUp(): void {
    clearTimeout(this.#timer);
    this.#socket?.removeAllListeners().destroy();
    this.#socket = undefined;
    this.#pings = [];
  }

  #lost(detail: string): void {
    this.#hangUp();
    this.#after(Math.min(MAX_RETRY_MS, kdsBackoffMs(this.#attempts++)), () => this.#connect());
    this.#setState('offline', detail);
  }

  #connect(): void {
    this.#hangUp();
    const { ip, port, token } = this.target;
    const decoder = new KdsFrameDecoder();
    const socket = TcpSocketModule.createConnection({ host: ip, port }, () => {
      this.#after(HANDSHAKE_TIMEOUT_MS, () => this.#lost('no answer'));
      writeFrame(socket, makeKdsMessage('hello', makeHelloBody(this.identity, { token })));
    });
    socket.on('error', (error) => this.#lost(error.message)).on('close', () => this.#lost(''));
    socket.on('data', (bytes) => {
      let messages: KdsIncoming[];
      try {
        messages = decoder.push(bytes);
      } catch {
        return this.#lost('bad frame');
      }
      this.#lastSeenAt = Date.now();
      for (const message of messages) if (socket === this.#socket) this.#receive(socket, message);
    });
    this.#socket = socket;
    this.#after(CONNECT_TIMEOUT_MS, () => this.#lost('timeout'));
    this.#setState('connecting');
  }

  #receive(socket: TcpSocket, message: KdsIncoming): void {
    if (message.type === 'welcome') {
      this.#attempts = 0;
      this.#setState('connected');
      this.#ping();
    } else if (message.type === 'denied') {
      void this.#refused(socket, denialReason(message.body));
    } else if (message.type === 'pong') {
      const ping = this.#pings.find(({ pingId }) => pingId === pingIdOf(message.body));
      if (!ping) return;
      this.lastRttMs = Math.round(performance.now() - ping.sentAt);
      this.events.onChange();
    } else if (this.state === 'connected') {
      this.events.onMessage(message);
    }
  }

  /** Another screen may have got this one's address. Its "revoked" is no reason to give up. */
  async #refused(socket: TcpSocket, reason: string): Promise<void> {
    clearTimeout(this.#timer);
    socket.removeAllListeners().destroy();
    const isOwnScreen = reason !== 'revoked' || (await probeKds(this.target))?.kdsId === this.target.kdsId;
    if (socket !== this.#socket) return;
    if (!isOwnScreen) return this.#lost('another screen');
    this.#hangUp();
    this.#setState('denied', reason);
  }

  #ping(): void {
    if (this.#silenceMs() > SILENCE_LIMIT_MS) return void this.#lost('no reply');
    const pingId = String(Date.now());
    this.#pings = [...this.#pings, { pingId, sentAt: performance.now() }].slice(-PINGS_KEPT);
    this.send(makeKdsMessage('ping', { pingId }));
    this.#after(PING_EVERY_MS, () => this.#ping());
  }
}
