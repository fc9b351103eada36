/*
 * Shows a bill's invoice as a PDF in a dialog that its owner opens and closes through a ref.
 * Opening starts a load in the preview hook, whose status then picks what the dialog holds: the
 * wait, an error with a retry, or the viewer. The viewer reports back to the same hook, and saving
 * stays disabled until it has loaded.
 */
import { type Ref, useImperativeHandle, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useRecord } from '@/core/database';
import { toFileUrl } from '@/core/desktop';
import { Button } from '../buttons';
import { Dialog } from '../dialogs';
import { Spinner } from '../indicators';
import { EmptyState, Notice } from '../surfaces';
import styles from './invoice.module.css';
import { PdfView } from './PdfView';
import { useInvoicePreview } from './useInvoicePreview';

export interface InvoicePreviewModalHandle {
  show(bill: { id: string }): void;
  hide(): void;
}

/** A bill's A4 invoice, to look at and to save. */
export function InvoicePreviewModal({ ref }: { ref: Ref<InvoicePreviewModalHandle> }) {
  const { t } = useTranslation();
  const [isOpen, setOpen] = useState(false);
  const { preview, load, cancel, save, onViewerLoad, onViewerError } = useInvoicePreview();
  // The bill's id is an empty string until the first load, and is passed on as null then.
  const receiptNo = useRecord('TransactionV2', preview.billId || null, ['receiptNo'])?.receiptNo;

  function show({ id }: { id: string }) {
    setOpen(true);
    void load(id);
  }

  // Cancels first, so that an invoice still being made cannot change the preview after closing.
  // The old preview stays in state until the next show, whose load replaces it.
  function hide() {
    cancel();
    setOpen(false);
  }

  // Without a dependency list the handle is renewed at each render, so its functions are the
  // current ones.
  useImperativeHandle(ref, () => ({ show, hide }));

  // Used twice, while the invoice is made and then as the viewer's cover, so that both waits look
  // like one.
  const waiting = <EmptyState icon={<Spinner size={48} />} title={t('transaction.invoiceLoading')} />;
  // An error leaves the bill's id in the preview, so the same bill can be loaded again.
  const retry = (
    <Button variant="tinted" icon="RotateCcw" onClick={() => load(preview.billId)}>
      {t('actions.retry')}
    </Button>
  );

  return (
    <Dialog
      isOpen={isOpen}
      onClose={hide}
      title={t('transaction.invoice')}
      description={receiptNo && `${t('transaction.order')} ${receiptNo}`}
      className={styles.preview}
      actions={
        <Button icon="Download" disabled={!preview.isViewerLoaded} busy={preview.save === 'saving'} onClick={save}>
          {t('transaction.invoiceDownload')}
        </Button>
      }
    >
      <div className={styles.sheet}>
        {preview.status === 'loading' && waiting}
        {preview.status === 'error' && (
          <EmptyState icon="CircleAlert" title={t('transaction.invoiceFailed')} action={retry} />
        )}
        {preview.status === 'ready' && (
          <PdfView
            source={toFileUrl(preview.path)}
            placeholder={waiting}
            onLoadComplete={onViewerLoad}
            onError={onViewerError}
          />
        )}
      </div>
      {preview.save === 'failed' && <Notice tone="error">{t('transaction.invoiceShareFailed')}</Notice>}
    </Dialog>
  );
}
