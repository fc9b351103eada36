/*
 * Looks up whether another terminal has made a bill as the chosen POS, and if so shows a
 * ten-second warning with the time of that bill.
 */
import { useEffect } from 'react';
import { useNetworkStatus } from '@/core/backend';
import { showNotice } from '@/core/notices';
import { useTerminal } from '@/core/terminal';
import { dateText, i18n } from '@/resources/texts';
import { lastForeignBill } from '../operations/posInUse';

const BANNER_MS = 10_000;

/** Warns where another terminal seems to sell as this POS: the two would give out the same receipt numbers. */
export function usePosInUseWarning(outletId: string | undefined, posId: string | undefined): void {
  const terminal = useTerminal();
  const { isOnline } = useNetworkStatus();

  useEffect(() => {
    // Offline the lookup is skipped; isOnline is among the dependencies, so it is made up for when
    // the network returns.
    if (!outletId || !posId || !isOnline) return;
    let isAwaited = true;
    void lastForeignBill(terminal, outletId, posId).then((madeAt) => {
      // The cleanup clears isAwaited when the choice changes, so a late answer cannot warn about a
      // POS that is no longer selected.
      if (!madeAt || !isAwaited) return;
      const time = dateText(madeAt, 'D MMM, h:mm A');
      showNotice({
        title: i18n.t('userAuth.posInUse', { posId }),
        description: i18n.t('userAuth.posInUseDesc', { posId, time }),
        alertType: 'warn',
        duration: BANNER_MS,
      });
    });
    return () => {
      isAwaited = false;
    };
  }, [terminal, outletId, posId, isOnline]);
}
