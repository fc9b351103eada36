/*
 * Shows an amount as a button that opens the keypad. The parent keeps the amount; only whether the
 * keypad is open lives here.
 */
import { useState } from 'react';
import { Amount } from '@/components/amounts';
import { PriceInputKeypadModal } from '@/components/keypads';
import { useTillFormat } from '@/till/hooks/useTillFormat';
import styles from './entries.module.css';

interface TillAmountFieldProps {
  /**
   * Serves as the keypad's title too.
   */
  label: string;
  /** Null until one is entered. */
  amount: number | null;
  /**
   * Shown only while the amount is null; without it, null reads as zero money. An entered zero is
   * shown as an amount.
   */
  placeholder?: string;
  /**
   * Called on confirming, not when the keypad is merely closed.
   */
  onChange(amount: number): void;
}

export function TillAmountField({ label, amount, placeholder, onChange }: TillAmountFieldProps) {
  const { money } = useTillFormat();
  const [isKeying, setKeying] = useState(false);
  return (
    <>
      <button type="button" className={styles.amountField} data-empty={amount === null} onClick={() => setKeying(true)}>
        <span className={styles.label}>{label}</span>
        <span className={styles.entered}>
          {amount === null && placeholder ? placeholder : <Amount>{money(amount ?? 0)}</Amount>}
        </span>
      </button>
      <PriceInputKeypadModal
        isOpen={isKeying}
        title={label}
        initialPrice={amount ?? undefined}
        onClose={() => setKeying(false)}
        onConfirm={(keyed) => {
          setKeying(false);
          onChange(keyed);
        }}
      />
    </>
  );
}
