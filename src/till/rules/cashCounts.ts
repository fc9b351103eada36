import { toFiniteNumber } from '@/core/money';

/** In minor units, largest first. Cash in any other currency is entered as a total. */
const CASH_DENOMINATIONS: Readonly<Record<string, readonly number[]>> = {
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

/** A drawer being counted. Both entries are kept, and the mode says which one counts. */
export interface CashCount {
  mode: 'count' | 'total';
  count: Readonly<Record<string, number>>;
  total: number;
}

export function createCashCount(currency: string): CashCount {
  return { mode: denominationsFor(currency).length > 0 ? 'count' : 'total', count: {}, total: 0 };
}

export function cashCountTotal({ mode, count, total }: CashCount): number {
  return mode === 'count' ? sumCashCount(count) : total;
}

export function withQuantity(cash: CashCount, denomination: number, quantity: number): CashCount {
  return { ...cash, count: { ...cash.count, [denomination]: Math.max(0, Math.floor(toFiniteNumber(quantity))) } };
}

/** One line a denomination, in their order. */
export function cashCountLines(denominations: readonly number[], count: CashCount['count']) {
  return denominations.map((denomination) => {
    const quantity = count[denomination] ?? 0;
    return { denomination, quantity, value: denomination * quantity };
  });
}

/** Cash that was entered as a total has no count to store. */
export function storedCashCount({ mode, count }: CashCount): string | null {
  return mode === 'count' ? JSON.stringify(compactCashCount(count)) : null;
}
