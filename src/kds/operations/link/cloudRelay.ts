import type { Backend } from '@/core/backend';
import { formatErrorMessage } from '@/core/errors';
import { perTerminal, type Terminal } from '@/core/terminal';
import { type KdsRelayDevice, readRelayReply } from '../../rules/bodies';
import { type KdsAddress, type KdsEnvelope, type KdsIncoming, readIncoming } from '../../rules/protocol';
import { ChangeCounter } from '../changeCounter';

export type KdsRelayState = 'off' | 'joining' | 'joined' | 'refused';

/** What a screen may change about itself without joining anew. */
interface Announced {
  name: string;
  stations?: readonly string[];
  lan?: KdsAddress;
}

interface KdsJoin extends Announced {
  companyId: string;
  outletId: string;
  deviceId: string;
  kind: 'pos' | 'kds';
  appVersion: string;
}

const REPLY_TIMEOUT_MS = 8000;

const placeOf = ({ companyId, outletId, deviceId, kind }: KdsJoin) => [companyId, outletId, deviceId, kind].join('|');
const announcedOf = ({ name, stations, lan }: Announced) => ({ name, stations, lan });

/** The second path between the terminals and screens of an outlet, over the realtime socket. */
class KdsCloudRelay extends ChangeCounter {
  state: KdsRelayState = 'off';
  /** The last refusal or failure of a join. */
  refusal = '';
  devices: readonly KdsRelayDevice[] = [];

  #join?: KdsJoin;
  /** Counts the joins, so that a late reply is known as such. */
  #attempt = 0;
  #handler?: (message: KdsIncoming) => void;
  #stopHearingAuth?: () => void;

  constructor(private readonly backend: Backend) {
    super();
  }

  /** Joins, and again after every reconnection. Once it is in, it stays: messages sent during a join are lost. */
  start(join: KdsJoin, handler: (message: KdsIncoming) => void): void {
    const before = this.#join;
    this.#join = join;
    this.#handler = handler;
    if (!before) this.#bind();
    const isIn = before && placeOf(before) === placeOf(join) && (this.state === 'joined' || this.state === 'joining');
    if (isIn) this.#announce(before);
    else void this.#rejoin();
  }

  stop(): void {
    if (!this.#join) return;
    this.#join = undefined;
    this.#attempt++;
    this.#stopHearingAuth?.();
    this.backend.realtimeSocket
      .off('connect', this.#rejoin)
      .off('disconnect', this.#onDisconnect)
      .off('kds:msg', this.#onMessage)
      .off('kds:presence', this.#onPresence);
    this.devices = [];
    this.#setState('off', '');
  }

  /** Whether it left. Whoever must know that it arrived waits for the other device's own answer. */
  send(envelope: KdsEnvelope): boolean {
    if (this.state === 'joined') this.backend.realtimeSocket.emit('kds:msg', envelope, () => {});
    return this.state === 'joined';
  }

  /** As a screen: a device that has become a till keeps its id. */
  isOnline(kdsId: string): boolean {
    return this.state === 'joined' && this.devices.some(({ deviceId, kind }) => deviceId === kdsId && kind === 'kds');
  }

  /** Whether another terminal sells at this moment: the one of this name, or any. */
  hasOtherTill(wanted?: string): boolean {
    const isMeant = ({ deviceId, kind, name }: KdsRelayDevice) =>
      kind === 'pos' && deviceId !== this.#join?.deviceId && (!wanted || name === wanted);
    return this.state === 'joined' && this.devices.some(isMeant);
  }

  async refreshDevices(): Promise<readonly KdsRelayDevice[]> {
    if (this.state !== 'joined') return [];
    const reply = await this.#emitWithAck('kds:devices', {}).catch(() => undefined);
    if (reply?.ok) this.#onPresence(reply);
    return this.devices;
  }

  #bind(): void {
    this.backend.realtimeSocket
      .on('connect', this.#rejoin)
      .on('disconnect', this.#onDisconnect)
      .on('kds:msg', this.#onMessage)
      .on('kds:presence', this.#onPresence);
    this.#stopHearingAuth = this.backend.onAuthEvent((event) => {
      if (this.state === 'refused' && (event === 'SIGNED_IN' || event === 'TOKEN_REFRESHED')) void this.#rejoin();
    });
  }

  #setState(state: KdsRelayState, refusal = this.refusal): void {
    this.state = state;
    this.refusal = refusal;
    this.notify();
  }

  #announce(known: Announced): void {
    const changes = this.#join && announcedOf(this.#join);
    if (!changes || this.state !== 'joined' || JSON.stringify(changes) === JSON.stringify(announcedOf(known))) return;
    this.backend.realtimeSocket.emit('kds:announce', changes);
  }

  #emitWithAck(event: 'kds:join' | 'kds:devices', payload: object): Promise<ReturnType<typeof readRelayReply>> {
    return new Promise((resolve, reject) => {
      if (!this.backend.realtimeSocket.connected) return reject(new Error('offline'));
      const timer = setTimeout(() => reject(new Error('timeout')), REPLY_TIMEOUT_MS);
      this.backend.realtimeSocket.emit(event, payload, (reply) => {
        clearTimeout(timer);
        resolve(readRelayReply(reply));
      });
    });
  }

  readonly #rejoin = async (): Promise<void> => {
    const join = this.#join;
    if (!join || !this.backend.realtimeSocket.connected) return;
    const attempt = ++this.#attempt;
    this.#setState('joining');
    try {
      const accessToken = (await this.backend.accessToken()) ?? '';
      if (attempt !== this.#attempt) return;
      const reply = await this.#emitWithAck('kds:join', { ...join, accessToken });
      if (attempt !== this.#attempt) return;
      this.devices = reply.devices;
      if (reply.ok) this.#setState('joined', '');
      else this.#setState('refused', reply.error || 'refused');
      this.#announce(join);
    } catch (error) {
      if (attempt === this.#attempt) this.#setState('off', formatErrorMessage(error));
    }
  };

  readonly #onDisconnect = (): void => {
    this.#attempt++;
    if (this.state !== 'refused') this.#setState('off');
  };

  readonly #onMessage = (payload: unknown): void => {
    const message = readIncoming(payload);
    if (message) this.#handler?.(message);
  };

  readonly #onPresence = (payload: unknown): void => {
    this.devices = readRelayReply(payload).devices;
    this.notify();
  };
}

/** The dispatcher's while the device sells, the station's while it is a kitchen screen. */
export const kdsCloudRelay = perTerminal(({ backend }: Terminal) => new KdsCloudRelay(backend));
