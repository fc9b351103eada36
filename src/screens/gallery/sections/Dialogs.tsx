/*
 * Puts the ready-made dialogs behind buttons: questions and information, loading covers and a sync
 * progress run, followed by the layout and stacking sections from their own modules. Each group is
 * a small component that keeps its own state, so opening a dialog in one does not render the
 * others again. The dialogs are driven in three ways: by an isOpen flag held here, by functions
 * that a hook returns, and by a handle reached through a ref.
 */
import { useRef, useState } from 'react';
import { Button } from '@/components/buttons';
import {
  ConfirmationModal,
  InfoModal,
  LoadingModal,
  type LoadingModalHandle,
  SyncProgressModal,
  useSmallConfirmationModal,
  useSmallLoadingModal,
} from '@/components/dialogs';
import { showNotice } from '@/core/notices';
import { sleep } from '@/core/timers';
import { Specimen } from '../Specimen';
import { useSampleText } from '../sampleTexts';
import { DialogLayouts } from './DialogLayouts';
import { StackedDialogs } from './StackedDialogs';

/**
 * Takes the title first and returns the handler, so report('Accepted') can be written straight
 * into a prop. Without the second arrow the notice would be raised during rendering instead of on
 * the press.
 */
const report = (title: string) => () => showNotice({ title, alertType: 'info' });

function Questions() {
  const sample = useSampleText();
  const [isAsking, setAsking] = useState(false);
  const [isInforming, setInforming] = useState(false);
  // The hook hands back the component together with the functions that show and hide it, so no
  // open flag is kept here. Confirming and closing both just hide it.
  const { SmallConfirmationModal, showSmallConfirmationModal, hideSmallConfirmationModal } =
    useSmallConfirmationModal();
  return (
    <Specimen title="Questions and information">
      <Button onClick={() => setAsking(true)}>ConfirmationModal</Button>
      <Button onClick={showSmallConfirmationModal}>SmallConfirmationModal</Button>
      <Button onClick={() => setInforming(true)}>InfoModal</Button>
      <ConfirmationModal
        isOpen={isAsking}
        onClose={() => setAsking(false)}
        title={sample('checkout.cancelConfirmation')}
        description={sample('checkout.cancelDiscountConfirmationDesc')}
        onConfirm={report('Accepted')}
      />
      <SmallConfirmationModal
        title={sample('outletAuth.logoutWarning')}
        onConfirm={hideSmallConfirmationModal}
        onClose={hideSmallConfirmationModal}
      />
      <InfoModal
        isOpen={isInforming}
        onClose={() => setInforming(false)}
        title={sample('generalsSettings.autoTableDailySequence')}
        description={sample('generalsSettings.autoTableDailySequenceDesc')}
      />
    </Specimen>
  );
}

function Loading() {
  // Null until LoadingModal has mounted, hence the optional call in the button. The modal is
  // opened through this handle and gets no isOpen prop.
  const handle = useRef<LoadingModalHandle>(null);
  const { SmallLoadingModal, showSmallLoadingModal } = useSmallLoadingModal();
  return (
    <Specimen title="Loading (Escape ends it)">
      <Button onClick={showSmallLoadingModal}>SmallLoadingModal</Button>
      <Button onClick={() => handle.current?.show()}>LoadingModal</Button>
      <SmallLoadingModal />
      <LoadingModal ref={handle} />
    </Specimen>
  );
}

function Progress() {
  const sample = useSampleText();
  const [isOpen, setOpen] = useState(false);
  // The percentage and the error flag are set as one object, so the modal gets the pair from the
  // same step. The flag also picks the extra button's text: retry after a failure, otherwise the
  // text for entering.
  const [progress, setProgress] = useState({ percentLoading: 0, hasError: false });

  // Counts 0, 5, 10 up to 100, waiting 150 ms after each step, so a succeeding run takes 21 steps
  // and a little over 3 seconds. A failing run stops at 60, after 12 waits or about 1.8 seconds.
  async function run(fails: boolean) {
    setOpen(true);
    for (let percentLoading = 0; percentLoading <= 100; percentLoading += 5) {
      // The first step always writes hasError as false, which clears the error left by an earlier
      // failing run. The comparison with 60 is exact, so the step size must divide 60: steps of 7
      // would pass from 56 to 63 and the run would never fail.
      setProgress({ percentLoading, hasError: fails && percentLoading === 60 });
      // Returns without closing, so the dialog stays open at 60 percent with its error until it is
      // dismissed.
      if (fails && percentLoading === 60) return;
      await sleep(150);
    }
  }

  return (
    <Specimen title="SyncProgressModal">
      <Button onClick={() => run(false)}>Succeeding</Button>
      <Button onClick={() => run(true)}>Failing</Button>
      <SyncProgressModal
        {...progress}
        isOpen={isOpen}
        onClose={() => setOpen(false)}
        loadingMsg={sample('sync.loading')}
        completeMsg={sample('sync.completed')}
        failedMsg={sample('sync.failed')}
        errorMsg={sample('notifier.syncFailed')}
        headerTitle={sample('sync.firstLoginReadyTitle')}
        headerDesc={sample('sync.firstLoginReadyDescription')}
        hasExtraButton
        extraButtonTitle={sample(progress.hasError ? 'actions.retry' : 'sync.enterPos')}
      />
    </Specimen>
  );
}

export function Dialogs() {
  return (
    <>
      <Questions />
      <Loading />
      <Progress />
      <DialogLayouts />
      <StackedDialogs />
    </>
  );
}
