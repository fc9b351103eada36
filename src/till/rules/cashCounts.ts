import { toFiniteNumber } from '@/core/money';

/** In minor units, largest first. Cash in any other currency is entered as a total. */
export const CASH_DENOMINATIONS: Readonly<Record<string, readonly number[]>> = {
  MYR: [10000, 5000, 2000, 1000, 500, 100, 50, 20, 10, 5],
  SGD: [100000, 10000, 5000, 1000, 500, 200, 100, 50, 20, 10, 5],
  IDR: [100000, 50000, 20000, 10000, 5000, 2000, 1000, 500, 200, 100, 50],
  USD: [10000, 5000, 2000, 1000, 500, 200, 100, 50, 25, 10, 5, 1],
  TWD: [200000, 100000, 50000, 20000, 10000, 5000, 2000, 1000, 500, 100],
};

/** Quantities by denomination, as typed or as stored. */
type Quantities = Readonly<Record<string, unknown>>;

export function denominationsFor(currency: string): readonly number[] {
  return CASH_DENOMINATIONS[currency.toUpperCase()] ?? [];
}

export function compactCashCount(count: Quantities): Record<string, number> {
  return Object.fromEntries(
    Object.entries(count)
      .map(([denomination, quantity]) => [denomination, Math.floor(toFiniteNumber(quantity))] as const)
      .filter(([, quantity]) => quantity >= 1),
  );
}

export function sumCashCount(count: Quantities): number {
  return Object.entries(compactCashCount(count)).reduce(
    (total, [denomination, quantity]) => total + toFiniteNumber(denomination) * quantity,
    0,
  );
}
