import type { KdsTicketV2 } from '@/core/database';
import { formatErrorMessage } from '@/core/errors';
import type { Terminal } from '@/core/terminal';
import { toTicketLogRow } from '../../rules/heldTickets';
import { kdsPlaceOf } from '../place';

const TICKETS_A_RUN = 200;

/** The back end has read the rows and will not have them, as against not having been reached or not knowing us. */
const isAboutTheRows = (status: number) => status === 400 || status === 409 || status === 422;

/** Sends finished tickets to the company's kitchen report. One that is refused holds back no other. */
export async function uploadFinished(terminal: Terminal): Promise<{ uploaded: number; error: string }> {
  const { db, store, backend } = terminal;
  const { companyId, outletId, deviceId } = kdsPlaceOf(store.getState());
  const { name, role } = store.getState().kds.station;
  const screen = {
    company_id: companyId,
    outlet_id: outletId,
    device_id: deviceId,
    station_name: name,
    station_role: role,
  };
  const arrived: KdsTicketV2[] = [];

  async function send(tickets: readonly KdsTicketV2[]) {
    const rows = tickets.map((held) => ({ ...screen, ...toTicketLogRow(held) }));
    const { error, status } = await backend.supabaseClient
      .from('kds_ticket_log')
      .upsert(rows, { onConflict: 'company_id,device_id,ticket_id' });
    if (!error) arrived.push(...tickets);
    return { error: formatErrorMessage(error), isRefused: isAboutTheRows(status) };
  }

  const due = db
    .query('KdsTicketV2')
    .where('uploadedAt == nil AND readyAt != nil AND isTest == false AND isDemo == false')
    .slice(0, TICKETS_A_RUN)
    .all();
  if (due.length === 0) return { uploaded: 0, error: '' };
  const together = await send(due);
  let error = together.isRefused ? '' : together.error;
  for (const held of together.isRefused ? due : []) {
    const alone = await send([held]);
    error ||= alone.error;
    if (alone.error && !alone.isRefused) break;
  }

  const uploadedAt = terminal.now();
  db.write((tx) => {
    // One that was recalled meanwhile goes up again.
    for (const held of arrived) {
      if (tx.get('KdsTicketV2', held.ticketId) === held) tx.update('KdsTicketV2', held.ticketId, { uploadedAt });
    }
  });
  return { uploaded: arrived.length, error };
}
