import { SET_MEMBERSHIP_SETTINGS, SET_VOUCHER_PRIORITY } from '@/core/store';
import type { Terminal } from '@/core/terminal';
import { logFailure } from '../foundations/syncFailures';
import { openTable } from '../foundations/tableTurns';
import { type OutletMembershipSettings, updateOutletMembershipSettings } from '../masterData/settingWrites';

function applyHere({ store }: Terminal, { voucherPriorityOrder, ...rules }: OutletMembershipSettings): void {
  store.dispatch(SET_MEMBERSHIP_SETTINGS({ ...store.getState().membership, ...rules }));
  if (voucherPriorityOrder) store.dispatch(SET_VOUCHER_PRIORITY(voucherPriorityOrder));
}

/**
 * Applies the change here at once and sends it alone, so that it undoes nobody else's. Says whether the back end has it;
 * if not, it lasts until the next pull.
 */
export async function pushMembershipSettings(terminal: Terminal, changes: OutletMembershipSettings): Promise<boolean> {
  applyHere(terminal, changes);
  try {
    const { scope, runner } = await openTable(terminal, 'outlets');
    const { error } = await runner.run(() => {
      scope.generation.assertCurrent();
      // A pull that was under way has put the old value back.
      applyHere(terminal, changes);
      return updateOutletMembershipSettings(terminal.backend, scope.schema, scope.outletId, changes);
    });
    if (error) throw error;
    return true;
  } catch (error) {
    logFailure('[syncToSupabase] Failed:', error);
    return false;
  }
}
