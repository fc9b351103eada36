/*
 * Listens for terminals on the local network and decides which of them are paired. A connection
 * starts as a stranger with tight limits, and a successful hello gives it a posDeviceId, which is
 * what the rest of the code takes as the sign of pairing. From then on its tickets and other
 * messages go to the handlers, and broadcasts reach it. One timer per connection serves in turn as
 * handshake limit, silence limit and delay after a denial.
 */
import { type TcpServer, type TcpSocket, TcpSocketModule } from '@/core/desktop';
import { randomDigits } from '@/core/random';
import type { KdsRole } from '@/core/store';
import { type KdsAck, type KdsHello, pingIdOf, readChallenge, readHello } from '../../rules/bodies';
import { isSameSecret, type KdsHandshake, KdsSeal, newNonce, proofOf } from '../../rules/proof';
import {
  KDS_CAPABILITIES,
  KDS_PROTOCOL_RANGE,
  KDS_PROTOCOL_VERSION,
  type KdsAddress,
  type KdsEnvelope,
  type KdsIncoming,
  makeKdsMessage,
} from '../../rules/protocol';
import { KdsChannel } from '../link/channel';

export interface KdsConnectionInfo {
  ip: string;
  /** "" until the handshake has succeeded. */
  posDeviceId: string;
  name: string;
}

/**
 * What the server asks of its owner. The answers are fetched when needed and not kept, so they may
 * change while it runs.
 */
interface KdsServerHandlers {
  identity(): { kdsId: string; name: string; stations: readonly string[]; appVersion: string; role: KdsRole };
  pairCode(): string;
  /** The terminals that are paired. */
  peers(): readonly { posDeviceId: string; token: string }[];
  onPaired(peer: KdsConnectionInfo & { token: string }): void;
  onPeerSeen(peer: KdsConnectionInfo): void;
  /** Nothing when the screen does not hold the ticket afterwards. */
  onTicket(message: KdsIncoming, posDeviceId: string): KdsAck | undefined;
  syncFor(posDeviceId: string): object;
  /** Any other message of a paired terminal. */
  onMessage(message: KdsIncoming): void;
  /** Whether it listens, or who is connected. */
  onChange(): void;
}

interface Connection extends KdsConnectionInfo {
  socket: TcpSocket;
  channel: KdsChannel;
  /** Since the terminal's challenge, until it answers this screen's. */
  handshake?: KdsHandshake;
  /** Ends the connection unless something happens first. */
  deadline?: ReturnType<typeof setTimeout>;
  /**
   * Set with a denial. Later messages are ignored until the connection closes.
   */
  isRefused?: boolean;
  /** What came before the handshake. */
  unknown: { bytes: number; messages: number };
}

const HANDSHAKE_LIMIT_MS = 10_000;
/** Enough for a probe, a hello and the test ticket that older terminals send right behind it. */
const STRANGER_LIMITS = { bytes: 8 * 1024, messages: 5 };
/** Three of a terminal's pings. */
const SILENCE_LIMIT_MS = 45_000;
/**
 * Leaves the denial a moment to go out before the socket is destroyed.
 */
const CLOSE_AFTER_DENIAL_MS = 200;
const RESTART_MS = 3000;
const MAX_BAD_CODES = 5;
const CODE_LOCK_MS = 60_000;
const TOKEN_DIGITS = 48;

/** A kitchen screen's end of the local network: handshakes, frames and connections. It knows nothing of tickets. */
export class KdsLanServer {
  listening = false;
  /** Why it is not listening. */
  lastError = '';

  #server?: TcpServer;
  #restart?: ReturnType<typeof setTimeout>;
  readonly #connections = new Set<Connection>();
  /**
   * Counted for the whole screen and not per connection, so connecting again does not start the
   * count afresh.
   */
  #badCodes = 0;
  /**
   * A reading of performance.now(), which a change of the wall clock does not shift.
   */
  #codesLockedUntil = 0;

  constructor(
    private readonly address: KdsAddress,
    private readonly handlers: KdsServerHandlers,
  ) {}

