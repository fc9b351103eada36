import type { Connection } from '../engine/connection';
import { compileFilter } from '../query/filter';
import { indexName, isStoredAsJson, quoted, sideTable, sqlLiteral, tallyName, toColumn } from './layout';
import type { Property } from './properties';
import type { RecordType } from './recordType';

export type NamedType = readonly [name: string, type: RecordType];

/** An index, a trigger, a tally or an indexed list's table: made from the records alone, so it can be dropped and made anew. */
interface Derived {
  name: string;
  create: string;
  fill?: string;
}

/** The statements that fill a derived table, and that take one record into it and out of it. */
type Upkeep = Record<'fill' | 'enter' | 'leave', string>;

const columnsOf = (type: RecordType) => Object.entries(type.properties).filter(([, property]) => !property.isDetached);

function columnType(property: Property): string {
  if (isStoredAsJson(property)) return 'JSON TEXT';
  return property.kind === 'text' ? 'TEXT' : 'NUMERIC';
}

/** The column's default is what fills an added property, without a pass over the stored records. */
function columnDefinition(name: string, property: Property): string {
  return `${quoted(name)} ${columnType(property)} DEFAULT ${sqlLiteral(toColumn(name, property, property.fallback))}`;
}

/** Columns that are no longer declared stay as they are: an older release may open the file again. */
function tableSteps(connection: Connection, [typeName, type]: NamedType): string[] {
  const table = quoted(typeName);
  const columns = columnsOf(type);
  const rows = connection.run('SELECT name, type FROM pragma_table_info(?)', [typeName]);
  const storedTypes = new Map(rows.map(([name, storedType]) => [name, storedType]));
  if (storedTypes.size === 0) {
    const definitions = columns.map(([name, property]) => columnDefinition(name, property));
    return [`CREATE TABLE ${table} (_row INTEGER PRIMARY KEY, ${definitions.join(', ')})`];
  }
  const rename = (from: string, to: string) => `ALTER TABLE ${table} RENAME COLUMN ${quoted(from)} TO ${quoted(to)}`;
  return columns.flatMap(([name, property]) => {
    if (storedTypes.get(name) === columnType(property)) return [];
    const { renamedFrom = '' } = property;
    if (!storedTypes.has(name) && storedTypes.get(renamedFrom) === columnType(property)) {
      return [rename(renamedFrom, name)];
    }
    const add = `ALTER TABLE ${table} ADD COLUMN ${columnDefinition(name, property)}`;
    if (!storedTypes.has(name)) return [add];
    // Values of another kind cannot be read as this one. They are kept under a name that nothing reads.
    return [rename(name, `${name}~${storedTypes.size}`), add];
  });
}

const detachedOf = (type: RecordType) => Object.entries(type.properties).filter(([, property]) => property.isDetached);

const detachedTables = ([typeName, type]: NamedType) => detachedOf(type).map(([name]) => sideTable(typeName, name));

function sideSteps([typeName, type]: NamedType, storedNames: ReadonlySet<string>): string[] {
  return detachedOf(type).flatMap(([name, { renamedFrom }]) => {
    const side = sideTable(typeName, name);
    if (storedNames.has(side)) return [];
    const earlier = renamedFrom && sideTable(typeName, renamedFrom);
    if (earlier && storedNames.has(earlier)) return [`ALTER TABLE ${earlier} RENAME TO ${side}`];
    return [`CREATE TABLE ${side} (owner INTEGER PRIMARY KEY, value TEXT)`];
  });
}

function derivedObjects(namedType: NamedType): Derived[] {
  const [typeName, type] = namedType;
  const table = quoted(typeName);
  const derive = (kind: string, name: string, definition: string, fill?: string): Derived => {
    return { name, create: `CREATE ${kind} ${quoted(name)} ${definition}`, fill };
  };
  const trigger = (name: string, event: string, ...statements: string[]) =>
    derive('TRIGGER', name, `AFTER ${event} ON ${table} BEGIN ${statements.join('; ')}; END`);
  const sideTableWithTriggers = (label: string, columns: string, name: string, { fill, enter, leave }: Upkeep) => [
    derive('TABLE', label, `${columns} WITHOUT ROWID`, fill),
    trigger(`${label} entered`, 'INSERT', enter),
    trigger(`${label} changed`, `UPDATE OF ${quoted(name)}`, leave, enter),
    trigger(`${label} left`, 'DELETE', leave),
  ];

  const indexes = type.indexes.map((index) => {
    const where = index.where ? ` WHERE ${compileFilter(typeName, index.where, () => type).sql}` : '';
    const names = new Set([
      ...index.on,
      ...(index.isCovering ? ['_row', ...columnsOf(type).map(([name]) => name)] : []),
    ]);
    return derive('INDEX', indexName(typeName, index), `ON ${table} (${[...names].map(quoted).join(', ')})${where}`);
  });
  const lists = type.indexedLists.flatMap((name) => {
    const [label, side] = [`${typeName}.${name}`, sideTable(typeName, name)];
    const enter = `INSERT OR IGNORE INTO ${side} SELECT value, new._row FROM json_each(new.${quoted(name)})`;
    const leave = `DELETE FROM ${side} WHERE owner = old._row AND value IN (SELECT value FROM json_each(old.${quoted(name)}))`;
    const fill = `INSERT OR IGNORE INTO ${side} SELECT entry.value, _row FROM ${table}, json_each(${table}.${quoted(name)}) AS entry`;
    return sideTableWithTriggers(label, '(value, owner INTEGER, PRIMARY KEY (value, owner))', name, {
      fill,
      enter,
      leave,
    });
  });
  const tallies = type.tallied.flatMap((name) => {
    const label = tallyName(typeName, name);
    const [tally, column] = [quoted(label), quoted(name)];
    const enter = `INSERT INTO ${tally} VALUES (new.${column}, 1) ON CONFLICT DO UPDATE SET records = records + 1`;
    const leave = `UPDATE ${tally} SET records = records - 1 WHERE value = old.${column}`;
    const fill = `INSERT INTO ${tally} SELECT ${column}, count(*) FROM ${table} GROUP BY ${column}`;
    return sideTableWithTriggers(label, '(value PRIMARY KEY, records INTEGER)', name, { fill, enter, leave });
  });
  const cleanUps = detachedTables(namedType).map((side) => `DELETE FROM ${side} WHERE owner = old._row`);
  return [
    derive('UNIQUE INDEX', `${typeName} key`, `ON ${table} (${quoted(type.key)})`),
    ...indexes,
    ...lists,
    ...tallies,
    ...(cleanUps.length > 0 ? [trigger(`${typeName} deleted`, 'DELETE', ...cleanUps)] : []),
  ];
}

