import { causeAmong } from '@/core/wordFailure';
import type { Translate } from '@/resources/texts';

/** For the progress dialog. */
export function wordSyncFailure(run: { percentLoadingSync: number; errorMsgSync: string }, t: Translate) {
  const { percentLoadingSync, errorMsgSync } = run;
  // All was read, and the lines name what is to be corrected in the back office.
  if (percentLoadingSync === 100) return { failedMsg: t('sync.entriesLeftOut'), errorMsg: errorMsgSync };
  return {
    failedMsg: t('sync.failed'),
    errorMsg: causeAmong(errorMsgSync, t('sync.failedDesc')),
    errorDetails: errorMsgSync,
  };
}
