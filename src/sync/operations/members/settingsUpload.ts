import { SET_MEMBERSHIP_SETTINGS, SET_VOUCHER_PRIORITY } from '@/core/store';
import type { Terminal } from '@/core/terminal';
import { pick } from '../../rules/billMerge';
import { currentGeneration } from '../foundations/generation';
import { logFailure } from '../foundations/syncFailures';
import { openTable } from '../foundations/tableTurns';
import { type OutletMembershipSettings, updateOutletMembershipSettings } from '../masterData/settingWrites';
import { broadcastDataUpdate } from '../realtime/realtimeNotices';

function applyHere({ store }: Terminal, { voucherPriorityOrder, ...rules }: OutletMembershipSettings): void {
  store.dispatch(SET_MEMBERSHIP_SETTINGS({ ...store.getState().membership, ...rules }));
  if (voucherPriorityOrder) store.dispatch(SET_VOUCHER_PRIORITY(voucherPriorityOrder));
}

/**
 * Applies the change here at once and sends it alone, so that it undoes nobody else's. Says whether the back end has it;
 * if not, it is taken back, since the other terminals go by the old one.
 */
export async function pushMembershipSettings(terminal: Terminal, changes: OutletMembershipSettings): Promise<boolean> {
  const generation = currentGeneration(terminal);
  const { membership, voucherSummary } = terminal.store.getState();
  const before: OutletMembershipSettings = { ...membership, voucherPriorityOrder: voucherSummary.priorityOrder };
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
    broadcastDataUpdate(terminal, { schema: scope.schema, dbTable: ['outlets'] });
    return true;
  } catch (error) {
    if (generation.isCurrent())
      applyHere(terminal, pick(before, Object.keys(changes) as (keyof OutletMembershipSettings)[]));
    logFailure('[syncToSupabase] Failed:', error);
    return false;
  }
}