/** The statements that bring the file in line with the declared types. */
function plan(connection: Connection, types: readonly NamedType[]): string[] {
  const stored = connection.run('SELECT type, name, sql FROM sqlite_schema WHERE sql IS NOT NULL');
  const storedSql = new Set(stored.map(([, , sql]) => sql));
  const storedNames = new Set(stored.map(([, name]) => quoted(String(name))));
  const tables = types.flatMap((type) => tableSteps(connection, type));
  const sides = types.flatMap((type) => sideSteps(type, storedNames));

  // An index or trigger follows what it names when that is renamed, so none of them can be kept then.
  const startsAfresh = [...tables, ...sides].some((step) => step.includes(' RENAME '));
  const derived = types.flatMap(derivedObjects);
  const kept = new Set(startsAfresh ? [] : derived.map(({ create }) => create).filter((sql) => storedSql.has(sql)));
  const isDerived = (kind: unknown, sql: string) => kind !== 'table' || sql.endsWith('WITHOUT ROWID');
  const outdated = stored.filter(([kind, , sql]) => isDerived(kind, String(sql)) && !kept.has(String(sql)));

  return [
    ...outdated.map(([kind, name]) => `DROP ${kind} IF EXISTS ${quoted(String(name))}`),
    ...tables,
    ...sides,
    ...derived
      .filter(({ create }) => !kept.has(create))
      .flatMap(({ create, fill }) => (fill ? [create, fill] : create)),
  ];
}

/** Nearly every record of a terminal has the same value here, so a match narrows a search very little. */
const COARSE_PROPERTY = /^(status|outletId|outlet_id|posId)$/;

/**
 * Tells the query planner what a terminal looks like after some years. Measured statistics would date from the days
 * when the tables were empty, and plans would differ from one terminal to the next.
 */
function describeIndexes(connection: Connection, types: readonly NamedType[]): void {
  const [ALL, FEW] = [200_000, 50];
  connection.run('ANALYZE sqlite_schema');
  connection.run('DELETE FROM sqlite_stat1');
  const describe = (...row: string[]) => connection.run('INSERT INTO sqlite_stat1 VALUES (?, ?, ?)', row);
  for (const [typeName, type] of types) {
    describe(typeName, `${typeName} key`, `${ALL} 1`);
    for (const index of type.indexes) {
      const matches = [index.where ? FEW : ALL];
      for (const name of index.on) {
        const before = Math.min(...matches);
        matches.push(COARSE_PROPERTY.test(name) ? Math.ceil(before / 2) : Math.min(before, 5));
      }
      describe(typeName, indexName(typeName, index), matches.join(' '));
    }
  }
  connection.run('ANALYZE sqlite_schema');
}

/** All that reading needs, without a look at the records. */
export function addProperties(connection: Connection, types: readonly NamedType[]): void {
  for (const type of types) for (const step of tableSteps(connection, type)) connection.run(step);
}

/** Compares the declared types with the file's, so two builds of one release agree too. All of it happens, or none. */
export function migrateAddedProperties(connection: Connection, types: readonly NamedType[], version: number): void {
  const steps = plan(connection, types);
  const storedVersion = Number(connection.value('PRAGMA user_version'));
  if (steps.length === 0 && storedVersion >= version) return;
  if (storedVersion > 0) console.log('Migration started...');
  connection.run('BEGIN');
  for (const step of steps) connection.run(step);
  describeIndexes(connection, types);
  connection.run(`PRAGMA user_version = ${Math.max(version, storedVersion)}`);
  connection.run('COMMIT');
}
