const KEPT_BYTES = 1 << 20;

export type Allocate = (length: number) => Uint8Array<ArrayBuffer>;

/**
 * Hands out the same memory each time, as it was left, for bytes that are done with before the next are asked for. The
 * system takes ten times as long to provide fresh memory as a read from the database's file takes to fill it.
 */
export function reusedBytes(): Allocate {
  const kept = new Uint8Array(KEPT_BYTES);
  return (length) => (length <= KEPT_BYTES ? kept.subarray(0, length) : new Uint8Array(length));
}
