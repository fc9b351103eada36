import { type KdsDestination, UPDATE_KDS_DESTINATION } from '@/core/store';
import type { Terminal } from '@/core/terminal';
import { challengeScreen } from '../../rules/proof';
import type { KdsAddress, KdsEnvelope, KdsIncoming, KdsPath } from '../../rules/protocol';
import { formatAddress } from '../../rules/screenSetup';
import { kdsCloudRelay } from '../link/cloudRelay';
import { KdsLanLink } from '../link/lanLink';
import { probeKds, scanForKdsScreens } from '../link/requests';
import { kdsPlaceOf, posIdentityOf } from '../place';

interface ScreenEvents {
  onChange(): void;
  onMessage(message: KdsIncoming, kdsId: string, via: KdsPath): void;
  /** The relay reports a screen that it did not before. */
  onBackAtRelay(kdsId: string): void;
}

interface Screen {
  destination: KdsDestination;
  link: KdsLanLink;
  isAtRelay: boolean;
  isBeingProbed: boolean;
  offlineSince?: number;
  /** Where one answers in its name that is too old to prove it. */
  claimedAt?: KdsAddress;
}

const SEARCH_AFTER_MS = 120_000;
const SEARCH_EVERY_MS = 300_000;

const isSameAddress = (a: KdsAddress, b: KdsAddress) => a.ip === b.ip && a.port === b.port;

/** Both paths to each paired screen, and the search for one that has moved. */
export class ScreenLinks {
  readonly #screens = new Map<string, Screen>();
  /** Addresses that staff have turned down, until the next start. */
  readonly #strangers = new Set<string>();
  #leaveRelay?: () => void;
  #search?: AbortController;
  #searchedAt = -Infinity;

  constructor(
    private readonly terminal: Terminal,
    private readonly events: ScreenEvents,
  ) {}

