/*
 * Shows the first full sync after a login as a dialog that cannot simply be closed. useFirstSync
 * supplies progress, errors and connection state, and stage() turns them into the texts and
 * buttons for the moment. The ways out are logging out, or clearing newLogin once the sync has
 * reached 100 percent.
 */
import { useTranslation } from 'react-i18next';
import { SyncProgressModal, type SyncProgressModalProps } from '@/components/dialogs';
import { LOGOUT_USER, SET_NEW_LOGIN, useAppDispatch } from '@/core/store';
import { hasText, type Translate } from '@/resources/texts';
import { useFirstSync } from '@/sync/hooks/useFirstSync';
import styles from './sync.module.css';
import { wordSyncFailure } from './wordSyncFailure';

/** Every way out of this screen changes the set of routes, and the dialog goes with its screen. */
const stayOpen = () => {};

function describeTask(t: Translate, task: string, rowCount: number | undefined): string {
  // A task without a translation shows under its raw name. A row count of 0 or undefined gives the
  // name alone, while 12345 is written as 12,345.
  const key = `syncTables.${task}`;
  const table = hasText(key) ? t(key) : task;
  return rowCount ? t('sync.rowsSoFar', { table, rows: rowCount.toLocaleString('en-US') }) : table;
}

export function InitialFullSyncScreen() {
  const { t } = useTranslation();
  const dispatch = useAppDispatch();
  const run = useFirstSync();
  const { percentLoadingSync, hasErrorSync, currentTask, rowCounts, isOnline, retry } = run;
  const goBack = () => dispatch(LOGOUT_USER());

  // The order of the checks matters: a sync at 100 percent can be left even if the connection has
  // dropped since, and being offline takes precedence over any other error.
  function stage(): Partial<SyncProgressModalProps> {
    if (percentLoadingSync === 100) {
      return {
        hasError: hasErrorSync,
        headerTitle: t('sync.firstLoginReadyTitle'),
        headerDesc: t('sync.firstLoginReadyDescription'),
        closeTitle: t('sync.enterPos'),
        afterClose: () => dispatch(SET_NEW_LOGIN({ newLogin: false })),
      };
    }
    if (!isOnline) {
      return {
        hasError: true,
        failedMsg: t('network.noInternet'),
        errorMsg: t('sync.firstLoginOffline'),
        errorDetails: undefined,
        closeTitle: t('actions.back'),
        afterClose: goBack,
      };
    }
    if (!hasErrorSync) return { progressMsg: describeTask(t, currentTask, rowCounts[currentTask]) };
    return {
      hasError: true,
      hasExtraButton: true,
      extraButtonTitle: t('actions.retry'),
      extraButtonAction: retry,
      closeTitle: t('actions.back'),
      afterClose: goBack,
    };
  }

  // Later spreads win, so stage() overrides wordSyncFailure, which overrides hasError. That is why
  // the offline stage sets errorDetails to undefined explicitly: leaving the key out would let
  // earlier details through.
  return (
    <div className={styles.screen}>
      <SyncProgressModal
        isOpen
        onClose={stayOpen}
        percentLoading={percentLoadingSync}
        loadingMsg={t('sync.firstLoginLoading')}
        completeMsg={t('sync.completed')}
        hasError={false}
        {...wordSyncFailure(run, t)}
        {...stage()}
      />
    </div>
  );
}
