import type { Terminal } from '@/core/terminal';
import { onAnnouncement } from '@/sales/operations/announcements';
import { companyKeyOf, companyPath, einvoiceRequest } from './einvoiceClient';

const TAKEN_BACK = ['Voided', 'Refunded'];

/** Tells the service of a voided or refunded bill once the back end has it, since that is where the service looks. */
export function startEinvoiceChangeNotices(terminal: Terminal): () => void {
  return onAnnouncement(terminal, 'uploaded', ({ bills }) => {
    const state = terminal.store.getState();
    const companyKey = companyKeyOf(state);
    if (!state.einvoice.enabled || !companyKey) return;
    for (const { id, status } of bills) {
      if (!TAKEN_BACK.includes(status) || terminal.db.get('TransactionV2', id)?.isTest) continue;
      einvoiceRequest(terminal, companyPath(companyKey, 'transactions', id, 'changed'), { method: 'POST' }).catch(
        (error) => console.log(`The e-invoice service did not confirm the change of bill ${id}:`, error),
      );
    }
  });
}
