import { DATABASE_FILE_NAME } from '@/core/desktop/appInfo';
import type { DatabaseFiles, SecretBox } from '@/core/desktop/storage';
import { clearAllBut } from './clearing';
import { Connection } from './engine/connection';
import { type Live, liveRecord } from './query/live';
import { type Part, type PropertyName, Query } from './query/query';
import { Selection } from './query/selection';
import type { AppTypes } from './records';
import { indexName } from './schema/layout';
import { addProperties, migrateAddedProperties, type NamedType } from './schema/migration';
import type { DetachedName } from './schema/properties';
import type { Key, KeyOf, NameIn, PropertiesOf, RecordOf, RecordType, Schema, ValuesOf } from './schema/recordType';
import type { Row } from './snapshots';
import { Table } from './table';
import { Writer } from './writer';

type AnyQuery = Pick<Query<unknown>, 'selection'>;

/** Both a database and an open write can be read. Inside a write, both see its changes. */
export interface DatabaseReader<S extends Schema = AppTypes> {
  /** The same frozen object until the record changes. */
  get<N extends NameIn<S>>(type: N, key: KeyOf<S[N]> | null | undefined): RecordOf<S[N]> | undefined;
  query<N extends NameIn<S>>(type: N): Query<S[N]>;
  /** How many records hold this value of a `tallied` property. Unlike a count, it takes no longer as years go by. */
  tally<N extends NameIn<S>>(type: N, property: PropertyName<S[N]>, value: Key): number;
  /**
   * Prepares for looking up many scattered texts in the index on that property, each of which would otherwise cost a
   * trip to the shell. Pauses after every few milliseconds, and changes no result.
   */
  fetchAhead<N extends NameIn<S>>(type: N, property: PropertyName<S[N]>, values: readonly string[]): Iterable<void>;
  /** A property that snapshots leave out: an item's picture, or a payment method's secret, opened. */
  read<N extends NameIn<S>, P extends DetachedName<PropertiesOf<S[N]>>>(
    type: N,
    key: KeyOf<S[N]>,
    property: P,
  ): PropertiesOf<S[N]>[P]['fallback'] | undefined;
}

/** In all values given here, `undefined` means "not given" and `null` empties an optional property. */
export interface Write<S extends Schema = AppTypes> extends DatabaseReader<S> {
  /** Fails when the key is taken. */
  create<N extends NameIn<S>>(type: N, values: ValuesOf<S[N]>): RecordOf<S[N]>;
  /** Creates the record, or changes those of the given properties that differ. An existing record keeps its `_id`. */
  upsert<N extends NameIn<S>>(type: N, values: ValuesOf<S[N]>): RecordOf<S[N]>;
  /** Fails when there is no such record. Returns the old snapshot when nothing differs. */
  update<N extends NameIn<S>>(type: N, key: KeyOf<S[N]>, changes: Partial<ValuesOf<S[N]>>): RecordOf<S[N]>;
  /** False when there was no such record. */
  delete<N extends NameIn<S>>(type: N, key: KeyOf<S[N]>): boolean;
  /** Returns how many were deleted. */
  deleteAll(query: AnyQuery): number;
  /** Runs once the outermost write is on disk, before it returns; never when it is undone. A failure is only logged. */
  afterCommit(effect: () => void): void;
}

export interface Database<S extends Schema = AppTypes> extends DatabaseReader<S> {
  readonly isOpen: boolean;
  readonly isWriting: boolean;
  /** A read or a write has met damage inside the file. That call failed, whatever its caller made of it. */
  readonly isDamaged: boolean;
  readonly whenDamaged: Promise<Error>;
  /**
   * Runs `work` atomically: on disk when this returns, undone wholly when it throws. Inside another write it joins
   * that one, and a failure undoes its own part.
   */
  write<Result>(work: (tx: Write<S>) => Result): Result;
  /** Deletes all records of all types that no query selects: atomically, at the cost of those that stay, never in a write. */
  clearAllBut(kept: readonly AnyQuery[]): void;
  /**
   * Tells of any change to the type's records, after the running block, and reads none. Without keys, any record may
   * have changed. Returns the stop.
   */
  onChange<N extends NameIn<S>>(type: N, listener: (keys: KeyOf<S[N]>[] | undefined) => void): () => void;
  /** One record as it comes, changes and goes; with `names`, only those properties of it. */
  liveRecord<N extends NameIn<S>>(type: N, key: KeyOf<S[N]>): Live<RecordOf<S[N]> | undefined>;
  liveRecord<N extends NameIn<S>, P extends PropertyName<S[N]>>(
    type: N,
    key: KeyOf<S[N]>,
    names: readonly P[] | undefined,
  ): Live<Part<S[N], P> | undefined>;
  close(): void;
}

