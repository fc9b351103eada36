import { stopAll } from '@/core/stopAll';
import type { Terminal } from '@/core/terminal';
import { logFailure } from '../foundations/syncFailures';
import { hasUnsentMembers, pushUnsyncedMembersSupa } from './memberUpload';

const RETRY_MS = 30_000;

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
      await pushUnsyncedMembersSupa(terminal);
    } catch (error) {
      logFailure('Error pushing unsynced members:', error);
      pause = RETRY_MS;
    }
    isRunning = false;
    pushAfter(pause);
  }

  function pushAfter(delayMs: number): void {
    clearTimeout(timer);
    if (!isRunning && !isStopped) timer = setTimeout(push, delayMs);
  }

  const pushSoon = () => pushAfter(0);
  pushSoon();
  return stopAll(
    db.onChange('Membership', pushSoon),
    db.onChange('MembershipTransaction', pushSoon),
    backend.onOnlineChange(pushSoon),
    () => {
      isStopped = true;
      clearTimeout(timer);
    },
  );
}
