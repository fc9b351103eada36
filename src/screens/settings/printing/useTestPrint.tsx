/*
 * Turns the promise of a test print into dialogs. followTestPrint opens the progress dialog and
 * records how the promise settles; the caller must also render testPrintModal, or nothing is seen.
 * An unsure result swaps the progress dialog for a question to staff.
 */
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { Button } from '@/components/buttons';
import { Dialog, SyncProgressModal } from '@/components/dialogs';
import { isUnsure, wordPrintFailure } from '@/printing/rules/printError';

/**
 * Each state carries only what its dialog needs, so onSeen can be reached only while the outcome
 * is unsure.
 */
type Progress =
  { state: 'printing' | 'completed' } | { state: 'failed'; error: unknown } | { state: 'unsure'; onSeen: () => void };

/** Follows a test print in a dialog, which the caller renders. `onSeen` runs when staff alone can tell that it came out. */
export function useTestPrint() {
  const { t } = useTranslation();
  const [isOpen, setIsOpen] = useState(false);
  const [progress, setProgress] = useState<Progress>({ state: 'printing' });
  const close = () => setIsOpen(false);

  function followTestPrint(printing: Promise<void>, onSeen = () => {}) {
    // Resets what an earlier print left behind, since closing only hides the dialog and keeps its
    // last state.
    setProgress({ state: 'printing' });
    setIsOpen(true);
    printing.then(
      () => setProgress({ state: 'completed' }),
      (error) => setProgress(isUnsure(error) ? { state: 'unsure', onSeen } : { state: 'failed', error }),
    );
  }

  function confirm() {
    // Only the yes button leads here. Answering no or closing the dialog skips onSeen.
    if (progress.state === 'unsure') progress.onSeen();
    close();
  }

  // Both dialogs share isOpen but test the unsure state in opposite ways, so they never show
  // together.
  const testPrintModal = (
    <>
      <SyncProgressModal
        isOpen={isOpen && progress.state !== 'unsure'}
        onClose={close}
        percentLoading={progress.state === 'completed' ? 100 : 50}
        loadingMsg={t('printingText.printingWarning')}
        completeMsg={t('printingText.printingCompleted')}
        failedMsg={t('printingText.printingFailed')}
        hasError={progress.state === 'failed'}
        errorMsg={progress.state === 'failed' ? wordPrintFailure(progress.error, t) : ''}
      />
      <Dialog
        isOpen={isOpen && progress.state === 'unsure'}
        onClose={close}
        size="small"
        title={t('printingText.isTestPageOut')}
        description={t('printingText.unconfirmed')}
        actions={
          <>
            <Button variant="tinted" onClick={close}>
              {t('actions.no')}
            </Button>
            <Button onClick={confirm}>{t('actions.yes')}</Button>
          </>
        }
      />
    </>
  );

  return { followTestPrint, testPrintModal };
}
