import type { Key, KeyNameOf, KeyOf, RecordOf } from '../schema/recordType';
import { compareRows, type Live, liveCount, liveRows, type RowChanges } from './live';
import type { Selection } from './selection';

type Scalar = string | number | boolean | Date | null | undefined;
export type QueryArgument = Scalar | readonly Scalar[];

export type PropertyName<T> = keyof RecordOf<T> & string;

/** Some properties of a record, and always its key. */
export type Part<T, Name extends PropertyName<T>> = Pick<RecordOf<T>, Name | (KeyNameOf<T> & PropertyName<T>)>;

/** A description of some records of type `T`. Each step gives a new query; nothing is read until it is asked for. */
export class Query<T, Row = RecordOf<T>> {
  constructor(readonly selection: Selection) {}

  /**
   * Narrows the query; several filters must all hold. Values belong in the arguments, never in the text.
   *
   *     status == 'Unpaid' AND (tableId IN $0 OR NOT isTest == true) AND memberId != nil
   *     titleName CONTAINS[c] $0 || ANY barcodes == $0 || assignedOutletId.@count == 0 || kpNo IN {1, 2}
   *     transaction.outletId == $0 || ANY transItems.synced == false || transItems.@count == 0
   */
  where(filter: string, ...args: QueryArgument[]): Query<T, Row> {
    return new Query(this.selection.where(filter, args));
  }

  /** A further sort breaks the ties of the earlier ones. What is left comes in order of creation. */
  sort(name: PropertyName<T>, direction: 'asc' | 'desc' = 'asc'): Query<T, Row> {
    return new Query(this.selection.sort(name, direction === 'desc'));
  }

  slice(start: number, end = Infinity): Query<T, Row> {
    return new Query(this.selection.slice(start, end));
  }

  /** Reads only these properties and the key. They are also the key paths: watchers hear of no others. */
  select<Name extends PropertyName<T>>(names: readonly Name[]): Query<T, Part<T, Name>> {
    return new Query(this.selection.select(names));
  }

  all(): Row[] {
    return this.selection.rows() as Row[];
  }

  first(): Row | undefined {
    return this.slice(0, 1).all()[0];
  }

  keys(): KeyOf<T>[] {
    return this.selection.keys() as KeyOf<T>[];
  }

  /** One property without the key, which an index can give alone: the records themselves stay unread. */
  values<Name extends PropertyName<T>>(name: Name): RecordOf<T>[Name][] {
    return this.selection.values(name) as RecordOf<T>[Name][];
  }

  count(): number {
    return this.selection.count();
  }

  exists(): boolean {
    return this.slice(0, 1).count() > 0;
  }

  live(): Live<readonly Row[]> {
    return liveRows(this.selection) as Live<readonly Row[]>;
  }

  liveCount(): Live<number> {
    return liveCount(this.selection);
  }

  /** Like subscribing to `live()`, with the keys that came, changed and went. Returns the function that ends it. */
  watch(listener: (rows: readonly Row[], changes: RowChanges<KeyOf<T>>) => void): () => void {
    return liveRows(this.selection).subscribe((rows, before) => {
      const changes: RowChanges<Key> = compareRows(this.selection.table, before, rows);
      listener(rows as readonly Row[], changes as RowChanges<KeyOf<T>>);
    });
  }
}
