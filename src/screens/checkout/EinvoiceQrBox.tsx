/*
 * Shows the QR code for a bill's e-invoice with a button for the slip, and puts a warning above
 * them when the bill is over the limit.
 */
import { useTranslation } from 'react-i18next';
import { QrCode } from '@/components/indicators';
import { EinvoiceSlipButton } from '@/components/invoice';
import { Notice } from '@/components/surfaces';
import { useEinvoiceLink } from '@/invoice/hooks/useEinvoiceLink';
import styles from './checkout.module.css';

/** Absent for a bill that gets no e-invoice. */
export function EinvoiceQrBox({ transactionId }: { transactionId: string }) {
  const { t } = useTranslation();
  const { link, threshold } = useEinvoiceLink(transactionId);
  // Without a link there is nothing to scan, so the slip button goes too. Being over the limit
  // hides nothing: the code and the button stay below the warning, which names the threshold.
  if (!link) return null;
  return (
    <div className={styles.einvoice}>
      {link.overLimit && (
        <Notice tone="warn" className={styles.overLimit}>
          <h3>{t('einvoice.overLimitTitle')}</h3>
          {t('einvoice.overLimitAlert', { amount: threshold })}
        </Notice>
      )}
      <QrCode value={link.url} label={t('einvoice.receiptNeed')} size={130} />
      <div className={styles.einvoiceTexts}>
        <h3>{t('einvoice.receiptNeed')}</h3>
        <p>{t('einvoice.scanHelp')}</p>
        <EinvoiceSlipButton transactionId={transactionId} variant="tinted" />
      </div>
    </div>
  );
}
