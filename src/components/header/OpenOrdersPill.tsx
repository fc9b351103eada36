/*
 * Draws a button with the number of other open orders, and the dialog that it opens around the
 * given list. The pill owns the open state, and the dialog and the list share one `close`.
 */
import { type ComponentType, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { AppIcon } from '@/resources/icons';
import { useOtherOpenOrders } from '@/sales/hooks/useOtherOpenOrders';
import { Dialog } from '../dialogs';
import styles from './AppHeader.module.css';

/**
 * Caps the drawn number alone: 99 is drawn as it is and 100 as 99+, while the button's label still
 * says 100.
 */
const MOST_COUNTED = 99;

/** The body of the pill's dialog. It belongs to the order screens, which hand it in. */
export type OpenOrdersList = ComponentType<{ onClose: () => void }>;

export function OpenOrdersPill({ List }: { List: OpenOrdersList }) {
  const { t } = useTranslation();
  const count = useOtherOpenOrders().length;
  const [isOpen, setOpen] = useState(false);
  const close = () => setOpen(false);
  const text = t('quickService.openOrders');
  return (
    <>
      <button
        type="button"
        aria-label={count > 0 ? `${text}, ${count}` : text}
        className={styles.plate}
        onClick={() => setOpen(true)}
      >
        <AppIcon icon="Receipt" size={18} />
        {text}
        {count > 0 && <span className={styles.count}>{count > MOST_COUNTED ? `${MOST_COUNTED}+` : count}</span>}
      </button>
      <Dialog isOpen={isOpen} onClose={close} title={text} className={styles.openOrders}>
        <List onClose={close} />
      </Dialog>
    </>
  );
}
