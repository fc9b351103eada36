/*
 * Offers what can still be done with a past bill and holds the dialogs for it. A refund or a
 * payment correction takes two steps: `ask` notes which one is meant and shows the confirmation,
 * then `confirm` opens the dialog that does the work. Receipt, invoice and e-invoice open at once.
 * The rules in `billActions` decide which tiles are enabled, and for two of the obstacles a notice
 * says why.
 */
import { useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useCounter } from '@/afterSale/hooks/usePastBill';
import { canReprint, obstacleToCorrection, obstacleToRefund } from '@/afterSale/rules/billActions';
import { Button } from '@/components/buttons';
import { useSmallConfirmationModal } from '@/components/dialogs';
import { EinvoiceModal, InvoicePreviewModal, type InvoicePreviewModalHandle } from '@/components/invoice';
import { PrintRequestModal } from '@/components/printing';
import { Notice } from '@/components/surfaces';
import { posDetailsOf, type TransactionV2, useQuery } from '@/core/database';
import { useEinvoiceLink } from '@/invoice/hooks/useEinvoiceLink';
import { useKitchenPrinting } from '@/printing/hooks/useKitchenPrinting';
import { useMissedCount } from '@/printing/hooks/useMissedDockets';
import styles from './detail.module.css';
import { PaymentCorrectionModal } from './PaymentCorrectionModal';
import { RefundRemarkModal } from './RefundRemarkModal';

/**
 * The keys double as the `Change` type, so a question and its change share one name.
 */
const QUESTIONS = { refund: 'transaction.confirmRefund', correction: 'transaction.paymentCorrectionWarning' } as const;
type Change = keyof typeof QUESTIONS;

/** The tiles of a past bill, with their dialogs. */
export function BillActions({ bill }: { bill: TransactionV2 }) {
  const { t } = useTranslation();
  const counter = useCounter();
  // The query gives a list and its first row may be missing, so the notice on another till falls
  // back to the bill's `posId`.
  const [pos] = useQuery((db) => posDetailsOf(db, bill.posId ?? ''));
  const missedCount = useMissedCount(bill.id);
  const { reprintMissedDockets } = useKitchenPrinting();
  const einvoice = useEinvoiceLink(bill.id);
  // This preview is opened by calling `show` on its handle, so it has no part in `dialog`.
  const invoice = useRef<InvoicePreviewModalHandle>(null);
  // Kept apart from `dialog` because the confirmation needs a text at all times, even before
  // anything was asked. The starting value is only a filler, since `ask` sets the real one before
  // the question is shown.
  const [asked, setAsked] = useState<Change>('refund');
  // One value for three dialogs, so no two of them can be open together.
  const [dialog, setDialog] = useState<Change | 'einvoice'>();
  const [hasPrintRequest, setHasPrintRequest] = useState(false);
  const { SmallConfirmationModal, showSmallConfirmationModal, hideSmallConfirmationModal } =
    useSmallConfirmationModal();
  const close = () => setDialog(undefined);
  // `undefined` means that nothing stands in the way. Any other value disables the tile, and some
  // also select a notice.
  const obstacles = { refund: obstacleToRefund(bill, counter), correction: obstacleToCorrection(bill, counter) };

  function ask(change: Change) {
    setAsked(change);
    showSmallConfirmationModal();
  }

  // The confirmation goes away before the next dialog comes, so the two do not lie on top of each
  // other.
  function confirm() {
    hideSmallConfirmationModal();
    setDialog(asked);
  }

  // If both changes fail on `otherOutlet`, `includes` still gives a single notice. `otherTill` is
  // looked for in the correction alone. The refund and correction dialogs are mounted only while
  // open, so each opening starts with fresh state, whereas the e-invoice dialog stays mounted and
  // follows `isOpen`. Its tile waits, disabled, until there is a link.
  return (
    <div className={styles.actions}>
      {missedCount > 0 && (
        <Button icon="Printer" onClick={() => reprintMissedDockets(bill.id)}>
          {t('menuFuncOptions.reprintKpTitle')}
        </Button>
      )}
      <Button
        variant="dangerTinted"
        icon="Undo2"
        disabled={obstacles.refund !== undefined}
        onClick={() => ask('refund')}
      >
        {t('transaction.refund')}
      </Button>
      <Button
        variant="dangerTinted"
        icon="SquarePen"
        disabled={obstacles.correction !== undefined}
        onClick={() => ask('correction')}
      >
        {t('transaction.paymentCorrection')}
      </Button>
      <Button
        variant="tinted"
        icon="Printer"
        disabled={!canReprint(bill, counter)}
        onClick={() => setHasPrintRequest(true)}
      >
        {t('transaction.receipt')}
      </Button>
      <Button variant="tinted" icon="FileText" onClick={() => invoice.current?.show({ id: bill.id })}>
        {t('transaction.invoice')}
      </Button>
      {einvoice.isEnabled && (
        <Button variant="tinted" icon="QrCode" disabled={!einvoice.link} onClick={() => setDialog('einvoice')}>
          {t('einvoice.title')}
        </Button>
      )}
      {Object.values(obstacles).includes('otherOutlet') && (
        <Notice className={styles.whyNot}>{t('transaction.otherOutlet')}</Notice>
      )}
      {obstacles.correction === 'otherTill' && (
        <Notice className={styles.whyNot}>{t('transaction.otherTill', { till: pos?.POSTitle || bill.posId })}</Notice>
      )}

      <SmallConfirmationModal
        title={t(QUESTIONS[asked])}
        isDestructive={asked === 'refund'}
        onConfirm={confirm}
        onClose={hideSmallConfirmationModal}
      />
      {dialog === 'refund' && <RefundRemarkModal bill={bill} onClose={close} />}
      {dialog === 'correction' && <PaymentCorrectionModal bill={bill} onClose={close} />}
      <InvoicePreviewModal ref={invoice} />
      {einvoice.isEnabled && <EinvoiceModal isOpen={dialog === 'einvoice'} transactionId={bill.id} onClose={close} />}
      <PrintRequestModal
        hasPrintRequest={hasPrintRequest}
        setHasPrintRequest={setHasPrintRequest}
        transId={bill.id}
        printType="Reprint"
        hasReprintButton
      />
    </div>
  );
}
