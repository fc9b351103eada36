/*
 * Sends a sample ticket to one paired screen over the local network, the cloud relay or both, and
 * tells for each path whether it was acknowledged and how fast. Each path carries its own copy
 * under its own id, so the answers can be told apart. Whoever waits puts a callback into one
 * shared map, and `answer` settles it when that id comes back. The callback has to be in the map
 * before the message leaves, or a quick answer would find nobody.
 */
import { formatErrorMessage } from '@/core/errors';
import type { Terminal } from '@/core/terminal';
import { type KdsEnvelope, type KdsPath, makeKdsMessage } from '../../rules/protocol';
import { buildTestTicket } from '../../rules/sampleTickets';
import { kdsCloudRelay } from '../link/cloudRelay';
import { REQUEST_TIMEOUT_MS } from '../link/requests';
import { posIdentityOf } from '../place';
import { ticketSourceOf } from './outbox';
import type { ScreenLinks } from './screenLinks';

export type KdsTestPath = 'auto' | KdsPath;
export type KdsTestOutcome = { ok: true; ms: number } | { ok: false; error: string };
/** Each only when it was tried. */
export type KdsTestResult = Partial<Record<KdsPath | 'status', KdsTestOutcome>>;

const STATUS_TIMEOUT_MS = 9000;

/**
 * `work` is called inside the `try`, so the plain throws of `overCloud` become outcomes just as
 * rejections do, and one failing path does not end the `Promise.all` in `send`.
 */
async function timed(work: () => Promise<unknown>): Promise<KdsTestOutcome> {
  const began = performance.now();
  try {
    await work();
    return { ok: true, ms: Math.round(performance.now() - began) };
  } catch (error) {
    return { ok: false, error: formatErrorMessage(error) };
  }
}

/** Sample tickets that show whether a screen is reached. They never enter the outbox. */
export class TestSends {
  /** By the id of the message that awaits its acknowledgement, or of the ticket that awaits its status. */
  readonly #waiters = new Map<string, (error?: Error) => void>();

  constructor(
    private readonly terminal: Terminal,
    private readonly links: ScreenLinks,
  ) {}

  /** Whether a test was waiting for this answer. */
  answer(id: string, error?: Error): boolean {
    const waiter = this.#waiters.get(id);
    waiter?.(error);
    return waiter !== undefined;
  }

  async send(kdsId: string, path: KdsTestPath, withStatus: boolean): Promise<KdsTestResult> {
    const { terminal } = this;
    const destination = this.links.destinations.find((screen) => screen.kdsId === kdsId);
    if (!destination) return { lan: { ok: false, error: 'not_paired' } };
    const identity = posIdentityOf(terminal.store.getState());
    const source = ticketSourceOf(terminal);
    const ticket = buildTestTicket({ stations: destination.logicalNames, source, now: terminal.now() });
    const copyIdFor = (way: KdsPath) => `${ticket.ticketId}:${way}`;
    const copyFor = (way: KdsPath) =>
      makeKdsMessage(
        'ticket.upsert',
        { ...ticket, ticketId: copyIdFor(way), ext: withStatus ? { autoBump: true } : {} },
        { to: kdsId, from: { deviceId: identity.posDeviceId, kind: 'pos' } },
      );

    const overLan = async () => {
      const link = this.links.linkOf(kdsId);
      await link?.reach();
      // Without a link the comparison gives false, which ends the wait with `not_connected` and
      // not with a timeout.
      await this.#awaitAck(copyFor('lan'), (envelope) => link?.send(envelope) === true);
    };
    const overCloud = () => {
      const relay = kdsCloudRelay(terminal);
      if (relay.state !== 'joined') throw new Error(`cloud_${relay.refusal || 'offline'}`);
      if (!relay.isOnline(kdsId)) throw new Error('screen_not_in_cloud');
      return this.#awaitAck(copyFor('cloud'), (envelope) => relay.send(envelope));
    };

    const copyIds = [copyIdFor('lan'), copyIdFor('cloud')];
    // One waiter stands under both copy ids, so the first status settles it. It starts before the
    // sending, so its 9 s include the delivery.
    const status = withStatus ? timed(() => this.#waitFor(copyIds, STATUS_TIMEOUT_MS)) : undefined;
    const [lan, cloud] = await Promise.all([
      path === 'cloud' ? undefined : timed(overLan),
      path === 'lan' ? undefined : timed(overCloud),
    ]);
    // When no path delivered, no status can come, so the wait ends now. One id is enough, since
    // both share a callback; without `withStatus` nothing waits and this does nothing.
    if (!lan?.ok && !cloud?.ok) this.answer(copyIdFor('lan'), new Error('not_delivered'));
    return { lan, cloud, status: await status };
  }

  #awaitAck(envelope: KdsEnvelope, send: (envelope: KdsEnvelope) => boolean): Promise<void> {
    const ack = this.#waitFor([envelope.msgId], REQUEST_TIMEOUT_MS);
    if (!send(envelope)) this.answer(envelope.msgId, new Error('not_connected'));
    return ack;
  }

  #waitFor(ids: readonly string[], timeoutMs: number): Promise<void> {
    return new Promise((resolve, reject) => {
      const finish = (error?: Error) => {
        clearTimeout(timer);
        // Drops all ids of the waiter, so a later answer for the other copy makes `answer` return
        // false.
        for (const id of ids) this.#waiters.delete(id);
        if (error) reject(error);
        else resolve();
      };
      const timer = setTimeout(finish, timeoutMs, new Error('timeout'));
      for (const id of ids) this.#waiters.set(id, finish);
    });
  }
}
