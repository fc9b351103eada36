/*
 * Shows, in a dialog, how a bill's e-invoice stands and, where the bill has a link, that link as a
 * QR code with a button to print it. The link from the hook steers the content: without one the
 * text says that the bill gets no e-invoice, and the code, the limit alert and the print button
 * are left out.
 */
import { useTranslation } from 'react-i18next';
import { useRecord } from '@/core/database';
import { useEinvoiceLink } from '@/invoice/hooks/useEinvoiceLink';
import { Dialog } from '../dialogs';
import { QrCode } from '../indicators';
import { Notice } from '../surfaces';
import { EinvoiceSlipButton } from './EinvoiceSlipButton';
import { BillEinvoiceChip } from './EinvoiceStatusChip';
import styles from './invoice.module.css';

interface EinvoiceModalProps {
  isOpen: boolean;
  transactionId: string | null | undefined;
  onClose: () => void;
}

/** The code with which a guest asks for a bill's e-invoice, and what became of that request. */
export function EinvoiceModal({ isOpen, transactionId, onClose }: EinvoiceModalProps) {
  const { t } = useTranslation();
  const bill = useRecord('TransactionV2', transactionId, ['receiptNo']);
  const { link, threshold } = useEinvoiceLink(transactionId);
  // Stays below the hooks, which React needs in the same order at each render, with or without an
  // id.
  if (!transactionId) return null;
  return (
    <Dialog
      isOpen={isOpen}
      onClose={onClose}
      title={t('einvoice.title')}
      description={bill?.receiptNo}
      actions={link && <EinvoiceSlipButton transactionId={transactionId} />}
    >
      <div className={styles.request}>
        <BillEinvoiceChip transactionId={transactionId} />
        <p>{t(link ? 'einvoice.scanHelp' : 'einvoice.notAvailableForBill')}</p>
        {link?.overLimit && (
          <Notice tone="warn" className={styles.alert}>
            {t('einvoice.overLimitAlert', { amount: threshold })}
          </Notice>
        )}
        {link && <QrCode value={link.url} label={t('einvoice.slipTitle')} size={220} />}
      </div>
    </Dialog>
  );
}
