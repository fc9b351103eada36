/*
 * Checks how stock stamps are told apart once the back end has reformatted them and cut closing
 * zeros. One test looks for a terminal's update beneath later ones, the other separates new counts
 * from a sale taken back.
 */
import { expect, it } from 'vitest';
import { hasArrived, isNewCount, nextStamp } from './stockStamps';

const NOW = new Date('2026-03-01T12:00:00.120Z');
/** As the back end gives a time back. */
const stored = (stamp: string) => stamp.replace('T', ' ').replace(/0*Z$/, '+00');

it.each(['', '2026-03-01 11:59:00.5+00', '2026-03-01 11:59:00.120999+00'])(
  'finds its own update behind those of others, and not where it never arrived (from "%s")',
  (seen) => {
    // Position 2 writes twice, which flips its bit back; position 4, the sender's, is not among
    // them.
    const othersAfter = (stamp: string) => [1, 2, 3, 2].reduce((at, pos) => stored(nextStamp(at, NOW, pos)), stamp);
    const sent = nextStamp(seen, NOW, 4);
    expect(Math.abs(Date.parse(sent) - NOW.getTime())).toBeLessThan(1000);
    expect([stored(sent), othersAfter(stored(sent))].map((found) => hasArrived(seen, sent, found))).toEqual([
      true,
      true,
    ]);
    // These others start from the same `NOW` and so share the chain; only the sender's missing bit
    // gives the answer.
    expect([seen, othersAfter(seen)].map((found) => hasArrived(seen, sent, found))).toEqual([false, false]);
  },
);

it('tells a new count of the back office from a sale that another terminal has taken back', () => {
  const seenAt = stored(nextStamp('', NOW, 1));
  const office = '2026-03-01 12:00:05.5+00';
  const isNew = (updated_at: string) => isNewCount({ seenQty: 0, seenAt }, { stock_qty: 20, updated_at });
  const later = new Date('2026-03-01T12:00:09.457Z');
  const counted = [seenAt, office, stored(nextStamp(office, later, 2))];
  expect([...counted, stored(nextStamp(seenAt, later, 2))].map(isNew)).toEqual([true, true, true, false]);
});
