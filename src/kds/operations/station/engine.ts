/*
 * Runs the kitchen screen's side of the exchange with the terminals. Tickets come in through the
 * local server or the cloud relay, meet in one storing step, and are acknowledged over the path
 * they came by. Changes made in the kitchen take the opposite way: they are written to the
 * database first and then sent out over both paths. What other screens did is stored without being
 * published, so messages do not circle. Ticket changes take effect only while configure has the
 * service switched on.
 */
import type { KdsTicketV2 } from '@/core/database';
import { APP_INFO, SoundPlayer } from '@/core/desktop';
import { stopAll } from '@/core/stopAll';
import { ADD_KDS_PEER, type KdsStationSettings, TOUCH_KDS_PEER } from '@/core/store';
import { perTerminal, type Terminal } from '@/core/terminal';
import { every } from '@/core/timers';
import { ORDER_ALERT_SOUND } from '@/resources/sounds';
import { markSoldOut, takeOverSoldOut } from '@/sync/operations/masterData/soldOut';
import { type KdsAck, readAvailability, readProgress, readStatus } from '../../rules/bodies';
import * as changes from '../../rules/heldTickets';
import {
  createRepeatFilter,
  KDS_PORT,
  type KdsEnvelope,
  type KdsIncoming,
  type KdsPath,
  makeKdsMessage,
} from '../../rules/protocol';
import { readTicket } from '../../rules/ticket';
import { OPEN_STATUSES } from '../../rules/ticketStates';
import { ChangeCounter } from '../changeCounter';
import { type KdsRelayState, kdsCloudRelay } from '../link/cloudRelay';
import { ownIpv4 } from '../link/requests';
import { type KdsPlace, kdsPlaceOf } from '../place';
import { applyMirrorStatus, applyProgress, housekeep, storeTicket, syncFor } from './heldTickets';
import { type KdsConnectionInfo, KdsLanServer } from './lanServer';
import { startRemoteSettings } from './remoteSettings';
import { uploadFinished } from './reportUpload';

export interface KdsDiagnostics {
  ip: string;
  port: number;
  listening: boolean;
  serverError: string;
  cloud: KdsRelayState;
  cloudRefusal: string;
  connections: KdsConnectionInfo[];
  openTickets: number;
  /**
   * Missing until a ticket has been stored; one that was already known does not move it.
   */
  lastTicket?: { at: Date; path: KdsPath };
  /**
   * The last run that sent at least one ticket. A run that sent none leaves it as it was.
   */
  lastUploadAt?: Date;
  lastUploadError: string;
}

const IP_EVERY_MS = 30_000;
const HOUSEKEEPING_EVERY_MS = 600_000;
const UPLOAD_EVERY_MS = 300_000;
/**
 * Limits how often a returning terminal causes a write to the store.
 */
const PEER_TOUCH_EVERY_MS = 60_000;
const AUTO_BUMP_MS = 300;

/** The service of a kitchen screen: it takes tickets over both paths, and tells the terminals what the kitchen does. */
class KdsStationEngine extends ChangeCounter {
  /**
   * Set only while the service is on. Joining the relay and changing tickets both check it first.
   */
  #running?: { server: KdsLanServer; stop(): void };
  /**
   * The code as of the last configure call, kept to notice when the settings hold a different one.
   */
  #pairCode = '';
  #ip = '';
  #lastTicket?: KdsDiagnostics['lastTicket'];
  #upload: Pick<KdsDiagnostics, 'lastUploadAt' | 'lastUploadError'> = { lastUploadError: '' };
  readonly #isRepeat = createRepeatFilter();
  /**
   * Readings of performance.now() by posDeviceId, so a change of the wall clock does not disturb
   * the spacing.
   */
  readonly #peerTouchedAt = new Map<string, number>();

  constructor(private readonly terminal: Terminal) {
    super();
  }

