import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { KeypadDialog } from './KeypadDialog';
import { formatMinorUnitsInput, keyAmount, presetAmount, readKeyedAmount } from './keyedText';

interface PriceInputKeypadModalProps {
  isOpen: boolean;
  /** Called when it is dismissed. After a confirm, hiding it is left to the owner. */
  onClose: () => void;
  /** Gets minor units; 0 when nothing was typed. */
  onConfirm: (amount: number) => void;
  title?: string;
  description?: string;
  /** "integer" shows a plain count. */
  mode?: 'decimal' | 'integer';
  /** Taken once, at opening: a later change must not replace what is being typed. */
  initialPrice?: number;
}

function PriceKeypad({ onClose, onConfirm, title, description, mode, initialPrice }: PriceInputKeypadModalProps) {
  const { t } = useTranslation();
  const [entry, setEntry] = useState(() => presetAmount(initialPrice));
  const amount = readKeyedAmount(entry.text);

  function confirm() {
    onConfirm(amount);
    setEntry(presetAmount());
  }

  return (
    <KeypadDialog
      title={title ?? t('itemDetails.inputPricing')}
      description={description}
      value={mode === 'integer' ? String(amount) : formatMinorUnitsInput(entry.text)}
      isEmpty={entry.text === ''}
      setState={(edit) => setEntry((before) => keyAmount(before, edit))}
      onConfirm={confirm}
      onClose={onClose}
    />
  );
}

export function PriceInputKeypadModal(props: PriceInputKeypadModalProps) {
  return props.isOpen && <PriceKeypad {...props} />;
}
