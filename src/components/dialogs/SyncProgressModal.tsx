/*
 * Follows a long operation through three states: running, complete and failed. The state is worked
 * out on each render from `hasError` and `percentLoading`, and picks the animation, the texts and
 * whether the dialog can be left. Once the work has ended, the buttons appear and lead out either
 * through `close`, which also schedules `afterClose`, or through the extra action, which skips it.
 */
import { Progress } from '@base-ui/react/progress';
import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { runAfterFrames } from '@/core/idle';
import {
  CUBE_LOADING_LOTTIE_DARK,
  CUBE_LOADING_LOTTIE_LIGHT,
  FAILED_LOTTIE,
  PROGRESS_DONE_LOTTIE,
} from '@/resources/animations';
import { AnimationView } from '../animation';
import { Button } from '../buttons';
import styles from './dialogs.module.css';
import { Modal, ModalDescription, ModalTitle } from './Modal';

export interface SyncProgressModalProps {
  isOpen: boolean;
  onClose: () => void;
  /** From 0 to 100; at 100 the work is over. */
  percentLoading: number;
  loadingMsg: string;
  /** What is being worked on, beside the percentage. */
  progressMsg?: string;
  failedMsg: string;
  completeMsg: string;
  hasError: boolean;
  errorMsg: string;
  /** For whoever looks into the failure. Folded away until it is asked for. */
  errorDetails?: string;
  /** Runs once the dialog has been told to go, but not after the extra button. */
  afterClose?: () => void;
  closeTitle?: string;
  headerTitle?: string;
  headerDesc?: string;
  hasExtraButton?: boolean;
  extraButtonTitle?: string;
  extraButtonAction?: () => void;
  completeFooter?: ReactNode;
}

/**
 * The keys are the values of `state` in `SyncProgressModal`, which spreads the matching entry into
 * the animation.
 */
const ANIMATIONS = {
  running: {
    source: CUBE_LOADING_LOTTIE_LIGHT,
    darkSource: CUBE_LOADING_LOTTIE_DARK,
    style: { width: 100, height: 100 },
  },
  complete: { source: PROGRESS_DONE_LOTTIE, speed: 0.5, style: { width: 100, height: 100 } },
  failed: { source: FAILED_LOTTIE, style: { width: 75, height: 100 } },
};

/**
 * Mounted only once the work has ended, so `autoFocus` takes effect at that moment rather than
 * when the dialog opens.
 */
function Choices({ close, ...props }: SyncProgressModalProps & { close: () => void }) {
  const { t } = useTranslation();
  // The way back is the highlighted, focused button only after a success without an extra button.
  // After a failure it is tinted and takes no focus, so a stray Enter does not dismiss the
  // message.
  const isMainAction = !props.hasError && !props.hasExtraButton;
  // Calls `onClose` directly instead of `close`, which is what keeps `afterClose` from running.
  // The dialog is told to go before the action starts.
  const takeExtra = () => {
    props.onClose();
    props.extraButtonAction?.();
  };
  return (
    <div className={styles.progressChoices}>
      {props.hasExtraButton && (
        <Button large onClick={takeExtra}>
          {props.extraButtonTitle || 'Extra'}
        </Button>
      )}
      <Button large variant={isMainAction ? 'accent' : 'tinted'} autoFocus={isMainAction} onClick={close}>
        {props.closeTitle || t('actions.back')}
      </Button>
    </div>
  );
}

/** Reports a long operation over the whole window. While it runs, only the caller can end the dialog. */
export function SyncProgressModal(props: SyncProgressModalProps) {
  const { t } = useTranslation();
  const { percentLoading, hasError, headerTitle, headerDesc, afterClose } = props;
  // Only exactly 100 ends the work: at 99.9 or 101 the dialog would still count as running and
  // could not be dismissed.
  const isAtEnd = percentLoading === 100;
  // An error wins over the percentage, so a failure at 100 is still shown as failed. The header
  // texts depend on `isAtEnd` alone and would appear in that case too.
  const state = hasError ? 'failed' : isAtEnd ? 'complete' : 'running';
  // At 40 with "Products" the second line reads "40 % · Products"; without a `progressMsg` the
  // filter leaves "40 %" and no stray dot. An empty second line is not rendered.
  const [mainLine, secondLine] = {
    running: [props.loadingMsg, [`${percentLoading} %`, props.progressMsg].filter(Boolean).join(' · ')],
    complete: [props.completeMsg, ''],
    failed: [props.failedMsg, props.errorMsg],
  }[state];

  // Shared by the back button, Escape and a tap outside, so `afterClose` follows whichever way the
  // user leaves. It is put off by some frames instead of being called together with `onClose`,
  // which lets the closing be drawn before further work begins.
  const close = () => {
    props.onClose();
    if (afterClose) runAfterFrames(afterClose);
  };

  // Without a handler the modal ignores Escape and taps outside, which holds the dialog open while
  // the work runs.
  return (
    <Modal
      isOpen={props.isOpen}
      onClose={state === 'running' ? undefined : close}
      fullScreen
      className={styles.progress}
    >
      {isAtEnd && headerTitle && <p className={styles.progressTitle}>{headerTitle}</p>}
      {isAtEnd && headerDesc && <p className={styles.explanation}>{headerDesc}</p>}
      <AnimationView {...ANIMATIONS[state]} autoPlay loop />
      <ModalTitle className={styles.question} aria-live="polite">
        {mainLine}
      </ModalTitle>
      {state === 'running' && (
        <Progress.Root value={percentLoading} aria-label={mainLine}>
          <Progress.Track className={styles.track}>
            <Progress.Indicator className={styles.bar} />
          </Progress.Track>
        </Progress.Root>
      )}
      {secondLine && <ModalDescription className={styles.progressDetails}>{secondLine}</ModalDescription>}
      {state === 'failed' && props.errorDetails && (
        <details className={styles.folded}>
          <summary>{t('report.details')}</summary>
          <p className={styles.progressDetails}>{props.errorDetails}</p>
        </details>
      )}
      {state === 'complete' && props.completeFooter}
      {state !== 'running' && <Choices {...props} close={close} />}
    </Modal>
  );
}
