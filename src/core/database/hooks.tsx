import { createContext, type ReactNode, useContext, useMemo, useSyncExternalStore } from 'react';
import type { Database } from './database';
import type { Live } from './query/live';
import type { Part, PropertyName, Query } from './query/query';
import type { AppTypes, RecordKey, StoredRecord, TypeName } from './records';

const DatabaseContext = createContext<Database | null>(null);

export function AppDatabaseProvider({ database, children }: { database: Database; children: ReactNode }) {
  return <DatabaseContext value={database}>{children}</DatabaseContext>;
}

export function useDatabase(): Database {
  const database = useContext(DatabaseContext);
  if (!database) throw new Error('useDatabase needs an AppDatabaseProvider above it');
  return database;
}

/** `signature` stands for all that `create` depends on, so callers need no dependency list. */
function useLive<Value>(database: Database, signature: string, create: () => Live<Value>): Value {
  const live = useMemo(create, [database, signature]);
  return useSyncExternalStore(live.subscribe, live.current);
}

const constant = <Value,>(value: Value): Live<Value> => ({ current: () => value, subscribe: () => () => {} });

/** The rows of a query, live; none while `describe` gives no query. It may be a new function on every render. */
export function useQuery<T, Row>(describe: (db: Database) => Query<T, Row> | null): readonly Row[] {
  const database = useDatabase();
  const query = describe(database);
  return useLive(database, query?.selection.signature ?? '', () => query?.live() ?? constant([]));
}

export function useCount<T, Row>(describe: (db: Database) => Query<T, Row>): number {
  const database = useDatabase();
  const query = describe(database);
  return useLive(database, query.selection.signature, () => query.liveCount());
}

/** One record, live; with `names`, only those properties, and only their changes render. */
export function useRecord<N extends TypeName>(
  type: N,
  key: RecordKey<N> | null | undefined,
): StoredRecord<N> | undefined;
export function useRecord<N extends TypeName, P extends PropertyName<AppTypes[N]>>(
  type: N,
  key: RecordKey<N> | null | undefined,
  names: readonly P[],
): Part<AppTypes[N], P> | undefined;
export function useRecord<N extends TypeName, P extends PropertyName<AppTypes[N]>>(
  type: N,
  key: RecordKey<N> | null | undefined,
  names?: readonly P[],
): unknown {
  const database = useDatabase();
  return useLive<unknown>(database, JSON.stringify([type, key, names]), () =>
    key === null || key === undefined ? constant(undefined) : database.liveRecord(type, key, names),
  );
}
