/*
 * Lists the payment methods as cards in four columns and marks those that already have a payment
 * record. A tap goes straight to the payment hook; a long press either does the same or opens the
 * amount keypad, depending on the method. The records in the store decide what looks selected, so
 * the grid itself remembers just the method being typed for.
 */
import { type ReactNode, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useChangePaidAmount } from '@/checkout/hooks/usePayments';
import { takesTypedAmount } from '@/checkout/rules/paymentEntry';
import { VirtualList } from '@/components/lists';
import { PaymentMethodCard } from '@/components/payments';
import { EmptyState } from '@/components/surfaces';
import { formatMoney } from '@/core/money';
import { useAppSelector } from '@/core/store';
import { usePaymentMethods } from '@/payments/hooks/usePaymentMethods';
import type { PaymentMethod } from '@/payments/rules/paymentMethods';
import { PaymentAmountKeypad } from './PaymentAmountKeypad';

const ROW_HEIGHT = 140;

/** It fills the rest of a flex column; the footer scrolls with the tiles. */
export function PaymentMethodGrid({ footer }: { footer?: ReactNode }) {
  const { t } = useTranslation();
  const { methods, companyCurrency } = usePaymentMethods();
  const records = useAppSelector((state) => state.paymentPaidAmount.records);
  const { changePaidAmount } = useChangePaidAmount();
  // Set while the keypad is open. Clearing it unmounts the keypad, so the next opening starts from
  // a fresh entry.
  const [typedFor, setTypedFor] = useState<PaymentMethod>();

  // The list asks by index, and an index past the end of the methods gives an empty place.
  function renderMethod(index: number) {
    const method = methods[index];
    if (!method) return null;
    // Having a record is what selects a card, not its amount: a record of 0 still shows as
    // selected, with a formatted zero.
    const record = records.find(({ quarnSubFuncId }) => quarnSubFuncId === method.quarnSubFuncId);
    return (
      <PaymentMethodCard
        key={method.quarnSubFuncId}
        method={method}
        companyCurrency={companyCurrency}
        isSelected={record !== undefined}
        paidAmount={record && formatMoney(record.paidAmountInputted)}
        handleOnPress={() => changePaidAmount({ type: 'tap', method })}
        handleOnLongPress={() =>
          takesTypedAmount(method) ? setTypedFor(method) : changePaidAmount({ type: 'longPress', method })
        }
      />
    );
  }

  return (
    <>
      <VirtualList
        label={t('checkout.paymentDesc')}
        columns={4}
        count={methods.length}
        rowHeight={ROW_HEIGHT}
        renderItem={renderMethod}
        empty={<EmptyState icon="Wallet" title={t('checkout.noPaymentMethod')} />}
        footer={footer}
      />
      {typedFor && <PaymentAmountKeypad method={typedFor} onClose={() => setTypedFor(undefined)} />}
    </>
  );
}
