import { stopAll } from '@/core/stopAll';
import type { VoucherSummary } from '@/core/store';
import { perTerminal, type Terminal } from '@/core/terminal';
import { onAnnouncement } from '@/sales/operations/announcements';
import { checkRedemptions } from '@/sync/operations/vouchers/voucherQuestions';
import { publishVoucherSummary } from '@/vouchers/operations/publishSummary';
import { type ChoiceEvent, NO_CHOICE, reduceChoice } from '@/vouchers/rules/choice';
import type { VoucherRefusal } from '@/vouchers/rules/evaluation';
import type { VoucherFacts } from '@/vouchers/rules/facts';
import { summarizeChoice } from '@/vouchers/rules/summary';
import { createVoucherFeed } from './voucherFeed';

interface StartedSession {
  /** Members' copies that staff have taken off. */
  readonly declined: Set<string>;
  takeTurn(): void;
  giveWay(): void;
}

/** The split screen opens over the checkout, and the store has room for one summary: only the last started writes it. */
const startedSessionsOf = perTerminal((): StartedSession[] => []);

/** Judges what is applied by the bill as it is now, ahead of the running block's end. */
export const updateVouchers = (terminal: Pick<Terminal, 'db'>) => startedSessionsOf(terminal).at(-1)?.takeTurn();

/** What is applied during one visit to the checkout. Its actions have changed the store by the time they return. */
export function createVoucherSession(terminal: Terminal) {
  const { db, store } = terminal;
  const feed = createVoucherFeed(terminal);
  const started = startedSessionsOf(terminal);
  const self = { declined: new Set<string>(), takeTurn: () => void send({ type: 'factsChanged' }), giveWay };
  let choice = NO_CHOICE;
  let summary: VoucherSummary | null = null;
  let billId = '';
  let listeners: Listeners | undefined;

  interface Listeners {
    onChange(current: ReturnType<typeof view>): void;
    onRefusal(refusal: VoucherRefusal): void;
  }

  function view(facts?: VoucherFacts) {
    const { appliedVoucherIds, appliedCopies } = choice;
    return { ...feed.view(choice, facts), summary, appliedVoucherIds, appliedCopies };
  }

  function forget(): void {
    choice = { ...NO_CHOICE, answeredRequests: choice.answeredRequests };
    summary = null;
    publishVoucherSummary(store, null);
  }

  /** When its turn comes again, what guests asked for is taken up anew. */
  function giveWay(): void {
    choice = NO_CHOICE;
    forget();
  }

  function readFacts(): VoucherFacts {
    const facts = feed.read();
    const isWanted = (copyId: string) => !started.some(({ declined }) => declined.has(copyId));
    return { ...facts, requestedCopyIds: facts.requestedCopyIds.filter(isWanted) };
  }

  /** Gives the reason of the first refusal that the event led to. */
  function send(event: ChoiceEvent): string | null {
    if (started.at(-1) !== self) return null;
    const facts = readFacts();
    if (facts.billId !== billId) [choice, billId] = [NO_CHOICE, facts.billId];
    // Somebody else has emptied it: the checkout was reset, or the member logged out.
    if (summary && !store.getState().voucherSummary.summary) forget();

    const step = reduceChoice(choice, event, facts);
    choice = step.choice;
    summary = summarizeChoice(choice, facts);
    publishVoucherSummary(store, summary);
    listeners?.onChange(view(facts));
    for (const refusal of step.refusals) listeners?.onRefusal(refusal);
    return step.refusals[0]?.reason ?? null;
  }

  /**
   * False when a voucher was refused; it is off the bill then, and the refusal announced. When the back end cannot be
   * asked, payment goes ahead.
   */
  async function checkBeforePayment(): Promise<boolean> {
    if (send({ type: 'factsChanged' })) return false;
    const checkedBillId = billId;
    if (!summary || db.get('TransactionV2', billId)?.isTest) return true;
    const answer = await checkRedemptions(terminal, checkedBillId, summary.lines);
    if (!answer || answer.ok) return true;
    if (checkedBillId !== billId) return false;

    send({ type: 'remove', voucherIds: answer.refused.map(({ voucherId }) => voucherId) });
    listeners?.onRefusal(answer.refused[0] ?? { voucherId: '', reason: 'unknown' });
    void feed.refreshUsage();
    return false;
  }

  /** Requested vouchers are taken up after the running block, so that a screen can reset the store as it opens. */
  function start(heard: Listeners): () => void {
    started.at(-1)?.giveWay();
    started.push(self);
    [choice, listeners] = [NO_CHOICE, heard];
    return stopAll(
      feed.start(self.takeTurn),
      // At once: the next part of a split must not get the discount again, nor the paid bill lose its last use.
      onAnnouncement(terminal, 'billSettled', ({ bill }) => {
        const paidIds = [billId, ...(db.get('TransactionV2', billId)?.paidSplitTransIds ?? [])];
        if (paidIds.includes(bill.id)) send({ type: 'clear' });
      }),
      () => {
        const wasInTurn = started.at(-1) === self;
        started.splice(0, Infinity, ...started.filter((session) => session !== self));
        listeners = undefined;
        if (!wasInTurn) return;
        forget();
        queueMicrotask(() => db.isOpen && started.at(-1)?.takeTurn());
      },
    );
  }

  const actions = {
    /** Gives the reason when it is refused. */
    addVoucher: (voucherId: string) => send({ type: 'addVoucher', voucherId }),
    addCopy: (copyId: string) => send({ type: 'addCopy', copyId }),
    removeVoucher(voucherId: string) {
      const copyId = choice.appliedCopies[voucherId];
      if (copyId) self.declined.add(copyId);
      send({ type: 'remove', voucherIds: [voucherId] });
    },
    clearVouchers: () => void send({ type: 'clear' }),
    checkBeforePayment,
  };
  return { view: () => view(), start, actions };
}