  /** Turns it on or off. While it is on, it is to be called again whenever its place, settings or code change. */
  configure(isOn: boolean): void {
    if (isOn) {
      // Repeated calls keep the server that is already there; only the first one after being off
      // starts another.
      this.#running ??= this.#start();
      // Every terminal must show its token again, and those of the old code are refused.
      if (this.#pairCode !== this.#slice.pairCode) this.#running.server.disconnectAll();
      this.#pairCode = this.#slice.pairCode;
      // Done on every call, because the relay is told the place, name and stations as they are
      // now.
      this.#joinRelay();
    } else {
      this.#running?.stop();
      this.#running = undefined;
    }
    this.notify();
  }

  /** The window is back in sight. */
  wake(): void {
    // Returns at once while a server exists. After a failure it starts one now instead of waiting
    // for the retry.
    this.#running?.server.start();
  }

  toggleLine(ticketId: string, lineId: string): void {
    this.#update([ticketId], changes.toggledLine(lineId));
  }

  bump(ticketId: string, mode: KdsStationSettings['bumpMode']): void {
    this.#update([ticketId], changes.bumped(mode));
  }

  restore(ticketId: string): void {
    this.#update([ticketId], changes.restored);
  }

  serve(ticketId: string): void {
    this.#update([ticketId], changes.served);
  }

  /**
   * Takes several tickets in one call, so they change in a single transaction and share one time.
   */
  clearReady(ticketIds: readonly string[]): void {
    this.#update(ticketIds, changes.served);
  }

  /**
   * Marks the item here before announcing it. With the service off there is no server to broadcast
   * through, but the mark is still made.
   */
  setSoldOut(itemId: string, name: string, soldOut: boolean): void {
    markSoldOut(this.terminal, itemId, soldOut);
    const at = this.terminal.now().toISOString();
    this.#publish(makeKdsMessage('item.availability', { itemId, name, soldOut, by: this.#slice.station.name, at }));
  }

  /**
   * Can be called while the service is off: it then reports not listening and no connections, and
   * the open tickets are still counted from the database.
   */
  diagnostics(): KdsDiagnostics {
    const server = this.#running?.server;
    return {
      ip: this.#ip,
      port: KDS_PORT,
      listening: server?.listening ?? false,
      serverError: server?.lastError ?? '',
      cloud: this.#relay.state,
      cloudRefusal: this.#relay.refusal,
      connections: server?.list() ?? [],
      openTickets: this.terminal.db.query('KdsTicketV2').where('status IN $0', OPEN_STATUSES).count(),
      lastTicket: this.#lastTicket,
      ...this.#upload,
    };
  }

  get #slice() {
    return this.terminal.store.getState().kds;
  }

