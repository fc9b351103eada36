import { fractionOf, sumFractions } from '@/core/money';

/** Quantities are decimals, and 1.25 − 0.3 has to be 0.95. */
export function sumQuantities(...quantities: readonly number[]): number {
  const { numerator, denominator } = sumFractions(quantities.map(fractionOf));
  return Number(numerator) / Number(denominator);
}
