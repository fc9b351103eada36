/*
 * Drives the first pull after a sign-in through a single progress value. 'due' becomes 'loading'
 * when a pull is needed and the network is up, the loading state starts the pull, and its result
 * sets 'done' or 'failed'. Going back to 'due' is what makes another attempt possible.
 */
import { useEffect, useState } from 'react';
import { useNetworkStatus } from '@/core/backend';
import { runAfterFrames } from '@/core/idle';
import { showNotice } from '@/core/notices';
import { useAppSelector } from '@/core/store';
import { useTerminal } from '@/core/terminal';
import { i18n } from '@/resources/texts';
import { runBootstrapPull } from '../operations/bootstrapPull';

type Progress = 'due' | 'loading' | 'failed' | 'done';

/**
 * After an outlet's sign-in, pulls what the operator login needs. After a failure it tries again on `retry`, and by
 * itself once the network has been away and is back.
 */
export function useBootstrapPull() {
  const terminal = useTerminal();
  const { isOnline } = useNetworkStatus();
  const isNeeded = useAppSelector(({ outletAuth }) => outletAuth.newLogin && outletAuth.outletToken !== '');
  const hasCompany = useAppSelector(({ outletAuth }) => outletAuth.companySchema !== '');
  const [progress, setProgress] = useState<Progress>('due');
  // Setting state during rendering makes React render again at once, before the outdated progress
  // reaches the screen. The test for 'due' comes first and keeps this from looping.
  if (progress !== 'due' && (!isNeeded || (progress === 'failed' && !isOnline))) setProgress('due');
  const mayStart = isNeeded && isOnline && progress === 'due';
  const isLoading = progress === 'loading';

  // The delay lets the screen paint before the work begins. If the network or the need goes away
  // meanwhile, the cleanup cancels the start.
  useEffect(() => (mayStart ? runAfterFrames(() => setProgress('loading')).cancel : undefined), [mayStart]);

  useEffect(() => {
    if (!isLoading) return;
    let isAwaited = true;
    // The cleanup does not stop a running pull; it only makes its late answer count for nothing.
    void runBootstrapPull(terminal).then((succeeded) => {
      if (!isAwaited) return;
      setProgress(succeeded ? 'done' : 'failed');
      if (!succeeded && terminal.store.getState().outletAuth.companySchema)
        showNotice({ title: i18n.t('sync.failed'), alertType: 'error' });
    });
    return () => {
      isAwaited = false;
    };
  }, [terminal, isLoading]);

  return {
    isLoading,
    hasFailed: progress === 'failed',
    hasCompany,
    waitsForNetwork: isNeeded && !isOnline && progress === 'due',
    retry: () => setProgress('due'),
  };
}
