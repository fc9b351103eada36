/*
 * Maps a payment method onto a checkout `Tile`: icon, title, picture and press handlers pass
 * through, and the amount paid so far goes beneath the title. The amount's character count reaches
 * the style sheet as `--length`, so "1,234.50" gives 8.
 */
import type { CSSProperties } from 'react';
import { useTranslation } from 'react-i18next';
import { acceptsCurrency, type PaymentMethod, paymentMethodIcon, paymentTitle } from '@/payments/rules/paymentMethods';
import { Amount } from '../amounts';
import { Tile } from './Tile';
import styles from './tiles.module.css';

interface PaymentMethodCardProps {
  method: PaymentMethod;
  companyCurrency: string;
  isSelected: boolean;
  /** Already formatted. */
  paidAmount?: string;
  /** Base64 or an address. It takes the icon's place. */
  imageUrl?: string;
  handleOnPress(): void;
  handleOnLongPress?(): void;
}

export function PaymentMethodCard(props: PaymentMethodCardProps) {
  const { method, companyCurrency, isSelected, paidAmount, imageUrl, handleOnPress, handleOnLongPress } = props;
  const { t } = useTranslation();
  // Settles both `disabled` and the remark, so that a tile which cannot be chosen for its currency
  // also says why. Keep the two together.
  const isAccepted = acceptsCurrency(method, companyCurrency);
  return (
    <Tile
      icon={paymentMethodIcon(method.quarnFuncId)}
      picture={imageUrl}
      title={paymentTitle(method.titleName, t)}
      isSelected={isSelected}
      disabled={!isAccepted}
      remark={isAccepted ? undefined : t('payment.currencyNotSupported')}
      onPress={handleOnPress}
      onLongPress={handleOnLongPress}
    >
      {paidAmount && (
        <span className={styles.amount} style={{ '--length': paidAmount.length } as CSSProperties}>
          <Amount>{paidAmount}</Amount>
        </span>
      )}
    </Tile>
  );
}
