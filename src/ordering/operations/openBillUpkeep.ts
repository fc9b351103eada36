import dayjs from 'dayjs';
import { onAppActiveChange } from '@/core/desktop';
import type { Seller } from '@/sales/operations/bills';
import { resetEmptyQuickDraft } from '@/sales/operations/openBill';

/** A timer stands still while the machine sleeps, and knows nothing of a clock that is set. */
const LONGEST_WAIT_MS = 60_000;

/** Drops an empty draft of an earlier day, so that the next order shows a number of today. Returns the stop. */
export function startDailyDraftReset(terminal: Seller): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined;

  function reset() {
    const now = dayjs(terminal.now());
    const midnight = now.startOf('day');
    clearTimeout(timer);
    timer = setTimeout(reset, Math.min(midnight.add(1, 'day').diff(now), LONGEST_WAIT_MS));
    try {
      resetEmptyQuickDraft(terminal, { onlyIfBefore: midnight.toDate() });
    } catch (error) {
      console.error("Yesterday's draft could not be dropped:", error);
    }
  }

  reset();
  const stopWatching = onAppActiveChange((isActive) => isActive && reset());
  return () => {
    clearTimeout(timer);
    stopWatching();
  };
}
