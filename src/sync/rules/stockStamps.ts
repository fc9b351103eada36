import type { ItemStockV2 } from '@/core/database';
import { toFiniteNumber } from '@/core/money';
import { type Row, textOf } from './columns';

// An update whose answer was lost may have arrived, and another terminal may have written over it since. So terminals
// write the fraction of `updated_at` as a chain: each hands on the milliseconds that it found, and flips a bit of its own
// in the microseconds. Where the back office has stamped a count, the chain ends, and the next terminal begins another.

const TERMINALS = 8;
/** Its bit is always set, so that a stamp without microseconds is never taken for a terminal's. */
const NOBODY = 2 ** TERMINALS;

interface Link {
  chain: string;
  bits: number;
}

/** The back end leaves out closing zeros. */
function linkIn(stamp: string): Link | undefined {
  const [, chain = '', microseconds = ''] = /\.(\d{3})(\d{1,3})/.exec(stamp) ?? [];
  const bits = Number(microseconds.padEnd(3, '0'));
  return bits >= NOBODY && bits < 2 * NOBODY ? { chain, bits } : undefined;
}

/** The `updated_at` with which this terminal replaces the count that was stamped `seen`. */
export function nextStamp(seen: string, now: Date, posNumber: number): string {
  const [second = '', millisecond = ''] = now.toISOString().split(/[.Z]/);
  const { chain, bits } = linkIn(seen) ?? { chain: millisecond, bits: NOBODY };
  return `${second}.${chain}${bits ^ (1 << (posNumber % TERMINALS))}Z`;
}

/**
 * Whether the back office has counted since, perhaps without a stamp of its own. A terminal that takes a sale back raises
 * the count too, but what others have sold beyond it stays sold.
 */
export function isNewCount({ seenQty, seenAt }: Pick<ItemStockV2, 'seenQty' | 'seenAt'>, row: Row): boolean {
  const [qty, stamp] = [toFiniteNumber(row.stock_qty), textOf(row.updated_at)];
  const link = linkIn(stamp);
  const isChained = link !== undefined && link.chain === linkIn(seenAt ?? '')?.chain;
  return qty > 0 && qty !== seenQty && (!isChained || stamp === seenAt);
}

/** Whether the update that was to replace `seen` by `sent` is behind the count that is now stamped `found`. */
export function hasArrived(seen: string, sent: string, found: unknown): boolean {
  const [before, own, now] = [seen, sent, textOf(found)].map(linkIn);
  if (!own || now?.chain !== own.chain) return false;
  const ownBit = own.bits ^ (before?.bits ?? NOBODY);
  return (own.bits & ownBit) === (now.bits & ownBit);
}
