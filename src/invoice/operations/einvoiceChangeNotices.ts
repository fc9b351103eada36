import type { TransactionStatus, Write } from '@/core/database';
import { stopAll } from '@/core/stopAll';
import type { Terminal } from '@/core/terminal';
import { every } from '@/core/timers';
import { type Announcement, onAnnouncing } from '@/sales/operations/announcements';
import { EinvoiceApiError } from '../rules/einvoiceStatus';
import { companyKeyOf, postChangeNotice } from './einvoiceClient';

const TAKEN_BACK: TransactionStatus[] = ['Voided', 'Refunded'];
const RETRY_INTERVAL_MS = 60_000;
/** The refusals that pass: a lapsed token, a time-out, too many requests. */
const PASSING_REFUSALS = [401, 408, 429];

const isFinalRefusal = (error: unknown) =>
  error instanceof EinvoiceApiError &&
  error.status >= 400 &&
  error.status < 500 &&
  !PASSING_REFUSALS.includes(error.status);

/**
 * Tells the service of a voided or refunded bill once the back end has it, since that is where the service looks. The
 * bill's e-invoice stays valid until then, so a notice is stored and repeated until the service has answered.
 */
export function startEinvoiceChangeNotices(terminal: Terminal): () => void {
  const { db, store, backend } = terminal;
  const underWay = new Set<string>();

  async function send(billId: string, companyKey: string) {
    try {
      await postChangeNotice(terminal, companyKey, billId);
    } catch (error) {
      console.warn(`The e-invoice service did not confirm the change of bill ${billId}:`, error);
      if (!isFinalRefusal(error)) return;
    }
    if (db.isOpen && db.get('EinvoiceChangeNotice', billId))
      db.write((tx) => tx.delete('EinvoiceChangeNotice', billId));
  }

  function sendWaiting() {
    if (!backend.isAppOnline()) return;
    const waiting = db.query('EinvoiceChangeNotice').where('companyKey == $0', companyKeyOf(store.getState()));
    for (const { transactionId, companyKey } of waiting.all()) {
      if (underWay.has(transactionId)) continue;
      underWay.add(transactionId);
      send(transactionId, companyKey)
        .catch((error) => console.error('A sent e-invoice notice could not be taken off:', error))
        .finally(() => underWay.delete(transactionId));
    }
  }

  function storeNotices(tx: Write, heard: Announcement) {
    if (heard.type !== 'uploaded') return;
    const state = store.getState();
    const companyKey = companyKeyOf(state);
    if (!state.einvoice.enabled || !companyKey) return;
    const bills = heard.bills.filter(
      ({ id, status }) => TAKEN_BACK.includes(status) && !tx.get('TransactionV2', id)?.isTest,
    );
    for (const { id } of bills) tx.upsert('EinvoiceChangeNotice', { transactionId: id, companyKey });
    if (bills.length > 0) tx.afterCommit(sendWaiting);
  }

  sendWaiting();
  return stopAll(
    onAnnouncing(terminal, storeNotices),
    backend.onOnlineChange(sendWaiting),
    every(RETRY_INTERVAL_MS, sendWaiting),
  );
}
