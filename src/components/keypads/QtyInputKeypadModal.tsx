/*
 * Asks for a quantity on a keypad and shows the unit price and the running total under it. The
 * typed text is the only state; the quantity and the total are worked out from it at each render,
 * so they follow every key. Confirming hands over the quantity and then closes.
 */
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { formatMoney, multiply } from '@/core/money';
import { AmountRow } from '../amounts';
import { KeypadDialog } from './KeypadDialog';
import { keyQuantity } from './keyedText';

interface QtyInputKeypadModalProps {
  isOpen: boolean;
  /** Called when it is dismissed, and after a confirm. */
  onClose: () => void;
  /** Gets 0 when nothing was typed. */
  onConfirm: (quantity: number) => void;
  title?: string;
  description?: string;
  /** Of one unit, in minor units. */
  basePrice: number;
}

function QtyKeypad({ onClose, onConfirm, title, description, basePrice }: QtyInputKeypadModalProps) {
  const { t } = useTranslation();
  const [text, setText] = useState('');
  // An empty text gives 0, and one that ends in a point, such as "1.", gives 1, so the total holds
  // while a number is half typed.
  const quantity = Number(text);

  function confirm() {
    onConfirm(quantity);
    onClose();
  }

  return (
    <KeypadDialog
      type="decimal"
      title={title ?? t('itemDetails.inputQuantity')}
      description={description}
      value={text || '0'}
      isEmpty={text === ''}
      setState={(edit) => setText((before) => keyQuantity(before, edit))}
      onConfirm={confirm}
      onClose={onClose}
    >
      <AmountRow label={t('itemDetails.basePrice')} amount={formatMoney(basePrice)} />
      <AmountRow label={t('payment.total')} amount={formatMoney(multiply(basePrice, quantity))} emphasis="total" />
    </KeypadDialog>
  );
}

/**
 * The keypad is mounted only while open, so each opening starts with an empty text.
 */
export function QtyInputKeypadModal(props: QtyInputKeypadModalProps) {
  return props.isOpen && <QtyKeypad {...props} />;
}
