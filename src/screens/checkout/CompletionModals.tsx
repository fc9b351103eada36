/*
 * Shows how a completion ended in one dialog and offers the receipt in another. The state belongs
 * to the completion hook; what is kept here is the state that staff dismissed and whether a print
 * was asked for. Both dialogs end in finish, which makes the panel ready again where needed and
 * reports the paid bill.
 */
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { Completion, CompletionState } from '@/checkout/hooks/useCompletion';
import { SyncProgressModal } from '@/components/dialogs';
import { PrintRequestModal } from '@/components/printing';
import type { TransactionV2 } from '@/core/database';
import { formatMoney } from '@/core/money';
import { EinvoiceQrBox } from './EinvoiceQrBox';

/**
 * Stands for as long as there is no paid bill, a failure included; with one, the bar shows 100.
 */
const CHECKS_DONE_PERCENT = 33;

interface CompletionModalsProps {
  billId: string;
  completion: Completion;
  onDone(paid: TransactionV2): void;
}

/** How the completion went, the change to give, and the receipt. */
export function CompletionModals({ billId, completion: { state, reset }, onDone }: CompletionModalsProps) {
  const { t } = useTranslation();
  const [dismissed, setDismissed] = useState<CompletionState>();
  const [hasPrintRequest, setHasPrintRequest] = useState(false);
  // Compared as objects: a dismissed state stays closed, while a new state object opens the dialog
  // again, even with the same message.
  const isOpen = state !== dismissed && state.phase !== 'idle' && state.phase !== 'checking';
  // While it fades, the modal goes on showing what it showed.
  const shown = isOpen ? state : dismissed;
  const paid = shown?.phase === 'completed' ? shown.bill : undefined;

  // After a failure there is no paid bill, so the completion is reset and onDone is not called. A
  // paid part has an id of its own: reset, then onDone. If the visit's own bill was paid, only
  // onDone runs, and the completed phase stays for the panel to show.
  function finish() {
    // A panel whose own bill is paid has nothing more to take.
    if (paid?.id !== billId) reset();
    if (paid) onDone(paid);
  }

  // Without a paid bill or a recorded change this is 0, which gives the noChange title.
  const change = paid?.changeAmt ?? 0;
  return (
    <>
      <SyncProgressModal
        isOpen={isOpen}
        onClose={() => setDismissed(state)}
        percentLoading={paid ? 100 : CHECKS_DONE_PERCENT}
        loadingMsg={t('completeOrder.completingOrder')}
        failedMsg={t('completeOrder.orderFailed')}
        completeMsg={t('completeOrder.title')}
        hasError={shown?.phase === 'failed'}
        errorMsg={shown?.phase === 'failed' ? shown.message : ''}
        headerTitle={
          change > 0 ? t('completeOrder.change', { change: formatMoney(change) }) : t('completeOrder.noChange')
        }
        headerDesc={t('completeOrder.outOf') + formatMoney(paid?.totalPayAmt ?? 0)}
        completeFooter={paid && <EinvoiceQrBox transactionId={paid.id} />}
        hasExtraButton={paid !== undefined}
        extraButtonTitle={t('completeOrder.printReceipt')}
        extraButtonAction={() => setHasPrintRequest(true)}
        closeTitle={t(paid ? 'completeOrder.noReceipt' : 'actions.back')}
        afterClose={finish}
      />
      <PrintRequestModal
        hasPrintRequest={hasPrintRequest}
        setHasPrintRequest={setHasPrintRequest}
        transId={paid?.id}
        printType={paid?.id === billId ? 'Close' : 'Split'}
        hasReprintButton
        onClose={finish}
      />
    </>
  );
}
