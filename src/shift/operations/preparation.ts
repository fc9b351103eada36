import type { Terminal } from '@/core/terminal';
import { waitAtMost } from '@/core/timers';
import { findEmptyOrder } from '@/sales/operations/quickDrafts';
import { requestTillSync } from '@/sync/operations/till/tillSync';

const PATIENCE_MS = 10_000;

/** Says whether the other terminals' work is known. On a stalled network it gives up early: nobody can sell meanwhile. */
export async function catchUpWithTill(terminal: Terminal, patienceMs = PATIENCE_MS): Promise<boolean> {
  if (!terminal.backend.isAppOnline()) return false;
  return (await waitAtMost(patienceMs, requestTillSync(terminal))) ?? false;
}

/** Of the whole outlet. Quick service always keeps an empty bill open, which nobody owes anything on. */
export function countUnpaidBills({ db, store }: Pick<Terminal, 'db' | 'store'>): number {
  return db
    .query('TransactionV2')
    .where(
      "status == 'Unpaid' AND outletId == $0 AND isTest != true",
      store.getState().generalSetting.selectedOutlet_id,
    )
    .keys()
    .filter((id) => !findEmptyOrder(db, id)).length;
}
