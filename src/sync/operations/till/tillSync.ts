import { onAppActiveChange } from '@/core/desktop';
import { createSerialRunner } from '@/core/serialRunner';
import { stopAll } from '@/core/stopAll';
import { watchStore } from '@/core/store/watchStore';
import { perTerminal, type Terminal } from '@/core/terminal';
import { every } from '@/core/timers';
import { tillFactsOf } from '@/till/rules/tillContext';
import { PENDING_CLOSING, PENDING_OPENING } from '@/till/rules/tillSessions';
import { StaleRunError } from '../foundations/generation';
import { downloadTillData } from './tillDownload';
import { uploadTillRecords } from './tillUpload';

const SYNC_INTERVAL_MS = 60_000;

const syncsOf = perTerminal(() => createSerialRunner<boolean>());

/** Uploads, downloads, and says whether the download came. Never fails. Asked for during a run, one more follows. */
export function requestTillSync(terminal: Terminal): Promise<boolean> {
  return syncsOf(terminal).runFull(async () => {
    try {
      await uploadTillRecords(terminal);
      return await downloadTillData(terminal);
    } catch (error) {
      if (!(error instanceof StaleRunError)) console.warn('[till] sync failed:', error);
      return false;
    }
  });
}

/** Keeps the till in step with the back end, and sends each new record at once. */
export function startTillSync(terminal: Terminal): () => void {
  const { db, store, backend } = terminal;
  const sync = () => void requestTillSync(terminal);

  async function uploadWhenMore(count: number, before: number) {
    if (count <= before) return;
    const { rejected } = await uploadTillRecords(terminal);
    // Whoever closed first may have opened the next shift as well.
    if (rejected.length > 0) sync();
  }

  const waiting = [
    db.query('TillSessionV2').where(PENDING_OPENING),
    db.query('TillSessionV2').where(PENDING_CLOSING),
    db.query('TillEntryV2').where('uploaded == false'),
  ];
  sync();
  return stopAll(
    ...waiting.map((query) => query.liveCount().subscribe(uploadWhenMore)),
    watchStore(
      store,
      (state) => {
        const { companySchema, ownedUserId, outletId, posId } = tillFactsOf(state);
        return [companySchema, ownedUserId, outletId, posId];
      },
      sync,
    ),
    backend.onOnlineChange((isOnline) => isOnline && sync()),
    backend.onAuthEvent((event) => (event === 'SIGNED_IN' || event === 'TOKEN_REFRESHED') && sync()),
    onAppActiveChange((isActive) => isActive && sync()),
    every(SYNC_INTERVAL_MS, sync),
  );
}
