/*
 * Listens to sale announcements and uploads the bills they touch after a delay that depends on the
 * event. Each event gets a timer of its own; when it fires, its bill ids join one shared set, and
 * a serial runner empties that set into an upload. The returned function ends the listening and
 * drops what still waits.
 */
import { unsentOf } from '@/core/database';
import { createSerialRunner } from '@/core/serialRunner';
import type { Terminal } from '@/core/terminal';
import { type Announcement, type BillChange, onAnnouncements } from '@/sales/operations/announcements';
import { currentGeneration } from '../foundations/generation';
import { logFailure } from '../foundations/syncFailures';
import { uploadTransactions, uploadTransItems } from './billUpload';
import { billIdsOf } from './lineSearches';

type SaleEvent = Exclude<Announcement, { type: 'uploaded' }>;

// A short wait lets the next taps of the same sale travel in the same upload.
const DELAY_MS: Record<Exclude<SaleEvent['type'], 'billChanged'> | BillChange, number> = {
  billOpened: 0,
  billSettled: 1500,
  billVoided: 0,
  billRefunded: 0,
  billMerged: 0,
  billSplit: 1000,
  billMoved: 0,
  lineCreated: 2000,
  lineChanged: 1200,
  linesVoided: 0,
  linesSent: 2000,
  started: 0,
  totals: 1500,
  preSettlement: 1000,
  remark: 500,
  refundRemark: 500,
  payment: 500,
  paidParts: 1500,
};

function billsTouchedBy(event: SaleEvent): string[] {
  // An empty list still starts a timer, but the upload then returns early unless other bills are
  // due.
  if (event.bill.isTest || (event.type === 'billOpened' && event.isDraft)) return [];
  return event.type === 'billMerged' ? [event.bill.id, event.target.id] : [event.bill.id];
}

/** Uploads each bill with its lines soon after a change. What fails, or happens offline, is left to the next push. */
export function startBillUploads(terminal: Terminal): () => void {
  const timers = new Set<ReturnType<typeof setTimeout>>();
  const dueBillIds = new Set<string>();
  const runner = createSerialRunner();

  async function uploadDueBills() {
    // Copied and cleared before the first await, so ids that arrive during an upload stay in the
    // set for the next run.
    const billIds = [...dueBillIds];
    dueBillIds.clear();
    if (billIds.length === 0 || !terminal.backend.isAppOnline()) return;
    const lines = unsentOf(terminal.db, 'TransItemV2').where('transactionId IN $0', billIds).all();
    const withLines = billIdsOf(lines);
    // A bill travels by one path: with A and B due and unsent lines on A alone, A goes by its
    // lines and B as a bill.
    const [ofBills, ofLines] = await Promise.all([
      uploadTransactions(
        terminal,
        billIds.filter((id) => !withLines.includes(id)),
      ),
      uploadTransItems(
        terminal,
        lines.map(({ id }) => id),
      ),
    ]);
    if (ofBills.error) logFailure('Error in setTransactionsQueries_supa:', ofBills.error);
    if (ofLines.error) logFailure('Error in updateTransItem:', ofLines.error);
  }

  function schedule(billIds: string[], delayMs: number) {
    // Taken now and checked when the timer fires, so a timer set under an earlier generation
    // uploads nothing.
    const generation = currentGeneration(terminal);
    const timer = setTimeout(() => {
      timers.delete(timer);
      if (!generation.isCurrent()) return;
      for (const id of billIds) dueBillIds.add(id);
      void runner.runFull(uploadDueBills);
    }, delayMs);
    // Later events don't postpone earlier ones: a line created at 0 ms fires at 2000, a remark at
    // 300 fires at 800.
    timers.add(timer);
  }

  const stopListening = onAnnouncements(terminal, (event) => {
    if (event.type === 'uploaded') return;
    schedule(billsTouchedBy(event), DELAY_MS[event.type === 'billChanged' ? event.change : event.type]);
  });

  return () => {
    stopListening();
    for (const timer of timers) clearTimeout(timer);
    // A run still queued then finds no ids and returns; one already sending isn't interrupted.
    dueBillIds.clear();
  };
}
