import type { Standins } from '@standins/index';
import { sum } from '@/core/numbers';

/** By `methodKey`. */
export type Takings = Record<string, number>;

/** Receipts print a method in capitals, and break a long one over two lines. */
export const methodKey = (name: string) => name.replace(/[\s:]/g, '').toUpperCase();

export const cents = (text = '') => Number(text.replace(/[^\d-]/g, ''));

/** Without the methods that come to nothing. */
export function addUp(amounts: readonly (readonly [method: string, amount: number])[]): Takings {
  const takings: Takings = {};
  for (const [method, amount] of amounts) takings[methodKey(method)] = (takings[methodKey(method)] ?? 0) + amount;
  return Object.fromEntries(Object.entries(takings).filter(([, amount]) => amount !== 0));
}

function readReceipt(paper: string) {
  const [, total, status, paid] = /Total\(MYR\): +(\S+).*?\* (PAID|REFUNDED) \*+\n(.*?)\n *=/s.exec(paper) ?? [];
  if (!paid) return [];
  const payments = [...paid.matchAll(/(.+?) +(\d+\.\d\d) *(?:\n(.+:) *$)?/gm)].map(([, name, amount, rest = '']) => {
    const method = methodKey(name + rest);
    return method === 'CHANGE' ? (['CASH', -cents(amount)] as const) : ([method, cents(amount)] as const);
  });
  const sign = status === 'REFUNDED' ? -1 : 1;
  const signed = payments.map(([method, amount]) => [method, sign * amount] as const);
  return { total: sign * cents(total), payments: signed };
}

/** What the sales on these printers' paper brought in, less what the refunds on it gave back. */
export function readReceipts(world: Standins, ...printers: string[]) {
  const receipts = printers.flatMap((printer) => world.papers(printer).flatMap(readReceipt));
  return {
    total: sum(receipts.map(({ total }) => total)),
    takings: addUp(receipts.flatMap(({ payments }) => payments)),
  };
}