  get destinations(): KdsDestination[] {
    return [...this.#screens.values()].map(({ destination }) => destination);
  }

  linkOf(kdsId: string): KdsLanLink | undefined {
    return this.#screens.get(kdsId)?.link;
  }

  /** Where staff have to say whether the device that answers is this screen. */
  claimOf(kdsId: string): KdsAddress | undefined {
    const claimedAt = this.#screens.get(kdsId)?.claimedAt;
    return claimedAt && !this.#strangers.has(formatAddress(claimedAt)) ? claimedAt : undefined;
  }

  settleClaim(kdsId: string, isOurs: boolean): void {
    const screen = this.#screens.get(kdsId);
    const address = screen?.claimedAt;
    if (!address) return;
    screen.claimedAt = undefined;
    if (isOurs) this.#update(kdsId, { ...address, trustedAt: formatAddress(address) });
    else this.#strangers.add(formatAddress(address));
    this.events.onChange();
  }

  /** With an empty list it still joins the relay, where screens to pair with are found. Without a list it is off. */
  configure(destinations: readonly KdsDestination[] | undefined): void {
    for (const [kdsId, { link }] of this.#screens) {
      if (destinations?.some((destination) => destination.kdsId === kdsId)) continue;
      this.#screens.delete(kdsId);
      link.stop();
    }
    for (const destination of destinations ?? []) this.#keepLink(destination);
    if (this.#screens.size === 0) this.#search?.abort();
    this.#keepRelay(destinations !== undefined);
  }

  nudge(): void {
    for (const { link } of this.#screens.values()) link.nudge();
  }

  /** Over whichever paths are open; the screen knows a second copy by its id. */
  deliver(envelope: KdsEnvelope): void {
    const relay = kdsCloudRelay(this.terminal);
    const screen = this.#screens.get(envelope.to);
    screen?.link.send(envelope);
    if (screen && relay.isOnline(envelope.to)) relay.send(envelope);
  }

  /** Searches the local network, now and then, while a screen has been away from it for long. */
  maybeRescan(): void {
    const now = performance.now();
    const isLost = (screen?: Screen) => now - (screen?.offlineSince ?? now) >= SEARCH_AFTER_MS;
    if (now - this.#searchedAt < SEARCH_EVERY_MS || ![...this.#screens.values()].some(isLost)) return;
    this.#searchedAt = now;
    this.#search = new AbortController();
    void scanForKdsScreens(this.terminal, this.#search.signal, (found) => {
      const screen = this.#screens.get(found.kdsId);
      if (screen && isLost(screen)) void this.#tryAddress(screen, found);
    });
  }

  #keepLink(destination: KdsDestination): void {
    const { kdsId } = destination;
    const identity = posIdentityOf(this.terminal.store.getState());
    const known = this.#screens.get(kdsId);
    if (known) {
      known.destination = destination;
      known.link.update(destination, identity);
      return;
    }
    const link = new KdsLanLink(destination, identity, {
      onChange: () => this.#onLinkChange(screen),
      onMessage: (message) => this.events.onMessage(message, kdsId, 'lan'),
    });
    const screen: Screen = { destination, link, isAtRelay: false, isBeingProbed: false };
    this.#screens.set(kdsId, screen);
    link.start();
  }

  #keepRelay(isWanted: boolean): void {
    const state = this.terminal.store.getState();
    const place = kdsPlaceOf(state);
    const relay = kdsCloudRelay(this.terminal);
    if (isWanted && place.companyId && place.outletId) {
      const { posName: name, appVersion } = posIdentityOf(state);
      this.#leaveRelay ??= relay.subscribe(() => this.#onCloudChange());
      relay.start({ ...place, kind: 'pos', name, appVersion }, (message) => {
        const { kind, deviceId = '' } = message.from ?? {};
        if (kind === 'kds' && this.#screens.has(deviceId)) this.events.onMessage(message, deviceId, 'cloud');
      });
      this.#onCloudChange();
    } else if (this.#leaveRelay) {
      this.#leaveRelay();
      this.#leaveRelay = undefined;
      relay.stop();
    }
  }

  #onLinkChange(screen: Screen): void {
    const { kdsId, ip, port, provesItself } = screen.destination;
    const { state, detail, isProven } = screen.link;
    const isDown = state === 'offline' || state === 'denied';
    // A refusal may be a stranger's, who has the address that was the screen's.
    screen.offlineSince = state === 'connected' ? undefined : (screen.offlineSince ?? performance.now());
    const isClaimedHere = screen.claimedAt && isSameAddress(screen.claimedAt, screen.destination);
    if (detail === 'unproven') screen.claimedAt = { ip, port };
    else if (state === 'connected' || (isDown && isClaimedHere)) screen.claimedAt = undefined;
    if (state === 'connected' && isProven && !provesItself) this.#update(kdsId, { provesItself: true });
    if (isDown) void this.#tryReportedAddress(screen);
    this.events.onChange();
  }

  #onCloudChange(): void {
    const relay = kdsCloudRelay(this.terminal);
    for (const [kdsId, screen] of this.#screens) {
      const wasAtRelay = screen.isAtRelay;
      screen.isAtRelay = relay.isOnline(kdsId);
      if (screen.isAtRelay && !wasAtRelay) this.events.onBackAtRelay(kdsId);
      void this.#tryReportedAddress(screen);
    }
    this.events.onChange();
  }

  /** A PC often reports the address of a virtual adapter, so it counts only when the screen answers there. */
  async #tryReportedAddress(screen: Screen): Promise<void> {
    const { kdsId } = screen.destination;
    const reported = kdsCloudRelay(this.terminal).devices.find(({ deviceId }) => deviceId === kdsId)?.lan;
    const isConnected = screen.link.state === 'connected';
    if (!reported || isSameAddress(reported, screen.destination) || isConnected || screen.isBeingProbed) return;
    screen.isBeingProbed = true;
    await this.#tryAddress(screen, reported);
    screen.isBeingProbed = false;
  }

  /** Moves there when the screen proves itself. For one that is too old to, staff are asked. */
  async #tryAddress(screen: Screen, { ip, port }: KdsAddress): Promise<void> {
    const { kdsId, provesItself } = screen.destination;
    const { posDeviceId } = posIdentityOf(this.terminal.store.getState());
    const challenge = challengeScreen(screen.destination, posDeviceId);
    const info = await probeKds({ ip, port }, { challenge: challenge.probe });
    const verdict = info && challenge.judge(info);
    if (screen.link.state === 'connected') return;
    if (verdict === 'proven') this.#update(kdsId, { ip, port });
    if (verdict !== 'unproven' || provesItself) return;
    screen.claimedAt = { ip, port };
    this.events.onChange();
  }

  #update(kdsId: string, changes: Partial<KdsDestination>): void {
    this.terminal.store.dispatch(UPDATE_KDS_DESTINATION({ kdsId, changes }));
  }
}
