import * as v from 'valibot';
import { createSerialRunner } from '@/core/serialRunner';
import type { Terminal } from '@/core/terminal';
import { currentGeneration } from '../foundations/generation';
import { firstSyncKey } from '../foundations/syncCursors';
import { handleSyncDataSupabase, NO_RUN, placeOf, type SyncRunState } from './fullPull';
import { pushUnsyncedDataSupabase } from './fullPush';

interface FirstSyncState extends SyncRunState {
  /** By task, for those that read page by page: the rows so far, with those of earlier attempts. */
  rowCounts: Record<string, number>;
}

type OnState = (changes: Partial<FirstSyncState>) => void;

export const NO_FIRST_SYNC: FirstSyncState = { ...NO_RUN, rowCounts: {} };

const storedPositions = v.pipe(
  v.string(),
  v.parseJson(),
  v.record(
    v.string(),
    v.object({ after: v.object({ key: v.string(), watermark: v.optional(v.string()) }), rowCount: v.number() }),
  ),
);

/**
 * Sends what an earlier sign-in left, then pulls everything. The long reads keep their position on disk, so that after
 * a failure or a restart they go on from there; the small tables are simply read again. Never rejects.
 */
async function runFirstSync(terminal: Terminal, onState: OnState): Promise<boolean> {
  const { storage } = terminal;
  const [key, generation] = [firstSyncKey(placeOf(terminal)), currentGeneration(terminal)];
  onState({ ...NO_FIRST_SYNC, isLoadingSync: true });
  await pushUnsyncedDataSupabase(terminal).catch((error) =>
    console.warn('[InitialFullSync] upload before the first pull failed:', error),
  );

  // Without its position a read only takes longer, so no failure of the storage fails the sync.
  const stored = v.safeParse(storedPositions, await storage.getItem(key).catch(() => null));
  if (!generation.isCurrent()) return false;
  const positions = stored.success ? stored.output : {};
  const showRowCounts = () =>
    onState({ rowCounts: Object.fromEntries(Object.entries(positions).map(([task, at]) => [task, at.rowCount])) });
  showRowCounts();

  const isComplete = await handleSyncDataSupabase(terminal, {
    keepModalOpenOnResult: true,
    forceFullReconcile: true,
    onState,
    resume(task) {
      const earlier = positions[task];
      return {
        after: earlier?.after,
        async onProgress(rowCount, after) {
          generation.assertCurrent();
          positions[task] = { after, rowCount: (earlier?.rowCount ?? 0) + rowCount };
          showRowCounts();
          await storage.setItem(key, JSON.stringify(positions)).catch(() => undefined);
        },
      };
    },
  });
  if (isComplete) await storage.removeItem(key).catch(() => undefined);
  return isComplete;
}

/** Gives the function that makes an attempt: after the one under way, and only if that one does not succeed. */
export function createFirstSync(terminal: Terminal, onState: OnState): () => Promise<void> {
  const runner = createSerialRunner();
  let isComplete = false;
  return () =>
    runner.runFull(async () => {
      if (!isComplete) isComplete = await runFirstSync(terminal, onState);
    });
}
