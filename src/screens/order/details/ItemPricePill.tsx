/*
 * Shows an amount less its discount: 12 with 2 off gives a struck 12 followed by 10, and without a
 * discount there is one figure. An open price adds an icon.
 */
import { formatMoney } from '@/core/money';
import { AppIcon } from '@/resources/icons';
import styles from './details.module.css';

interface ItemPricePillProps {
  amount: number;
  /** Taken off `amount`, which is then struck through. */
  discount?: number;
  isOpenPrice?: boolean;
}

export function ItemPricePill({ amount, discount = 0, isOpenPrice }: ItemPricePillProps) {
  return (
    <span className={styles.price}>
      {discount > 0 && <s>{formatMoney(amount)}</s>}
      {formatMoney(amount - discount)}
      {isOpenPrice && <AppIcon icon="Calculator" size={18} />}
    </span>
  );
}
