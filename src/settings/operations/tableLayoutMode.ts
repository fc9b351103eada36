/*
 * Changes the table layout of the selected POS on the back end, tells the other terminals and then
 * refreshes the local copy by a sync, without writing to the local database directly.
 */
import { dataOrThrow } from '@/core/backend';
import { resolveTableLayoutType, type TableLayoutType, tableModeOf } from '@/core/database';
import type { Terminal } from '@/core/terminal';
import { syncPosDetailsSupa } from '@/sync/operations/masterData/masterTables';
import { updatePosTableLayout } from '@/sync/operations/masterData/settingWrites';
import { broadcastDataUpdate } from '@/sync/operations/realtime/realtimeNotices';

/** Writes the mode to the back end, which owns it, and pulls it from there. */
export async function saveTableLayoutMode(
  terminal: Terminal,
  mode: TableLayoutType,
): Promise<'saved' | 'unchanged' | 'failed'> {
  const { outletAuth, generalSetting } = terminal.store.getState();
  const pos = tableModeOf(terminal.db, generalSetting.isSelected_POSID).first();
  // Also the answer when no POS is found or no company schema is known; nothing is sent then.
  if (!pos || !outletAuth.companySchema || resolveTableLayoutType(pos) === mode) return 'unchanged';
  try {
    // An error in the answer becomes an exception here, so a refused write is neither announced
    // nor pulled.
    dataOrThrow('pos_details', await updatePosTableLayout(terminal.backend, outletAuth.companySchema, pos.id, mode));
    broadcastDataUpdate(terminal, { schema: outletAuth.companySchema, dbTable: ['pos_details'] });
    await syncPosDetailsSupa(terminal);
    return 'saved';
  } catch (error) {
    console.error('Failed to update table layout mode', error);
    return 'failed';
  }
}
