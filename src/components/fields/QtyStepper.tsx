import { type ChangeEvent, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { clamp } from '@/core/numbers';
import { Amount } from '../amounts';
import { IconButton } from '../buttons';
import styles from './QtyStepper.module.css';

const NO_MAXIMUM = -1;
/** A weighed quantity has up to four decimals, and 1.1 - 1 must give 0.1. */
const DECIMALS = 4;

interface QtyStepperProps {
  /** What a screen reader calls it. */
  label: string;
  value: number;
  onChange: (value: number) => void;
  minimum?: number;
  /** -1 for none. */
  maximum?: number;
  /** A unit such as "min". With one, the number is only stepped, not typed. */
  suffix?: string;
  /** How many can be typed. */
  digits?: number;
  /** For a dialog that is about this one number. */
  large?: boolean;
}

export function QtyStepper(props: QtyStepperProps) {
  const { label, value, onChange, minimum = 0, maximum = NO_MAXIMUM, suffix, digits: maxLength = 6, large } = props;
  const { t } = useTranslation();
  // What is on its way to a number: nothing yet, or the "1" of "15" under a minimum of 5.
  const [unfinished, setUnfinished] = useState<string>();
  const highest = maximum === NO_MAXIMUM ? Infinity : maximum;
  const change = (next: number) => onChange(clamp(Number(next.toFixed(DECIMALS)), minimum, highest));

  function type({ target, nativeEvent }: ChangeEvent<HTMLInputElement>) {
    // Only digits are kept, so one key in a weighed 1.25 would make it 12 or 1253: there, typing starts afresh.
    const startsAfresh = unfinished === undefined && !Number.isInteger(value);
    const text = startsAfresh ? ((nativeEvent as InputEvent).data ?? '') : target.value;
    const digits = text.replace(/\D/g, '');
    setUnfinished(digits === '' || Number(digits) < minimum ? digits : undefined);
    if (digits) change(Number(digits));
  }

  return (
    <fieldset aria-label={label} data-large={large} className={styles.stepper}>
      <IconButton icon="Minus" label={t('till.less')} disabled={value <= minimum} onClick={() => change(value - 1)} />
      {suffix === undefined ? (
        <input
          aria-label={label}
          inputMode="numeric"
          maxLength={maxLength}
          autoComplete="off"
          value={unfinished ?? value}
          className={styles.value}
          style={{ width: `${String(value).length + 1}ch` }}
          onFocus={(event) => event.target.select()}
          onChange={type}
          onBlur={() => setUnfinished(undefined)}
        />
      ) : (
        <Amount className={styles.value}>{`${value} ${suffix}`}</Amount>
      )}
      <IconButton icon="Plus" label={t('till.more')} disabled={value >= highest} onClick={() => change(value + 1)} />
    </fieldset>
  );
}
