import type { KdsOutboxV2, Write } from '@/core/database';
import type { KdsDestination } from '@/core/store';
import { perTerminal, type Terminal } from '@/core/terminal';
import { readBillFamily } from '@/sales/operations/billFamily';
import { currentBillOf } from '../../rules/billFamily';
import { type KdsAck, readAck, readAvailability, readStatus, readSync } from '../../rules/bodies';
import { awaitsPaper, isFallbackDue, isSendDue, isStale, outboxIdOf, pendingAgain } from '../../rules/outbox';
import type { KdsSummary } from '../../rules/progress';
import {
  createRepeatFilter,
  type KdsAddress,
  type KdsIncoming,
  type KdsPath,
  kdsBackoffMs,
  makeKdsMessage,
} from '../../rules/protocol';
import { showsKitchen } from '../../rules/routing';
import { lineIdsOf, readTicketPayload } from '../../rules/ticket';
import { ChangeCounter } from '../changeCounter';
import { kdsCloudRelay } from '../link/cloudRelay';
import type { KdsLinkState } from '../link/lanLink';
import { kdsPlaceOf } from '../place';
import { BillWatch } from './billWatch';
import { KitchenNews } from './kitchenNews';
import { purgeOutbox, queueTickets, recentRows, rowsOf, type SentLines, unconfirmed } from './outbox';
import { PaperFallback } from './paperFallback';
import { ScreenLinks } from './screenLinks';
import { kitchenSummaries } from './summaries';
import { type KdsTestPath, type KdsTestResult, TestSends } from './testSend';

export interface KdsScreenStatus {
  lan: KdsLinkState;
  lanDetail: string;
  rttMs?: number;
  cloud: boolean;
  cloudOnly: boolean;
  /** The screen no longer knows this terminal, over either path. */
  mustPair: boolean;
  /** Where one answers that says it is this screen, and staff have to tell. */
  claimedAt?: KdsAddress;
  /** Tickets that the screen has yet to confirm. */
  pending: number;
  /** One of them has been neither on the screen nor on paper for too long. */
  unreachable: boolean;
  /** Some of them are on their way to paper. */
  printing: boolean;
  printFailed: boolean;
}

const TICK_MS = 1000;
const PURGE_EVERY_MS = 60_000;
const UNREACHABLE_AFTER_MS = 30_000;
const SEND_TIMES_KEPT = 500;

/** A selling terminal's side: it sends each ticket in the outbox until its screen confirms it, and falls back on paper. */
class KdsDispatcher extends ChangeCounter {
  available = false;

  readonly #links: ScreenLinks;
  readonly #paper: PaperFallback;
  readonly #news: KitchenNews;
  readonly #tests: TestSends;
  #watch?: BillWatch;
  #timer?: ReturnType<typeof setInterval>;
  #purgedAt = -Infinity;
  readonly #sentAt = new Map<string, number>();
  /** Records that a person wants sent, however old. */
  readonly #retried = new Set<string>();
  /** Remembered, because a screen that is off for a day leaves hundreds, and every tick meets them. */
  readonly #stale = new WeakSet<KdsOutboxV2>();
  readonly #isRepeat = createRepeatFilter();

