import type { TransactionV2, TransItemV2, Write } from '@/core/database';
import { perTerminal, type Terminal } from '@/core/terminal';

export type Origin = 'pos' | 'qr' | 'grab';

/** `started` is the first submit on a quick-service draft, or its first link; `paidParts` a split part that was paid or taken back. */
export type BillChange = 'started' | 'totals' | 'preSettlement' | 'remark' | 'refundRemark' | 'payment' | 'paidParts';

/** Why lines were voided: one by itself, with their bill, by "void all items", or as units taken off a line. */
export type VoidCause = 'itself' | 'bill' | 'allItems' | 'loweredQuantity';

type Lines = readonly TransItemV2[];

/** Records are as the operation left them, and `before` as it found them. */
interface BillEvent {
  bill: TransactionV2;
  origin: Origin;
}

interface BillTransition extends BillEvent {
  before: TransactionV2;
}

interface Details {
  /** A draft is not uploaded before its first lines or its link. */
  billOpened: BillEvent & { isDraft: boolean };
  billChanged: BillTransition & { change: BillChange };
  billSettled: BillTransition & { lines: Lines };
  /** Its lines follow in `linesVoided`. */
  billVoided: BillTransition;
  billRefunded: BillTransition & { lines: Lines };
  /** `lines` are the source's own, now "Transferred"; `copies` stand on the target. */
  billMerged: BillTransition & { target: TransactionV2; lines: Lines; copies: Lines };
  /** The last part is paid. Each part is opened and settled as a bill of its own. */
  billSplit: BillTransition;
  billMoved: BillTransition & { lines: Lines };
  lineCreated: BillEvent & { line: TransItemV2 };
  lineChanged: BillEvent & { before: TransItemV2; line: TransItemV2 };
  /** Once for each action, however many lines it voids. */
  linesVoided: BillEvent & { cause: VoidCause; before: Lines; lines: Lines };
  /** New work for the kitchen. Copies of lines are never sent. */
  linesSent: BillEvent & { lines: Lines };
  /** The back end holds these bills, with this status. */
  uploaded: { bills: readonly Pick<TransactionV2, 'id' | 'status'>[] };
}

type AnnouncementType = keyof Details;
export type Announcement<Type extends AnnouncementType = AnnouncementType> = {
  [T in AnnouncementType]: { type: T } & Details[T];
}[Type];

/** Runs inside the write that sends the lines. */
export type SendingStep = (tx: Write, sent: Details['linesSent']) => void;

type AnnouncingStep = (tx: Write, announcement: Announcement) => void;

type Herald = Pick<Terminal, 'db'>;

const subscribersOf = perTerminal(() => ({
  listeners: new Set<(announcement: Announcement) => void>(),
  steps: new Set<SendingStep>(),
  announcingSteps: new Set<AnnouncingStep>(),
}));

function subscribe<T>(subscribers: Set<T>, subscriber: T): () => void {
  subscribers.add(subscriber);
  return () => {
    subscribers.delete(subscriber);
  };
}

/** Hears everything, right after its commit and in order. Returns the function that stops listening. */
export function onAnnouncements(terminal: Herald, listener: (announcement: Announcement) => void): () => void {
  return subscribe(subscribersOf(terminal).listeners, listener);
}

export function onAnnouncement<Type extends AnnouncementType>(
  terminal: Herald,
  type: Type,
  listener: (announcement: Announcement<Type>) => void,
): () => void {
  const isWanted = (heard: { type: AnnouncementType }): heard is Announcement<Type> => heard.type === type;
  return onAnnouncements(terminal, (heard) => isWanted(heard) && listener(heard));
}

/** For what must be on disk together with the lines: a kitchen ticket stored afterwards is lost to a crash. */
export function onSendingLines(terminal: Herald, step: SendingStep): () => void {
  return subscribe(subscribersOf(terminal).steps, step);
}

/** Hears everything inside its write, for money that must be booked with it. A failure undoes that write. */
export function onAnnouncing(terminal: Herald, step: AnnouncingStep): () => void {
  return subscribe(subscribersOf(terminal).announcingSteps, step);
}

/** Inside a write, listeners hear of it after the commit, and never when it is undone. Their failures are logged. */
export function announce(terminal: Herald, announcement: Announcement): void {
  terminal.db.write((tx) => {
    for (const step of [...subscribersOf(terminal).announcingSteps]) step(tx, announcement);
    tx.afterCommit(() => {
      for (const listener of [...subscribersOf(terminal).listeners]) {
        try {
          listener(announcement);
        } catch (error) {
          console.error(`A listener to "${announcement.type}" failed:`, error);
        }
      }
    });
  });
}

/** Hands stored lines of a bill to the kitchen, in the caller's write or in one of its own. */
export function sendLines(
  terminal: Pick<Terminal, 'db' | 'now'>,
  bill: TransactionV2,
  lineIds: readonly string[],
  origin: Origin,
): void {
  if (lineIds.length === 0) return;
  const { db } = terminal;
  db.write((tx) => {
    const kitchenSentAt = terminal.now();
    const sent = { bill, origin, lines: lineIds.map((id) => tx.update('TransItemV2', id, { kitchenSentAt })) };
    for (const step of [...subscribersOf(terminal).steps]) {
      try {
        db.write((own) => step(own, sent));
      } catch (error) {
        // Only the step's own changes are undone: a fault on the kitchen's side must not stop the selling.
        console.error('KDS send failed:', error);
      }
    }
    announce(terminal, { type: 'linesSent', ...sent });
  });
}
