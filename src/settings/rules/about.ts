const NO_BUNDLE = ['-', '00000000-0000-0000-0000-000000000000'];
const TAPS_NEEDED = 10;
const LONGEST_PAUSE_MS = 5000;

export const isEmbeddedBundle = (bundleId: string) => NO_BUNDLE.includes(bundleId);

export const shortHash = (hash: string) => (hash.length <= 12 ? hash : `${hash.slice(0, 8)}...${hash.slice(-4)}`);

/** The function that it gives is told the time of each tap, and says whether that was the tenth in a row. */
export function createTapCounter(): (at: number) => boolean {
  let [count, lastAt] = [0, 0];
  return (at) => {
    count = at - lastAt < LONGEST_PAUSE_MS ? (count % TAPS_NEEDED) + 1 : 1;
    lastAt = at;
    return count === TAPS_NEEDED;
  };
}