  constructor(private readonly terminal: Terminal) {
    super();
    this.#links = new ScreenLinks(terminal, {
      onChange: this.notify,
      onMessage: (message, kdsId, via) => this.#onEnvelope(message, kdsId, via),
      onBackAtRelay: (kdsId) => this.#catchUp(kdsId),
    });
    this.#paper = new PaperFallback(terminal, this.notify);
    this.#news = new KitchenNews(terminal, this.#links);
    this.#tests = new TestSends(terminal, this.#links);
  }

  /** Without destinations it is off, once what was left off paper and is not confirmed has been printed. */
  configure(destinations: readonly KdsDestination[] | undefined): void {
    this.available = destinations !== undefined;
    this.#links.configure(destinations);
    if (destinations?.length) this.#watch ??= new BillWatch(this.terminal, (billId) => this.#onRevised(billId));
    else this.#stopWatch();
    this.#timer ??= setInterval(() => this.#tick(), TICK_MS);
    this.notify();
  }

  /** For the end of the page. */
  stop(): void {
    this.configure(undefined);
    this.#stopTicking();
  }

  nudge(): void {
    this.#links.nudge();
  }

  /** Staff's answer to `claimedAt`. */
  settleClaim(kdsId: string, isOurs: boolean): void {
    this.#links.settleClaim(kdsId, isOurs);
  }

  /** Inside the write that sends the lines; the tickets leave after its commit. */
  sendLines(tx: Write, sent: SentLines): void {
    const { destinations } = this.#links;
    if (destinations.length === 0 || queueTickets(this.terminal, tx, destinations, sent) === 0) return;
    tx.afterCommit(() => {
      this.#watch?.add(sent.bill.id);
      this.#tick();
      this.notify();
    });
  }

  status(kdsId: string): KdsScreenStatus {
    const now = this.terminal.now();
    const link = this.#links.linkOf(kdsId);
    const cloud = kdsCloudRelay(this.terminal).isOnline(kdsId);
    const mustPair = link?.state === 'denied' && link.detail === 'revoked';
    const pending = unconfirmed(this.terminal.db)
      .where('kdsId == $0', kdsId)
      .all()
      .filter((record) => awaitsPaper(record) || !this.#isResting(record, now));
    const isOverdue = ({ createdAt, fallbackPrintedAt }: KdsOutboxV2) =>
      !fallbackPrintedAt && now.getTime() - createdAt.getTime() > UNREACHABLE_AFTER_MS;
    // A change to an old ticket is overdue by its age at once; its first send gets the time to be answered.
    const isUnanswered = ({ isOnScreen, attempts }: KdsOutboxV2) => !isOnScreen || attempts > 1;
    return {
      lan: link?.state ?? 'idle',
      lanDetail: link?.detail ?? '',
      rttMs: link?.lastRttMs,
      cloud,
      cloudOnly: cloud && link?.isDown === true && !mustPair,
      mustPair,
      claimedAt: this.#links.claimOf(kdsId),
      pending: pending.length,
      unreachable: pending.some((record) => isOverdue(record) && isUnanswered(record)),
      printing: pending.some(awaitsPaper),
      printFailed: pending.some(({ id }) => this.#paper.hasFailed(id)),
    };
  }

  summary(billId: string): KdsSummary | undefined {
    return this.available ? kitchenSummaries(this.terminal)(billId) : undefined;
  }

  /** Whether a cook reads on any screen what goes to these kitchen-printer ids. */
  shows(kpIds: readonly string[]): boolean {
    return this.#links.destinations.some((destination) => showsKitchen(destination, kpIds));
  }

  /** What has waited for its screen for longer than it should. */
  undelivered(): KdsOutboxV2[] {
    const before = new Date(this.terminal.now().getTime() - UNREACHABLE_AFTER_MS);
    return unconfirmed(this.terminal.db).where('createdAt < $0', before).all();
  }

  retryNow(recordId: string): void {
    const { db, now } = this.terminal;
    if (!db.get('KdsOutboxV2', recordId)) return;
    this.#retried.add(recordId);
    db.write((tx) => tx.update('KdsOutboxV2', recordId, { attempts: 0, nextAttemptAt: now() }));
    this.nudge();
    this.#tick();
    this.notify();
  }

  /** Whether it is on paper afterwards. */
  async printNow(recordId: string): Promise<boolean> {
    const record = this.terminal.db.get('KdsOutboxV2', recordId);
    if (record) await this.#paper.printRow(record, 'manual');
    return !this.#paper.hasFailed(recordId);
  }

  discard(recordId: string): void {
    this.terminal.db.write((tx) => tx.delete('KdsOutboxV2', recordId));
    this.notify();
  }

  sendTest(kdsId: string, path: KdsTestPath, withStatus = false): Promise<KdsTestResult> {
    return this.#tests.send(kdsId, path, withStatus);
  }

  #stopWatch(): void {
    this.#watch?.stop();
    this.#watch = undefined;
  }

  #stopTicking(): void {
    clearInterval(this.#timer);
    this.#timer = undefined;
  }

  #isResting(record: KdsOutboxV2, now: Date): boolean {
    const { transactionId } = record;
    const isBillClosed = () => {
      const family = readBillFamily(this.terminal.db, transactionId);
      return currentBillOf(family, transactionId, lineIdsOf(record)).bill?.status !== 'Unpaid';
    };
    if (this.#retried.has(record.id)) return false;
    if (!this.#stale.has(record) && isStale(record, now, isBillClosed)) this.#stale.add(record);
    return this.#stale.has(record);
  }

  #tick(): void {
    const { db } = this.terminal;
    const now = this.terminal.now();
    const pending = unconfirmed(db).all();
    const isPaired = ({ kdsId }: KdsOutboxV2) => this.#links.linkOf(kdsId) !== undefined;
    const due = pending.filter((record) => isPaired(record) && isSendDue(record, now) && !this.#isResting(record, now));
    for (const record of due) this.#sendRow(record, now);
    // A screen that is no longer paired is not waited for.
    for (const record of pending) {
      if (isPaired(record) ? isFallbackDue(record, now) : awaitsPaper(record)) this.#paper.printFallback(record);
    }

    const fromTheFuture = pending.filter(({ createdAt }) => createdAt > now);
    const isPurgeDue = performance.now() - this.#purgedAt > PURGE_EVERY_MS;
    if (isPurgeDue) this.#purgedAt = performance.now();
    if (due.length > 0 || fromTheFuture.length > 0 || isPurgeDue) {
      db.write((tx) => {
        for (const { id, attempts } of due) {
          const nextAttemptAt = new Date(now.getTime() + kdsBackoffMs(attempts + 1));
          tx.update('KdsOutboxV2', id, { attempts: attempts + 1, nextAttemptAt, updatedAt: now });
        }
        // The clock was set back: their wait for paper begins anew, and not when it has caught up.
        for (const { id } of fromTheFuture) tx.update('KdsOutboxV2', id, { createdAt: now });
        if (isPurgeDue && purgeOutbox(tx, now) > 0) tx.afterCommit(this.notify);
      });
    }
    if (isPurgeDue) {
      this.#watch?.forgetOldBills();
      this.#paper.forgetAllBut(pending.map(({ id }) => id));
    }

    this.#links.maybeRescan();
    if (this.#links.destinations.length === 0 && !pending.some(awaitsPaper)) this.#stopTicking();
  }

  #sendRow(record: KdsOutboxV2, now: Date): void {
    const ticket = readTicketPayload(record);
    if (!ticket) return;
    const { deviceId, outletId } = kdsPlaceOf(this.terminal.store.getState());
    const from = { deviceId, kind: 'pos' };
    const envelope = makeKdsMessage('ticket.upsert', ticket, { to: record.kdsId, from, outletId });
    this.#sentAt.set(envelope.msgId, performance.now());
    if (this.#sentAt.size > SEND_TIMES_KEPT) this.#sentAt.delete(this.#sentAt.keys().next().value ?? '');
    this.#links.deliver({ ...envelope, queuedMs: Math.max(0, now.getTime() - record.createdAt.getTime()) });
  }

  #onRevised(billId: string): void {
    this.#tick();
    this.#news.onBillChange(billId);
    this.notify();
  }

  #onEnvelope(message: KdsIncoming, kdsId: string, via: KdsPath): void {
    if (this.#isRepeat(message)) return;
    const { type, body } = message;
    const ack = type === 'ack' && readAck(body);
    const status = type === 'ticket.status' && readStatus(body);
    const sync = type === 'sync.response' && readSync(body);
    const availability = type === 'item.availability' && readAvailability(body);
    if (ack && !this.#tests.answer(ack.msgId)) this.#onAck(ack, kdsId, via);
    if (status && !this.#tests.answer(status.ticketId)) this.#news.onStatuses([status], kdsId);
    if (sync) this.#onSync(sync.revs, sync.statuses, kdsId);
    if (availability) this.#news.onAvailability(availability, kdsId);
    this.notify();
  }

  #onAck({ msgId, ticketId, rev }: KdsAck, kdsId: string, ackedVia: KdsPath): void {
    const { db, now } = this.terminal;
    const record = db.get('KdsOutboxV2', outboxIdOf(kdsId, ticketId));
    if (!record || record.ackedAt || rev < record.rev) return;
    const ackMs = Math.round(performance.now() - (this.#sentAt.get(msgId) ?? performance.now()));
    db.write((tx) => {
      tx.update('KdsOutboxV2', record.id, { ackedAt: now(), ackedVia, ackMs, isOnScreen: true });
      // The kitchen has it: neither its changes go to paper, nor its copy for a second screen.
      for (const other of rowsOf(tx, record.transactionId)) {
        if (other.ticketId === ticketId) tx.update('KdsOutboxV2', other.id, { fallbackSeconds: 0 });
      }
    });
    this.#retried.delete(record.id);
    this.#news.catchUp(record);
  }

  /** The screen is back on the local network, and says what it holds. */
  #onSync(revs: Record<string, number>, statuses: readonly unknown[], kdsId: string): void {
    const { db } = this.terminal;
    const now = this.terminal.now();
    const queries = [recentRows(this.terminal), unconfirmed(db)];
    const records = new Set(queries.flatMap((query) => query.where('kdsId == $0', kdsId).all()));
    db.write((tx) => {
      for (const record of records) {
        const heldRev = revs[record.ticketId] ?? 0;
        const isOnScreen = heldRev > 0;
        if (record.ackedAt && (heldRev >= record.rev || this.#isResting({ ...record, isOnScreen }, now))) continue;
        tx.update('KdsOutboxV2', record.id, { ...pendingAgain(now), isOnScreen });
      }
    });
    this.#news.onStatuses(
      statuses.flatMap((status) => readStatus(status) ?? []),
      kdsId,
    );
    this.#tick();
    this.#catchUp(kdsId);
  }

  #catchUp(kdsId: string): void {
    const confirmed = recentRows(this.terminal).where('kdsId == $0 AND ackedAt != nil', kdsId);
    for (const record of confirmed.all()) this.#news.catchUp(record);
  }
}

export type { KdsDispatcher };

export const kdsDispatcher = perTerminal((terminal: Terminal) => new KdsDispatcher(terminal));
