/*
 * Takes a cash count either as a quantity for each denomination or as one total, depending on
 * `value.mode`. The parent owns the count: every edit goes up through `onChange` as a complete new
 * value and returns as a prop, from which the lines and the total are worked out again. The
 * buttons, the typed input and the keypad of a line all end in the same call with the new
 * quantity.
 */
import { type KeyboardEvent, useState } from 'react';
import { Amount } from '@/components/amounts';
import { Button, IconButton } from '@/components/buttons';
import { PriceInputKeypadModal, readKeyedAmount } from '@/components/keypads';
import { useTillFormat } from '@/till/hooks/useTillFormat';
import {
  type CashCount,
  cashCountLines,
  cashCountTotal,
  denominationsFor,
  withQuantity,
} from '@/till/rules/cashCounts';
import styles from './entries.module.css';
import { TillAmountField } from './TillAmountField';

/**
 * Keys that are not listed give undefined and so move nothing here; Tab keeps what the browser
 * does with it.
 */
const STEPS_BY_KEY: Record<string, number> = { Enter: 1, ArrowDown: 1, ArrowUp: -1 };

function stepThroughQuantities({ key, currentTarget }: KeyboardEvent<HTMLInputElement>) {
  const step = STEPS_BY_KEY[key];
  // The inputs are read from the enclosing list at each key press, in document order, so the step
  // follows the denominations as shown.
  const inputs = [...(currentTarget.closest('ul')?.querySelectorAll('input') ?? [])];
  // Past either end nothing happens: with three inputs, Enter on the last looks up index 3 and
  // ArrowUp on the first index -1, both undefined.
  if (step) inputs[inputs.indexOf(currentTarget) + step]?.focus();
}

interface CountLineProps {
  line: ReturnType<typeof cashCountLines>[number];
  /**
   * Receives the new quantity itself, not the difference: plus on a line of 4 passes 5.
   */
  onChange(quantity: number): void;
}

/** A tap on the quantity brings the keypad; a keyboard types into it, and goes on with Tab, Enter or the arrows. */
function CountLine({ line: { denomination, quantity, value }, onChange }: CountLineProps) {
  const { t, money } = useTillFormat();
  const [isKeying, setKeying] = useState(false);
  const name = money(denomination);
  return (
    <li className={styles.line} data-empty={quantity === 0}>
      <span className={styles.denomination}>
        {name}
        <Amount className={styles.value}>{money(value)}</Amount>
      </span>
      <IconButton
        icon="Minus"
        label={t('till.less')}
        tabIndex={-1}
        disabled={quantity === 0}
        onClick={() => onChange(quantity - 1)}
      />
      <input
        aria-label={name}
        inputMode="none"
        autoComplete="off"
        maxLength={5}
        value={quantity}
        className={styles.quantity}
        onClick={() => setKeying(true)}
        onFocus={(event) => event.target.select()}
        onKeyDown={stepThroughQuantities}
        onChange={(event) => onChange(readKeyedAmount(event.target.value))}
      />
      <IconButton icon="Plus" label={t('till.more')} tabIndex={-1} onClick={() => onChange(quantity + 1)} />
      <PriceInputKeypadModal
        isOpen={isKeying}
        mode="integer"
        title={name}
        initialPrice={quantity}
        onClose={() => setKeying(false)}
        onConfirm={(keyed) => {
          // Only a confirmed entry reaches the count; closing the keypad leaves the quantity
          // alone.
          setKeying(false);
          onChange(keyed);
        }}
      />
    </li>
  );
}

export function CashCountInput({ value, onChange }: { value: CashCount; onChange(cash: CashCount): void }) {
  const { t, money, currency } = useTillFormat();
  const denominations = denominationsFor(currency);
  // Switching replaces only `mode`. The spread carries the quantities and the total along, so an
  // entry made one way is still there after a detour through the other.
  const isByNotes = value.mode === 'count';
  return (
    <div className={styles.count}>
      <div className={styles.counted}>
        <span className={styles.label}>{t('till.countedTotal')}</span>
        <Amount className={styles.total}>{money(cashCountTotal(value))}</Amount>
        {denominations.length > 0 && (
          <Button variant="plain" onClick={() => onChange({ ...value, mode: isByNotes ? 'total' : 'count' })}>
            {t(isByNotes ? 'till.enterTotalInstead' : 'till.countByNotes')}
          </Button>
        )}
      </div>
      {isByNotes ? (
        <ul className={styles.lines}>
          {cashCountLines(denominations, value.count).map((line) => (
            <CountLine
              key={line.denomination}
              line={line}
              onChange={(quantity) => onChange(withQuantity(value, line.denomination, quantity))}
            />
          ))}
        </ul>
      ) : (
        <TillAmountField
          label={t('till.totalCash')}
          amount={value.total}
          onChange={(total) => onChange({ ...value, total })}
        />
      )}
    </div>
  );
}