  get #place(): KdsPlace {
    return kdsPlaceOf(this.terminal.store.getState());
  }

  get #relay() {
    return kdsCloudRelay(this.terminal);
  }

  #start() {
    const { terminal } = this;
    const server = this.#createServer();
    server.start();
    // Not awaited, so the first join may go out without an address. When a new one is found,
    // #refreshIp joins again, and by then configure has set #running, which #joinRelay requires.
    void this.#refreshIp();
    housekeep(terminal);
    // Gathers the timers, the subscription, the relay and the server into one function, so that
    // switching off has a single thing to call.
    const stop = stopAll(
      every(IP_EVERY_MS, () => this.#refreshIp()),
      every(HOUSEKEEPING_EVERY_MS, () => housekeep(terminal)),
      every(UPLOAD_EVERY_MS, () => this.#uploadFinished()),
      startRemoteSettings(terminal),
      this.#relay.subscribe(this.notify),
      () => this.#relay.stop(),
      () => server.stop(),
    );
    return { server, stop };
  }

  #createServer(): KdsLanServer {
    const { store, config, now } = this.terminal;
    // On a loopback address it listens there alone, so that several copies can run on one machine.
    const ip = config.OWN_IPV4.startsWith('127.') ? config.OWN_IPV4 : '0.0.0.0';
    return new KdsLanServer(
      { ip, port: KDS_PORT },
      {
        // These handlers read the settings each time they are asked, so a new name, code or list
        // of peers applies without replacing the server.
        identity: () => {
          const { name, logicalNames: stations, role } = this.#slice.station;
          return { kdsId: this.#slice.deviceId, name, stations, appVersion: APP_INFO.version, role };
        },
        pairCode: () => this.#slice.pairCode,
        peers: () => this.#slice.peers,
        onPaired({ ip: lastIp, ...peer }) {
          const pairedAt = now().toISOString();
          store.dispatch(ADD_KDS_PEER({ ...peer, pairedAt, lastSeen: pairedAt, lastIp }));
        },
        onPeerSeen: ({ ip: lastIp, ...peer }) => {
          // A terminal not seen before counts as touched infinitely long ago, so its first hello
          // is stored. After that, one 40 seconds later is skipped and one 70 seconds later is
          // stored.
          const touchedAt = this.#peerTouchedAt.get(peer.posDeviceId) ?? -Infinity;
          if (performance.now() - touchedAt < PEER_TOUCH_EVERY_MS) return;
          this.#peerTouchedAt.set(peer.posDeviceId, performance.now());
          store.dispatch(TOUCH_KDS_PEER({ ...peer, lastSeen: now().toISOString(), lastIp }));
        },
        onTicket: (message, posDeviceId) => this.#receive(message, posDeviceId, 'lan'),
        syncFor: (posDeviceId) => syncFor(this.terminal, posDeviceId),
        onMessage: (message) => this.#onRelayed(message),
        onChange: this.notify,
      },
    );
  }

  #joinRelay(): void {
    const { companyId, outletId, deviceId } = this.#place;
    // Without a company and an outlet there is nothing to join, and the screen works over the
    // local network alone.
    if (!this.#running || !companyId || !outletId) return;
    const { name, logicalNames: stations } = this.#slice.station;
    // Left out until the own address is known; the join is repeated once it is.
    const lan = this.#ip ? { ip: this.#ip, port: KDS_PORT } : undefined;
    this.#relay.start(
      { companyId, outletId, deviceId, kind: 'kds', name, appVersion: APP_INFO.version, lan, stations },
      (message) => this.#onCloudMessage(message),
    );
  }

  async #refreshIp(): Promise<void> {
    const ip = await ownIpv4(this.terminal);
    // An unchanged address ends here, so the timer does not rejoin the relay every 30 seconds.
    if (ip === this.#ip) return;
    this.#ip = ip;
    this.#joinRelay();
    this.notify();
  }

  async #uploadFinished(): Promise<void> {
    if (this.#relay.state !== 'joined') return;
    const { uploaded, error } = await uploadFinished(this.terminal);
    // A run that sent nothing and met no error leaves the shown result alone and notifies nobody.
    if (uploaded === 0 && !error) return;
    this.#upload = {
      lastUploadAt: uploaded > 0 ? this.terminal.now() : this.#upload.lastUploadAt,
      lastUploadError: error,
    };
    this.notify();
  }

  /** An acknowledgement ends the terminal's care for the ticket, so there is none for one that is not on disk here. */
  #receive(message: KdsIncoming, senderId: string, path: KdsPath): KdsAck | undefined {
    // An unreadable ticket gets no acknowledgement, just like one that failed to be stored.
    const ticket = readTicket(message.body);
    if (!ticket) return undefined;
    let outcome: ReturnType<typeof storeTicket>;
    try {
      outcome = storeTicket(this.terminal, ticket, { message, senderId, path });
    } catch (error) {
      console.error('[kds] a ticket could not be stored:', error);
      return undefined;
    }
    const { ticketId, rev } = ticket;
    // Known means that this revision or a later one is already held. It is still acknowledged,
    // with applied false, since the terminal may have missed the first answer. If revision 3 comes
    // twice, the first gives true and the second false.
    if (outcome !== 'known') {
      this.#lastTicket = { at: this.terminal.now(), path };
      // A relabelled ticket is stored and shown without a sound.
      if (outcome !== 'relabelled' && this.#slice.station.sound) SoundPlayer.playAsset(ORDER_ALERT_SOUND);
      // Only the first arrival is bumped by itself, not later revisions. If the service is
      // switched off during the pause, #update does nothing.
      if (outcome === 'new' && ticket.ext.autoBump) setTimeout(() => this.bump(ticketId, 'one_step'), AUTO_BUMP_MS);
      this.notify();
    }
    return { msgId: message.msgId, ticketId, rev, applied: outcome !== 'known' };
  }

  #onCloudMessage(message: KdsIncoming): void {
    const { type, from, body } = message;
    if (!from) return;
    // The relay carries senders of more than one kind, so the pairing is checked here for each
    // message. The local server has already done this for its own connections.
    const isPaired = from.kind === 'pos' && this.#slice.peers.some(({ posDeviceId }) => posDeviceId === from.deviceId);
    if (type === 'ticket.upsert') {
      // A dashboard may send a ticket only if it is flagged as a test; a paired terminal may send
      // any.
      const isAllowed = isPaired || (from.kind === 'dashboard' && readTicket(body)?.flags.isTest);
      const ack = isAllowed && this.#receive(message, from.deviceId, 'cloud');
      if (ack) this.#relay.send(makeKdsMessage('ack', ack, { to: from.deviceId }));
    } else if (isPaired) this.#onRelayed(message);
  }

  /** What other screens did, as a terminal passes it on. It never travels further from here. */
  #onRelayed(message: KdsIncoming): void {
    // Both paths end here, so the same message can arrive twice. Tickets do not pass this filter;
    // storeTicket recognises them by revision.
    if (this.#isRepeat(message)) return;
    const { type, body } = message;
    // A message has one type, so at most one of these three holds a value. If the body cannot be
    // read, nothing is applied.
    const status = type === 'ticket.status' && readStatus(body);
    const progress = type === 'ticket.progress' && readProgress(body);
    const availability = type === 'item.availability' && readAvailability(body);
    if (status) applyMirrorStatus(this.terminal, status);
    if (progress) applyProgress(this.terminal, progress);
    // Does not go through setSoldOut, which would publish the change again.
    if (availability) takeOverSoldOut(this.terminal, availability.itemId, availability.soldOut);
    this.notify();
  }

  #publish(envelope: KdsEnvelope): void {
    this.#running?.server.broadcast(envelope);
    this.#relay.send(envelope);
  }

  /** Every change that the kitchen makes is counted, stored and then published. */
  #update(ticketIds: readonly string[], change: changes.TicketChange): void {
    if (!this.#running) return;
    const now = this.terminal.now();
    const updated = this.terminal.db.write((tx) =>
      ticketIds.flatMap((ticketId): KdsTicketV2[] => {
        // A ticket that is no longer held is skipped, and the others are still changed.
        const held = tx.get('KdsTicketV2', ticketId);
        if (!held) return [];
        // Spread last, so a change cannot override the counter or the time. A ticket at srev 2 is
        // stored, and then published, with srev 3.
        const counted = { srev: held.srev + 1, statusAt: changes.nextStatusTime(held, now) };
        return [tx.update('KdsTicketV2', ticketId, { ...change(held, now), ...counted })];
      }),
    );
    // Demo tickets change on this screen only, as no terminal knows them. Publishing comes after
    // the write, so a failed transaction announces nothing.
    for (const held of updated.filter(({ isDemo }) => !isDemo)) {
      this.#publish(makeKdsMessage('ticket.status', changes.snapshotOf(held, this.#slice.station.name, now)));
    }
    this.notify();
  }
}

/**
 * Only the type leaves the module; the engine itself is reached through kdsStationEngine.
 */
export type { KdsStationEngine };

export const kdsStationEngine = perTerminal((terminal: Terminal) => new KdsStationEngine(terminal));
