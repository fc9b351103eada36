import type { NewRecord, TypeName } from '@/core/database';
import type { Row } from './columns';

/** How the rows of one back-end table become local records. */
export interface RowMapping<N extends TypeName> {
  table: string;
  type: N;
  /** The key of the row's record. Never throws: the key of a row that cannot be stored still counts as returned. */
  keyOf(row: Row): unknown;
  /** Null for a row that is not to be written. Throws a `TypeError` for one that cannot be. */
  toRecord(row: Row): NewRecord<N> | null;
}
