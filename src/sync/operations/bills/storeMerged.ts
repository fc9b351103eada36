import type { TransactionV2, TransItemV2 } from '@/core/database';
import { changesBetween } from '../../rules/billMerge';

/** Stores `result`, which waits for its upload with whatever the back end's version lacks of it. */
export function storeMerged<Type extends TransactionV2 | TransItemV2>(
  theirs: Type,
  result: Type,
  store: (changes: Partial<Type>) => void,
): void {
  const unsent = Object.keys(changesBetween(theirs, result)) as (keyof Type)[];
  const known = Object.fromEntries(unsent.map((name) => [name, theirs[name]]));
  store({ ...result, offered: null, known: unsent.length > 0 ? known : null, synced: unsent.length === 0 });
}
