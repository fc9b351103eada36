/*
 * Shows a bill's two ordering links side by side, each as text that can be opened, as a QR code
 * and as a slip to print. `useOrderingLinks` gives the links, and either can be missing. A block
 * without its link stays in the layout with an excuse and a blank code, and both of its buttons
 * are disabled.
 */
import { useTranslation } from 'react-i18next';
import { Button } from '@/components/buttons';
import { Dialog } from '@/components/dialogs';
import { QrCode } from '@/components/indicators';
import type { TransactionV2 } from '@/core/database';
import { desktopBridge } from '@/core/desktop';
import { useOrderingLinks } from '@/ordering/hooks/useOrderingLinks';
import { useQrSlip } from '@/printing/hooks/useQrSlip';
import { AppIcon } from '@/resources/icons';
import styles from './options.module.css';

interface LinkBlockProps {
  title: string;
  link: string | undefined;
  /** Shown where there is no link. */
  excuse: string;
  billId: string;
}

/**
 * Everything hangs on `link`. The handlers test it again although the buttons are disabled without
 * it, which also narrows the type to a string for the calls.
 */
function LinkBlock({ title, link, excuse, billId }: LinkBlockProps) {
  const { t } = useTranslation();
  const { printQrSlip, isPrinting } = useQrSlip();
  return (
    <section aria-label={title} className={styles.block}>
      <button
        type="button"
        disabled={!link}
        className={styles.linkBox}
        onClick={() => link && desktopBridge.openExternal(link)}
      >
        <span className={styles.linkTitle}>
          {title}
          {link && <AppIcon icon="ExternalLink" size={16} />}
        </span>
        <span className={link && styles.link}>{link ?? excuse}</span>
      </button>
      {link ? (
        <QrCode value={link} label={title} size={210} />
      ) : (
        <div className={styles.noCode}>
          <AppIcon icon="QrCode" size={64} />
        </div>
      )}
      <Button large icon="Printer" disabled={!link} busy={isPrinting} onClick={() => link && printQrSlip(link, billId)}>
        {t('qrOrdering.printQr')}
      </Button>
    </section>
  );
}

export function OnlineQrOrderingModal({ bill, onClose }: { bill: TransactionV2 | undefined; onClose: () => void }) {
  const { t } = useTranslation();
  const { byTable, byBill } = useOrderingLinks(bill);
  // Both blocks get the same excuse, but only one without a link shows it. With `byBill` present,
  // just the static block can lack one, so the text speaks of the static code. Without `byBill`
  // the text is that nothing is set up.
  const shared = {
    billId: bill?.id ?? '',
    excuse: t(byBill ? 'qrOrdering.staticQrUnavailable' : 'qrOrdering.notSetUp'),
  };
  return (
    <Dialog isOpen onClose={onClose} size="large" title={t('qrOrdering.onlineQrOrdering')}>
      <div className={styles.blocks}>
        <LinkBlock title={t('qrOrdering.staticQr')} link={byTable} {...shared} />
        <LinkBlock title={t('qrOrdering.dynamicQr')} link={byBill} {...shared} />
      </div>
    </Dialog>
  );
}
