import {
  type Fraction,
  fractionOf,
  over,
  type RoundingMode,
  roundFraction,
  roundParts,
  sumFractions,
  times,
} from './fraction';

/** A double holds every decimal of this many digits; one that needs more came out of a division. */
const DECIMAL_DIGITS = 15;

/** The amount itself, once it is known to be a whole number of minor units. */
export function minorUnits(amount: number): number {
  if (!Number.isInteger(amount)) throw new TypeError('You must provide an integer.');
  return amount === 0 ? 0 : amount;
}

const exact = (amount: number) => fractionOf(minorUnits(amount));

/** Exact for a decimal factor such as a quantity. For a ratio, use `proportion`. */
export function multiply(amount: number, factor: number, mode?: RoundingMode): number {
  const isDecimal = Number(factor.toPrecision(DECIMAL_DIGITS)) === factor;
  const product = isDecimal ? times(exact(amount), fractionOf(factor)) : fractionOf(minorUnits(amount) * factor);
  return roundFraction(product, mode);
}

export function divide(amount: number, divisor: number, mode?: RoundingMode): number {
  return proportion(amount, 1, divisor, mode);
}

/** amount × part ÷ whole, not rounded. */
export function exactProportion(amount: number, part: number, whole: number): Fraction {
  return over(times(exact(amount), fractionOf(part)), fractionOf(whole));
}

/** amount × part ÷ whole, rounded only at the end. */
export function proportion(amount: number, part: number, whole: number, mode?: RoundingMode): number {
  return roundFraction(exactProportion(amount, part, whole), mode);
}

/** For amounts that are summed first and rounded once: see `sumFractions` and `roundParts`. */
export function exactPercentage(amount: number, percent: number): Fraction {
  if (!(percent >= 0 && percent <= 100)) throw new RangeError('You must provide a numeric value between 0 and 100.');
  return exactProportion(amount, percent, 100);
}

export function percentage(amount: number, percent: number, mode?: RoundingMode): number {
  return roundFraction(exactPercentage(amount, percent), mode);
}

/** Shares in proportion to the weights that add up to the amount. When the weights add up to 0, nobody gets any. */
export function shareOut(amount: number, weights: readonly number[]): number[] {
  const parts = weights.map(fractionOf);
  const whole = sumFractions(parts);
  if (whole.numerator === 0n) return weights.map(() => 0);
  const perWeight = over(exact(amount), whole);
  return roundParts(parts.map((part) => times(part, perWeight)));
}

export function toFiniteNumber(value: unknown): number {
  const number = Number(value);
  return Number.isFinite(number) ? number : 0;
}
