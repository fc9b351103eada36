import { textOf } from './columns';

// An update whose answer was lost may have arrived, and another terminal may have written over it since. So with each
// update a terminal flips a bit of its own in the microseconds of `updated_at`, and the others hand that bit on.

/** As many bits as three digits hold. */
const TERMINALS = 9;

/** The back end leaves out closing zeros. */
function bitsOf(stamp: string): number {
  const [, microseconds = ''] = /\.\d{3}(\d{1,3})/.exec(stamp) ?? [];
  return Number(microseconds.padEnd(3, '0')) % 2 ** TERMINALS;
}

/** The `updated_at` with which this terminal replaces the count that was stamped `seen`. */
export function nextStamp(seen: string, now: Date, posNumber: number): string {
  const bits = bitsOf(seen) ^ (1 << (posNumber % TERMINALS));
  return now.toISOString().replace('Z', `${String(bits).padStart(3, '0')}Z`);
}

/** Whether the update that was to replace `seen` by `sent` is behind the count that is now stamped `found`. */
export function hasArrived(seen: string, sent: string, found: unknown): boolean {
  return ((bitsOf(seen) ^ bitsOf(sent)) & (bitsOf(seen) ^ bitsOf(textOf(found)))) !== 0;
}
