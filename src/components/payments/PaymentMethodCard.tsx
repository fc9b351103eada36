import type { CSSProperties } from 'react';
import { useTranslation } from 'react-i18next';
import { acceptsCurrency, type PaymentMethod, paymentMethodIcon } from '@/payments/rules/paymentMethods';
import { Amount } from '../amounts';
import { Tile } from './Tile';
import styles from './tiles.module.css';

interface PaymentMethodCardProps {
  method: PaymentMethod;
  companyCurrency: string;
  isSelected: boolean;
  /** Already formatted. */
  paidAmount?: string;
  disable?: boolean;
  handleOnPress(): void;
  handleOnLongPress?(): void;
}

export function PaymentMethodCard(props: PaymentMethodCardProps) {
  const { method, companyCurrency, isSelected, paidAmount, disable, handleOnPress, handleOnLongPress } = props;
  const { t } = useTranslation();
  const isAccepted = acceptsCurrency(method, companyCurrency);
  return (
    <Tile
      icon={paymentMethodIcon(method.quarnFuncId)}
      title={method.titleName.toLowerCase() === 'cash' ? t('payment.cash') : method.titleName}
      isSelected={isSelected}
      disabled={disable || !isAccepted}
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
