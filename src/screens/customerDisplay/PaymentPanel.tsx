/*
 * Shows the guest how to pay: a picture of the code, the payment page, or both when an update
 * carries both. Each is keyed by its address, so a new payment starts with fresh state instead of
 * that of the last one.
 */
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { Spinner } from '@/components/indicators';
import { DesktopWebView } from '@/core/desktop/webView/DesktopWebView';
import { useCodePicture } from '@/gateways/hooks/useCodePicture';
import type { ExternalDisplayUpdate } from '@/gateways/operations/externalDisplay';
import styles from './customerDisplay.module.css';

function Code({ address }: { address: string }) {
  const { t } = useTranslation();
  // Until the hook has a picture to give, a spinner takes its place.
  const { source } = useCodePicture(address);
  return (
    <div className={styles.code}>{source ? <img src={source} alt={t('payment.qrCodePayment')} /> : <Spinner />}</div>
  );
}

function Page({ address }: { address: string }) {
  // The cover lifts only when a load ends on an address that starts with "http". A load that ends
  // on a blank page keeps it, or puts it back.
  const [isLoading, setLoading] = useState(true);
  return (
    <div className={styles.page}>
      <DesktopWebView
        source={{ uri: address }}
        onLoadEnd={({ nativeEvent }) => setLoading(!nativeEvent.url.startsWith('http'))}
      />
      {isLoading && (
        <div className={styles.cover}>
          <Spinner />
        </div>
      )}
    </div>
  );
}

export function PaymentPanel({ paymentQrCode, paymentQrCodeTitle, paymentUrl }: ExternalDisplayUpdate) {
  const { t } = useTranslation();
  return (
    <div className={styles.payment}>
      <hgroup>
        <h2>{t('payment.qrCodePayment')}</h2>
        {paymentQrCodeTitle && <p>{paymentQrCodeTitle}</p>}
      </hgroup>
      {paymentQrCode && <Code key={paymentQrCode} address={paymentQrCode} />}
      {paymentUrl && <Page key={paymentUrl} address={paymentUrl} />}
    </div>
  );
}
