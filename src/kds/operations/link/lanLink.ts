import { type TcpSocket, TcpSocketModule } from '@/core/desktop';
import type { KdsDestination } from '@/core/store';
import { denialReason, pingIdOf, readScreen } from '../../rules/bodies';
import { challengeScreen } from '../../rules/proof';
import {
  type KdsCredential,
  type KdsEnvelope,
  type KdsIncoming,
  type KdsPosIdentity,
  kdsBackoffMs,
  makeHelloBody,
  makeKdsMessage,
} from '../../rules/protocol';
import { formatAddress } from '../../rules/screenSetup';
import { KdsChannel } from './channel';
import { CONNECT_TIMEOUT_MS } from './requests';

export type KdsLinkState = 'idle' | 'connecting' | 'connected' | 'offline' | 'denied';

type KdsLinkTarget = Pick<KdsDestination, 'kdsId' | 'ip' | 'port' | 'token' | 'trustedAt' | 'provesItself'>;

interface KdsLinkEvents {
  /** The state or the round-trip time. */
  onChange(): void;
  onMessage(message: KdsIncoming): void;
}

interface Connection {
  socket: TcpSocket;
  channel: KdsChannel;
  challenge: ReturnType<typeof challengeScreen>;
  /** The screen has been recognised, and has been told who this is. */
  isGreeted: boolean;
}

const HANDSHAKE_TIMEOUT_MS = 8000;
/** A stranger can refuse in the screen's place, so no refusal is for ever. */
const RETRY_AFTER_DENIAL_MS = 60_000;
const MAX_RETRY_MS = 3000;
const PING_EVERY_MS = 15_000;
const SILENCE_LIMIT_MS = 45_000;
const SILENCE_AT_NUDGE_MS = 20_000;
const PINGS_KEPT = 10;

/** The kept connection from a terminal to one kitchen screen. It retries for ever, and seldom after a refusal. */
export class KdsLanLink {
  state: KdsLinkState = 'idle';
  /** Why it is offline or denied. */
  detail = '';
  lastRttMs?: number;
  /** It has failed since it was last connected. The moment that a first attempt takes is nothing to warn of. */
  isDown = false;
  /** The screen has shown that it knows the token. */
  isProven = false;

  #connection?: Connection;
  /** By the wall clock, which also runs while the machine sleeps. */
  #lastSeenAt = 0;
  #attempts = 0;
  #awaiting: { resolve(): void; reject(error: Error): void }[] = [];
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
    const isSame = (['ip', 'port', 'token', 'trustedAt'] as const).every((name) => target[name] === this.target[name]);
    this.target = target;
    this.identity = identity;
    if (!isSame && this.state !== 'idle') this.start();
  }

  send(envelope: KdsEnvelope): boolean {
    return this.state === 'connected' && this.#connection?.channel.send(envelope) === true;
  }

  /** Does not wait for the next attempt, and fails with the reason when this one does. */
  reach(): Promise<void> {
    if (this.state === 'connected') return Promise.resolve();
    const reached = new Promise<void>((resolve, reject) => this.#awaiting.push({ resolve, reject }));
    if (this.state !== 'connecting') this.start();
    return reached;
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
    if (state !== 'connecting') {
      this.isDown = state !== 'connected';
      for (const { resolve, reject } of this.#awaiting.splice(0)) {
        if (this.isDown) reject(new Error(detail || 'closed'));
        else resolve();
      }
    }
    this.events.onChange();
  }

  #after(delayMs: number, action: () => void): void {
    clearTimeout(this.#timer);
    this.#timer = setTimeout(action, delayMs);
  }

  #hangUp(): void {
    clearTimeout(this.#timer);
    this.#connection?.socket.removeAllListeners().destroy();
    this.#connection = undefined;
    this.#pings = [];
  }

  #lost(detail: string): void {
    this.#hangUp();
    this.#after(Math.min(MAX_RETRY_MS, kdsBackoffMs(this.#attempts++)), () => this.#connect());
    this.#setState('offline', detail);
  }

  #refused(reason: string): void {
    this.#hangUp();
    // What staff are told stands until there is other news.
    this.#after(RETRY_AFTER_DENIAL_MS, () => this.#connect({ isSilent: true }));
    this.#setState('denied', reason);
  }

  #connect({ isSilent = false } = {}): void {
    this.#hangUp();
    const { ip, port } = this.target;
    const challenge = challengeScreen(this.target, this.identity.posDeviceId);
    const socket = TcpSocketModule.createConnection({ host: ip, port }, () => {
      this.#after(HANDSHAKE_TIMEOUT_MS, () => this.#lost('no answer'));
      connection.channel.send(makeKdsMessage('probe', challenge.probe));
    });
    const connection: Connection = { socket, channel: new KdsChannel(socket), challenge, isGreeted: false };
    socket.on('error', (error) => this.#lost(error.message)).on('close', () => this.#lost(''));
    socket.on('data', (bytes) => {
      this.#lastSeenAt = Date.now();
      const isWhole = connection.channel.receive(bytes, (message) => {
        if (connection === this.#connection) this.#receive(connection, message);
      });
      if (!isWhole && connection === this.#connection) this.#lost('bad frame');
    });
    this.#connection = connection;
    this.#after(CONNECT_TIMEOUT_MS, () => this.#lost('timeout'));
    if (!isSilent) this.#setState('connecting');
  }

  #receive(connection: Connection, message: KdsIncoming): void {
    if (message.type === 'denied') this.#refused(denialReason(message.body));
    else if (!connection.isGreeted) {
      if (message.type === 'info') this.#greet(connection, message);
    } else if (message.type === 'welcome') {
      this.#attempts = 0;
      this.#setState('connected');
      this.#ping();
    } else if (message.type === 'pong') {
      const ping = this.#pings.find(({ pingId }) => pingId === pingIdOf(message.body));
      if (!ping) return;
      this.lastRttMs = Math.round(performance.now() - ping.sentAt);
      this.events.onChange();
    } else if (this.state === 'connected') {
      this.events.onMessage(message);
    }
  }

  /** Says hello to the screen that it is paired with, and to nobody else. */
  #greet(connection: Connection, { body }: KdsIncoming): void {
    const { channel, challenge } = connection;
    const { token, trustedAt, provesItself } = this.target;
    const info = readScreen(body);
    const verdict = info ? challenge.judge(info) : 'another screen';
    const hello = (credential: KdsCredential) => {
      connection.isGreeted = true;
      channel.send(makeKdsMessage('hello', makeHelloBody(this.identity, credential)));
    };
    this.isProven = verdict === 'proven';
    if (info && this.isProven) {
      const { proof, seal } = challenge.answer(info);
      hello({ proof });
      channel.seal(seal);
    } else if (verdict === 'revoked') this.#refused(verdict);
    else if (verdict !== 'unproven' || provesItself) this.#lost('another screen');
    else if (trustedAt === formatAddress(this.target)) hello({ token });
    else this.#lost(verdict);
  }

  #ping(): void {
    if (this.#silenceMs() > SILENCE_LIMIT_MS) return void this.#lost('no reply');
    const pingId = String(Date.now());
    this.#pings = [...this.#pings, { pingId, sentAt: performance.now() }].slice(-PINGS_KEPT);
    this.send(makeKdsMessage('ping', { pingId }));
    this.#after(PING_EVERY_MS, () => this.#ping());
  }
}
