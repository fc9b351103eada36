/*
 * Keeps a terminal's member changes flowing to the back end. One timer starts a push that uploads
 * the bills paid from credit and then the members; local changes, a change of the connection and
 * the end of a push all set that timer again. Announced uploads of bills also pull the entries of
 * their refunds. The function it returns ends all this.
 */
import { stopAll } from '@/core/stopAll';
import type { Terminal } from '@/core/terminal';
import { onAnnouncement } from '@/sales/operations/announcements';
import { uploadTransactions } from '../bills/billUpload';
import { logFailure } from '../foundations/syncFailures';
import { pullEntriesOfRefunds } from './journalPull';
import { unsentEntries } from './memberTables';
import { hasUnsentMembers, pushUnsyncedMembersSupa } from './memberUpload';

const RETRY_MS = 30_000;

/** A payment that came second gives its credit back here first. Taken twice in the back end, credit would stop at 0. */
async function sendBillsPaidFromCredit(terminal: Terminal): Promise<void> {
  const spendings = unsentEntries(terminal).where('creditSpent > 0').all();
  const billIds = spendings.flatMap(({ transactionId }) => transactionId || []);
  if (billIds.length > 0) await uploadTransactions(terminal, billIds);
}

/** Sends each change at once, and goes on trying: until it is up, the same credit can be spent on another terminal. */
export function startMemberUploads(terminal: Terminal): () => void {
  const { db, store, backend } = terminal;
  let timer: ReturnType<typeof setTimeout> | undefined;
  let isRunning = false;
  let isStopped = false;

  async function push(): Promise<void> {
    const canSend = db.isOpen && store.getState().outletAuth.companySchema && backend.isAppOnline();
    if (isRunning || !canSend || !hasUnsentMembers(terminal)) return;
    isRunning = true;
    let pause = 0;
    try {
      await sendBillsPaidFromCredit(terminal);
      await pushUnsyncedMembersSupa(terminal);
    } catch (error) {
      logFailure('Error pushing unsynced members:', error);
      pause = RETRY_MS;
    }
    // Must come before pushAfter, which sets no timer during a run. The next push takes up changes
    // made meanwhile, and the cycle ends once nothing is unsent.
    isRunning = false;
    pushAfter(pause);
  }

  function pushAfter(delayMs: number): void {
    // A change during the 30-second pause replaces the waiting retry with a push at once.
    clearTimeout(timer);
    if (!isRunning && !isStopped) timer = setTimeout(push, delayMs);
  }

  const pushSoon = () => pushAfter(0);
  pushSoon();
  return stopAll(
    db.onChange('Membership', pushSoon),
    db.onChange('MembershipTransaction', pushSoon),
    backend.onOnlineChange(pushSoon),
    onAnnouncement(terminal, 'uploaded', ({ bills }) => {
      const ids = bills.map(({ id }) => id);
      pullEntriesOfRefunds(terminal, ids).catch((error) => logFailure('Membership transaction sync failed:', error));
    }),
    () => {
      // A push may still be running; the flag keeps it from setting a new timer when it ends.
      isStopped = true;
      clearTimeout(timer);
    },
  );
}