  /** Does nothing while it listens or is about to. After a failure it tries again by itself. */
  start(): void {
    // The field is set before listening has succeeded, so a second call in the meantime does not
    // open another server.
    if (this.#server) return;
    clearTimeout(this.#restart);
    this.#server = TcpSocketModule.createServer((socket) => this.#accept(socket));
    this.#server.on('error', (error) => {
      // Clears #server, without which the retry would return at its first line. Connections that
      // are already open are left alone.
      this.#stopListening();
      this.lastError = error.message;
      this.#restart = setTimeout(() => this.start(), RESTART_MS);
      this.handlers.onChange();
    });
    this.#server.listen({ host: this.address.ip, port: this.address.port }, () => {
      this.listening = true;
      this.lastError = '';
      this.handlers.onChange();
    });
  }

  stop(): void {
    // A waiting retry would otherwise open the server again after the stop.
    clearTimeout(this.#restart);
    this.#stopListening();
    this.disconnectAll();
  }

  disconnectAll(): void {
    for (const connection of [...this.#connections]) this.#drop(connection);
  }

  list(): KdsConnectionInfo[] {
    // Includes connections that have not finished the handshake; their posDeviceId is empty.
    return [...this.#connections].map(({ ip, posDeviceId, name }) => ({ ip, posDeviceId, name }));
  }

  /** To every paired terminal that is connected. */
  broadcast(envelope: KdsEnvelope): void {
    for (const { channel, posDeviceId } of this.#connections) if (posDeviceId) channel.send(envelope);
  }

  #stopListening(): void {
    this.#server?.removeAllListeners().close();
    this.#server = undefined;
    this.listening = false;
  }

  #drop(connection: Connection): void {
    clearTimeout(connection.deadline);
    // The listeners go first, so the close that follows does not lead back into this method.
    connection.socket.removeAllListeners().destroy();
    this.#connections.delete(connection);
    // Strangers come and go without a notice.
    if (connection.posDeviceId) this.handlers.onChange();
  }

  /**
   * Replaces the earlier deadline, so a connection has one timer at a time.
   */
  #dropAfter(connection: Connection, delayMs: number): void {
    clearTimeout(connection.deadline);
    connection.deadline = setTimeout(() => this.#drop(connection), delayMs);
  }

  #accept(socket: TcpSocket): void {
    // Removes the prefix that an IPv4 address carries when it is reported in IPv6 form.
    const ip = socket.remoteAddress?.replace(/^::ffff:/, '') ?? '';
    const connection: Connection = {
      socket,
      channel: new KdsChannel(socket),
      ip,
      posDeviceId: '',
      name: '',
      unknown: { bytes: 0, messages: 0 },
    };
    this.#connections.add(connection);
    // Data from a stranger does not extend this: ten seconds is all it has to get paired.
    this.#dropAfter(connection, HANDSHAKE_LIMIT_MS);
    socket.on('close', () => this.#drop(connection));
    socket.on('data', (bytes) => {
      const { unknown } = connection;
      // Counted before the bytes are parsed, so an endless unfinished message also runs into the
      // limit. Once the terminal is paired, the count stands still.
      if (!connection.posDeviceId) unknown.bytes += bytes.length;
      if (unknown.bytes > STRANGER_LIMITS.bytes) return this.#drop(connection);
      // One chunk may hold several messages, and a hello among them can pair the connection
      // midway, so posDeviceId is looked up for each. A stranger's first five messages are handled
      // and the sixth ends the connection.
      const isWhole = connection.channel.receive(bytes, (message) => {
        if (!connection.posDeviceId) unknown.messages++;
        if (unknown.messages > STRANGER_LIMITS.messages) this.#drop(connection);
        else if (!connection.isRefused) this.#handle(connection, message);
      });
      if (!isWhole) return this.#drop(connection);
      // Handling a message may have dropped the connection, and a dead one must not get a new
      // timer. After a denial posDeviceId is empty, so the short deadline stays in force.
      if (connection.posDeviceId && !socket.destroyed) this.#dropAfter(connection, SILENCE_LIMIT_MS);
    });
  }

  #handle(connection: Connection, message: KdsIncoming): void {
    const { channel, posDeviceId } = connection;
    const reply = (type: string, body: object, to?: string) => channel.send(makeKdsMessage(type, body, { to }));

    // Probes and pings are answered for strangers too, as a terminal sends them before it is
    // paired.
    if (message.type === 'probe') {
      reply('info', {
        ...this.handlers.identity(),
        protocol: KDS_PROTOCOL_RANGE,
        ...this.#answerChallenge(connection, message.body),
      });
    } else if (message.type === 'ping') reply('pong', { pingId: pingIdOf(message.body) });
    else if (message.type === 'hello') {
      const reason = this.#handleHello(connection, message.body);
      if (reason) {
        reply('denied', { reason });
        // A refused hello also takes the pairing from a connection that already had it, so
        // broadcasts no longer reach it.
        Object.assign(connection, { posDeviceId: '', isRefused: true });
        this.#dropAfter(connection, CLOSE_AFTER_DENIAL_MS);
      }
      this.handlers.onChange();
    } else if (message.type !== 'ticket.upsert') {
      // From a stranger these are dropped without an answer, whereas a ticket is answered with a
      // denial.
      if (posDeviceId) this.handlers.onMessage(message);
    } else if (posDeviceId) {
      const ack = this.handlers.onTicket(message, posDeviceId);
      // If the ticket was not stored, the terminal hears nothing, so it cannot take the ticket as
      // delivered.
      if (ack) reply('ack', ack, posDeviceId);
    } else reply('denied', { reason: 'not_paired' });
  }

  /** Shows a terminal that it has reached its screen, and asks it for the same. */
  #answerChallenge(connection: Connection, body: unknown): object {
    const challenge = readChallenge(body);
    // A probe without a readable challenge still gets the plain information about this screen.
    if (!challenge) return {};
    const { posDeviceId, nonce: posNonce } = challenge;
    const { kdsId } = this.handlers.identity();
    const handshake = { kdsId, posDeviceId, posNonce, kdsNonce: newNonce() };
    // Kept for the hello that should follow. A further probe brings a new nonce and replaces it.
    connection.handshake = handshake;
    const peer = this.handlers.peers().find((terminal) => terminal.posDeviceId === posDeviceId);
    // A terminal that is not paired gets the nonce but no proof, since there is no shared token to
    // make one from.
    return { nonce: handshake.kdsNonce, ...(peer && { proof: proofOf('kds', peer.token, handshake) }) };
  }

  /** The paired terminal that a hello is from. One that proves it seals the connection; an older one tells its token. */
  #peerOf(connection: Connection, { proof, token }: KdsHello): string | undefined {
    const { handshake, channel } = connection;
    // A handshake serves one hello. Without one, a proof matches no terminal, and a new probe is
    // needed first.
    connection.handshake = undefined;
    const peer = this.handlers
      .peers()
      .find((terminal) =>
        proof
          ? terminal.posDeviceId === handshake?.posDeviceId &&
            isSameSecret(proof, proofOf('pos', terminal.token, handshake))
          : isSameSecret(token, terminal.token),
      );
    // Everything sent after this goes through the seal. A terminal that only told its token stays
    // unsealed.
    if (peer && proof && handshake) channel.seal(new KdsSeal('kds', peer.token, handshake));
    return peer?.posDeviceId;
  }

  /** Welcomes the terminal, or gives the reason against it. */
  #handleHello(connection: Connection, body: unknown): string | undefined {
    const hello = readHello(body);
    if (!hello) return 'invalid';
    // Before any refusal: the terminal that proves itself expects even that to be sealed.
    const isReturning = Boolean(hello.proof || hello.token);
    const peer = isReturning ? this.#peerOf(connection, hello) : undefined;
    const { protocol, posName: name } = hello;
    // This screen's version must lie within the terminal's range, both ends included. At version
    // 3, a range of 2 to 3 passes and 4 to 5 is refused.
    if (!protocol || protocol.min > KDS_PROTOCOL_VERSION || protocol.max < KDS_PROTOCOL_VERSION) {
      return 'update_required';
    }
    const { channel, ip } = connection;
    const { appVersion: _, ...identity } = this.handlers.identity();
    const welcome = { ...identity, protocol: KDS_PROTOCOL_RANGE, caps: KDS_CAPABILITIES };

    if (isReturning) {
      // The proof or token fits no peer in the list, for example because the pairing was removed
      // here.
      if (!peer) return 'revoked';
      // From here on the connection counts as paired. The welcome goes out before the sync.
      Object.assign(connection, { posDeviceId: peer, name });
      this.handlers.onPeerSeen({ posDeviceId: peer, name, ip });
      channel.send(makeKdsMessage('welcome', welcome));
      channel.send(makeKdsMessage('sync.response', this.handlers.syncFor(peer), { to: peer }));
      return undefined;
    }

    // A hello without proof, token or code is invalid. The code is checked only after the
    // protocol, so an outdated terminal does not use up an attempt.
    const objection = hello.pairCode ? this.#checkCode(hello.pairCode) : 'invalid';
    if (objection) return objection;
    const { posDeviceId } = hello;
    const token = randomDigits(TOKEN_DIGITS, 16);
    Object.assign(connection, { posDeviceId, name });
    // The peer is handed over for storing before the token is sent, so the terminal does not
    // receive one that this screen has yet to record.
    this.handlers.onPaired({ posDeviceId, name, token, ip });
    channel.send(makeKdsMessage('welcome', { ...welcome, token }));
    return undefined;
  }

  #checkCode(code: string): string | undefined {
    // While locked, even the right code is refused, and the attempt is not counted.
    if (performance.now() < this.#codesLockedUntil) return 'too_many_attempts';
    const isRight = code === this.handlers.pairCode();
    // Wrong codes count 1, 2, 3, 4 and then 0 again. That 0 marks the fifth and starts the lock of
    // one minute; the fifth itself is still answered with wrong_code, the next with
    // too_many_attempts.
    this.#badCodes = isRight ? 0 : (this.#badCodes + 1) % MAX_BAD_CODES;
    // Must come before the test for 0, because a right code sets the count to 0 as well.
    if (isRight) return undefined;
    if (this.#badCodes === 0) this.#codesLockedUntil = performance.now() + CODE_LOCK_MS;
    return 'wrong_code';
  }
}
