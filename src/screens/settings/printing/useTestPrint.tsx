import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { SyncProgressModal } from '@/components/dialogs';
import { wordPrintFailure } from '@/printing/rules/printError';

type Progress = { state: 'printing' | 'completed' } | { state: 'failed'; error: unknown };

/** Follows a test print in the progress dialog, which the caller renders. */
export function useTestPrint() {
  const { t } = useTranslation();
  const [isOpen, setIsOpen] = useState(false);
  const [progress, setProgress] = useState<Progress>({ state: 'printing' });

  function followTestPrint(printing: Promise<void>) {
    setProgress({ state: 'printing' });
    setIsOpen(true);
    printing.then(
      () => setProgress({ state: 'completed' }),
      (error) => setProgress({ state: 'failed', error }),
    );
  }

  const testPrintModal = (
    <SyncProgressModal
      isOpen={isOpen}
      onClose={() => setIsOpen(false)}
      percentLoading={progress.state === 'completed' ? 100 : 50}
      loadingMsg={t('printingText.printingWarning')}
      completeMsg={t('printingText.printingCompleted')}
      failedMsg={t('printingText.printingFailed')}
      hasError={progress.state === 'failed'}
      errorMsg={progress.state === 'failed' ? wordPrintFailure(progress.error, t) : ''}
    />
  );

  return { followTestPrint, testPrintModal };
}
