/*
 * Shows one print run in a full-screen modal, and derives everything it draws from the run that
 * `usePrintRun` holds. `stateOf` splits off the failures whose outcome is unknown, and `linesOf`
 * words a title and a detail. The same words go into a banner when the hook hands back a run that
 * nobody saw end. An empty detail carries meaning: there is nothing to report, which decides both
 * on the banner and on the button that is accented.
 */
import { useTranslation } from 'react-i18next';
import { showNotice } from '@/core/notices';
import { type SavedPrinter, useAppSelector } from '@/core/store';
import { type PrintRun, usePrintRun } from '@/printing/hooks/usePrintRun';
import type { PrintRequest } from '@/printing/operations/receiptPrinting';
import { isUnsure, wordFailedPrinters, wordPrintFailure } from '@/printing/rules/printError';
import { addressWithRoles } from '@/printing/rules/printerRoles';
import {
  CONFIRM_LOTTIE_DARK,
  CONFIRM_LOTTIE_LIGHT,
  FAILED_LOTTIE,
  PRINT_DONE_LOTTIE,
  PRINTING_LOTTIE_DARK,
  PRINTING_LOTTIE_LIGHT,
} from '@/resources/animations';
import type { Translate } from '@/resources/texts';
import { AnimationView } from '../animation';
import { Button } from '../buttons';
import { Modal, ModalDescription, ModalTitle } from '../dialogs';
import styles from '../dialogs/dialogs.module.css';

export interface PrintProgressModalProps extends PrintRequest {
  hasReprintButton?: boolean;
  /** Each new value prints once. */
  printNonce: number;
  /** Runs when the modal is dismissed, before `onDone`. */
  onClose?: () => void;
  /**
   * Has to unmount this component: the modal inside is open for as long as it is rendered.
   */
  onDone: () => void;
}

const SQUARE = { width: 100, height: 100 };

/**
 * Keyed by what `stateOf` returns, 'unsure' included, so a further state of a run needs an entry
 * here.
 */
const ANIMATIONS = {
  printing: { source: PRINTING_LOTTIE_LIGHT, darkSource: PRINTING_LOTTIE_DARK, speed: 0.6, style: SQUARE },
  completed: { source: PRINT_DONE_LOTTIE, speed: 0.6, style: SQUARE },
  unsure: { source: CONFIRM_LOTTIE_LIGHT, darkSource: CONFIRM_LOTTIE_DARK, style: SQUARE },
  failed: { source: FAILED_LOTTIE, style: { ...SQUARE, width: 75 } },
};

/** Nobody can tell whether the paper came out, but whoever stands there sees it. */
const stateOf = (run: PrintRun) => (run.state === 'failed' && isUnsure(run.error) ? 'unsure' : run.state);

function linesOf(run: PrintRun, t: Translate, printers: readonly SavedPrinter[]): [title: string, detail: string] {
  const nameOf = (address: string) => addressWithRoles(address, printers, t);
  if (run.state === 'printing') return [t('printingText.printingWarning'), ''];
  if (run.state === 'failed') {
    const reason = wordPrintFailure(run.error, t, nameOf);
    // The reason itself becomes the title, as "failed" would claim more than is known. The detail
    // then explains why the printer cannot say.
    if (stateOf(run) === 'unsure') return [reason, t('printingText.neverConfirms')];
    return [t('printingText.printingFailed'), reason];
  }
  // One printer that succeeds is enough for "completed". With two printers of which one failed,
  // the detail names that one; with none failed it is empty.
  return [t('printingText.printingCompleted'), wordFailedPrinters(run.failedAddresses.map(nameOf), t)];
}

/**
 * Prints on every receipt printer and says how it went. Leaving it does not stop what is on its way; a failure is then
 * told in a banner.
 */
export function PrintProgressModal(props: PrintProgressModalProps) {
  // What is left in `request` is the print itself, without the props that only steer the modal.
  const { hasReprintButton, printNonce, onClose, onDone, ...request } = props;
  const { t } = useTranslation();
  const printers = useAppSelector((state) => state.savedPrinterSlice.printers);
  const { run, reprint } = usePrintRun(request, printNonce, (unseen) => {
    const [title, description] = linesOf(unseen, t, printers);
    // Goes by the detail and not by the state, so a completed run that missed a printer is told as
    // an error too, while a full success ends silently.
    if (description) showNotice({ title, description, alertType: 'error' });
  });
  const [title, detail] = linesOf(run, t, printers);
  const state = stateOf(run);
  // The paper may be out already, so going back is accented and a reprint, which could bring a
  // second copy, is toned down. A completed run with a detail still lacks a paper somewhere:
  // there, as after a failure, Reprint is the accented one.
  const mayBeDone = state === 'unsure' || (state === 'completed' && !detail);

  const dismiss = () => {
    onClose?.();
    onDone();
  };

  return (
    <Modal isOpen onClose={dismiss} fullScreen className={styles.progress}>
      <AnimationView {...ANIMATIONS[state]} autoPlay loop />
      <ModalTitle className={styles.question} aria-live="polite">
        {title}
      </ModalTitle>
      {detail && <ModalDescription className={styles.explanation}>{detail}</ModalDescription>}
      {/* The way out never moves, as it may be pressed just when the printer answers. */}
      <div className={styles.progressChoices}>
        <Button large variant={mayBeDone ? 'accent' : 'tinted'} onClick={dismiss}>
          {t('actions.back')}
        </Button>
        {hasReprintButton && run.state !== 'printing' && (
          <Button large variant={mayBeDone ? 'tinted' : 'accent'} onClick={reprint}>
            {t('actions.reprint')}
          </Button>
        )}
      </div>
    </Modal>
  );
}
