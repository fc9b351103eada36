import { fractionOf, sumFractions } from '@/core/money';
import { sumBy } from '@/core/numbers';

/** Quantities are decimals, and 1.25 − 0.3 has to be 0.95. */
export function sumQuantities(...quantities: readonly number[]): number {
  const { numerator, denominator } = sumFractions(quantities.map(fractionOf));
  return Number(numerator) / Number(denominator);
}

/** What is weighed is one. */
export const countUnits = (lines: readonly { qty: number }[]) =>
  sumBy(lines, ({ qty }) => (Number.isInteger(qty) ? qty : 1));