export interface DatabaseOptions {
  files: DatabaseFiles;
  secretBox: SecretBox;
  /** Default: the product's own. */
  fileName?: string;
  /** Awaited before a file that is missing or empty becomes a database. */
  beforeCreating?(): Promise<void>;
  /** Reads past whatever is damaged: slowly, unsorted, and through `all`, `keys` and `values` alone. */
  isRescue?: boolean;
}

function assemble<S extends Schema>(
  connection: Connection,
  types: readonly NamedType[],
  secretBox: SecretBox,
): Database<S> {
  const writer = new Writer(connection);
  const table = (name: string): Table => {
    const found = tables.get(name);
    if (!found) throw new Error(`There is no record type "${name}"`);
    return found;
  };
  const context = { connection, writer, secretBox, tableNamed: table };
  const tables = new Map(types.map(([name, type]) => [name, new Table(name, type, context)]));
  const reader = {
    get: (type: string, key?: Key | null) => (key === null || key === undefined ? undefined : table(type).get(key)),
    query: (type: string) => new Query(new Selection(table(type))),
    tally: (type: string, property: string, value: Key) => table(type).tally(property, value),
    fetchAhead: (type: string, property: string, values: readonly string[]) =>
      connection.fetchAhead(indexName(type, { on: [property] }), values),
    read: (type: string, key: Key, property: string) => table(type).readDetached(key, property),
  };
  const tx = {
    ...reader,
    create: (type: string, values: Row) => table(type).create(values),
    upsert: (type: string, values: Row) => table(type).upsert(values),
    update: (type: string, key: Key, changes: Row) => table(type).update(key, changes),
    delete: (type: string, key: Key) => table(type).deleteByKey(key),
    deleteAll: (query: AnyQuery) => query.selection.delete(),
    afterCommit: (effect: () => void) => writer.afterCommit(effect),
  };
  // Tables check every value against its declaration, from which the static types are derived.
  return {
    ...reader,
    get isOpen() {
      return connection.isOpen;
    },
    get isWriting() {
      return writer.isWriting;
    },
    get isDamaged() {
      return connection.isDamaged;
    },
    whenDamaged: connection.whenDamaged,
    write: (work: (write: unknown) => unknown) => writer.write(() => work(tx)),
    clearAllBut(kept: readonly AnyQuery[]) {
      const selections = kept.map(({ selection }) => selection);
      clearAllBut(connection, [...tables.values()], selections);
    },
    liveRecord(type: string, key: Key, names?: readonly string[]) {
      const whole = new Selection(table(type));
      return liveRecord(names ? whole.select(names) : whole, key);
    },
    onChange(type: string, listener: (keys: Key[] | undefined) => void) {
      const { changes } = table(type);
      let told = changes.version;
      return changes.subscribe(() => {
        const news = changes.since(told);
        told = changes.version;
        listener(news && [...new Set(news.map(({ key }) => key))]);
      });
    },
    close() {
      for (const { changes } of tables.values()) changes.unsubscribeAll();
      connection.close();
    },
  } as Database<S>;
}

/** Opens the file with any set of types, migrating it to them. The product's own set is `openDatabase`'s. */
export async function openWithTypes<S extends Schema>(
  schema: S,
  version: number,
  { files, secretBox, fileName = DATABASE_FILE_NAME, beforeCreating, isRescue }: DatabaseOptions,
): Promise<Database<S>> {
  const types = Object.entries(schema).filter((entry): entry is [string, RecordType] => 'key' in entry[1]);
  const connection = await Connection.open(files, fileName, isRescue);
  try {
    if (connection.value('PRAGMA user_version') === 0) await beforeCreating?.();
    if (isRescue) addProperties(connection, types);
    else migrateAddedProperties(connection, types, version);
  } catch (error) {
    connection.close();
    throw error;
  }
  return assemble(connection, types, secretBox);
}
