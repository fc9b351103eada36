import type { TransactionV2, TransItemV2 } from '@/core/database';

// A bill or line that changes here may change on another terminal as well. So an unsent one remembers what it was
// changed from: the version that the back end and this terminal both knew.

type Shared = TransactionV2 | TransItemV2;

/** The changes with which a record waits for its upload. */
export function unsentChanges<Type extends Shared>(before: Type, changes: Partial<Type>): Partial<Type> {
  // What the back end never had was changed from nothing.
  if (!before.synced && !before.known) return { ...changes, synced: false };
  const replaced = Object.fromEntries(
    Object.keys(changes).map((name) => [name, before[name as keyof Shared] as unknown]),
  );
  return { ...changes, synced: false, known: { ...replaced, ...Object(before.known) } };
}

/** The record as the back end last had it, as far as this terminal knows. Nothing when it is new. */
export function knownVersionOf<Type extends Shared>(record: Type): Type | undefined {
  if (record.synced) return record;
  return record.known ? { ...record, ...Object(record.known) } : undefined;
}
